import { mercator } from '../geometry/CRS';
import { PointTSR } from '../geometry/PointTSR';
import type { LatLng } from '../geometry/LatLng';
import type { TesseraMap } from '../map/TesseraMap';

/** Four numbers for each position: latitude, longitude, and its pixel on the plane of zoom 0. */
const worldPixels = new WeakMap<readonly LatLng[], Float64Array>();

/**
 * Layer points at the map's zoom. The costly half of the projection is remembered for each list, since a long
 * track is projected anew at every zoom; positions that were changed meanwhile are noticed. `shiftDegrees` moves
 * all of them to another copy of the world.
 */
export function projectPositions(
  positions: readonly LatLng[],
  map: TesseraMap,
  shiftDegrees = 0,
): PointTSR[] {
  let pixels = worldPixels.get(positions);
  if (pixels?.length !== positions.length * 4) {
    pixels = new Float64Array(positions.length * 4).fill(NaN);
    worldPixels.set(positions, pixels);
  }
  const scale = 2 ** map.getZoom();
  const origin = map.getPixelOrigin().subtract([(shiftDegrees / 360) * 256 * scale, 0]);
  const points = new Array<PointTSR>(positions.length);
  for (let index = 0; index < positions.length; index++) {
    const position = positions[index]!;
    const offset = index * 4;
    if (pixels[offset] !== position.lat || pixels[offset + 1] !== position.lng) {
      const { x, y } = mercator.latLngToPoint(position, 0);
      pixels[offset] = position.lat;
      pixels[offset + 1] = position.lng;
      pixels[offset + 2] = x;
      pixels[offset + 3] = y;
    }
    points[index] = new PointTSR(
      pixels[offset + 2]! * scale - origin.x,
      pixels[offset + 3]! * scale - origin.y,
    );
  }
  return points;
}
