import { rootScope, trans } from '@kovraCore';
import { getLevelAltitude } from '../model/mapLevel';

type Level = rootScope.LevelIdent;

const getLabel = (level: Level) =>
  level === 'surface' ? trans.t.DST_SURFACE : rootScope.levelsData[level]?.[1].split(' ').at(-1);

/** A range of levels as the choices name it. */
export const describeRange = (levelsRange: string): string =>
  [...new Set(levelsRange.split('-'))].map((level) => getLabel(level as Level)).join(' - ');

/** The ranges of levels that end where the present one does, each with its `levelsRange` as key. */
export function listDangerRanges(levelsRange: string, lowest: Level): { key: string; value: string }[] {
  const top = levelsRange.split('-').at(-1) as Level;
  if (!Object.hasOwn(rootScope.levelsData, top)) return [];
  const bottoms: [Level, string | undefined][] = [
    [lowest, getLabel(lowest)],
    ['700h', 'FL100'],
    ['500h', 'FL180'],
    ['300h', 'FL280'],
  ];
  return bottoms
    .filter(([bottom], i) => (!i || bottom !== lowest) && getLevelAltitude(bottom) < getLevelAltitude(top))
    .map(([bottom, label]) => ({ key: `${bottom}-${top}`, value: `${label} - ${getLabel(top)}` }));
}
