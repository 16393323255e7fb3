/*
 * Draws lines of equal value, their labels and the highs and lows on a 2D canvas. `drawIsolines`
 * places the centres first, then strokes line after line, while `strokeLine` looks along each
 * curve for the best free place for a label. Labels wait until the lines are stroked and centres
 * come last, so that no line crosses them. Curves, boxes and `view` are in world units; areas and
 * labels are in canvas pixels.
 */
import type { Curve } from './smoothLine';

/** West, north, east and south edge in world units. */
type Box = readonly [west: number, north: number, east: number, south: number];

export interface Line {
  /**
   * Six numbers for each vertex, as x and y: the handle before it, the vertex itself, the handle
   * after it.
   */
  curve: Curve;
  value: number;
  /**
   * Decides which copies are drawn, so it must enclose the whole curve.
   */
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
  /** Whether something else that has to be read stands there. */
  isTaken: (area: LabelArea) => boolean;
}

/** What a label covers, in canvas pixels. */
export interface LabelArea {
  x: number;
  y: number;
  halfWidth: number;
  halfHeight: number;
}

interface Picture {
  lines: Line[];
  centres: Centre[];
  format: (value: number) => string;
  /**
   * Serves the centres only; lines bring their own color.
   */
  getColor: (value: number) => readonly number[];
}

interface Label extends LabelArea {
  angle: number;
  score: number;
}

type MeasureLabel = (x: number, y: number, angle: number) => LabelArea;

const lastWorldCopy = 7;
/**
 * Counts numbers in a curve, not pixels: at six a vertex, a line needs at least six vertices for a
 * label.
 */
const longestUnlabelled = 32;
/** Page pixels between two places that are tried for a label. */
const placeDistance = 30;
const mostPlaces = 24;

const toColor = ([red, green, blue]: readonly number[], alpha: number) =>
  `rgba(${red}, ${green}, ${blue}, ${alpha})`;

/**
 * Areas that merely touch do not overlap: half widths of 10 with middles 20 apart give false.
 */
export const overlap = (first: LabelArea, second: LabelArea): boolean =>
  Math.abs(first.x - second.x) < first.halfWidth + second.halfWidth &&
  Math.abs(first.y - second.y) < first.halfHeight + second.halfHeight;

/** Stops between two lines when the signal aborts. Gives the places of the labels. */
export function drawIsolines(canvas: Canvas, picture: Picture, signal: AbortSignal): LabelArea[] {
  const { context, zoom, pixelRatio } = canvas;
  // Grows from 1 at zoom 2 to 2 a little past zoom 9; zoom 5 gives 1.42.
  const lineWidth = 1 + Math.max(0, Math.min(1, (zoom - 2) * 0.14));
  const unit = lineWidth * pixelRatio;
  context.lineWidth = unit;
  context.lineJoin = 'round';
  // Set before the loop, because `measureText` and the later `drawLabel` calls must use the same
  // font.
  context.font = `${2 + 6 * unit}px sans-serif`;
  context.textAlign = 'center';

  const values = [...new Set(picture.lines.map(({ value }) => value))].sort((a, b) => a - b);
  // At zoom 4 only every second distinct value gets a label: of 1000, 1004 and 1008 that is 1004.
  const mayLabel = ({ curve, value }: Line) =>
    zoom > 3 && curve.length > longestUnlabelled && (zoom !== 4 || values.indexOf(value) % 2 === 1);

  const labels: Label[] = [];
  const drawLabels: (() => void)[] = [];
  const centres = placeCentres(canvas, picture.centres, unit);
  const isTaken = (area: LabelArea) =>
    [...labels, ...centres].some((other) => overlap(other, area)) || canvas.isTaken(area);
  for (const line of picture.lines) {
    if (signal.aborted) return [];
    context.strokeStyle = toColor(line.color, 0.8);
    if (!mayLabel(line)) {
      strokeLine(canvas, line);
      continue;
    }
    const text = picture.format(line.value);
    const halfHeight = 4 * unit;
    const halfText = Math.max(0.9 * context.measureText(text).width, 2 * halfHeight) / 2;
    // The round ends in `drawLabel` bulge to 1.75 times `halfText`: a text 20 pixels wide at unit
    // 1 gives 9 and 15.75.
    const halfLength = 1.75 * halfText;
    // Gives the upright box around the turned label; at a right angle length and height have
    // swapped.
    const measure: MeasureLabel = (x, y, angle) => {
      const [along, across] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
      return {
        x,
        y,
        halfWidth: along * halfLength + across * halfHeight,
        halfHeight: across * halfLength + along * halfHeight,
      };
    };
    const label = strokeLine(canvas, line, measure, isTaken);
    if (!label) continue;
    labels.push(label);
    drawLabels.push(() => drawLabel(context, label, text, halfText, toColor(line.color, 0.9), unit));
  }
  for (const draw of drawLabels) draw();
  drawCentres(context, centres, picture, unit);
  return labels;
}

