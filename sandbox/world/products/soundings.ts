import { round, type Columns } from './forecastColumns';
import type { Model } from '../models';
import { elevationAt } from '../terrain';
import { wrapLongitude } from './trajectories';

/** A model knows only the mean height of its cell: the coarser it is, the more it misses peaks and valleys. */
export function findModelElevation({ area }: Model, lat: number, lon: number): number {
  const step = area ? 0.01 : 0.12;
  const offsets = [-2, -1, 0, 1, 2].map((count) => count * step);
  const heights = offsets.flatMap((north) =>
    offsets.map((east) => elevationAt(Math.min(Math.max(lat + north, -90), 90), wrapLongitude(lon + east))),
  );
  return heights.reduce((sum, height) => sum + height) / heights.length;
}

/** What changes from 975 down to 1000 hPa. */
const downwards: Record<string, number> = { gh: -215, temp: 1.4, dewpoint: 1.3 };

/** The maps have no level of 1000 hPa; a sounding needs it to come down to the sea. */
export function addLowestLevel(columns: Columns): Columns {
  for (const [name, values] of Object.entries(columns)) {
    const field = /^(.+)-975h$/.exec(name)?.[1];
    if (field) columns[`${field}-1000h`] = values.map((value) => round(value! + (downwards[field] ?? 0), 2));
  }
  return columns;
}
