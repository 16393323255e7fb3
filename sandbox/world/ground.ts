import { dryness, mildness, seaAnomaly } from './climate';
import { getTerrain, readRelief, sampleRaster } from './terrain';

/** What the ground at a place does to its weather. */
export interface Ground {
  /** Metres above the sea. */
  elevation: number;
  /** 1 on land, 0 at sea. */
  land: number;
  /** 0 to 1: the share of land around, near and far. */
  coast: number;
  continent: number;
  /** 1 in a desert. */
  dry: number;
  /** How much warmer the sea is than elsewhere on this latitude, in K. */
  seaAnomaly: number;
  /** How much milder than elsewhere winters are here, in K. */
  mildness: number;
  /** Rise of the ground towards east and north, in m per km. */
  slopeEast: number;
  slopeNorth: number;
  /** -1 in valleys, 1 on ridges, near 0 on plains. */
  ridge: number;
  /** Rise of `coast` towards east and north, per 100 km. */
  coastEast: number;
  coastNorth: number;
}

export function readGround(lat: number, lon: number): Ground {
  const { land, coast, continent } = getTerrain();
  const kmPerDegreeEast = 111.2 * Math.max(Math.cos((lat * Math.PI) / 180), 0.1);
  const apart = 0.6;
  const east = lon + apart > 180 ? lon + apart - 360 : lon + apart;
  const west = lon - apart < -180 ? lon - apart + 360 : lon - apart;
  const rise = 100 / (2 * apart);
  return {
    ...readRelief(lat, lon),
    land: sampleRaster(land, lat, lon) / 255,
    coast: sampleRaster(coast, lat, lon),
    continent: sampleRaster(continent, lat, lon),
    dry: sampleRaster(dryness, lat, lon),
    seaAnomaly: sampleRaster(seaAnomaly, lat, lon),
    mildness: sampleRaster(mildness, lat, lon),
    coastEast: ((sampleRaster(coast, lat, east) - sampleRaster(coast, lat, west)) * rise) / kmPerDegreeEast,
    coastNorth:
      ((sampleRaster(coast, lat + apart, lon) - sampleRaster(coast, lat - apart, lon)) * rise) / 111.2,
  };
}
