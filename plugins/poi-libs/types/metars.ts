import { createEmptyPoi } from '../createEmptyPoi';

export const metars = createEmptyPoi('metars');
