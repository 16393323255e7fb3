import { levelWind } from '../profile/DataPoint';
import type { SoundingGraph } from './SoundingGraph';

const fiveKnots = 2.572222;
const leastGapPx = 15;

/** The geometry of a barb that points up: a pennant for 50 kt, a feather for 10 kt, half of one for 5 kt. */
export function printBarb(speed: number): string {
  let fives = Math.round(speed / fiveKnots);
  if (!fives) return '';
  let path = 'M0,0V-20';
  let y = fives === 1 ? -17 : -20;
  if (fives >= 10) {
    for (; fives >= 10; fives -= 10, y += 3) path += `M0,${y}l7.5,1.5l-7.5,1.5z`;
    y += 3;
  }
  for (; fives > 0; fives -= 2, y += 3) path += `M0,${y}l${fives > 1 ? 7.5 : 3.75},-0.75`;
  return path;
}

/** The winds that have room in the plot; a calm has no `path`. */
export function placeBarbs({ profile, yOfPoint, height }: SoundingGraph) {
  const barbs: { y: number; dir: number; path: string }[] = [];
  for (const point of profile.windData ?? profile.data) {
    const wind = levelWind(point);
    const y = Math.round(yOfPoint(point));
    const last = barbs.at(-1);
    if (!wind || y < 0 || y > height || (last && Math.abs(y - last.y) <= leastGapPx)) continue;
    barbs.push({ y, dir: wind.dir, path: printBarb(Math.min(wind.wind, 200)) });
  }
  return barbs;
}
