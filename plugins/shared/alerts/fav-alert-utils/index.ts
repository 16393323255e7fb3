export {
  alertStatusIcons,
  countTriggeredAlerts,
  sortAlertsByStatus,
  triggeredColor,
  type AlertWithStatus,
  type SortedAlerts,
} from './alertStatus';
