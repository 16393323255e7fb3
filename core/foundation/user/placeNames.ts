import { broadcast } from '../events/broadcast';
import * as reverseName from '../network/reverseName';
import type { LatLon } from '../settings/StoreValues';
import { normalizeLatLon, wrapLongitude } from '../utils';
import { findOne } from './userFavs';

/** A place, and the name under which it was opened. */
export interface NamedPlace extends LatLon {
  name?: string | null;
}

export type PlaceName = Pick<reverseName.ReverseNameRecord, 'name' | 'nameValid'>;

const describePoint = ({ lat, lon }: { lat: number | string; lon: number | string }) =>
  [lat, wrapLongitude(Number(lon))].map(normalizeLatLon).join();

/**
 * The user's own name for a place, that of a favourite near it, or null. What was opened under another name keeps that, unless
 * it is the very place of the favourite.
 */
async function findOwn({ lat, lon, name }: NamedPlace): Promise<string | null> {
  const favourite = await findOne({ lat, lon }).catch(() => undefined);
  if (!favourite || reverseName.isUnnamed(favourite)) return null;
  if (name && describePoint(favourite) !== describePoint({ lat, lon })) return null;
  return favourite.title;
}

/** What to call a place: as the user does, else as it was opened, else as people do. Never fails. */
export const get = async (place: NamedPlace, zoom?: number): Promise<string> =>
  (await findOwn(place)) ?? (place.name || (await reverseName.get(place, zoom)).name);

/**
 * Hands over the user's own name for a place, or null, and again when a favourite has come, gone or got another name. The
 * signal that comes with it aborts with the next one. Nothing comes after an abort.
 */
export function followOwn(
  place: NamedPlace,
  show: (own: string | null, signal: AbortSignal) => void,
  signal: AbortSignal,
): void {
  if (signal.aborted) return;
  let shown: string | null | undefined;
  let showing = new AbortController();
  async function update() {
    const own = await findOwn(place);
    if (signal.aborted || own === shown) return;
    shown = own;
    showing.abort();
    showing = new AbortController();
    show(own, showing.signal);
  }
  void update();
  const listener = broadcast.on('favChanged', update);
  signal.addEventListener('abort', () => {
    broadcast.off(listener);
    showing.abort();
  });
}

/** What `get` yields, for whoever shows it: hands it over, and again when it changes. Nothing comes after an abort. */
export function follow(
  { lat, lon, name }: NamedPlace,
  show: (name: PlaceName) => void,
  signal: AbortSignal,
  zoom?: number,
): void {
  if (name) show({ name, nameValid: true });
  const showOwn = (own: string | null, signal: AbortSignal) => {
    const known = own ?? name;
    if (known) show({ name: known, nameValid: true });
    else void reverseName.follow({ lat, lon }, show, signal, zoom);
  };
  followOwn({ lat, lon, name }, showOwn, signal);
}
