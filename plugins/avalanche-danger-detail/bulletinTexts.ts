import { Calendar, format, trans, utils } from '@kovraCore';
import { avalancheProblemKeys, type AvalancheProblem } from '../shared/hazards/avalanche-utils/index';
import { followClock } from '../shared/state/live-metric/index';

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

export function describeElevation(elevation: AvalancheProblem['elevation']): string {
  const [lower, upper] = [elevation?.lowerBound, elevation?.upperBound].map((bound = '') =>
    /^\d+$/.test(bound) ? `${format.thousands(bound)}m` : bound,
  );
  const { t } = trans;
  if (lower && upper) return utils.template(t.AVAL_BETWEEN, { lower, upper });
  const height = lower || upper;
  return height ? utils.template(lower ? t.AVAL_ABOVE : t.AVAL_BELOW, { height }) : '';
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

/** Such as "Monday 3, 17:00". */
export function describeLocalTime(ts: number, offsetHours: number): string {
  followClock();
  const { weekDay, day, h, m } = utils.toLocalTime(ts, offsetHours);
  return `${trans.t[Calendar.weekdays[weekDay]!]} ${day}, ${format.getHoursFunction()(h, m)}`;
}
