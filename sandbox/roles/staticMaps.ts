import type { Role } from '../routes';

export const staticMaps: Role = () => ({});
