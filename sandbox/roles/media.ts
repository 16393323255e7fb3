import { joinRoles, type Role } from '../server/routes';
import { albums } from './media/albums';
import { articleMedia } from './media/articleMedia';
import { outsidePages } from './media/outsidePages';
import { uploadedFiles } from './media/uploadedFiles';
import { worldThumbnail } from './media/worldThumbnail';

const subjects: Role[] = [albums, articleMedia, outsidePages, uploadedFiles, worldThumbnail];

/** The media host: pictures and videos that screens show. Each subject has a file in `media/`. */
export const media = joinRoles(subjects);
