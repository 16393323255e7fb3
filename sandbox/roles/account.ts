import type { Role } from '../routes';

export const account: Role = () => ({});
