import { createEmptyPoi } from '../createEmptyPoi';

export const radiosonde = createEmptyPoi('radiosonde');
