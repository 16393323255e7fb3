export { getCapAlerts, type CapAlertRecord, type CapAlertsResponse } from './capAlerts';
export { capAlertSpan } from './capAlertSpan';
export { getCapAlertTile, tileExtent, type CapAlertFeature, type CapAlertTile } from './capAlertTile';
export {
  capDisplayWindow,
  isInCapDisplayWindow,
  setCapDisplayWindow,
  todayMidnight,
  warningsNow,
} from './capDisplayWindow';
export { capEventIcon } from './capEventIcon';
export {
  capSeverityColors,
  capSeverityName,
  capSeverityOrder,
  getCapSeverityRank,
  type CapSeverity,
} from './capSeverity';
