/*
 * Paints each path on a real canvas, gives the same path to `PaintedRows` and then clears the
 * boxes it answers with. Paint that remains means the boxes are too small; an area above `share`
 * means they are too large.
 */
import { expect, test } from 'vitest';
import type { Vector } from '../../shared/hazards/storm-model/index';
import { PaintedRows } from './PaintedRows';

const [width, height, lineWidth] = [200, 300, 6];

test.each<{ name: string; path: Vector[]; isFilled?: boolean; share: number }>([
  {
    name: 'a slanting line',
    path: [
      [10, 10],
      [190, 290],
    ],
    share: 0.2,
  },
  {
    name: 'a level line',
    path: [
      [-50, 150],
      [250, 150],
    ],
    share: 0.13,
  },
  {
    name: 'a triangle whose last side is the outermost',
    path: [
      [190, 20],
      [60, 150],
      [190, 280],
    ],
    isFilled: true,
    share: 0.45,
  },
  {
    name: 'an area around the whole canvas',
    path: [
      [-99, -99],
      [400, -99],
      [400, 400],
      [-99, 400],
    ],
    isFilled: true,
    share: 1,
  },
  {
    name: 'a line in another copy of the world',
    path: [
      [-900, 10],
      [-700, 290],
    ],
    share: 0,
  },
])('the boxes hold all of $name and little more', ({ path, isFilled = false, share }) => {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d')!;
  context.lineWidth = lineWidth;
  context.beginPath();
  // On an empty path the first `lineTo` only sets the starting point.
  for (const place of path) context.lineTo(...place);
  if (isFilled) {
    context.closePath();
    context.fill();
  }
  context.stroke();

  const rows = new PaintedRows(canvas, lineWidth);
  rows.addPath(path, isFilled);
  let area = 0;
  for (const { min, max } of rows.getBoxes()) {
    // Rounded outwards, since clearing a part of a pixel would leave some of its paint.
    const [left, right] = [Math.floor(min.x), Math.ceil(max.x)];
    // Rows are 19 pixels high, 300 / 16 rounded up, so the last one ends at 304, below the canvas.
    area += (right - left) * (Math.min(max.y, height) - min.y);
    context.clearRect(left, min.y, right - left, max.y - min.y);
  }
  expect(context.getImageData(0, 0, width, height).data.some(Boolean)).toBe(false);
  // The level line at 150, with a reach of 6, touches the rows 133 to 152 and 152 to 171: 38 of
  // 300 pixels, about 0.127.
  expect(area / width / height).toBeLessThanOrEqual(share);
});
