import type { RenderParams } from './busEvents';

export interface IsolineCentres {
  /** In the quantity's base unit. */
  value: number[];
  /** Latitudes and longitudes, one after the other. */
  points: number[];
}

/** The lines of one forecast step as the server gives them, with what belongs to their drawing. */
export interface IsolineData {
  isoline: {
    bbox: [north: number, east: number, south: number, west: number];
    points: number[];
    value: number;
  }[];
  low: IsolineCentres;
  high: IsolineCentres;
  params: RenderParams;
  /** Red, green, blue and alpha as bytes. */
  colorFn: (value: number) => readonly number[];
  /** The bare number in the user's unit. */
  formatFn: (value: number) => string;
  /** Whether they may be drawn now; whoever fades them out asks in each frame. */
  mayShow: () => boolean;
}
