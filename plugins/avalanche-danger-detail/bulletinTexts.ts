import { format, trans, utils } from '@kovraCore';
import type { AvalancheProblem } from '../shared/hazards/avalanche-utils/index';

const weekdays = ['SUN', 'MON', 'TUE', 'WED', 'THU', 'FRI', 'SAT'] as const;

/** The pane has headings of its own: one that opens a text goes, the others become bold paragraphs. Filters nothing. */
export const flattenHeadings = (html: string): string =>
  html
    .replace(/^\s*<h([1-6])\b[^>]*>.*?<\/h\1>\s*/is, '')
    .replace(/<h[1-6]\b[^>]*>/gi, '<p><b>')
    .replace(/<\/h[1-6]>/gi, '</b></p>');

export const nameProblem = (problemType?: string): string =>
  problemType?.split('_').map(utils.capitalize).join(' ') || 'Unknown';

export function describeElevation(elevation: AvalancheProblem['elevation']): string {
  const [lower, upper] = [elevation?.lowerBound, elevation?.upperBound].map((bound = '') =>
    /^\d+$/.test(bound) ? `${format.thousands(bound)}m` : bound,
  );
  if (lower && upper) return `From ${lower} to ${upper}`;
  return lower ? `Above ${lower}` : upper ? `Below ${upper}` : '';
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
  const { weekDay, day, h, m } = utils.toLocalTime(ts, offsetHours);
  return `${trans.t[weekdays[weekDay]!]} ${day}, ${format.getHoursFunction()(h, m)}`;
}
