export { default as DayStrip } from './DayStrip.svelte';
export { formatCalendarHour, formatCalendarTime, formatDuration, isToday } from './formatCalendarTime';
export { getMomentOfKey } from './getMomentOfKey';
export { getForecastDays, timelineScale, type TimelineCalendar } from './timelineScale';
