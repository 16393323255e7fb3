import { createEmptyPoi } from '../createEmptyPoi';

export const firespots = createEmptyPoi('firespots');
