import { expect, test } from 'vitest';
import { accumulate } from './accumulations';
import { hourMs } from '../atmosphere/systems';

const ts = Date.UTC(2026, 10, 3, 8);
const points = 33;

test('sums of times that follow one another add up, also when they end between two steps', () => {
  const tile = { z: 3, x: 4, y: 2 };
  const [first, second, both] = [
    accumulate(ts, 25, tile, points),
    accumulate(ts + 25 * hourMs, 25, tile, points),
    accumulate(ts, 50, tile, points),
  ];
  expect(Math.max(...both.precipitation)).toBeGreaterThan(5);
  both.precipitation.forEach((sum, i) => {
    expect(first.precipitation[i]! + second.precipitation[i]!).toBeCloseTo(sum, 1);
    expect(both.gust[i]!).toBeGreaterThanOrEqual(first.gust[i]! - 0.01);
  });
});

test.each([12, 240])('sums of %i hours have no seam at the 180th meridian', (hours) => {
  const west = accumulate(ts, hours, { z: 2, x: 3, y: 1 }, points);
  const east = accumulate(ts, hours, { z: 2, x: 0, y: 1 }, points);
  for (let row = 0; row < points; row++) {
    const start = row * points;
    expect(west.precipitation[start + points - 1]).toBeCloseTo(east.precipitation[start]!, 1);
    expect(west.gust[start + points - 1]).toBeCloseTo(east.gust[start]!, 1);
  }
});
