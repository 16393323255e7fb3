export {
  alertStatusIcons,
  countTriggeredAlerts,
  sortAlertsByStatus,
  type AlertWithStatus,
  type SortedAlerts,
} from './alertStatus';
