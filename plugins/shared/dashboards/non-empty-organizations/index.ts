export {
  dashboardEntries,
  ensureUserOrganizations,
  nonEmptyOrganizations,
  removeOrganizationDashboard,
  upsertOrganizationDashboard,
  type NonEmptyOrganizations,
} from './nonEmptyOrganizations';
