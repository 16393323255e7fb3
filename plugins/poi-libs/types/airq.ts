import { createEmptyPoi } from '../createEmptyPoi';

export const airq = createEmptyPoi('airq');
