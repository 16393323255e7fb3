import { isOnEarth, isTextOrNothing } from '../../utils';
import type { Change } from '../changes';
import type { Unchecked } from '../DeviceStore';

export interface FavouritePlace {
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

/** What tells those of a type apart; plain places have only their coordinates. */
const idFields = new Map<unknown, keyof FavouriteFields>([
  ['airport', 'icao'],
  ['station', 'stationId'],
  ['webcam', 'webcamId'],
  ['route', 'route'],
]);

/** Whether it may be added. */
export function isNewFavourite(item: Partial<FavouriteFields>): boolean {
  const idField = idFields.get(item.type);
  const hasId = idField && typeof item[idField] === (idField === 'webcamId' ? 'number' : 'string');
  return (
    isOnEarth(item) && typeof item.title === 'string' && item.title !== '' && (hasId || item.type === 'fav')
  );
}

/** What a place may lack. */
const optionalFields = { cc: 'string', updated: 'number', pin2top: 'number', pin2homepage: 'number' };

/**
 * What maps and lists can show of a stored favourite. One of a type that only newer versions know counts as a place; ids
 * and names that another client has written as numbers are read as texts.
 */
export function readFavourite(stored: Unchecked<FavouriteFields>): FavouriteRecord | undefined {
  const { type } = stored;
  if (!isOnEarth(stored) || !isTextOrNothing(type)) return undefined;
  const record: Record<string, unknown> = { ...stored, type: type ?? 'fav' };
  for (const field of ['title', idFields.get(type) ?? 'title']) {
    if (!['string', 'number'].includes(typeof record[field])) return undefined;
    record[field] = String(record[field]);
  }
  if (type === 'webcam') record.webcamId = Number(record.webcamId) || record.webcamId;
  for (const [field, kind] of Object.entries(optionalFields))
    if (record[field] != null && typeof record[field] !== kind) delete record[field];
  return record as unknown as FavouriteRecord;
}

export interface SavedRoute {
  view: string;
  /** The points of the route's text, the first of which is also the place of the favourite. */
  coords: string;
}

/** What counts apart in a change of a saved route: also the place of each point, by its number. */
export type RouteParts = SavedRoute & Record<number, string>;

export const readRoute = (route: string): SavedRoute => {
  const [view = '', coords = ''] = route.split('/');
  return { view, coords };
};

const readPoints = (coords: string) => coords.split(';');

export const readParts = (route: SavedRoute): RouteParts => ({
  ...route,
  ...Object.fromEntries(readPoints(route.coords).entries()),
});

/** The parts of a route that a change gives another value. */
export function listChanged(change: Partial<SavedRoute>, before: SavedRoute): Partial<RouteParts> {
  const former = readParts(before);
  const parts = Object.entries(readParts({ ...before, ...change }));
  return Object.fromEntries(parts.filter(([part, value]) => former[part as 'view'] !== value));
}

/** Whether none was added, removed or put in another order: they may only lie elsewhere. */
function haveSamePoints(coords: string, others: string): boolean {
  const [points, moved] = [readPoints(coords), readPoints(others)];
  const left = points.filter((point, index) => point !== moved[index]);
  return (
    points.length === moved.length &&
    !moved.some((point, index) => point !== points[index] && left.includes(point))
  );
}

const isRoutePart = (name: string) => /^(view|coords|\d+)$/.test(name);

/** Chooses what becomes of a field that the account has as `there`: that, or what the user has made of it. */
type Choose = <Field>(name: string, there: Field) => Field;

/** Each point counts apart, but once there are others, or another order, they count together. */
function mergeRoute(
  route: string,
  { value, before, told, formers = [] }: Change<Partial<RouteParts>>,
  choose: Choose,
) {
  const { view, coords: there } = readRoute(route);
  const { coords: own = there } = value;
  const former = readPoints(before?.coords ?? '');
  const isEachApart =
    // A version before has noted no single points.
    former.every((point, index) => point === before?.[index]) &&
    [before, told, ...formers].some(
      (known) => known?.coords && [own, there].every((coords) => haveSamePoints(coords, known.coords!)),
    );
  const coords = isEachApart
    ? readPoints(there).map((point, index) => choose(`${index}`, point))
    : [choose('coords', there)];
  return `${choose('view', view)}/${coords.join(';')}`;
}

/**
 * Makes the user's change in the newest record. Each field counts apart, and so do the parts of a saved route: what was not
 * changed here stays as another device has it, and of two changes of the same the later one does. One that was sent already
 * is made again only where what was there before it has come back.
 */
export function mergeFavourite(newest: FavouriteRecord, change: Change<object>): FavouriteRecord {
  const {
    value,
    before,
    told,
    formers = [],
    time,
    times = {},
    sentAt,
  } = change as Change<Record<string, unknown>>;
  const choose: Choose = <Field>(name: string, there: Field) => {
    const isLatest = !sentAt && (times[name] ?? time) >= (newest.updated ?? 0);
    const isOwn = [before, told, ...formers].some(
      (known) => known && name in known && (known[name] ?? null) === (there ?? null),
    );
    return value[name] !== undefined && (isLatest || isOwn) ? (value[name] as Field) : there;
  };
  const names = Object.keys(value);
  const merged: Record<string, unknown> = { ...newest };
  for (const name of names) if (!isRoutePart(name)) merged[name] = choose(name, merged[name]);
  const route =
    newest.type === 'route' && names.some(isRoutePart) && mergeRoute(newest.route, change, choose);
  if (route && route !== newest.route) {
    const [lat, lon] = readRoute(route).coords.split(/[,;]/).map(Number);
    Object.assign(merged, { lat, lon, route });
  }
  if (Object.keys(merged).every((name) => merged[name] === newest[name as 'id'])) return newest;
  return { ...(merged as unknown as FavouriteRecord), updated: Math.max(time, newest.updated ?? 0) };
}
