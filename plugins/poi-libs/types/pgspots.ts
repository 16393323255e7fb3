import { createEmptyPoi } from '../createEmptyPoi';

export const pgspots = createEmptyPoi('pgspots');
