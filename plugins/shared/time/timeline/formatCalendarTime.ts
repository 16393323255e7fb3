import { format, trans, utils, type StoredCalendar } from '@kovraCore';
import { followClock } from '../../state/live-metric/index';
import { writeDay } from '../write-day/index';
import type { TimelineCalendar } from './timelineScale';

/** The local hour of a moment, with its minutes where they count. */
export function formatClock(ts: number, hasMinutes = false): string {
  followClock();
  const date = new Date(ts);
  return format.getHoursFunction()(date.getHours(), (hasMinutes && date.getMinutes()) || undefined);
}

/** The local hour of a moment; `end` is the last one that the calendar covers. */
export function formatCalendarHour(end: number, ts: number, hasMinutes = false): string {
  return ts > end ? trans.t.FAR_FUTURE : formatClock(ts, hasMinutes);
}

/** Weekday, day of the month and hour, such as Mon 21 - 15:00; the hour alone before the calendar's first day. */
export function formatCalendarTime({ start, end }: TimelineCalendar, ts: number, hasMinutes = false): string {
  const hour = formatCalendarHour(end, ts, hasMinutes);
  if (ts < start || ts > end) return hour;
  // The calendar's days have 24 hours each; the date's own name is right when clocks change, too.
  const date = new Date(ts);
  return `${writeDay({ weekDay: date.getDay(), day: date.getDate() })} - ${hour}`;
}

/**
 * The hour of the forecast whose weather stands for a moment, such as 15:00 or, `hasDay`, Mon 21 - 15:00. Whatever names the time
 * of the map's weather names this one.
 */
export function formatForecastHour(
  calendar: TimelineCalendar & Pick<StoredCalendar, 'getStep'>,
  ts: number,
  hasDay = false,
): string {
  if (ts > calendar.end) return trans.t.FAR_FUTURE;
  const hour = calendar.getStep(ts);
  // In some zones the last one lies half an hour after the end.
  return hasDay ? formatCalendarTime({ ...calendar, end: Infinity }, hour, true) : formatClock(hour, true);
}

/** Days and hours, such as 1d 12h; short durations have minutes. */
export function formatDuration(durationMs: number): string {
  const days = Math.floor(durationMs / utils.tsDay);
  const hours = Math.floor(durationMs / utils.tsHour) % 24;
  const minutes = days === 0 && hours < 5 ? Math.floor(durationMs / utils.tsMinute) % 60 : 0;
  const { t } = trans;
  const text = days > 0 ? t.DURATION_D_H : minutes > 0 ? t.DURATION_H_M : t.DURATION_HOURS;
  return utils.template(text, { days, hours, minutes });
}

export const isToday = (ts: number): boolean => new Date(ts).toDateString() === new Date().toDateString();
