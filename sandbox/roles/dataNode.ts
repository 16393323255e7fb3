import type { Role } from '../routes';

/** The data node answers for many subjects; each has a file in `dataNode/` that gives its routes. */
export const dataNode: Role = () => ({});
