import type { Role } from '../routes';

export const tiles: Role = () => ({});
