import { createEmptyPoi } from '../createEmptyPoi';

export const favs = createEmptyPoi('favs');
