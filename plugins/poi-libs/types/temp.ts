import { createEmptyPoi } from '../createEmptyPoi';

export const temp = createEmptyPoi('temp');
