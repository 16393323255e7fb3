export {
  areOrganizationsAsked,
  ensureUserOrganizations,
  refreshUserOrganizations,
  userOrganizations,
  type LoadStatus,
  type UserOrganizations,
} from './userOrganizations';
