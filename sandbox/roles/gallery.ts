import type { Role } from '../routes';

export const gallery: Role = () => ({});
