/*
 * Checks the geodesic formulas against known lengths and bearings, then the lines that
 * `densifyRing` builds on them: equal steps, dashes and the cut at the 180th meridian.
 */
import { expect, test } from 'vitest';
import { densifyRing } from './densifyRing';
import { vincentyInverse } from './vincenty';

const at = (lat: number, lng: number) => ({ lat, lng });
const solid = { steps: 40, dash: 1, wrap: false };

// The last row takes the fallback for an iteration that does not settle: half the equator, π ×
// 6378137 m, with a final bearing of 0.
test.each([
  ['the equator', at(0, 0), at(0, 10), 1113194.908, 90, 90],
  ['middle latitudes', at(50, 14), at(51, 15), 131935.963, 32.145, 32.917],
  ['the way back', at(51, 15), at(50, 14), 131935.963, -147.083, -147.855],
  ['a quarter meridian', at(0, 0), at(90, 0), 10001965.729, 0, 0],
  ['nearly opposite points', at(0, 0), at(0.5, 179.5), 20037508.343, 45, 0],
])('length and bearings of %s', (_, from, to, distance, initialBearing, finalBearing) => {
  // Distances can be compared exactly because they are rounded to the millimetre.
  expect(vincentyInverse(from, to)).toEqual({
    distance,
    initialBearing: expect.closeTo(initialBearing, 2),
    finalBearing: expect.closeTo(finalBearing, 2),
  });
});

test('a segment is cut into equal steps that end at its end, and repeated points add nothing', () => {
  const [from, to] = [at(51.47, -0.45), at(40.64, -73.78)];
  const [ring] = densifyRing([from, from, to], solid);
  // 40 steps have 41 ends; the repeated start adds no point.
  expect(ring).toHaveLength(41);
  // Null means that both points coincide, which counts as no distance.
  expect(vincentyInverse(ring!.at(-1)!, to)?.distance ?? 0).toBeLessThan(0.01);
  expect(vincentyInverse(from, ring![20]!)!.distance).toBeCloseTo(vincentyInverse(from, to)!.distance / 2, 1);
  expect(vincentyInverse(from, from)).toBeNull();
  expect(densifyRing([from, from], solid)).toEqual([[]]);
});

test('dashes are rings of their own', () => {
  const rings = densifyRing([at(0, 0), at(0, 8)], { ...solid, steps: 2, dash: 0.5 });
  // Each step spans 4° and is drawn for its first half. A new ring opens after every dash, so the
  // end is left as a ring of one point.
  expect(rings.map((ring) => ring.map(({ lng }) => Math.round(lng)))).toEqual([[0, 2], [4, 6], [8]]);
});

test('a line runs on across the 180th meridian, or is cut there', () => {
  const points = [at(10, 170), at(10, -170)];
  expect(densifyRing(points, solid)[0]!.at(-1)!.lng).toBeCloseTo(190);
  // Nine steps put the meridian in the middle of the fifth, so the crossing has to be interpolated
  // between two points.
  const [west, east, ...rest] = densifyRing(points, { ...solid, steps: 9, wrap: true });
  expect([west!.at(-1)!.lng, east![0]!.lng, rest.length]).toEqual([179.999, -179.999, 0]);
  expect(west!.at(-1)!.lat).toBe(east![0]!.lat);
  // The shortest way between two points at 10° north bends towards the pole.
  expect(east![0]!.lat).toBeCloseTo(10.15, 1);
});
