import type { Role } from '../../routes';

/** The sample world has its visitors in Prague. */
export const ipLocation: Role = () => ({
  'GET /services/umisteni': () => ({ body: { ll: [50.088, 14.42], country: 'cz', city: 'Prague' } }),
});
