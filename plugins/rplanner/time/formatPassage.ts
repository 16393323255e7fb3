import { formatCalendarTime, type TimelineCalendar } from '../../shared/time/timeline/index';

/** When a trip passes a place. One under way may have begun before the calendar, whose hours stand without a day else. */
export const formatPassage = (calendar: TimelineCalendar, ts: number): string =>
  formatCalendarTime({ ...calendar, start: -Infinity }, ts, true);
