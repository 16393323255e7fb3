/** The danger of a region for a part of the day, in levels from 1 to 5; both 0 without a rating. */
export interface AvalancheRisk {
  low: number;
  high: number;
  /** The elevation between the two: metres, or a word such as "treeline". */
  threshold?: number | string;
}

interface DangerRating {
  mainValue: string;
  validTimePeriod?: string;
  elevation?: { lowerBound?: string; upperBound?: string };
}

/** By level. */
export const avalancheDangerKeys = [
  'AVAL_NO_RATING',
  'AVAL_LOW',
  'AVAL_MODERATE',
  'AVAL_CONSIDERABLE',
  'AVAL_HIGH',
  'AVAL_VERY_HIGH',
] as const;
export const avalancheDangerColors = [
  '#cccccc',
  '#ccff66',
  '#ffff00',
  '#ff9900',
  '#ff0000',
  '#e601ff',
] as const;

const mainValues = ['no_rating', 'low', 'moderate', 'considerable', 'high', 'very_high'];

function caamlDangerLevel(mainValue: string): number {
  const level = mainValue === 'no_snow' ? 0 : mainValues.indexOf(mainValue);
  if (level < 0) throw new Error(`Unknown CAAML danger rating value: ${mainValue}`);
  return level;
}

const readMetres = (bound?: string) => (bound && Number.isFinite(Number(bound)) ? Number(bound) : undefined);

/** The two neighbouring bands of elevation that hold the greatest danger stand for all. */
function splitByElevation(ratings: readonly DangerRating[]): AvalancheRisk {
  // A band above a word, such as the tree line, still lies above the band that begins in the valley.
  const findFloor = ({ lowerBound }: DangerRating['elevation'] = {}) =>
    readMetres(lowerBound) ?? (lowerBound ? -1 : -2);
  const bands = ratings
    .map(({ mainValue, elevation }) => ({ level: caamlDangerLevel(mainValue), elevation }))
    .sort((a, b) => findFloor(a.elevation) - findFloor(b.elevation));
  const levels = bands.map(({ level }) => level);
  const worst = Math.max(0, ...levels);
  if (bands.length < 2) return { low: worst, high: worst };
  const upper = Math.max(levels.indexOf(worst), 1);
  const [below, above] = [bands[upper - 1]!, bands[upper]!];
  const bound = above.elevation?.lowerBound ?? below.elevation?.upperBound;
  return { low: below.level, high: above.level, threshold: readMetres(bound) ?? bound };
}

const findWorst = (ratings: readonly DangerRating[]) =>
  Math.max(0, ...ratings.map(({ mainValue }) => caamlDangerLevel(mainValue)));

/** One risk for the whole day, or those of morning and afternoon. Throws for a danger that the scale does not know. */
export function avalancheRisksByPeriod({
  dangerRatings = [],
}: {
  dangerRatings?: readonly DangerRating[];
}): AvalancheRisk[] {
  const ratingsOf = (period: string) =>
    dangerRatings.filter(({ validTimePeriod = 'all_day' }) => validTimePeriod === period);
  const allDay = ratingsOf('all_day');
  const halves = ['earlier', 'later'].map(ratingsOf).filter((ratings) => ratings.length);
  // The ratings of a half must not hide a greater danger of the whole day.
  const parts = halves.map((half) => (findWorst(allDay) > findWorst(half) ? allDay : half));
  return (parts.length ? parts : [allDay]).map(splitByElevation);
}
