/*
 * Fills the area under a smoothed temperature curve and returns the scale from value to height,
 * even when there is nothing to draw. Readings become canvas points, and one shape is filled
 * twice: first with colour, then to erase part of that colour. A last pass erases towards both
 * sides.
 */
import { utils } from '@kovraCore';
import { readNumber, type Column } from '../create-weather-rendering-data/index';
import {
  colorGradientToCanvas,
  drawCurve,
  smoothPoints,
  tempFillColors,
  whiteFadeGradient,
} from '../image-renderers/index';

/** Distance over which the curve fades at both sides. */
const sideFadePx = 10;
const extraPoints = 4;

/** A soft curve of the temperature behind the strip's days. Gives its value scale. */
export function drawTemperatureBackground(
  canvas: HTMLCanvasElement,
  x: Pick<utils.Scale, 'get'>,
  ts: readonly number[],
  temperatures: Column,
  width: number,
  height: number,
  minTs: number,
): utils.Scale {
  const ratio = utils.canvasRatio;
  const known = ts.flatMap((time, i) => {
    const value = readNumber(temperatures, i);
    return value === null ? [] : [{ time, value }];
  });
  const values = known.map(({ value }) => value);
  // The domain starts one below the lowest value, so readings that are all 280 still span 279 to
  // 280.
  const y = utils.scaleLinear({
    domain: [Math.min(...values) - 1, Math.max(...values)],
    range: [height, 0],
  });
  // Setting the size also resets the context, so the erasing mode left by an earlier draw does not
  // carry over.
  canvas.width = Math.round(width * ratio);
  canvas.height = Math.round(height * ratio);
  const ctx = utils.getChartContext(canvas);
  if (!ctx || !known.length) return y;

  const points = known.map(({ time, value }) => ({ x: x.get(time) * ratio, y: y.get(value) * ratio }));
  const repeat = (point: (typeof points)[number], direction: 1 | -1) =>
    Array.from({ length: extraPoints }, (_, i) => ({
      x: point.x + direction * 3 * ratio * (i + 1),
      y: point.y,
    }));
  points.push(...repeat(points.at(-1)!, 1));
  // Repeats run outwards, so on the left they are reversed to keep x rising.
  if (minTs === ts[0]) points.unshift(...repeat(points[0]!, -1).reverse());
  smoothPoints(points);

  const [first, last] = [1, points.length - 2];
  const bottom = height * ratio;
  const drawShape = () => {
    ctx.beginPath();
    ctx.moveTo(points[first]!.x, bottom);
    ctx.lineTo(points[first]!.x, points[first]!.y);
    drawCurve(ctx, points, first, last);
    ctx.lineTo(points[last]!.x, bottom);
    ctx.closePath();
    ctx.fill();
  };
  ctx.fillStyle = colorGradientToCanvas(ctx, y, tempFillColors);
  drawShape();

  ctx.globalCompositeOperation = 'destination-out';
  ctx.fillStyle = whiteFadeGradient(ctx, bottom, 0, 1);
  drawShape();
  const sides = ctx.createLinearGradient(0, 0, canvas.width, 0);
  // A width of 100 gives 0.1 for each side; below 20 the cap of 0.5 keeps the stops in order.
  const share = Math.min(sideFadePx / width, 0.5);
  sides.addColorStop(0, '#fff');
  sides.addColorStop(share, 'rgba(255,255,255,0)');
  sides.addColorStop(1 - share, 'rgba(255,255,255,0)');
  sides.addColorStop(1, '#fff');
  ctx.fillStyle = sides;
  ctx.fillRect(0, 0, canvas.width, canvas.height);
  return y;
}
