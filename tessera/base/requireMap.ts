import { NoMapError } from './NoMapError';
import type { FacadeLayer } from './FacadeLayer';
import type { TesseraMap } from '../map/TesseraMap';

/** The map that shows the layer; `caller` names the operation in the error when there is none. */
export function requireMap(layer: FacadeLayer, caller: string): TesseraMap {
  const map = layer.tesseraMap;
  if (!map) throw new NoMapError(caller);
  return map;
}
