export {
  addDashboardItem,
  checkDashboardAlert,
  copyDashboardItem,
  deleteDashboardItem,
  duplicateDashboardItem,
  loadGroupTrash,
  loadOrganizationTrash,
  refreshDynamicUpload,
  reorderDashboardItems,
  restoreDashboardItem,
  subscribeDashboardAlert,
  unsubscribeDashboardAlert,
  updateDashboardItem,
} from './dashboardItems';
export {
  createDashboard,
  deleteDashboard,
  fetchDashboard,
  fetchGroupDashboards,
  readCachedOrganizationDashboards,
  refreshOrganizationDashboards,
  updateDashboard,
} from './dashboards';
export { dropFromMirror, mirrorDashboardWithItems, mirrorItem, readMirroredDashboard } from './mirror';
export type {
  DashboardItemContent,
  DashboardItemRecord,
  DashboardItemServiceFields,
  DashboardItemType,
  DashboardRecord,
  DashboardWithItems,
  OrganizationDashboardEntry,
  OrganizationRecord,
  OrganizationTrash,
} from './records';
