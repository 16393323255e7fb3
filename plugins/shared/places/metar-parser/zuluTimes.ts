const weekdayNames = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

/** Reports name no month. A day further than this from today lies beyond the month's turn. */
const mostDaysApart = 20;

/** A report may be out before the time that it bears, and the device's clock may be slow. */
const longestLeadMs = 2 * 3_600_000;

/** Hours from UTC to the clocks of a place: always the same, or those at a time. */
export type TzOffset = number | ((ts: number) => number);

interface ZuluTime {
  day: number;
  hour: number;
  minute: number;
  /** From the present month. */
  months: number;
}

function toTimestamp({ day, hour, minute, months }: ZuluTime): number {
  const today = new Date();
  return Date.UTC(today.getUTCFullYear(), today.getUTCMonth() + months, day, hour, minute);
}

/** Not every month has a 31st. */
const hasDay = (time: ZuluTime) =>
  new Date(toTimestamp({ ...time, hour: 0, minute: 0 })).getUTCDate() === time.day;

function readZuluTime(group: string, isPast = false): ZuluTime {
  const match = /^(\d\d)(\d\d)(\d\d)?$/.exec(group);
  if (!match) throw new Error(`Invalid Zulu time format: ${group}`);
  const time = { day: Number(match[1]), hour: Number(match[2]), minute: Number(match[3] ?? 0), months: 0 };
  if (isPast) {
    const latest = Date.now() + longestLeadMs;
    const inMonths = [1, 0, -1, -2].map((months) => ({ ...time, months }));
    return inMonths.find((past) => hasDay(past) && toTimestamp(past) <= latest) ?? time;
  }
  const daysAhead = time.day - new Date().getUTCDate();
  if (Math.abs(daysAhead) > mostDaysApart) time.months = -Math.sign(daysAhead);
  return time;
}

/** A group DDHH or DDHHMM in ms. With `isPast`, it is the last such time before the present. */
export const zuluToTimestamp = (group: string, isPast = false): number =>
  toTimestamp(readZuluTime(group, isPast));

function describeLocally(ts: number, tzOffset: TzOffset) {
  const hours = typeof tzOffset === 'number' ? tzOffset : tzOffset(ts);
  const local = new Date(ts + hours * 3_600_000);
  return {
    weekday: weekdayNames[local.getUTCDay()]!,
    time: `${local.getUTCHours()}:${String(local.getUTCMinutes()).padStart(2, '0')}`,
  };
}

export function formatZuluWeekdayTime(group: string, tzOffset: TzOffset): string {
  const { weekday, time } = describeLocally(zuluToTimestamp(group), tzOffset);
  return `${weekday} ${time}`;
}

/** A period DDHH/DDHH as "Monday 12:00 till 18:00" or "Monday 12:00 till Tuesday 12:00". */
export function formatValidityPeriod(period: string, tzOffset: TzOffset): string {
  const [first = '', second = ''] = period.split('/');
  const [from, till] = [readZuluTime(first), readZuluTime(second)];
  if (!hasDay(from)) from.months--;
  const startTs = toTimestamp(from);
  if (toTimestamp(till) <= startTs) till.months++;
  const endTs = toTimestamp(till);
  const [start, end] = [describeLocally(startTs, tzOffset), describeLocally(endTs, tzOffset)];
  const endWeekday = end.weekday === start.weekday ? '' : `${end.weekday} `;
  return `${start.weekday} ${start.time} till ${endWeekday}${end.time}`;
}
