import type { LatLon } from '@kovraCore';

/** One hit of the search: from the service, or a recent, favourite, storm, layer or route that the app adds. */
export interface SearchResultRecord {
  type: string;
  title?: string;
  lat?: number;
  lon?: number;
  icao?: string;
  iata?: string;
  country?: string;
  region?: string;
  /** Country code; "xx" where none is known. */
  cc?: string;
  stationId?: string;
  webcamId?: number | string;
  /** Of a radiosonde or a favourite. */
  id?: string;
  /** Of an overlay or a layer of points. */
  ident?: string;
  stormId?: string | number;
  /** South, west, north and east, joined by commas. */
  bounds?: string;
  fromTo?: [SearchResultRecord, SearchResultRecord];
  /** Of a route, in metres. */
  distance?: number;
  thumbnailUrl?: string;
  poiIcon?: string;
  doNotSave?: boolean;
  /** It is found in the main menu too, whose button draws attention to that. */
  addShakyClass?: boolean;
  noValidLocation?: boolean;

  /** A recent or a favourite, which have the next four. */
  isSearchRecent?: boolean;
  counter?: number;
  lastUsed?: number;
  /** What was typed when it was first chosen. */
  query?: string;
  key?: string;
}

/** A hit as the list shows it. */
export interface ListedHit extends SearchResultRecord {
  text: string;
  subtext?: string;
  icon?: string;
  /** It opens as a box of the map, not as a point. */
  boundaryType: boolean;
  listKey: number;
}

export const hasPlace = <Hit extends SearchResultRecord>(hit: Hit): hit is Hit & LatLon =>
  !hit.noValidLocation && Number.isFinite(hit.lat) && Number.isFinite(hit.lon);
