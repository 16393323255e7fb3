export { ensureUserOrganizations } from '../user-organizations/index';
export {
  dashboardEntries,
  ensureOrganizationDashboards,
  nonEmptyOrganizations,
  removeOrganizationDashboard,
  upsertOrganizationDashboard,
  type NonEmptyOrganizations,
} from './nonEmptyOrganizations';
