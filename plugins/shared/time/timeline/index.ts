export { default as DayStrip } from './DayStrip.svelte';
export {
  formatCalendarHour,
  formatCalendarTime,
  formatClock,
  formatDuration,
  formatForecastHour,
  isToday,
} from './formatCalendarTime';
export {
  clampToForecast,
  fitToForecast,
  getForecastRange,
  getMomentOfKey,
  getMomentOfWheel,
  getStepOfKey,
} from './moves';
export { default as NowMark } from './NowMark.svelte';
export { default as TimeTrack } from './TimeTrack.svelte';
export { getForecastDays, timelineScale, type TimelineCalendar } from './timelineScale';
