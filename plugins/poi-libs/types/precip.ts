import { createEmptyPoi } from '../createEmptyPoi';

export const precip = createEmptyPoi('precip');
