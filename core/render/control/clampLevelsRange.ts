/*
 * Narrows a range of levels to those that a layer has, by comparing heights; a layer without
 * levels gets the range back unchanged.
 */
import { type LayerIdent, layers } from '../../catalogue/layers';
import { type LevelIdent, levelsData } from '../../foundation/page/rootScope';

/**
 * An unknown level counts as height 0.
 */
const getFeet = (level: string): number => levelsData[level as LevelIdent]?.[3] ?? 0;

/** The part of a range such as `850h-300h` that the layer covers, as its nearest levels. */
export function clampLevelsRange(ident: LayerIdent, range: string): string {
  const { levels } = layers[ident];
  if (!levels?.length) return range;
  const heights = levels.map(getFeet);
  const [lowest, highest] = [Math.min(...heights), Math.max(...heights)];
  const [from = '', to = ''] = range.split('-');
  return [from, to]
    .map((level) => {
      const wanted = Math.max(lowest, Math.min(highest, getFeet(level)));
      const distances = heights.map((height) => Math.abs(height - wanted));
      // The heights keep the order of the levels, so the index fits both; on a tie the first
      // listed wins.
      return levels[distances.indexOf(Math.min(...distances))]!;
    })
    .join('-');
}
