export { ensureUserOrganizations } from '../user-organizations/index';
export {
  dashboardEntries,
  nonEmptyOrganizations,
  removeOrganizationDashboard,
  upsertOrganizationDashboard,
  type NonEmptyOrganizations,
} from './nonEmptyOrganizations';
