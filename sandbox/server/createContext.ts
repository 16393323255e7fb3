import { createAccounts } from '../users/accounts';
import { createGallery } from '../gallery';
import { createOrganizations } from '../users/organizations';
import type { SandboxContext } from './routes';
import { createUploads } from '../uploads/createUploads';

/** What the roles of one sandbox share, by the given clock. */
export const createContext = (now: () => number): SandboxContext => ({
  now,
  accounts: createAccounts(now),
  organizations: createOrganizations(now),
  gallery: createGallery(),
  uploads: createUploads(now),
});
