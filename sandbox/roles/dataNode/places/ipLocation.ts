import type { Role } from '../../../server/routes';

/** The sample world has its visitors in Bern. */
export const ipLocation: Role = () => ({
  'GET /services/umisteni': () => ({ body: { ll: [46.948, 7.447], country: 'CH', city: 'Bern' } }),
});
