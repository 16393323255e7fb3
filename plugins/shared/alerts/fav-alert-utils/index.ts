export {
  alertStatusIcons,
  countTriggeredAlerts,
  lacksTimes,
  sortAlertsByStatus,
  triggeredColor,
  type AlertWithStatus,
  type SortedAlerts,
} from './alertStatus';
