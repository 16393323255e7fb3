import { broadcast } from '../events/broadcast';
import { logError } from '../network/errors';
import { userFavsIdb } from '../collections/idbInstances';
import { store } from '../settings/store';
import * as reverseName from '../network/reverseName';
import { isLoggedIn, loadForEachUser, login } from './userState';
import { bestEffort, isNear, isValidNumber } from '../utils';

interface FavouritePlace {
  title: string;
  lat: number | string;
  lon: number | string;
  /** Country code; "xx" where none is known. */
  cc?: string;
  /** When it was last changed, in ms. */
  updated?: number;
  /** When it was pinned, in ms. */
  pin2top?: number | null;
  /** Orders the places of the home screen. */
  pin2homepage?: number | null;
}

export type NewFavourite = FavouritePlace &
  (
    | { type: 'fav' }
    | { type: 'airport'; icao: string; iata?: string }
    | { type: 'station'; stationId: string }
    | { type: 'webcam'; webcamId: number }
    | { type: 'route'; route: string }
  );

/** A place that the user keeps. */
export type FavouriteRecord = NewFavourite & { id: string };

export type FavouriteFields = FavouritePlace & {
  id: string;
  type: string;
  icao: string;
  iata: string;
  stationId: string;
  webcamId: number | string;
  route: string;
};

/** Fields with their values, `lat` and `lon` for a place near a point, or a test. */
export type FavouriteQuery = Partial<FavouriteFields> | ((favourite: FavouriteRecord) => boolean);

type PinProperty = 'pin2top' | 'pin2homepage';

/** Additions without an answer, as texts: the account may have done as asked all the same. */
const unanswered = new Set<string>();

const isNumeric = (value: unknown) => value != null && value !== '' && isValidNumber(Number(value));

const hasPlace = (item: Partial<FavouritePlace> | undefined) => isNumeric(item?.lat) && isNumeric(item?.lon);

function isValid(item: NewFavourite): boolean {
  if (!hasPlace(item) || typeof item.title !== 'string' || !item.title) return false;
  switch (item.type) {
    case 'fav':
      return true;
    case 'airport':
      return typeof item.icao === 'string';
    case 'station':
      return typeof item.stationId === 'string';
    case 'webcam':
      return typeof item.webcamId === 'number';
    case 'route':
      return typeof item.route === 'string';
    default:
      return false;
  }
}

function toTest(query: FavouriteQuery): (favourite: FavouriteRecord) => boolean {
  if (typeof query === 'function') return query;
  const { lat, lon } = query;
  if (isNumeric(lat) && isNumeric(lon)) {
    const point = { lat: Number(lat), lon: Number(lon) };
    return (favourite) => favourite.type === 'fav' && isNear(point, favourite);
  }
  // Ids of links are texts where the record has numbers.
  return (favourite) =>
    Object.entries(query).every(
      ([name, value]) => String(value) === String((favourite as unknown as Record<string, unknown>)[name]),
    );
}

/** Tells everybody that the favourites have changed. */
export function emitChange(): void {
  broadcast.emit('favChanged');
}

/** Without those that have no place: maps and lists could do nothing with them. */
export async function getAll(): Promise<FavouriteRecord[]> {
  return isLoggedIn() ? ((await userFavsIdb.getAll()) as unknown as FavouriteRecord[]).filter(hasPlace) : [];
}

export async function find(query: FavouriteQuery): Promise<FavouriteRecord[]> {
  return (await getAll()).filter(toTest(query));
}

export async function findOne(query: FavouriteQuery): Promise<FavouriteRecord | undefined> {
  return (await getAll()).find(toTest(query));
}

export async function isFav(query: Partial<FavouriteFields>): Promise<boolean> {
  return Boolean(await findOne(query));
}

export function hasKey(id: string): Promise<boolean> {
  return userFavsIdb.hasKey(id);
}

/** Yields the new favourite's id, or null when it was none or the user has to sign in first. */
export async function add(item: NewFavourite): Promise<string | null> {
  if (!isValid(item)) {
    logError('userFavs', `Trying to insert invalid fav item: ${JSON.stringify(item)}`);
    return null;
  }
  if (!isLoggedIn()) {
    login({ action: 'addFav', params: item });
    return null;
  }
  const wish = JSON.stringify(item);
  if (unanswered.has(wish)) return addMissing(item);
  unanswered.add(wish);
  const id = await userFavsIdb.add(item);
  unanswered.delete(wish);
  emitChange();
  return id;
}

