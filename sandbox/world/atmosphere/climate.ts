import { smoothStep } from '../curves';
import type { WorldRaster } from '../terrain';

/** Regions by centre, radius in degrees north and east, and how strong they are. */
type Region = readonly [lat: number, lon: number, north: number, east: number, strength: number];

/** Warm and cold seas against the mean of their latitude, in K. */
const seaRegions: Region[] = [
  [36, -68, 5, 12, 5],
  [44, -42, 7, 16, 4],
  [57, -12, 9, 20, 5.5],
  [68, 10, 8, 18, 7],
  [73, 35, 6, 16, 5],
  [54, -54, 9, 9, -6],
  [66, -58, 9, 8, -3],
  [36, 147, 5, 12, 4],
  [52, 156, 8, 12, -5],
  [44, 172, 8, 20, 1],
  [34, -124, 9, 6, -4],
  [56, -145, 8, 16, 3],
  [-18, -79, 14, 9, -6],
  [-4, -98, 5, 22, -3.5],
  [-24, 9, 12, 8, -5.5],
  [22, -19, 10, 6, -4],
  [2, 150, 12, 30, 1.5],
  [-34, 30, 6, 10, 3.5],
  [-28, -42, 8, 8, 2],
  [-32, 156, 8, 7, 3],
  [-48, -60, 8, 7, -3],
  [59, -86, 7, 9, -6],
  [38, 15, 7, 18, 2],
  [24, 52, 5, 5, 3],
  [24, -90, 6, 9, 2],
  [58, 20, 5, 6, -1],
];

/** Deserts and dry steppe: 1 where next to no rain falls. */
const dryRegions: Region[] = [
  [39, -3, 4, 6, 0.4],
  [-13, -77, 8, 3, 0.95],
  [23, 2, 9, 20, 1],
  [23, 24, 9, 16, 1],
  [22, 47, 9, 11, 1],
  [31, 58, 7, 10, 0.75],
  [41, 62, 6, 10, 0.7],
  [40, 84, 5, 11, 0.95],
  [43, 105, 5, 11, 0.75],
  [27, 71, 5, 5, 0.7],
  [-25, 130, 8, 15, 0.8],
  [-24, 18, 8, 6, 0.8],
  [-23, -69, 9, 3, 1],
  [-44, -69, 8, 5, 0.6],
  [33, -113, 7, 8, 0.75],
  [40, -116, 5, 6, 0.5],
  [9, 46, 7, 6, 0.65],
];

/** Draws regions onto a map of one degree a cell; `combine` joins those that overlap. */
export function drawRegions(
  regions: readonly Region[],
  combine: (sum: number, value: number) => number,
): WorldRaster {
  const width = 360;
  const height = 180;
  const values = new Float32Array(width * height);
  const far = 2.4;
  for (const [lat, lon, north, east, strength] of regions) {
    const top = Math.max(Math.ceil(89.5 - lat - far * north), 0);
    const bottom = Math.min(Math.floor(89.5 - lat + far * north), height - 1);
    const left = Math.ceil(lon + 179.5 - far * east);
    const right = Math.floor(lon + 179.5 + far * east);
    for (let y = top; y <= bottom; y++) {
      const up = (89.5 - y - lat) / north;
      for (let x = left; x <= right; x++) {
        const distance = up * up + ((x - 179.5 - lon) / east) ** 2;
        const at = y * width + ((x + 2 * width) % width);
        if (distance < far * far) values[at] = combine(values[at]!, strength * Math.exp(-distance));
      }
    }
  }
  return { width, height, values };
}

/** Lands that winds from the sea keep mild in winter, in K; negative where winter comes from the continent. */
// prettier-ignore
const mildRegions: Region[] = [
  [39, -4, 4, 7, 5], [34, -115, 5, 7, 6], [35, 52, 4, 7, 6],
  [65, -20, 4, 9, 7], [63, -51, 5, 4, 10],
  [51, 3, 11, 17, 8], [62, 9, 8, 9, 13], [46, 20, 7, 15, 4.5], [58, 28, 9, 16, 4], [50, -123, 9, 7, 8], [60, -145, 6, 14, 6],
  [42, 44, 5, 10, 3], [36, 138, 6, 5, 3], [33, 35, 5, 6, 3], [-40, -73, 10, 4, 3], [42, 124, 8, 10, -4], [64, 135, 10, 24, -14],
];

export const mildness = drawRegions(mildRegions, (sum, value) => sum + value);
export const seaAnomaly = drawRegions(seaRegions, (sum, value) => sum + value);
export const dryness = drawRegions(dryRegions, Math.max);

/** Values at the latitudes 0, 10, ... 90, joined by straight lines. */
const byLatitude = (values: readonly number[]) => (lat: number) => {
  const step = Math.min(Math.abs(lat) / 10, 8.9999);
  const i = step | 0;
  return values[i]! + (values[i + 1]! - values[i]!) * (step - i);
};

const seaMean = byLatitude([27.4, 27.2, 25.3, 21, 15.5, 9.5, 4.5, 0.5, -1.5, -1.8]);
const seaSwing = byLatitude([0.4, 0.9, 2, 3.2, 4, 3.6, 3, 2.5, 1, 0.5]);
const landMean = byLatitude([26.5, 27, 25.5, 21.5, 14.5, 6.3, -1, -10, -17, -20]);
const landSwing = byLatitude([0.5, 1.6, 5, 9, 12.5, 16, 20, 18, 15, 14]);

/** Mean temperatures at sea level in °C at a season: of the sea's surface, and of land by how far inland it lies. */
export interface Season {
  /** By latitude from the south pole, one value a degree. */
  sea: Float64Array;
  /** Land at a coast, and what it has more in the middle of a continent. */
  land: Float64Array;
  inland: Float64Array;
}

export function buildSeason(northernWinter: number): Season {
  const degrees = Float64Array.from({ length: 182 }, (_, i) => i - 90);
  const warmth = (lat: number) => (lat < 0 ? northernWinter : -northernWinter);
  return {
    sea: degrees.map((lat) => seaMean(lat) + seaSwing(lat) * warmth(lat)),
    land: degrees.map(
      (lat) => landMean(lat) + 0.42 * landSwing(lat) * warmth(lat) - 10 * smoothStep((-60 - lat) / 14),
    ),
    inland: degrees.map((lat) => 0.62 * landSwing(lat) * warmth(lat)),
  };
}
