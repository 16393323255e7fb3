/*
 * Builds a PoiType whose methods do nothing, leaving the map untouched.
 */
import type { PoiIdent } from '@kovraCore';
import type { PoiType } from './PoiType';

export function createEmptyPoi(ident: PoiIdent): PoiType {
  return { ident, activate() {}, deactivate() {}, redraw() {} };
}