const identify = (item: NewFavourite) => {
  const { type, lat, lon, icao, stationId, webcamId, route } = item as FavouriteFields;
  return type === 'fav' ? { lat, lon } : { type, icao, stationId, webcamId, route };
};

async function addMissing(item: NewFavourite): Promise<string | null> {
  await userFavsIdb.loadFromCloud();
  emitChange();
  unanswered.delete(JSON.stringify(item));
  const kept = await findOne(identify(item));
  if (!kept) return add(item);
  const { pin2homepage } = item;
  if (pin2homepage && !kept.pin2homepage) await update(kept.id, { pin2homepage });
  return kept.id;
}

/** The last addition of each place: the next one has to find what it adds. */
const additions = new Map<string, Promise<unknown>>();

/** For what the account may have already: whoever is signed out can't see that. */
export function addUnlessKept(item: NewFavourite): Promise<string | null> {
  const place = JSON.stringify(identify(item));
  const added = Promise.resolve(additions.get(place)).then(() => addMissing(item));
  additions.set(
    place,
    added.catch(() => {}),
  );
  return added;
}

/** Yields the id, or null when there is no such favourite. */
export async function update(id: string, fields: Partial<FavouriteFields>): Promise<string | null> {
  // Another device may have changed other fields since.
  await bestEffort('userFavs', () => userFavsIdb.loadFromCloud(), false, 'Unable to renew favourites');
  const exists = await userFavsIdb.update(id, (favourite) => ({
    ...favourite,
    ...fields,
    updated: Date.now(),
  }));
  // Also where another device has removed it, so that it leaves the lists here too.
  emitChange();
  return exists ? id : null;
}

export async function remove(id: string): Promise<void> {
  await userFavsIdb.remove(id);
  emitChange();
}

/** Pins, or unpins what is pinned; a value puts the favourite at a place among the pinned ones. */
export async function togglePin(id: string, property: PinProperty, value?: number): Promise<void> {
  if (!isLoggedIn()) return login();
  const favourite = await userFavsIdb.get<FavouriteRecord>(id);
  if (favourite) await update(id, { [property]: value ?? (favourite[property] ? null : Date.now()) });
}

/** Removes the favourite that matches or adds the item; yields whether it is a favourite now. */
export async function toggle(query: FavouriteQuery, item: NewFavourite): Promise<boolean> {
  const favourite = await findOne(query);
  // By now another device may have added it, too.
  if (!favourite) return (await addUnlessKept(item)) !== null;
  await remove(favourite.id);
  return false;
}

/** Finds the country of a favourite without one; a failed search leaves it for the next time. */
export async function enhanceWithCountryCode(favourite: FavouriteRecord): Promise<FavouriteRecord> {
  if (favourite.cc) return favourite;
  try {
    const position = { lat: Number(favourite.lat), lon: Number(favourite.lon) };
    const { cc, nameValid } = await reverseName.get(position, 14);
    if (!cc && !nameValid) return favourite;
    await update(favourite.id, { cc: cc || 'xx' });
    favourite.cc = cc || 'xx';
  } catch (error) {
    console.error(`Error enhancing fav with country code: ${String(error)}`);
  }
  return favourite;
}

/** Stations of a kind that there is no more. */
async function removeRadiationStations(): Promise<void> {
  const old = await find((fav) => fav.type === 'station' && fav.stationId.startsWith('radiation-'));
  for (const { id } of old) await userFavsIdb.remove(id);
  if (old.length) emitChange();
}

async function load(): Promise<void> {
  // Also where it fails: those of a former user have gone.
  await userFavsIdb.loadFromCloud().finally(emitChange);
  await removeRadiationStations();
}

let isRenewing = false;

/** What another device has changed while nobody looked. */
async function renew(): Promise<void> {
  if (isRenewing) return;
  isRenewing = true;
  const read = async () => JSON.stringify(await getAll());
  const takeOthersChanges = async () => {
    const known = await read();
    await userFavsIdb.loadFromCloud();
    if ((await read()) !== known) emitChange();
  };
  await bestEffort('userFavs', takeOthersChanges, undefined, 'Unable to renew favourites');
  isRenewing = false;
}

/** Loads the favourites once the app has started, and again for whoever signs in later or comes back to it. */
export function init(): void {
  const report = (error: unknown) => logError('userFavs', 'Unable to load favourites', error);
  broadcast.once('dependenciesResolved', () => {
    loadForEachUser(load, report);
    broadcast.on('onResume', renew);
    // The network may need time to wake up with the device.
    for (const key of ['visibility', 'connection'] as const) store.on(key, (isOn) => isOn && void renew());
  });
}
