import { createEmptyPoi } from '../createEmptyPoi';

export const wind = createEmptyPoi('wind');
