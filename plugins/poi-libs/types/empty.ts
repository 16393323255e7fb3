import { createEmptyPoi } from '../createEmptyPoi';

export const empty = createEmptyPoi('empty');
