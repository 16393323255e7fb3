export { default as DayStrip } from './DayStrip.svelte';
export {
  formatCalendarHour,
  formatCalendarTime,
  formatClock,
  formatDuration,
  isToday,
} from './formatCalendarTime';
export { clampToForecast, fitToForecast, getFullHour, getMomentOfKey, getMomentOfWheel } from './moves';
export { default as NowMark } from './NowMark.svelte';
export { default as TimeTrack } from './TimeTrack.svelte';
export { getForecastDays, timelineScale, type TimelineCalendar } from './timelineScale';
