export {
  findCurrentTideIndex,
  formatTideTime,
  formatTideValue,
  type TideEntry,
  getTideEventName,
} from './tides';
