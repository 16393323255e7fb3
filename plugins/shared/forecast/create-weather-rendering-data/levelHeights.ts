import type { Column, ForecastColumns } from './PointForecastResponse';
import { altitudeToPressure, levelToPressure, sortedPressureLevels } from './pressureLevels';

/** Adds the heights of cloud levels that come without, between those of the levels below and above. */
export function fillMissingGeopotential(
  columns: ForecastColumns,
  availableLevels: readonly string[] | undefined,
  elevation: number,
): void {
  const levels = sortedPressureLevels(availableLevels);
  levels.forEach((level, position) => {
    if (!columns[`cloud-${level}`] || columns[`gh-${level}`]) return;
    const hasHeight = (other: string) => columns[`gh-${other}`] !== undefined;
    const above = levels.slice(position + 1).find(hasHeight);
    if (!above) return;
    const below = levels.slice(0, position).findLast(hasHeight);
    const heightsAbove = columns[`gh-${above}`]!;
    const heightsBelow = below ? columns[`gh-${below}`]! : heightsAbove.map(() => elevation);
    const pressureBelow = below ? levelToPressure(below) : altitudeToPressure(elevation);
    const share =
      Math.log(pressureBelow / levelToPressure(level)) / Math.log(pressureBelow / levelToPressure(above));
    columns[`gh-${level}`] = heightsAbove.map((top, i) => {
      const bottom = heightsBelow[i] ?? null;
      return top === null || bottom === null ? null : Math.round(bottom + (top - bottom) * share);
    });
  });
}

/** Cover in per cent from which on clouds count as a ceiling. */
const ceilingCover = 50;

/** Height above the ground at which clouds begin to cover half of the sky; null without such clouds. */
export function computeCloudBase(
  columns: ForecastColumns,
  availableLevels: readonly string[] | undefined,
  elevation: number,
): Column {
  const levels = sortedPressureLevels(availableLevels);
  const read = (kind: 'cloud' | 'gh', level: string, i: number) => columns[`${kind}-${level}`]?.[i] ?? null;
  return columns.ts.map((_, i) => {
    for (const [position, level] of levels.entries()) {
      const [cover, height] = [read('cloud', level, i), read('gh', level, i)];
      if (cover === null || cover < ceilingCover || height === null || height <= elevation) continue;
      const below = levels[position - 1] ?? 'surface';
      const coverBelow = read('cloud', below, i) ?? 0;
      const heightBelow = read('gh', below, i) ?? elevation;
      // Clouds that reach down to the level below begin there.
      const share = coverBelow < ceilingCover ? (ceilingCover - coverBelow) / (cover - coverBelow) : 0;
      return Math.max(0, Math.round(heightBelow + (height - heightBelow) * share - elevation));
    }
    return null;
  });
}
