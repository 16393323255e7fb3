import { createEmptyPoi } from '../createEmptyPoi';

export const tide = createEmptyPoi('tide');
