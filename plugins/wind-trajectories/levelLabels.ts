/*
 * Gives each level its colour and its names, long for the tooltip and short for the line's end.
 * The short one follows the user's unit of altitude at the time of the call.
 */
import { format, rootScope, trans, type LevelIdent } from '@kovraCore';
import { liveMetric } from '../shared/state/live-metric/index';

export const levelColors: Record<LevelIdent, string> = {
  surface: 'rgb(0, 220, 80)',
  '100m': 'rgb(0, 220, 150)',
  '975h': 'rgb(0, 215, 210)',
  '950h': 'rgb(0, 185, 255)',
  '925h': 'rgb(0, 130, 255)',
  '900h': 'rgb(30, 90, 255)',
  '850h': 'rgb(75, 60, 255)',
  '800h': 'rgb(120, 30, 255)',
  '700h': 'rgb(165, 20, 255)',
  '600h': 'rgb(205, 20, 255)',
  '500h': 'rgb(240, 20, 235)',
  '400h': 'rgb(255, 20, 170)',
  '300h': 'rgb(255, 20, 105)',
  '250h': 'rgb(255, 40, 40)',
  '200h': 'rgb(255, 90, 0)',
  '150h': 'rgb(255, 145, 0)',
  '10h': 'rgb(255, 200, 0)',
};

const { levels, levelsData } = rootScope;

/**
 * Relies on the order of rootScope.levels; 700h itself does not count as upper.
 */
export const isUpperLevel = (level: LevelIdent): boolean => levels.indexOf(level) > levels.indexOf('700h');

export const describeLevel = (level: LevelIdent): string =>
  level === 'surface' ? trans.t.SFC : `${levelsData[level][0]} (${levelsData[level][1]})`;

/**
 * In feet, round hundreds from 10,000 become flight levels: 34,000 gives FL340, while 12,150 stays
 * in feet. In metres, 12,000 gives 12km.
 */
export function getLevelLabel(level: LevelIdent): string {
  if (level === 'surface') return trans.t.SFC;
  const [, , metres, feet] = levelsData[level];
  if (liveMetric('altitude').metric === 'ft') {
    return feet >= 10_000 && feet % 100 === 0 ? `FL${feet / 100}` : `${format.thousands(feet)}ft`;
  }
  return metres >= 10_000 ? `${metres / 1000}km` : `${format.thousands(metres)}m`;
}
