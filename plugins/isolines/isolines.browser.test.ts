/*
 * Checks the level that lines are drawn at, the smoothing of curves and the placing of labels. The
 * curve tests read the flat array that `smoothLine` returns, and the last one passes such curves
 * to `drawIsolines` on a real canvas, which is why it needs a browser.
 */
import type { FullRenderingParams } from '@kovraCore';
import { expect, test } from 'vitest';
import { drawIsolines, overlap, type LabelArea } from './drawIsolines';
import { getIsolinesLevel } from './isolinesFile';
import { smoothLine } from './smoothLine';

test.each([
  ['gh', 'surface', 'gfs', '975h'],
  ['gh', '100m', 'ecmwf', '950h'],
  ['gh', '500h', 'ecmwf', '500h'],
  ['temp', '975h', 'ecmwf', 'surface'],
  ['temp', '850h', 'ecmwf', '850h'],
  ['pressure', '850h', 'ecmwf', 'surface'],
])('%s at %s of %s is drawn at %s', (isolinesType, level, product, expected) => {
  expect(getIsolinesLevel({ isolinesType, level, product } as FullRenderingParams)).toBe(expected);
});

/**
 * Picks x and y of the vertices, which stand between their two handles.
 */
const getVertices = (curve: Float64Array) =>
  Array.from({ length: curve.length / 6 }, (_, i) => [...curve.subarray(6 * i + 2, 6 * i + 4)]);

test('an open line keeps its ends and has no corners', () => {
  // Points are latitude before longitude: longitude 0 becomes x 0.5, and 36 becomes 0.5 + 36 / 360
  // = 0.6.
  const curve = smoothLine([0, 0, 0, 36, 30, 72, 30, 108]);
  const [first, second] = getVertices(curve);
  expect(first).toEqual([0.5, 0.5]);
  expect(second![0]).toBeCloseTo(0.6, 2);
  const [beforeX, beforeY, x, y, afterX, afterY] = curve.subarray(6, 12) as unknown as number[];
  // Cross product of the steps into and out of the second vertex; it is 0 when both handles lie on
  // one straight line through it.
  const turn = (x! - beforeX!) * (afterY! - y!) - (y! - beforeY!) * (afterX! - x!);
  expect(turn).toBeCloseTo(0, 12);
});

test('a line that closes beyond the date line is smooth where it closes', () => {
  // The last longitude is the first plus 360, so the line ends one world further east.
  const curve = smoothLine([0, 170, 10, 290, 0, 410, -10, 470, 0, 530]);
  const [first, last] = [curve.subarray(0, 6), curve.subarray(-6)];
  // Even places hold x, which must differ by exactly one world; y must be equal. Comparing the
  // handles too proves the smoothness, not just the meeting of the ends.
  expect(
    [...last].map((value, i) => value - first[i]! - (i % 2 ? 0 : 1)).every((d) => Math.abs(d) < 1e-9),
  ).toBe(true);
});

test('points that lie on one another give numbers', () => {
  expect(smoothLine([10, 10, 10, 10, 10, 10]).every(Number.isFinite)).toBe(true);
});

test('values stand on their lines where they cover neither names nor centres nor one another', () => {
  const level = (lat: number) => Array.from({ length: 20 }, (_, i) => [lat, i * 10 - 95]).flat();
  const lines = [10, 9, 8].map((lat) => ({
    curve: smoothLine(level(lat)),
    value: lat,
    box: [0, 0, 1, 1] as const,
    color: [255, 255, 255],
  }));
  // Covers x from 50 to 350 and y from 150 to 230.
  const name: LabelArea = { x: 200, y: 190, halfWidth: 150, halfHeight: 40 };
  const canvas = {
    context: document.createElement('canvas').getContext('2d')!,
    ...{ width: 800, height: 400, zoom: 5, pixelRatio: 1, labelMargin: 0.05 },
    view: [0.3, 0.4, 0.7, 0.6] as const,
    isTaken: (area: LabelArea) => overlap(area, name),
  };
  // Where the H below lands: (0.5 - 0.3) / 0.4 * 800 = 400 and (0.475 - 0.4) / 0.2 * 400 = 150.
  const centre: LabelArea = { x: 400, y: 150, halfWidth: 8, halfHeight: 12 };
  const centres = [{ letter: 'H' as const, value: 12, x: 0.5, y: 0.475 }];
  const picture = { lines, centres, format: String, getColor: () => [0, 0, 0] };
  const labels = drawIsolines(canvas, picture, new AbortController().signal);
  // Without this count, the loop below would also pass if no label had found a place.
  expect(labels).toHaveLength(3);
  for (const label of labels) {
    expect([name, centre, ...labels].filter((other) => other !== label && overlap(other, label))).toEqual([]);
  }
});
