import type { Role } from '../routes';

export const webSite: Role = () => ({});
