import { createEmptyPoi } from '../createEmptyPoi';

export const kitespots = createEmptyPoi('kitespots');
