import { createEmptyPoi } from '../createEmptyPoi';

export const cams = createEmptyPoi('cams');
