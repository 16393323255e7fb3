import { createEmptyPoi } from '../createEmptyPoi';

export const surfspots = createEmptyPoi('surfspots');
