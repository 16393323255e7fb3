import {
  formatCalendarHour,
  formatCalendarTime,
  type TimelineCalendar,
} from '../../shared/time/timeline/index';

/** When a trip passes a place. One under way may have begun before the calendar, whose hours stand without a day else. */
export const formatPassage = (calendar: TimelineCalendar, ts: number): string =>
  formatCalendarTime({ ...calendar, start: -Infinity }, ts, true);

/** Over the days of the calendar the hour is enough, but for a departure before them. */
export const formatDeparture = (calendar: TimelineCalendar, ts: number): string =>
  ts < calendar.start ? formatPassage(calendar, ts) : formatCalendarHour(calendar.end, ts, true);
