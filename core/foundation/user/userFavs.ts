import { broadcast } from '../events/broadcast';
import { whenDue } from '../events/whenDue';
import { logError } from '../network/errors';
import { overlapMs } from '../collections/AccountExchange';
import { ownerKey } from '../collections/DeviceStore';
import { userFavsIdb } from '../collections/idbInstances';
import { keepUpToDate } from '../collections/keepUpToDate';
import {
  isNewFavourite,
  listChanged,
  readParts,
  readRoute,
  type FavouriteFields,
  type FavouriteRecord,
  type NewFavourite,
  type SavedRoute,
} from '../collections/records/favourite';
import * as reverseName from '../network/reverseName';
import { getUserId, isLoggedIn, loadForEachUser, login, requireSameUser, requireUser } from './userState';
import type { LatLon } from '../settings/StoreValues';
import { debounce, deg2rad, isNear, isOnEarth, tsSecond, wait, wrapLongitude } from '../utils';

export { readRoute };
export type { FavouriteFields, FavouriteRecord, NewFavourite };

/** Fields with their values, `lat` and `lon` for a place near a point, or a test. */
export type FavouriteQuery = Partial<FavouriteFields> | ((favourite: FavouriteRecord) => boolean);

type PinProperty = 'pin2top' | 'pin2homepage';

/** So long the places that were found wait for others. */
const savingDelayMs = 1000;

/** At which places have their exact names. */
const exactZoom = 14;

/** So long a browser may go on with a page whose requests it has given up to load another one. */
const longestClosingMs = 10 * tsSecond;

const readPoint = (query: FavouriteQuery): LatLon | null =>
  typeof query !== 'function' && isOnEarth(query) ? { lat: Number(query.lat), lon: Number(query.lon) } : null;

