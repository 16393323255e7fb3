import { format, trans, utils } from '@kovraCore';
import {
  avalancheProblemKeys,
  type AvalancheBulletinResponse,
  type AvalancheProblem,
} from '../shared/hazards/avalanche-utils/index';
import { followClock } from '../shared/state/live-metric/index';
import { writeDay } from '../shared/time/write-day/index';
import { createOffsetReader } from '../shared/time/zone-offset/index';

/** The pane has headings of its own: one that opens a text goes, the others become bold paragraphs. Filters nothing. */
export const flattenHeadings = (html: string): string =>
  html
    .replace(/^\s*<h([1-6])\b[^>]*>.*?<\/h\1>\s*/is, '')
    .replace(/<h[1-6]\b[^>]*>/gi, '<p><b>')
    .replace(/<\/h[1-6]>/gi, '</b></p>');

/** A type that the app does not know is named by its own words. */
export function nameProblem(problemType = ''): string {
  const key = problemType ? avalancheProblemKeys.get(problemType) : 'AVAL_PROBLEM_UNKNOWN';
  return key ? trans.t[key] : problemType.split('_').map(utils.capitalize).join(' ');
}

/** The one border that bulletins give by its name. */
const treeline = 'treeline';

/** A border in metres, or in the user's words. */
export function nameBorder(border: number | string): string {
  if (border === treeline) return trans.t.AVAL_TREELINE;
  return /^\d+$/.test(`${border}`) ? `${format.thousands(border)}m` : `${border}`;
}

/** The name of the treeline bends with what is said of it. */
export function describeSide(side: 'above' | 'below', border: number | string): string {
  const { t } = trans;
  const isAbove = side === 'above';
  if (border === treeline) return isAbove ? t.AVAL_ABOVE_TREELINE : t.AVAL_BELOW_TREELINE;
  return utils.template(isAbove ? t.AVAL_ABOVE : t.AVAL_BELOW, { height: nameBorder(border) });
}

export function describeElevation({
  lowerBound = '',
  upperBound = '',
}: AvalancheProblem['elevation'] = {}): string {
  if (lowerBound && upperBound) {
    const values = { lower: nameBorder(lowerBound), upper: nameBorder(upperBound) };
    return utils.template(trans.t.AVAL_BETWEEN, values);
  }
  if (lowerBound) return describeSide('above', lowerBound);
  return upperBound && describeSide('below', upperBound);
}

/** Where the day has two halves, a problem of the whole day stands in both. */
export function arrangeProblems(
  problems: readonly AvalancheProblem[],
): { problem: AvalancheProblem; partOfDay?: string }[] {
  const of = (period: string) => problems.filter(({ validTimePeriod }) => validTimePeriod === period);
  const [earlier, later] = [of('earlier'), of('later')];
  const allDay = problems.filter((problem) => !earlier.includes(problem) && !later.includes(problem));
  if (allDay.length === problems.length) return problems.map((problem) => ({ problem }));
  return [
    ...[...earlier, ...allDay].map((problem) => ({ problem, partOfDay: trans.t.MORNING })),
    ...[...later, ...allDay].map((problem) => ({ problem, partOfDay: trans.t.AFTERNOON })),
  ];
}

/** "Today", or such as "Monday 3". */
export function nameDay(ts: number, readOffset: (ts: number) => number): string {
  const readClock = (time: number) => utils.toLocalTime(time, readOffset(time));
  const isToday = readClock(ts).yearMonthDay === readClock(Date.now()).yearMonthDay;
  return isToday ? trans.t.TODAY : writeDay(readClock(ts), true);
}

/** The day of a bulletin: many are valid from the evening before. */
export function nameValidDay({ bulletin, tzInfo }: AvalancheBulletinResponse): string | undefined {
  const { startTime, endTime } = bulletin.validTime ?? {};
  if (startTime === undefined || endTime === undefined) return undefined;
  return nameDay((startTime + endTime) / 2, createOffsetReader(tzInfo ?? {}));
}

/** Such as "Monday 3, 17:00". */
export function describeLocalTime(ts: number, offsetHours: number): string {
  followClock();
  const local = utils.toLocalTime(ts, offsetHours);
  return `${writeDay(local, true)}, ${format.getHoursFunction()(local.h, local.m)}`;
}
