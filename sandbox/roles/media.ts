import { joinRoles, type Role } from '../routes';

const subjects: Role[] = [];

/** The media host: pictures and videos that screens show. Each subject has a file in `media/`. */
export const media = joinRoles(subjects);
