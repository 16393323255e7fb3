import type { BusEvents } from './busEvents';
import { Evented } from './Evented';

/** The bus over which modules and plugins ask and tell one another. */
export const broadcast = new Evented<BusEvents>({ ident: 'bcast' });
