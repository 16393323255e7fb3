const weekdayNames = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

/** Reports name no month. A day further than this from today lies beyond the month's turn. */
const mostDaysApart = 20;

/** A report may be out before the time that it bears. */
const longestLeadMs = 30 * 60_000;

interface ZuluTime {
  year: number;
  month: number;
  day: number;
  hour: number;
  minute: number;
}

function readZuluTime(group: string, isPast = false): ZuluTime {
  const match = /^(\d\d)(\d\d)(\d\d)?$/.exec(group);
  if (!match) throw new Error(`Invalid Zulu time format: ${group}`);
  const day = Number(match[1]);
  const today = new Date(Date.now() + (isPast ? longestLeadMs : 0));
  const daysAhead = day - today.getUTCDate();
  const isNextMonth = !isPast && daysAhead < -mostDaysApart;
  const months = daysAhead > (isPast ? 0 : mostDaysApart) ? -1 : Number(isNextMonth);
  return {
    year: today.getUTCFullYear(),
    month: today.getUTCMonth() + months,
    day,
    hour: Number(match[2]),
    minute: Number(match[3] ?? 0),
  };
}

const toTimestamp = ({ year, month, day, hour, minute }: ZuluTime, monthsLater = 0) =>
  Date.UTC(year, month + monthsLater, day, hour, minute);

/** A group DDHH or DDHHMM in ms. With `isPast`, a day after today is one of the month before. */
export const zuluToTimestamp = (group: string, isPast = false): number =>
  toTimestamp(readZuluTime(group, isPast));

function describeLocally(ts: number, tzOffset: number) {
  const local = new Date(ts + tzOffset * 3_600_000);
  return {
    weekday: weekdayNames[local.getUTCDay()]!,
    time: `${local.getUTCHours()}:${String(local.getUTCMinutes()).padStart(2, '0')}`,
  };
}

export function formatZuluWeekdayTime(group: string, tzOffset: number): string {
  const { weekday, time } = describeLocally(zuluToTimestamp(group), tzOffset);
  return `${weekday} ${time}`;
}

/** A period DDHH/DDHH as "Monday 12:00 till 18:00" or "Monday 12:00 till Tuesday 12:00". */
export function formatValidityPeriod(period: string, tzOffset: number): string {
  const [first = '', second = ''] = period.split('/');
  const [from, till] = [readZuluTime(first), readZuluTime(second)];
  const hasStartDay = new Date(Date.UTC(from.year, from.month, from.day)).getUTCDate() === from.day;
  const startTs = toTimestamp(from, hasStartDay ? 0 : -1);
  const endTs = toTimestamp(till, toTimestamp(till) > startTs ? 0 : 1);
  const [start, end] = [describeLocally(startTs, tzOffset), describeLocally(endTs, tzOffset)];
  const endWeekday = end.weekday === start.weekday ? '' : `${end.weekday} `;
  return `${start.weekday} ${start.time} till ${endWeekday}${end.time}`;
}
