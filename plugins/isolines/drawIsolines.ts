import type { Curve } from './smoothLine';

/** West, north, east and south edge in world units. */
type Box = readonly [west: number, north: number, east: number, south: number];

export interface Line {
  curve: Curve;
  value: number;
  box: Box;
  color: readonly number[];
}

export interface Centre {
  letter: 'L' | 'H';
  value: number;
  x: number;
  y: number;
}

export interface Canvas {
  context: CanvasRenderingContext2D;
  width: number;
  height: number;
  /** The western edge lies in the first copy of the world. */
  view: Box;
  zoom: number;
  pixelRatio: number;
  /** The part of the width on each side where no labels go. */
  labelMargin: number;
}

interface Picture {
  lines: Line[];
  centres: Centre[];
  format: (value: number) => string;
  getColor: (value: number) => readonly number[];
}

interface Label {
  x: number;
  y: number;
  dx: number;
  dy: number;
  score: number;
}

const lastWorldCopy = 7;
const longestUnlabelled = 32;
const toColor = ([red, green, blue]: readonly number[], alpha: number) =>
  `rgba(${red}, ${green}, ${blue}, ${alpha})`;

/** Stops between two lines when the signal aborts. */
export function drawIsolines(canvas: Canvas, picture: Picture, signal: AbortSignal): void {
  const { context, zoom, pixelRatio } = canvas;
  const lineWidth = 1 + Math.max(0, Math.min(1, (zoom - 2) * 0.14));
  const unit = lineWidth * pixelRatio;
  context.lineWidth = unit;
  context.lineJoin = 'round';

  const values = [...new Set(picture.lines.map(({ value }) => value))].sort((a, b) => a - b);
  const mayLabel = ({ curve, value }: Line) =>
    zoom > 3 && curve.length > longestUnlabelled && (zoom !== 4 || values.indexOf(value) % 2 === 1);

  for (const line of picture.lines) {
    if (signal.aborted) return;
    context.strokeStyle = toColor(line.color, 0.8);
    const label = strokeLine(canvas, line, mayLabel(line));
    if (label) drawLabel(context, label, picture.format(line.value), toColor(line.color, 0.9), unit);
  }
  drawCentres(canvas, picture, unit);
}

/** Draws the line in every copy of the world that is in view and finds the best place for its label. */
function strokeLine(canvas: Canvas, { curve, box }: Line, mayLabel: boolean): Label | null {
  const { context, width, height, view, labelMargin } = canvas;
  const [west, north, east, south] = view;
  const scaleX = width / (east - west);
  const scaleY = height / (south - north);
  if (box[3] < north || box[1] > south) return null;
  const margin = labelMargin * width;
  let best: Label | null = null;

  for (let copy = -1; copy <= lastWorldCopy; copy++) {
    const isInView = box[2] + copy >= west && box[0] + copy <= east;
    if (!isInView) {
      if (copy > 0) break;
      continue;
    }
    const toX = (x: number) => (x + copy - west) * scaleX;
    const toY = (y: number) => (y - north) * scaleY;
    context.beginPath();
    context.moveTo(toX(curve[2]!), toY(curve[3]!));
    for (let i = 6; i < curve.length; i += 6) {
      const [handleX, handleY] = [toX(curve[i]!), toY(curve[i + 1]!)];
      const [x, y] = [toX(curve[i + 2]!), toY(curve[i + 3]!)];
      context.bezierCurveTo(toX(curve[i - 2]!), toY(curve[i - 1]!), handleX, handleY, x, y);
      if (!mayLabel || x <= margin || x >= width - margin || y <= 0.05 * height || y >= 0.95 * height)
        continue;
      const [dx, dy] = [x - handleX, y - handleY];
      // Text reads best where the line runs level.
      const score = Math.abs(dx) - Math.abs(dy);
      if (!best || score > best.score) best = { x, y, dx, dy, score };
    }
    context.stroke();
  }
  return best;
}

function drawLabel(
  context: CanvasRenderingContext2D,
  { x, y, dx, dy }: Label,
  text: string,
  fill: string,
  unit: number,
): void {
  context.save();
  context.translate(x, y);
  context.rotate(dx ? Math.atan(dy / dx) : Math.PI / 2);
  context.font = `${2 + 6 * unit}px sans-serif`;
  context.textAlign = 'center';
  const halfHeight = 4 * unit;
  const half = Math.max(0.9 * context.measureText(text).width, 2 * halfHeight) / 2;
  context.fillStyle = fill;
  context.beginPath();
  context.moveTo(-half, halfHeight);
  context.lineTo(half, halfHeight);
  context.bezierCurveTo(2 * half, halfHeight, 2 * half, -halfHeight, half, -halfHeight);
  context.lineTo(-half, -halfHeight);
  context.bezierCurveTo(-2 * half, -halfHeight, -2 * half, halfHeight, -half, halfHeight);
  context.fill();
  context.fillStyle = '#000';
  context.fillText(text, 0, 1 + 2 * unit);
  context.restore();
}

function drawCentres(canvas: Canvas, { centres, format, getColor }: Picture, unit: number): void {
  const { context, width, height, view } = canvas;
  const [west, north, east, south] = view;
  context.save();
  context.textAlign = 'center';
  context.shadowColor = '#000';
  context.shadowBlur = 3;
  context.shadowOffsetX = context.shadowOffsetY = 1;
  for (const { letter, value, x: worldX, y: worldY } of centres) {
    let x = ((worldX - west) * width) / (east - west);
    if (x < 0) x += width / (east - west);
    const y = ((worldY - north) * height) / (south - north);
    if (x <= 0 || x >= width || y <= 0 || y >= height) continue;
    context.fillStyle = toColor(getColor(value), 1);
    context.font = `${Math.round(16 * unit - 4)}px sans-serif`;
    context.fillText(letter, x, y - 5 * unit);
    context.font = `${Math.round(1 + 8 * unit)}px sans-serif`;
    context.fillText(format(value), x, y + 5 * unit);
  }
  context.restore();
}
