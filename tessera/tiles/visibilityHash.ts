/*
 * Reduces a view to one signed 32-bit number. A tile rectangle and its zoom, or the covering
 * options followed by the camera's numbers, become a list whose order matters, and the list is
 * hashed byte by byte.
 */
import { getCameraNumbers, type EngineCamera } from '../engine';
import type { TileRectangle } from './tileCoords';
import type { CoveringOptions } from './VisibilityTree';

/** The same view always has the same hash, so that nothing needs to be worked out again for it. */
export function visibilityHash(bounds: TileRectangle, zoom: number): number;
export function visibilityHash(camera: EngineCamera, options: CoveringOptions): number;
export function visibilityHash(view: TileRectangle | EngineCamera, second: number | CoveringOptions): number;
export function visibilityHash(view: TileRectangle | EngineCamera, second: number | CoveringOptions): number {
  if (typeof second === 'number') {
    const { min, max } = view as TileRectangle;
    return hashNumbers([min.x, min.y, max.x, max.y, second]);
  }
  const { tileSize = 0, minzoom = 0, maxzoom = 0 } = second;
  // Each switch has its own bit, so roundZoom with reparseOverscaled gives 2 | 4 = 6.
  const flags =
    (second.forceConstantZoom ? 1 : 0) |
    (second.roundZoom ? 2 : 0) |
    (second.reparseOverscaled ? 4 : 0) |
    (second.calculateTileZoom ? 8 : 0);
  return hashNumbers([tileSize, flags, minzoom, maxzoom, ...getCameraNumbers(view as EngineCamera)]);
}

function hashNumbers(numbers: number[]): number {
  const bytes = new DataView(new ArrayBuffer(numbers.length * 8));
  // The fixed little-endian order makes the hash independent of the machine.
  numbers.forEach((number, index) => bytes.setFloat64(index * 8, number, true));
  let hash = 7;
  for (let index = 0; index < bytes.byteLength; index++) {
    // Starting from 7, a zero byte gives 31 × 7 = 217; larger results wrap round.
    hash = (Math.imul(31, hash) + bytes.getUint8(index)) | 0;
  }
  return hash;
}
