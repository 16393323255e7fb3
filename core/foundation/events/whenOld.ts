import { type DataKind, lifetimes } from './lifetimes';
import { whenDue } from './whenDue';

/** Calls back when data of this kind, asked for at `getTime()`, have grown old, until they are new again. */
export const whenOld = (kind: DataKind, getTime: () => number, renew: () => void): (() => void) =>
  whenDue(() => Date.now() - getTime() >= lifetimes[kind], renew);
