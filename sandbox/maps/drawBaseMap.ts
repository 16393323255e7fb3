import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { findCells, traceLand, traceLines, traceRings, type TileView } from './drawLines';
import { encodeAlphaPng, type Packing } from './encodeAlphaPng';

/** `simple` has fewer and thicker lines, to be read under radar and satellite pictures. */
export type BaseMapStyle = 'darkmap' | 'simple';

const ink: [number, number, number] = [16, 20, 32];
const inkAt = (alpha: number) => `rgba(${ink.join()},${alpha})`;

/** Which rivers and borders of states a zoom shows: everything up to this rank. */
const riverRanks = [-1, -1, -1, -1, 0, 1, 1, 2, 2, 3, 4, 4];
const stateRanks = [-1, -1, -1, -1, 3, 5, 6, 7, 8, 9, 11, 11];

function stroke(context: SKRSContext2D, width: number, alpha: number, trace: () => void) {
  if (!alpha) return;
  context.beginPath();
  trace();
  context.lineWidth = width;
  context.strokeStyle = inkAt(alpha);
  context.stroke();
}

/** `packing` is the effort put into a small file, from 1 to 9. */
export function drawBaseMap(
  style: BaseMapStyle,
  view: TileView,
  countries: 'countries' | 'indian',
  packing?: Packing,
) {
  const canvas = createCanvas(view.size, view.size);
  const context = canvas.getContext('2d');
  context.lineJoin = 'round';
  context.lineCap = 'round';
  const cells = findCells(view);
  const zoom = Math.min(view.z, 11);
  const unit = view.size / 256;
  const isSimple = style === 'simple';
  const bold = isSimple ? 1.5 : 1;
  const islands = Math.max(view.z - 1, 1);
  const lakes = view.z - (isSimple ? 4 : 2);

  if (!isSimple) {
    stroke(context, 0.7 * unit, 0.32, () => traceLines(context, cells, 'rivers', riverRanks[zoom]));
    stroke(context, 0.7 * unit, 0.42, () => traceLines(context, cells, 'states', stateRanks[zoom]));
  }
  if (lakes >= 0) {
    context.beginPath();
    traceRings(context, cells, 'lakes', lakes);
    context.fillStyle = inkAt(0.12);
    context.fill('evenodd');
    stroke(context, 0.8 * unit, 0.5, () => traceLines(context, cells, 'lakes', lakes));
  }
  // A wide faint line under the fine one sets coasts and borders off from busy colours.
  stroke(context, 3.5 * bold * unit, 0.1, () => {
    traceLines(context, cells, 'shores', islands);
    traceLines(context, cells, countries);
  });
  stroke(context, 1 * bold * unit, 0.78, () => traceLines(context, cells, countries));
  stroke(context, 1.1 * bold * unit, 0.82, () => traceLines(context, cells, 'shores', islands));
  return encodeAlphaPng(context.getImageData(0, 0, view.size, view.size).data, view.size, ink, packing);
}

/** Alpha 255 on land, 0 on water. */
export function drawLandMask(view: TileView) {
  const canvas = createCanvas(view.size, view.size);
  const context = canvas.getContext('2d');
  context.beginPath();
  traceLand(context, findCells(view));
  context.fill('evenodd');
  return encodeAlphaPng(context.getImageData(0, 0, view.size, view.size).data, view.size, [0, 0, 0]);
}
