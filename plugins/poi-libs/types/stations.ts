import { createEmptyPoi } from '../createEmptyPoi';

export const stations = createEmptyPoi('stations');
