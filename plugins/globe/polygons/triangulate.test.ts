/*
 * Checks `triangulate` on a few fixed shapes and on thousands of random rings. What is expected is
 * worked out from the rings alone, by area or by counting crossings, and not from the triangles.
 * Fixed seeds make a failing round come back in the next run, and its rings are printed as the
 * message.
 */
import { expect, test } from 'vitest';
import { getTurn, type Point, type Triangle } from './plane';
import { triangulate } from './triangulate';

const parse = (text: string) =>
  text.split(' ').map((point) => point.split(',').map(Number) as unknown as Point);
/**
 * Triangles that turn right have a negative `getTurn`, so the minus makes them count as positive:
 * 0,0 0,2 2,0 gives −4 and adds 2. One that turned left would lower the sum.
 */
const getArea = (triangles: Triangle[]) =>
  triangles.reduce((sum, corners) => sum - getTurn(...corners) / 2, 0);
/**
 * `at(-1)` closes the ring at index 0. An empty ring gives 0.
 */
const getRingArea = (ring: Point[]) =>
  Math.abs(ring.reduce((sum, point, index) => sum + getTurn([0, 0], ring.at(index - 1)!, point), 0)) / 2;

/**
 * The products stay far below 2 ** 53, so the remainder is exact; results lie between 0 and
 * `below`, without reaching it.
 */
function createRandom(seed: number) {
  return (below: number) => ((seed = (seed * 48271) % 2147483647) / 2147483647) * below;
}

/**
 * Counts the edges to the right of the point; an odd count gives 1. A level edge fails the first
 * test, so the division never meets a zero.
 */
const isInside = (rings: Point[][], [x, y]: Point) =>
  rings
    .flatMap((ring) => ring.map((b, index) => [ring.at(index - 1)!, b] as const))
    .filter(([a, b]) => a[1] > y !== b[1] > y && x < a[0] + ((b[0] - a[0]) * (y - a[1])) / (b[1] - a[1]))
    .length % 2;

test('an arrow head is cut through its notch', () => {
  const triangles = triangulate([parse('0,10 2,5 4,10 2,0')]);
  expect(triangles.map((corners) => corners.map(String).sort().join(' ')).sort()).toEqual([
    '0,10 2,0 2,5',
    '2,0 2,5 4,10',
  ]);
});

test('rings without area', () => {
  // Three points in line pass the length check but yield no triangle; a ring of two is dropped
  // before, which leaves nothing to complain about.
  expect(() => triangulate([parse('0,0 1,1 3,3')])).toThrow('no area');
  expect(triangulate([parse('0,0 1,1')])).toEqual([]);
  const square = parse('0,0 2,0 2,2 0,2 0,0');
  expect(getArea(triangulate([parse('5,5 6,6 7,7'), parse('0,0 NaN,1 3,3'), square]))).toBe(4);
});

test('long edges are cut up, and every triangle turns the same way', () => {
  const triangles = triangulate([parse('0,0 10,0 10,10 0,10'), parse('2,2 2,7 3,2')], 2);
  const edges = triangles.flatMap((corners) =>
    corners.map((a, i) => Math.hypot(a[0] - corners.at(i - 1)![0], a[1] - corners.at(i - 1)![1])),
  );
  // An edge stays whole while length / 2 rounds to 1 or less, so just below 3.
  expect(Math.max(...edges)).toBeLessThan(3);
  expect(Math.max(...triangles.map((corners) => getTurn(...corners)))).toBeLessThanOrEqual(0);
  expect(getArea(triangles)).toBeCloseTo(97.5, 9);
});

test('the triangles of random rings on a grid, clipped and with a hole, have the area of the polygon', () => {
  const random = createRandom(7);
  const createStar = (least: number, most: number, clipAt: number): Point[] => {
    const count = 12 + Math.floor(random(20));
    return Array.from({ length: count }, (_, index) => {
      const [angle, reach] = [(2 * Math.PI * index) / count, least + random(most - least)];
      const snap = (value: number) => Math.max(-clipAt, Math.min(clipAt, Math.round(value)));
      return [snap(reach * Math.cos(angle)), snap(reach * Math.sin(angle))];
    });
  };
  for (let round = 0; round < 2000; round++) {
    // The hole reaches at most 18 and the outline at least 22 before rounding, so the two areas
    // can simply be subtracted.
    const [outer, hole] = [createStar(22, 40, 24), round % 2 ? createStar(12, 18, 13) : []];
    expect(getArea(triangulate([outer, hole])), JSON.stringify([outer, hole])).toBe(
      getRingArea(outer) - getRingArea(hole),
    );
  }
});

test('rings that touch, run along and cross one another are filled once, by the even-odd rule', () => {
  const random = createRandom(11);
  const createRing = () =>
    Array.from({ length: 3 + Math.floor(random(7)) }, (): Point => [
      Math.floor(random(7)),
      Math.floor(random(7)),
    ]);
  for (let round = 0; round < 1500; round++) {
    const rings = [parse('0,0 6,0 6,6 0,6'), createRing(), createRing()];
    const triangles = triangulate(rings);
    const probes = Array.from({ length: 20 }, (): Point => [random(6), random(6)]);
    // A count, not a yes or no: overlapping triangles would give 2 and fail.
    const getCover = (probe: Point) => triangles.filter((corners) => isInside([[...corners]], probe)).length;
    expect(probes.map(getCover), JSON.stringify(rings)).toEqual(
      probes.map((probe) => isInside(rings, probe)),
    );
  }
});
