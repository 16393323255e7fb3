import { createEmptyPoi } from '../createEmptyPoi';

export const cities = createEmptyPoi('cities');
