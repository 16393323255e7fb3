export {
  cancelCloseTimer,
  closeMobilePicker,
  getPickerParams,
  mobilePickerPoiTypes,
  pickerSettingsShown,
  restartCloseTimer,
  startCloseTimer,
} from './mobilePicker';
export {
  findCurrentTideIndex,
  formatTideTime,
  formatTideValue,
  type TideEntry,
  getTideEventName,
} from './tides';
