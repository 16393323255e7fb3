import { utils } from '@kovraCore';
import { levelWind } from '../profile/DataPoint';
import { roundPixels, type SoundingGraph } from './SoundingGraph';

const fiveKnots = 2.572222;
const leastGapPx = 15;

/**
 * The geometry of a barb that stands on a place and points to where the wind comes from: a pennant for 50 kt, a feather
 * for 10 kt, half of one for 5 kt.
 */
export function printBarb(speed: number, { x = 0, y = 0, dir = 0 } = {}): string {
  let fives = Math.round(speed / fiveKnots);
  if (!fives) return '';
  const [cos, sin] = [Math.cos(utils.deg2rad(dir)), Math.sin(utils.deg2rad(dir))];
  const print = (left: number, top: number) => `${roundPixels(left)},${roundPixels(top)}`;
  const from = (up: number) => `M${print(x + up * sin, y - up * cos)}`;
  const line = (right: number, down: number) =>
    `l${print(right * cos - down * sin, right * sin + down * cos)}`;

  let path = from(0) + line(0, -20);
  let up = fives === 1 ? 17 : 20;
  if (fives >= 10) {
    for (; fives >= 10; fives -= 10, up -= 3) path += `${from(up)}${line(7.5, 1.5)}${line(-7.5, 1.5)}z`;
    up -= 3;
  }
  for (; fives > 0; fives -= 2, up -= 3) path += from(up) + line(fives > 1 ? 7.5 : 3.75, -0.75);
  return path;
}

/**
 * The parts of barbs that are to be filled. Without the lines, which have nothing to fill, the GPU does it in a fraction of
 * the time.
 */
export const pickPennants = (barbs: string): string => barbs.match(/M[^M]*z/g)?.join('') ?? '';

/** The winds that have room in the plot, in a column at `x`; a calm has no `path`. */
export function placeBarbs({ profile, yOfPoint, height }: SoundingGraph, x = 0) {
  const barbs: { y: number; path: string }[] = [];
  for (const point of profile.windData ?? profile.data) {
    const wind = levelWind(point);
    const y = Math.round(yOfPoint(point));
    const last = barbs.at(-1);
    if (!wind || y < 0 || y > height || (last && Math.abs(y - last.y) <= leastGapPx)) continue;
    barbs.push({ y, path: printBarb(Math.min(wind.wind, 200), { x, y, dir: Math.round(wind.dir) }) });
  }
  return barbs;
}