/** Draws the line in every copy of the world that is in view and finds the best place for its label. */
function strokeLine(
  canvas: Canvas,
  { curve, box }: Line,
  measure?: MeasureLabel,
  isTaken: Canvas['isTaken'] = () => false,
): Label | null {
  const { context, width, height, view, pixelRatio, labelMargin } = canvas;
  const [west, north, east, south] = view;
  const scaleX = width / (east - west);
  const scaleY = height / (south - north);
  if (box[3] < north || box[1] > south) return null;
  const margin = labelMargin * width;
  let best: Label | null = null;

  /** `dx` and `dy` lead along the line; text reads best where it runs level. */
  const consider = (x: number, y: number, dx: number, dy: number) => {
    if (!measure || x <= margin || x >= width - margin || y <= 0.05 * height || y >= 0.95 * height) return;
    // The steps are not normalised, so long level segments win: (10, 2) scores 8, (3, 0) only 3.
    const score = Math.abs(dx) - Math.abs(dy);
    if (best && score <= best.score) return;
    // `atan` stays within a quarter turn either way, so text is never upside down. A `dx` of 0 is
    // set apart, since 0 / 0 would give NaN.
    const angle = dx ? Math.atan(dy / dx) : Math.PI / 2;
    const area = measure(x, y, angle);
    if (!isTaken(area)) best = { ...area, angle, score };
  };

  // Copy -1 brings in the part of a line that reaches past the eastern edge of the world.
  for (let copy = -1; copy <= lastWorldCopy; copy++) {
    const isInView = box[2] + copy >= west && box[0] + copy <= east;
    if (!isInView) {
      // Copies -1 and 0 may lie west of the view while later ones are in it, so only a miss after
      // them ends the search.
      if (copy > 0) break;
      continue;
    }
    const toX = (x: number) => (x + copy - west) * scaleX;
    const toY = (y: number) => (y - north) * scaleY;
    let [fromX, fromY] = [toX(curve[2]!), toY(curve[3]!)];
    context.beginPath();
    context.moveTo(fromX, fromY);
    for (let i = 6; i < curve.length; i += 6) {
      const [startX, startY] = [toX(curve[i - 2]!), toY(curve[i - 1]!)];
      const [endX, endY] = [toX(curve[i]!), toY(curve[i + 1]!)];
      const [x, y] = [toX(curve[i + 2]!), toY(curve[i + 3]!)];
      context.bezierCurveTo(startX, startY, endX, endY, x, y);
      // Without `measure` the length stays 0, so no places are tried.
      const length = measure ? Math.hypot(x - fromX, y - fromY) / pixelRatio : 0;
      const places = Math.min(mostPlaces, Math.ceil(length / placeDistance));
      // Part 0 is left out, being the end of the segment before. A segment of 100 page pixels gets
      // 4 places: at 1/4, 1/2, 3/4 and its end.
      for (let place = 1; place <= places; place++) {
        const [placeX, dx] = followCurve(fromX, startX, endX, x, place / places);
        const [placeY, dy] = followCurve(fromY, startY, endY, y, place / places);
        consider(placeX, placeY, dx, dy);
      }
      [fromX, fromY] = [x, y];
    }
    context.stroke();
  }
  return best;
}

/** One coordinate on a cubic Bézier curve, and a third of its change there, as the handles tell it at the ends. */
function followCurve(from: number, start: number, end: number, to: number, part: number): [number, number] {
  const rest = 1 - part;
  return [
    rest ** 3 * from + 3 * rest ** 2 * part * start + 3 * rest * part ** 2 * end + part ** 3 * to,
    rest ** 2 * (start - from) + 2 * rest * part * (end - start) + part ** 2 * (to - end),
  ];
}

function drawLabel(
  context: CanvasRenderingContext2D,
  { x, y, angle }: Label,
  text: string,
  half: number,
  fill: string,
  unit: number,
): void {
  context.save();
  context.translate(x, y);
  context.rotate(angle);
  const halfHeight = 4 * unit;
  context.fillStyle = fill;
  context.beginPath();
  context.moveTo(-half, halfHeight);
  context.lineTo(half, halfHeight);
  context.bezierCurveTo(2 * half, halfHeight, 2 * half, -halfHeight, half, -halfHeight);
  context.lineTo(-half, -halfHeight);
  context.bezierCurveTo(-2 * half, -halfHeight, -2 * half, halfHeight, -half, halfHeight);
  context.fill();
  context.fillStyle = '#000';
  // The baseline lies below the middle, so that the text sits at half the height of the shape.
  context.fillText(text, 0, 1 + 2 * unit);
  context.restore();
}

interface PlacedCentre extends LabelArea {
  centre: Centre;
}

/** The centres in every copy of the world that is in view, with what their letters and values cover. */
function placeCentres({ width, height, view }: Canvas, centres: Centre[], unit: number): PlacedCentre[] {
  const [west, north, east, south] = view;
  const worldWidth = width / (east - west);
  return centres.flatMap((centre) => {
    const y = ((centre.y - north) * height) / (south - north);
    if (y <= 0 || y >= height) return [];
    // Distance in worlds from the western edge to the first copy east of it, from 0 to just under
    // 1.
    const fromWest = centre.x - west - Math.floor(centre.x - west);
    // A view 2.5 worlds wide with `fromWest` 0.2 gets ceil(2.3) = 3 copies, at 0.2, 1.2 and 2.2. A
    // centre beyond the eastern edge gets none.
    const copies = Math.max(0, Math.ceil(width / worldWidth - fromWest));
    return Array.from({ length: copies }, (_, copy) => ({
      centre,
      x: (fromWest + copy) * worldWidth,
      y,
      halfWidth: 11 * unit,
      halfHeight: 17 * unit,
    }));
  });
}

function drawCentres(
  context: CanvasRenderingContext2D,
  centres: PlacedCentre[],
  { format, getColor }: Picture,
  unit: number,
): void {
  // Keeps the shadow and fonts out of whatever is drawn on this context next.
  context.save();
  context.shadowColor = '#000';
  context.shadowBlur = 3;
  context.shadowOffsetX = context.shadowOffsetY = 1;
  for (const { centre, x, y } of centres) {
    context.fillStyle = toColor(getColor(centre.value), 1);
    context.font = `${Math.round(16 * unit - 4)}px sans-serif`;
    context.fillText(centre.letter, x, y - 5 * unit);
    context.font = `${Math.round(1 + 8 * unit)}px sans-serif`;
    context.fillText(format(centre.value), x, y + 5 * unit);
  }
  context.restore();
}
