import type { Role } from '../routes';

export const weatherImages: Role = () => ({});
