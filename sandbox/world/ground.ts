import { dryness, mildness, seaAnomaly } from './atmosphere/climate';
import { createReliefRow, getTerrain, readReliefRow, sampleRasterRow, type WorldRaster } from './terrain';

/** What the ground at a place does to its weather. */
export const createGround = () => ({
  /** Metres above the sea. */
  elevation: 0,
  /** 1 on land, 0 at sea. */
  land: 0,
  /** 0 to 1: the share of land around, near and far. */
  coast: 0,
  continent: 0,
  /** 1 in a desert. */
  dry: 0,
  /** How much warmer the sea is than elsewhere on this latitude, in K. */
  seaAnomaly: 0,
  /** How much milder than elsewhere winters are here, in K. */
  mildness: 0,
  /** Rise of the ground towards east and north, in m per km. */
  slopeEast: 0,
  slopeNorth: 0,
  /** -1 in valleys, 1 on ridges, near 0 on plains. */
  ridge: 0,
  /** Rise of `coast` towards east and north, per 100 km. */
  coastEast: 0,
  coastNorth: 0,
});

export type Ground = ReturnType<typeof createGround>;

const fieldCount = 12;

/** Grounds of many places, packed; `unpackGround` takes one out. */
export type PackedGrounds = Float32Array;

export function unpackGround(grounds: PackedGrounds, index: number, into: Ground) {
  const at = index * fieldCount;
  into.elevation = grounds[at]!;
  into.land = grounds[at + 1]!;
  into.coast = grounds[at + 2]!;
  into.continent = grounds[at + 3]!;
  into.dry = grounds[at + 4]!;
  into.seaAnomaly = grounds[at + 5]!;
  into.mildness = grounds[at + 6]!;
  into.slopeEast = grounds[at + 7]!;
  into.slopeNorth = grounds[at + 8]!;
  into.ridge = grounds[at + 9]!;
  into.coastEast = grounds[at + 10]!;
  into.coastNorth = grounds[at + 11]!;
}

/** Reads the ground along rows of places; longitudes run from -180 to 180. */
export function readGrounds(latitudes: ArrayLike<number>, longitudes: Float64Array): PackedGrounds {
  const { land, coast, continent } = getTerrain();
  const points = longitudes.length;
  const grounds = new Float32Array(latitudes.length * points * fieldCount);
  const relief = createReliefRow(points);
  const values = new Float64Array(points);
  const others = new Float64Array(points);
  const apart = 0.6;
  for (let row = 0; row < latitudes.length; row++) {
    const lat = latitudes[row]!;
    const start = row * points * fieldCount;
    const put = (field: number, column: Float64Array) => {
      for (let i = 0, to = start + field; i < points; i++, to += fieldCount) grounds[to] = column[i]!;
    };
    const sample = (field: number, raster: WorldRaster, scale = 1) => {
      sampleRasterRow(raster, lat, longitudes, 0, values);
      if (scale !== 1) for (let i = 0; i < points; i++) values[i]! *= scale;
      put(field, values);
    };
    readReliefRow(lat, longitudes, relief);
    put(0, relief.elevation);
    sample(1, land, 1 / 255);
    sample(2, coast, 1 / 255);
    sample(3, continent, 1 / 255);
    sample(4, dryness);
    sample(5, seaAnomaly);
    sample(6, mildness);
    put(7, relief.slopeEast);
    put(8, relief.slopeNorth);
    put(9, relief.ridge);
    const rise = 100 / (2 * apart * 111.2 * 255);
    const wide = Math.max(Math.cos((lat * Math.PI) / 180), 0.1);
    sampleRasterRow(coast, lat, longitudes, apart, values);
    sampleRasterRow(coast, lat, longitudes, -apart, others);
    for (let i = 0; i < points; i++) values[i] = ((values[i]! - others[i]!) * rise) / wide;
    put(10, values);
    sampleRasterRow(coast, lat + apart, longitudes, 0, values);
    sampleRasterRow(coast, lat - apart, longitudes, 0, others);
    for (let i = 0; i < points; i++) values[i] = (values[i]! - others[i]!) * rise;
    put(11, values);
  }
  return grounds;
}

export function readGround(lat: number, lon: number): Ground {
  const ground = createGround();
  unpackGround(readGrounds([lat], Float64Array.of(lon)), 0, ground);
  return ground;
}