function toTest(query: FavouriteQuery): (favourite: FavouriteRecord) => boolean {
  if (typeof query === 'function') return query;
  const point = readPoint(query);
  if (point) return (favourite) => favourite.type === 'fav' && isNear(point, favourite);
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

export async function getAll(): Promise<FavouriteRecord[]> {
  return isLoggedIn() ? userFavsIdb.getAll() : [];
}

/**
 * What the device has of the favourites, also of a user whose session has ended by itself. `isCurrent` tells whether the
 * account has told of them as those of whoever is signed in.
 */
export async function getKnown() {
  const isCurrent = await userFavsIdb.hasCopy();
  const userId = (await userFavsIdb.get<number>(ownerKey)) ?? 0;
  return { isCurrent, userId, favourites: await userFavsIdb.getAll() };
}

export async function find(query: FavouriteQuery): Promise<FavouriteRecord[]> {
  return (await getAll()).filter(toTest(query));
}

/** The first that matches, or the nearest one to a point. */
export async function findOne(query: FavouriteQuery): Promise<FavouriteRecord | undefined> {
  const found = await find(query);
  const point = readPoint(query);
  if (!point) return found[0];
  const measureGap = ({ lat, lon }: FavouriteRecord) =>
    Math.hypot(
      Number(lat) - point.lat,
      wrapLongitude(Number(lon) - point.lon) * Math.cos(deg2rad(point.lat)),
    );
  return found.sort((a, b) => measureGap(a) - measureGap(b))[0];
}

export async function isFav(query: Partial<FavouriteFields>): Promise<boolean> {
  return Boolean(await findOne(query));
}

export function hasKey(id: string): Promise<boolean> {
  return userFavsIdb.hasKey(id);
}

/** Yields the new favourite's id, or null when it was none or the user has to sign in first. */
export async function add(item: NewFavourite): Promise<string | null> {
  if (!isNewFavourite(item)) {
    logError('userFavs', `Trying to insert invalid fav item: ${JSON.stringify(item)}`);
    return null;
  }
  if (!isLoggedIn()) {
    login({ action: 'addFav', params: item });
    return null;
  }
  const id = await userFavsIdb.add(item, { identity: { type: item.type, ...identify(item) } });
  emitChange();
  return id;
}

const identify = (item: NewFavourite) => {
  const { type, lat, lon, icao, stationId, webcamId, route } = item as FavouriteFields;
  return type === 'fav' ? { lat, lon } : { type, icao, stationId, webcamId, route };
};

type FoundPlace = reverseName.ReverseNameRecord;

/** Null where the servers can't tell now. */
async function findPlace({ lat, lon }: NewFavourite): Promise<FoundPlace | null> {
  const found = await reverseName.get({ lat: Number(lat), lon: Number(lon) }, exactZoom);
  return found.nameValid === undefined ? null : found;
}

/** Gives a favourite the country that it lacks, and a name in place of its coordinates. */
const complete = <Item extends NewFavourite>(item: Item, { name, cc }: FoundPlace): Item => ({
  ...item,
  title: reverseName.isUnnamed(item) ? name : item.title,
  cc: item.cc || cc || 'xx',
});

/** The place as people call it, or as it is where nobody can tell: the list of favourites asks again. */
export async function describe(item: NewFavourite): Promise<NewFavourite> {
  const found = item.type === 'fav' && !item.cc ? await findPlace(item) : null;
  return found ? complete(item, found) : item;
}

/** A later one takes the place of an earlier one for the same thing. */
const wishes = new Map<string, { userId: number; item: NewFavourite }>();

/**
 * What the user is adding while the account is still being asked what it has: the next page goes on with it if this one
 * closes. Routes are left out, as the planner keeps its own.
 */
export const listWanted = (): NewFavourite[] =>
  [...wishes.values()]
    .filter(({ userId, item }) => userId === getUserId() && item.type !== 'route')
    .map(({ item }) => item);

/** `listWanted` has it from now on. Yields what takes it away again. */
export function want(item: NewFavourite): () => void {
  const key = JSON.stringify(identify(item));
  const wish = { userId: getUserId(), item };
  wishes.set(key, wish);
  return () => {
    if (wishes.get(key) === wish) wishes.delete(key);
  };
}

async function describeAndLoad(item: NewFavourite): Promise<NewFavourite> {
  const described = await describe(item);
  await userFavsIdb.loadFromCloud();
  return described;
}

/** For what the account may have already: whoever is signed out can't see that. */
export async function addUnlessKept(item: NewFavourite): Promise<string | null> {
  const userId = getUserId();
  const forget = want(item);
  const answer = describeAndLoad(item);
  answer.then(forget, () => setTimeout(forget, longestClosingMs));
  const described = await answer;
  emitChange();
  requireSameUser(userId);
  const id = (await findOne(identify(item)))?.id ?? (await add(described));
  const { pin2homepage } = item;
  // Another device may have pinned it too.
  if (id && pin2homepage && !(await userFavsIdb.get(id))?.pin2homepage) await update(id, { pin2homepage });
  return id;
}

/** How often something was changed on this device first: what the account was asked before does not have it. */
let changeCount = 0;
let sending: Promise<void> | undefined;

/** Another device may have undone a change unknowingly, which shows once its own has arrived. */
const lookAgain = debounce(() => sendChanges(), 2 * overlapMs);

async function amend(id: string, part: object, before: object, userId?: number): Promise<void> {
  changeCount += 1;
  lookAgain();
  await userFavsIdb.amend(id, part, before, userId);
  emitChange();
}

/**
 * Changes a saved route of the user, or of one whose session has ended, on this device. `sendChanges` tells the account; else
 * the next load does, also that of a later run.
 */
export async function changeRoute(
  id: string,
  change: Partial<SavedRoute>,
  before: SavedRoute,
  userId?: number,
): Promise<void> {
  await amend(id, listChanged(change, before), readParts(before), userId);
}

async function sendAll(): Promise<void> {
  for (let sent; sent !== changeCount;) {
    sent = changeCount;
    if (await userFavsIdb.loadFromCloud()) emitChange();
  }
}

/** Never rejects: what the account can't be told now waits for the next load. */
export const sendChanges = (): Promise<void> =>
  (sending ??= sendAll()
    .catch((error: unknown) => logError('userFavs', 'Unable to send changes', error))
    .finally(() => (sending = undefined)));

/**
 * Changes fields of a favourite on this device, and tells the account without keeping the caller waiting. Yields the id, or
 * null when there is no such favourite.
 */
export async function update(id: string, fields: Partial<FavouriteFields>): Promise<string | null> {
  requireUser();
  const favourite = await userFavsIdb.get<Partial<FavouriteFields>>(id);
  const names = Object.keys(fields) as (keyof FavouriteFields)[];
  // What is kept until it is sent has no room for a field without a value.
  const pick = (from: Partial<FavouriteFields>) =>
    Object.fromEntries(names.map((name) => [name, from[name] ?? null]));
  await amend(id, pick(fields), pick(favourite ?? {}));
  const sent = sendChanges();
  // The device may still have to hear of it.
  if (!favourite) await sent;
  return (await hasKey(id)) ? id : null;
}

export async function remove(id: string): Promise<void> {
  await userFavsIdb.remove(id);
  emitChange();
}

/**
 * Pins, or unpins what is pinned. A value puts the favourite at a place among the pinned ones, or takes it away from them
 * if it is null.
 */
export async function togglePin(id: string, property: PinProperty, value?: number | null): Promise<void> {
  if (!isLoggedIn()) login();
  requireUser();
  const favourite = await userFavsIdb.get(id);
  const next = value === undefined && !favourite?.[property] ? Date.now() : (value ?? null);
  if (favourite) await update(id, { [property]: next });
}

/** Removes the favourite that matches or adds the item; yields whether it is a favourite now. */
export async function toggle(query: FavouriteQuery, item: NewFavourite): Promise<boolean> {
  const favourite = await findOne(query);
  // By now another device may have added it, too.
  if (!favourite) return (await addUnlessKept(item)) !== null;
  await remove(favourite.id);
  return false;
}

/** One search at a time: a long list may lack the countries of all its places. */
let lastSearch: Promise<unknown> = Promise.resolve();
/** By the favourites' ids; they go to the account together. */
const foundPlaces = new Map<string, FoundPlace>();
let saving: Promise<void> | undefined;

async function saveFound(): Promise<void> {
  await wait(savingDelayMs);
  saving = undefined;
  const places = new Map(foundPlaces);
  foundPlaces.clear();
  if (!isLoggedIn()) return;
  await userFavsIdb.update([...places.keys()], (favourite) => complete(favourite, places.get(favourite.id)!));
  emitChange();
}

/** Finds what a favourite without a country lacks; a failed search leaves it for the next time. */
export async function enhanceWithCountryCode(favourite: FavouriteRecord): Promise<FavouriteRecord> {
  if (favourite.cc) return favourite;
  const search = lastSearch.then(() => findPlace(favourite));
  lastSearch = search;
  const found = await search;
  if (!found) return favourite;
  foundPlaces.set(favourite.id, found);
  try {
    await (saving ??= saveFound());
    Object.assign(favourite, complete(favourite, found));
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

/** Loads the favourites once the app has started, and again for whoever signs in later or comes back to it. */
export function init(): void {
  const report = (error: unknown) => logError('userFavs', 'Unable to load favourites', error);
  broadcast.once('dependenciesResolved', () => {
    loadForEachUser(load, report);
    keepUpToDate(userFavsIdb, emitChange);
    whenDue(
      () => userFavsIdb.hasUnrefused,
      () => void sendChanges(),
    );
  });
}
