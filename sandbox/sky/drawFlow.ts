import { carryPlaces } from '../world/atmosphere/airmass';
import { encodePng } from '../world/data-tiles/encodePng';
import { toMercatorY } from '../world/mercator';
import { getTilePlaces, readPixelRow, tilePx, type Tile } from './tileGrid';

export interface FlowOrder extends Tile {
  ts: number;
  stepMs: number;
  /** The bytes 0 to 255 span a tile's side divided by this. */
  quantization: number;
}

const points = 33;

/** Tells for each pixel how far the wind carries it east and south within a step, as bytes around the middle. */
function forEachMotion(order: FlowOrder, visit: (row: number, column: number, x: number, y: number) => void) {
  const from = getTilePlaces(order, points);
  const [lats, lons] = [from.lats.slice(), from.lons.slice()];
  carryPlaces(order.ts, order.ts + order.stepMs, lats, lons);
  const values = new Float64Array(points ** 2 * 2);
  for (let i = 0; i < lats.length; i++) {
    values[2 * i] = (lons[i]! - from.lons[i]!) / 360;
    values[2 * i + 1] = toMercatorY(lats[i]!) - toMercatorY(from.lats[i]!);
  }
  const scale = 2 ** order.z * order.quantization;
  // Nothing but zeros would mean that the motion is not known.
  const toByte = (motion: number) => Math.min(Math.max(Math.round(255 * (0.5 + motion * scale)), 2), 255);
  const line = new Float64Array(tilePx * 2);
  for (let row = 0; row < tilePx; row++) {
    readPixelRow({ values, points, stride: 2 }, row, line);
    for (let column = 0; column < tilePx; column++) {
      visit(row, column, toByte(line[2 * column]!), toByte(line[2 * column + 1]!));
    }
  }
}

/** The motion towards east in the upper half, towards south in the lower one. */
export function drawRadarFlow(order: FlowOrder): Promise<Buffer> {
  const bytes = new Uint8Array(2 * tilePx ** 2);
  forEachMotion(order, (row, column, x, y) => {
    bytes[row * tilePx + column] = x;
    bytes[(row + tilePx) * tilePx + column] = y;
  });
  return encodePng(bytes, tilePx, 2 * tilePx, 1);
}

/** The motion towards south on the left, towards east on the right; above of the visible band, below of the infrared. */
export function drawSatelliteFlow(order: FlowOrder): Promise<Buffer> {
  const bytes = new Uint8Array(4 * tilePx ** 2);
  forEachMotion(order, (row, column, x, y) => {
    bytes[2 * row * tilePx + column] = y;
    bytes[2 * row * tilePx + tilePx + column] = x;
  });
  bytes.copyWithin(bytes.length / 2, 0, bytes.length / 2);
  return encodePng(bytes, 2 * tilePx, 2 * tilePx, 1);
}
