import { utils } from '@kovraCore';
import type { DataPoint } from '../profile/DataPoint';
import { findPointAt, interpolateAt } from '../profile/interpolation';
import type { SoundingGraph } from './SoundingGraph';

/** The rows between which the column is smoothed: their place in it in per cent, and their pressure. */
const rowHeights = [0, 5, 11, 16.7, 25, 33.4, 50, 58.4, 66.7, 75, 83.3, 92, 98, 100];
const rowPressures = [1000, 950, 925, 900, 850, 800, 700, 600, 500, 400, 300, 200, 150, 100];
const rowIndexes = rowHeights.map((_, index) => index);
const lastRow = rowHeights.length - 1;

/** From 0 to 1. Without a model's own cover it follows the humidity, of which high clouds need more. */
function findCover({ clouds, rh }: DataPoint, height: number): number {
  if (clouds !== undefined) return clouds / 100;
  if (rh === undefined) return 0;
  const { clamp, lerp } = utils;
  const wetness = clamp((rh - lerp(60, 70, height)) * lerp(0.025, 0.038, height), 0, 1);
  return wetness ** lerp(6, 4, height) * (1 - 0.8 * height ** 0.7);
}

function computeClouds(points: DataPoint[]): number[] {
  return rowPressures.map((pressure, row) => {
    const point = row > 0 && row < lastRow && findPointAt(points, ({ level }) => -level, -pressure);
    return point ? findCover(point, rowHeights[row]! / 100) : 0;
  });
}

/** From 0 to 1, in eight steps. */
function findDensity(covers: number[], pressure: number): number {
  const place = interpolateAt(rowPressures, rowIndexes, pressure);
  if (!(place >= 0 && place <= lastRow)) return 0;
  const row = Math.floor(place);
  const at = (offset: number) => covers[utils.clamp(row + offset, 0, lastRow)]!;
  const cover = utils.cubicHermite(at(-1), at(0), at(1), at(2), place - row);
  return utils.clamp(Math.floor(10 * cover + 0.75), 0, 7) / 7;
}

/** Within so few pixels the density does not leave a value and return to it, so that not each is looked at. */
const stride = 4;

/** The stretches of the plot's height that have clouds of one density. */
export function findCloudBands(graph: SoundingGraph) {
  const { allData } = graph.profile;
  const covers = computeClouds(allData);
  const densityAt = (y: number) => findDensity(covers, graph.pressureAt(y));
  const bottom = Math.min(graph.yOfPoint(allData[0]!), graph.height);
  const bands: { y: number; height: number; density: number }[] = [];
  for (let y = Math.max(Math.round(graph.yOfPoint(allData.at(-1)!)), 0), end = y; y < bottom; y = end) {
    const density = densityAt(y);
    while (end + stride < bottom && densityAt(end + stride) === density) end += stride;
    do end++;
    while (end < bottom && densityAt(end) === density);
    if (density) bands.push({ y, height: end - y, density });
  }
  return bands;
}
