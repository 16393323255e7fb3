/*
 * Checks the chart renderers on real canvases, by pixels and transforms, and the range and curve
 * maths by plain numbers. The canvas tests build an ImageMaker first and hand it to further
 * charts, which then draw on the same context.
 */
import { expect, test } from 'vitest';
import { monotoneControlPoints, smoothControlPoint } from './curves';
import { DayNightRenderer } from './DayNightRenderer';
import { ImageMaker } from './ImageMaker';
import { AqiCurveRenderer, findTemperatureRange } from './SmoothCurveRenderer';

const createMaker = (columns: number, tdWidth: number, height: number) =>
  new ImageMaker(document.createElement('canvas'), columns, tdWidth, height);

/**
 * getImageData ignores the transform and counts device pixels, hence the ratio; the slice drops
 * the opacity.
 */
const readPixel = ({ ctx, canvasRatio }: ImageMaker, x: number, y: number) =>
  [...ctx.getImageData(x * canvasRatio, y * canvasRatio, 1, 1).data].slice(0, 3);

test.each([
  { values: [280, 283], range: [277, 288] },
  { values: [283, 280], range: [277, 288] },
  { values: [250, 300], range: [246, 300] },
])('temperatures of $values show from $range', ({ values, range }) => {
  expect(findTemperatureRange(values)).toEqual(range);
});

test('a constant temperature lies inside a range of at least 10 K', () => {
  const [min, max] = findTemperatureRange([280]);
  expect(max - min).toBeGreaterThanOrEqual(10);
  expect(min < 280 && 280 < max).toBe(true);
});

test('charts share a canvas that is sharp on dense screens, and find back to its top', () => {
  const maker = createMaker(56, 34, 100);
  // The offsets add up to 40 CSS px, which the transform holds in device pixels. The chart's own
  // height of 20 must leave the maker's 100 as it is.
  const chart = new ImageMaker(maker).setHeight(20).setOffset(30).setOffset(10);
  expect(maker.canvas.width).toBe(Math.round(1904 * maker.canvasRatio));
  expect(maker.canvas.style.width).toBe('1904px');
  expect(maker.ctx.getTransform().f).toBe(40 * maker.canvasRatio);
  chart.resetCanvas();
  expect(maker.ctx.getTransform().f).toBe(0);
  expect(maker.h).toBe(100);
  // A gap takes the last value before it, and a leading gap the first one after it.
  expect(chart.sanitizeData([null, 3, NaN, undefined, 4])).toEqual([3, 3, 3, 3, 4]);
  expect(chart.sanitizeData([null, undefined])).toEqual([]);
  expect(() => new ImageMaker(maker.canvas, 0, 34, 100)).toThrow('Invalid arguments');
});

test('night falls and day breaks where they do within a column', () => {
  const maker = createMaker(4, 40, 10);
  // With columns 40 px wide, -0.25 means day for the first 10 px and then night, 0.25 the reverse:
  // x 85 is day and 95 night, 125 is night and 135 day.
  const chart = new DayNightRenderer(maker).render({ isDay: [1, 0, -0.25, 0.25] });
  const isDay = [20, 60, 85, 95, 125, 135].map((x) => readPixel(chart, x, 5)[0] === 248);
  expect(isDay).toEqual([true, false, true, false, false, true]);
});

test('clean air all week leaves the chart empty', () => {
  const maker = createMaker(3, 40, 50);
  new AqiCurveRenderer(maker).render([0, 0, 0]);
  // Only the upper half is read, because the white fade still covers the lower one.
  expect(maker.ctx.getImageData(0, 0, 120, 25).data.some(Boolean)).toBe(false);
});

test('curves run flat through peaks and never swing beyond their points', () => {
  const [a, b, c] = [
    { x: 0, y: 5 },
    { x: 10, y: 0 },
    { x: 20, y: 5 },
  ];
  // The middle point is an extreme, so y stays 0, while x moves by 0.2 * (20 - 0) = 4.
  expect(smoothControlPoint(a!, b!, c!)).toEqual({ x: 14, y: 0 });

  const points = [0, 0, 10, 10, 3].map((y, i) => ({ x: i * 10, y }));
  // Dropping each segment's end point leaves the controls: none, two, then one for each of the
  // other three points.
  const controls = monotoneControlPoints(points).flatMap((segment) => segment.slice(0, -1));
  expect(controls).toHaveLength(5);
  for (const { y } of controls) expect(y >= 0 && y <= 10).toBe(true);
});
