import type { Role } from '../routes';

export const radar: Role = () => ({});
