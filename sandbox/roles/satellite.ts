import type { Role } from '../routes';

export const satellite: Role = () => ({});
