/*
 * Makes one shared POI object with the ident `empty`, adding no behaviour here.
 */
import { createEmptyPoi } from '../base/createEmptyPoi';

export const empty = createEmptyPoi('empty');
