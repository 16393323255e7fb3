import type { LatLon, PoiIdent } from '@kovraCore';

/** What a layer of points of interest tells of the one under the dot. */
export interface Poi extends LatLon {
  id: string | number;
  type: PoiIdent;
  /** The time of a webcam's newest picture, in ms. */
  lastUpdatedOn?: number;
  fireData?: FireData;
}

export interface FireData {
  /** Radiated power in MW. */
  frp: number;
  fireArea: number;
  scanDate: number | string;
}

/** The properties of every card. */
export interface CardProps<Data> {
  data: Data;
  type: PoiIdent;
}
