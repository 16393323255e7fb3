import { joinRoles, type Role } from '../routes';
import { outsidePages } from './media/outsidePages';
import { worldThumbnail } from './media/worldThumbnail';

const subjects: Role[] = [outsidePages, worldThumbnail];

/** The media host: pictures and videos that screens show. Each subject has a file in `media/`. */
export const media = joinRoles(subjects);
