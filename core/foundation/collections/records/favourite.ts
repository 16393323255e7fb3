import { isOnEarth, isTextOrNothing } from '../../utils';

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
const idFields: Record<string, keyof FavouriteFields> = {
  airport: 'icao',
  station: 'stationId',
  webcam: 'webcamId',
  route: 'route',
};

const typeOfId = ({ type = '', ...fields }: Partial<FavouriteFields>) =>
  Object.hasOwn(idFields, type) ? typeof fields[idFields[type] as keyof typeof fields] : undefined;

/** Whether maps and lists can show it. One of a type that only newer versions know counts as a place. */
export const isFavourite = (item: Partial<FavouriteFields>): boolean =>
  isOnEarth(item) &&
  typeof item.title === 'string' &&
  isTextOrNothing(item.cc) &&
  [undefined, 'string', 'number'].includes(typeOfId(item));

/** Whether it may be added. */
export const isNewFavourite = (item: Partial<FavouriteFields>): boolean =>
  isFavourite(item) &&
  item.title !== '' &&
  (item.type === 'fav' || typeOfId(item) === (item.type === 'webcam' ? 'number' : 'string'));
