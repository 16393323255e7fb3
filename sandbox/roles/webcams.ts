import type { Role } from '../routes';

export const webcams: Role = () => ({});
