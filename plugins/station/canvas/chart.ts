import { utils, type Color } from '@kovraCore';
import { monotoneControlPoints, type CurvePoint } from '../../shared/forecast/image-renderers/index';
import type { Segment, Values } from '../record/ObservationResponse';
import { forEachSegment, lastTimestamp, seriesMax, seriesMin } from '../record/series';
import type { StationViewModel } from '../record/viewModel';
import { Labels } from './Labels';

/** What every renderer draws on, in CSS px. */
export interface Chart {
  ctx: CanvasRenderingContext2D;
  x: utils.Scale;
  model: StationViewModel;
  labels: Labels;
}

export interface Series {
  ts: number[];
  values: Values;
}

/** A report without neighbours is drawn this wide. */
export const loneReportPx = 5;

/** Gives the canvas its size, which clears it, and draws in the same step. */
export function paint(
  canvas: HTMLCanvasElement,
  { width, height, x }: Pick<StationViewModel, 'width' | 'height' | 'x'>,
  model: StationViewModel,
  draw: (chart: Chart) => void,
): void {
  const ctx = utils.getChartContext(canvas);
  if (!ctx) throw new Error('Cannot initialize canvas context!');
  canvas.width = Math.round(width * utils.canvasRatio);
  canvas.height = Math.round(height * utils.canvasRatio);
  ctx.scale(utils.canvasRatio, utils.canvasRatio);
  ctx.lineJoin = 'round';
  const labels = new Labels();
  draw({ ctx, x, model, labels });
  labels.draw(ctx, x.get(lastTimestamp(model.obsData)) - 2);
}

/**
 * From the values to the px of a band. A series that hardly moves fills only part of it, at least `leastSpan` being
 * shown: it must not look like a storm, nor vanish.
 */
export function createBandScale(
  values: Values,
  top: number,
  height: number,
  { leastSpan, below = 0, floor = -Infinity }: { leastSpan: number; below?: number; floor?: number },
): utils.Scale {
  const [min, max] = [seriesMin(values) - below, seriesMax(values)];
  const span = Math.max(max - min, leastSpan);
  const from = Math.max((min + max - span) / 2, floor);
  return utils.scaleLinear({ domain: [from, from + span], range: [top + height, top] });
}

/** The points of each observed stretch, without the missing values. */
export function listRuns(x: utils.Scale, y: utils.Scale, { ts, values }: Series, segments: Segment[]) {
  const runs: CurvePoint[][] = [];
  forEachSegment(segments, ts, (first, last) => {
    const points: CurvePoint[] = [];
    for (let i = first; i <= last; i++) {
      if (values[i] !== null) points.push({ x: x.get(ts[i]!), y: y.get(values[i]!) });
    }
    const [from, to] = [points[0], points.at(-1)];
    if (!from || !to) return;
    if (from !== to) runs.push(points);
    else runs.push([-0.5, 0.5].map((side) => ({ x: from.x + side * loneReportPx, y: from.y })));
  });
  return runs;
}

/** Goes on through the points with a curve that never swings beyond them. */
export function smoothCurve(path: Path2D, points: CurvePoint[]): Path2D {
  for (const [a, b, c] of monotoneControlPoints(points)) {
    if (b && c) path.bezierCurveTo(a.x, a.y, b.x, b.y, c.x, c.y);
    else if (b) path.quadraticCurveTo(a.x, a.y, b.x, b.y);
    else path.lineTo(a.x, a.y);
  }
  return path;
}

/** The area between a curve and a level, or another curve. */
export function areaUnder(points: CurvePoint[], bottom: number | CurvePoint[]): Path2D {
  const edge = Array.isArray(bottom)
    ? bottom
    : [points[0]!, points.at(-1)!].map(({ x }) => ({ x, y: bottom }));
  return smoothCurve(smoothCurve(new Path2D(), points), edge.toReversed());
}

export function strokeCurve(
  ctx: CanvasRenderingContext2D,
  points: CurvePoint[],
  style: string | CanvasGradient,
  width: number,
  dash: number[] = [],
): void {
  ctx.strokeStyle = style;
  ctx.lineWidth = width;
  ctx.setLineDash(dash);
  ctx.stroke(smoothCurve(new Path2D(), points));
  ctx.setLineDash([]);
}

/** The values at the start, the middle and the end of the cell that ends at a report; neighbours meet at their mean. */
export function stripGradientStops(values: Values, i: number): [number, number, number] | null {
  const [before, after] = [values[i - 1], values[i + 1]];
  const value = values[i] ?? before ?? after;
  if (value == null) return null;
  const meet = (neighbour?: number | null) => (neighbour ? (value + neighbour) / 2 : value);
  return [meet(before), value, meet(after)];
}

interface StripOptions {
  colors: Color;
  top: number;
  height: number;
  /** Taken from each channel. */
  darken?: number;
  segments?: Segment[];
  isShown?: (index: number) => boolean;
}

/** A band in the colours of a series. It is one row of pixels, stretched: a gradient for each report costs far more. */
export function drawStrip({ ctx, x, model }: Chart, { ts, values }: Series, options: StripOptions): void {
  const { colors, top, height, darken = 0, segments = model.segments, isShown } = options;
  const row = new ImageData(Math.ceil(ctx.canvas.width / utils.canvasRatio), 1);
  const paintCell = (i: number, left: number, right: number) => {
    const stops = (isShown?.(i) ?? true) && stripGradientStops(values, i);
    if (!stops) return;
    for (let px = Math.max(Math.round(left), 0); px < Math.min(Math.round(right), row.width); px++) {
      const way = (2 * (px + 0.5 - left)) / (right - left) - 1;
      const [red, green, blue] = colors.RGBA(utils.lerp(stops[1], stops[way < 0 ? 0 : 2], Math.abs(way)));
      row.data.set([red - darken, green - darken, blue - darken, 255], px * 4);
    }
  };
  forEachSegment(segments, ts, (first, last) => {
    const start = x.get(ts[first]!);
    if (first === last) paintCell(first, start - loneReportPx / 2, start + loneReportPx / 2);
    for (let i = first + 1; i <= last; i++) paintCell(i, x.get(ts[i - 1]!), x.get(ts[i]!));
  });
  const source = Object.assign(document.createElement('canvas'), { width: row.width, height: 1 });
  source.getContext('2d', { willReadFrequently: true })?.putImageData(row, 0, 0);
  ctx.imageSmoothingEnabled = false;
  ctx.drawImage(source, 0, top, row.width, height);
}

/** Bars that stand on the scale's 0, one for every value above it. */
export function drawBars(
  { ctx, x }: Chart,
  y: utils.Scale,
  { ts, values }: Series,
  width: number,
  getColor: (index: number) => string,
): void {
  const base = y.get(0);
  values.forEach((value, i) => {
    if (!value || value < 0) return;
    const height = Math.max(base - y.get(value), 1);
    ctx.fillStyle = getColor(i);
    ctx.fillRect(Math.round(x.get(ts[i]!) - width / 2), base - height, width, height);
  });
}
