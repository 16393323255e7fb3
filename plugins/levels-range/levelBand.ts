import { rootScope, type LevelIdent } from '@kovraCore';

const heightWithoutLevels = 30_000;

/** Feet. */
const getHeight = (level: LevelIdent) => rootScope.levelsData[level]?.[3] ?? 0;

/** The height in feet of the slider's upper end. */
export const getTopHeight = (levels: readonly LevelIdent[]): number =>
  Math.max(0, ...levels.map(getHeight)) || heightWithoutLevels;

/** The level nearest to a place on the slider in percent, the earlier in the list on equal distance. */
export function findLevel(levels: readonly LevelIdent[], percent: number): LevelIdent | undefined {
  const height = (percent / 100) * getTopHeight(levels);
  const distanceOf = (level: LevelIdent) => Math.abs(getHeight(level) - height);
  const [first, ...others] = levels;
  return others.reduce((best, level) => (distanceOf(level) < distanceOf(best!) ? level : best), first);
}

/** Where the ends of a band such as `850h-300h` stand on the slider in percent. */
export function findPlaces(levels: readonly LevelIdent[], band: string): [lower: number, upper: number] {
  const [lower = '', upper = lower] = band.split('-');
  const getPlace = (level: string) =>
    Math.min(100, (100 * getHeight(level as LevelIdent)) / getTopHeight(levels));
  return [getPlace(lower), getPlace(upper)];
}

/** The height of a level in metres and in feet, or as a flight level. */
export function getHeightTexts(level: LevelIdent | undefined): [metres: string, feet: string] {
  const texts = level && rootScope.levelsData[level]?.[1];
  const [metres = '', feet = ''] = (texts ?? '').split(' ');
  return [metres, feet];
}
