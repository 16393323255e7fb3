/*
 * Pins down the plane geometry behind lines and polygons: thinning, distances, the cutting of
 * segments and rings, and how nested position lists are told apart. Number pairs become points
 * through `toPoints`, and cut results go back through `toPairs` to be compared as plain numbers.
 * Cutting is tried against one shared square from 0 to 10, and once against bounds with fractions.
 */
import { describe, expect, test } from 'vitest';
import { Bounds } from '../geometry/Bounds';
import { PointTSR } from '../geometry/PointTSR';
import { clipRingToBounds } from './clipRing';
import { isLatLngArrayFlat, isLatLngArraySinglyNested } from './latLngLists';
import { LineUtil } from './LineUtil';

const toPoints = (...pairs: [number, number][]) => pairs.map(([x, y]) => new PointTSR(x, y));
const toPairs = (points: { x: number; y: number }[] | false) => points && points.map(({ x, y }) => [x, y]);
const square = new Bounds([0, 0], [10, 10]);

describe('simplify', () => {
  test.each([
    { name: 'drops detail below the tolerance', tolerance: 1, expected: [0, 2] },
    { name: 'keeps detail above it', tolerance: 0.05, expected: [0, 1, 2] },
    { name: 'copies without a tolerance', tolerance: 0, expected: [0, 1, 2] },
  ])('$name', ({ tolerance, expected }) => {
    // The middle point lies 0.1 off the line between the others: its squared distance of 0.01 is
    // below 1² but above 0.05² = 0.0025.
    const points = toPoints([0, 0], [1, 0.1], [2, 0]);
    expect(LineUtil.simplify(points, tolerance)).toEqual(expected.map((index) => points[index]));
  });

  test('gets through an even zigzag, where every split is as lopsided as can be', () => {
    // Splits that take off one point at a time would need about 300,000² / 2 = 45 billion checks,
    // while the budget is 1,000,000 + 300,000 × 60 = 19 million. Stretches left after that are
    // kept whole.
    const points = Array.from({ length: 300_000 }, (_, x) => new PointTSR(x * 2, x % 2 ? 5 : 0));
    expect(LineUtil.simplify(points, 1)).toHaveLength(points.length);
  });
});

test('measures to the nearest point of a segment', () => {
  const [start, end, spot] = toPoints([0, 0], [10, 0], [1, 1]) as [PointTSR, PointTSR, PointTSR];
  expect(LineUtil.closestPointOnSegment({ x: 5, y: 5 }, start, end)).toMatchObject({ x: 5, y: 0 });
  expect(LineUtil.closestPointOnSegment({ x: 99, y: 5 }, start, end)).toMatchObject({ x: 10, y: 0 });
  expect(LineUtil.closestPointOnSegment({ x: 5, y: 5 }, spot, spot)).toMatchObject({ x: 1, y: 1 });
  expect(LineUtil.pointToSegmentDistance({ x: -3, y: 4 }, start, end)).toBe(5);
});

describe('clipSegment', () => {
  // In the last row the two ends lie beyond different edges, so the segment is not refused at
  // once. The cut at x = 0 lands on y = -1, beyond the same edge as the end, and only then is the
  // result false.
  test.each([
    {
      from: [-5, 5],
      to: [5, 5],
      expected: [
        [0, 5],
        [5, 5],
      ],
    },
    {
      from: [-5, 5],
      to: [15, 5],
      expected: [
        [0, 5],
        [10, 5],
      ],
    },
    {
      from: [5, -5],
      to: [5, 15],
      expected: [
        [5, 0],
        [5, 10],
      ],
    },
    { from: [-5, -5], to: [-1, -1], expected: false },
    { from: [-4, 3], to: [3, -4], expected: false },
  ] as { from: [number, number]; to: [number, number]; expected: number[][] | false }[])(
    '$from to $to',
    ({ from, to, expected }) => {
      const [a, b] = toPoints(from, to) as [PointTSR, PointTSR];
      expect(toPairs(LineUtil.clipSegment(a, b, square, false))).toEqual(expected);
    },
  );

  test('hands back the given points of a segment that lies inside', () => {
    const [a, b] = toPoints([2, 2], [3, 3]) as [PointTSR, PointTSR];
    const clipped = LineUtil.clipSegment(a, b, square, false);
    // Identity matters: `Polyline._clipPoints` compares the returned end with the given one to see
    // whether a part stops there.
    expect(clipped && clipped[0] === a && clipped[1] === b).toBe(true);
  });

  test('ends when rounding puts a crossing outside bounds with fractions', () => {
    const [a, b] = toPoints([-5, 5], [25, 5]) as [PointTSR, PointTSR];
    // The crossings at 0.4 and 10.6 round to 0 and 11, both outside again. Without the rule that
    // an edge is cut once, the loop would compute the same crossing for ever.
    const bounds = new Bounds([0.4, 0.4], [10.6, 10.6]);
    expect(toPairs(LineUtil.clipSegment(a, b, bounds, false, true))).toEqual([
      [0, 5],
      [11, 5],
    ]);
  });
});

test('cuts a ring along the edges and keeps it closed', () => {
  const ring = toPoints([-5, 2], [5, 2], [5, 8], [-5, 8]);
  expect(toPairs(clipRingToBounds(ring, square))).toEqual([
    [0, 2],
    [5, 2],
    [5, 8],
    [0, 8],
  ]);
  expect(clipRingToBounds(toPoints([-9, 0], [-5, 2], [-9, 8]), square)).toEqual([]);
  // Each side lies wholly beyond one edge of the square, so cut as single segments all four would
  // vanish, yet the area covers the square.
  const around = toPoints([-5, -5], [15, -5], [15, 15], [-5, 15]);
  expect(new Set(toPairs(clipRingToBounds(around, square)) as number[][]).size).toBe(4);
});

test.each([
  { list: [], flat: true, nested: true },
  {
    list: [
      [1, 2],
      [3, 4],
    ],
    flat: true,
    nested: true,
  },
  { list: [{ lat: 1, lng: 2 }], flat: true, nested: true },
  { list: [[{ lat: 1, lng: 2 }]], flat: false, nested: true },
  { list: [[[1, 2]]], flat: false, nested: true },
  { list: [[[[1, 2]]]], flat: false, nested: false },
  { list: [[]], flat: false, nested: true },
])('tells how deep $list is nested', ({ list, flat, nested }) => {
  expect([isLatLngArrayFlat(list), isLatLngArraySinglyNested(list)]).toEqual([flat, nested]);
});
