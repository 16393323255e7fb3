export {
  alertStatusIcons,
  lacksTimes,
  sortAlertsByStatus,
  triggeredColor,
  type AlertWithStatus,
  type SortedAlerts,
} from './alertStatus';
export { followTriggeredAlerts } from './followTriggeredAlerts.svelte';
