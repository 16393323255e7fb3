/*
 * Makes one shared POI object with the ident `stations`, adding no behaviour here.
 */
import { createEmptyPoi } from '../base/createEmptyPoi';

export const stations = createEmptyPoi('stations');
