import type { StormRecord, StormTrackPoint } from '@kovraCore';
import { expect, test } from 'vitest';
import { boxesOverlap, segmentMeetsBox, type Box, type Vector } from './boxes';
import { hexToRgbaText, parseColor, rgbaToHex } from './colors';
import { buildPredictionCone } from './cone';
import {
  normalizeLon,
  normalizePath,
  shiftPath,
  splitPathAtAntimeridian,
  type Path,
  type Position,
} from './geoLon';
import { interpolateStormRecord } from './interpolateStormRecord';
import { placeStormLabels, type LabelToPlace } from './placeStormLabels';
import { selectTrackLabels } from './selectTrackLabels';
import { stormCategoryOfSpeed, stormTypeOfSpeed } from './stormScale';

const knot = 1852 / 3600;
const options = { accuracy: 24, smoothFactor: 0.1 };

const point = (values: Partial<StormTrackPoint>): StormTrackPoint => ({
  ...{ lat: 0, lon: 0, pressure: null, radius: null, speed: 10, ts: 0, type: 0 },
  ...values,
});

test('each type of storm begins at its knots', () => {
  [34, 64, 83, 96, 113, 137].forEach((knots, below) => {
    expect(stormTypeOfSpeed((knots - 1) * knot)).toBe(below);
    expect(stormTypeOfSpeed(knots * knot)).toBe(below + 1);
    expect(stormCategoryOfSpeed(knots * knot)).toBe(below);
  });
});

test('longitudes and paths at the 180th meridian', () => {
  expect([180, -540, 190, -180, 12.5].map(normalizeLon)).toEqual([-180, -180, -170, -180, 12.5]);
  const lat = expect.closeTo(11.0017, 4);
  // prettier-ignore
  expect(splitPathAtAntimeridian([[10, 170], [12, -170]])).toEqual([[[10, 170], [lat, 180]], [[lat, -180], [12, -170]]]);
  // prettier-ignore
  expect(splitPathAtAntimeridian([[12, -170], [10, 170]])).toEqual([[[12, -170], [lat, -180]], [[lat, 180], [10, 170]]]);
  expect(splitPathAtAntimeridian([])).toEqual([]);
  // prettier-ignore
  const path: Path = [[10, 170], [12, 190]];
  expect(normalizePath(shiftPath([path, path], -360))).toEqual([normalizePath(path), normalizePath(path)]);
  expect(shiftPath(path, -360)[1]).toEqual([12, -170]);
});

test('a flight from Japan to America meets the 180th meridian where its great circle does', () => {
  // At the same latitude on both sides, half-way, a great circle is furthest north: tan φ = tan 40° / cos 40°.
  const north = expect.closeTo(
    (Math.atan(Math.tan((40 * Math.PI) / 180) / Math.cos((40 * Math.PI) / 180)) * 180) / Math.PI,
  );
  // prettier-ignore
  const [east, west]: [Position, Position] = [[40, 140], [40, -140]];
  expect(splitPathAtAntimeridian([east, west], 0)).toEqual([
    [east, [north, 180]],
    [[north, -180], west],
  ]);
  expect(splitPathAtAntimeridian([west, east], 0)).toEqual([
    [west, [north, -180]],
    [[north, 180], east],
  ]);
  expect(() => splitPathAtAntimeridian([east], 2 as 0)).toThrow('Unknown interpolation "2"');
});

test('colours', () => {
  expect(parseColor('#ff000080', 'cssRGBA256')).toBe('rgba(255, 0, 0, 0.5019607843137255)');
  expect(parseColor([255, 255, 255, 0.75], 'cssRGBA256')).toBe('rgba(255, 255, 255, 0.75)');
  expect(parseColor([1, 0, 51, 1], 'RGBA256', 'BBBF')).toEqual([1, 0, 51, 255]);
  expect(parseColor([1, 0, 51], 'RGB256', 'B')).toEqual([1, 0, 51]);
  expect(parseColor(' RGB(255, 0, 51)', 'vec4')).toEqual([1, 0, 0.2, 1]);
  expect(rgbaToHex([68, 65, 65, 0.84])).toBe('#444141d6');
  expect(hexToRgbaText('#9D8576', 0.5)).toBe('rgba(157,133,118,0.5)');
  expect(() => parseColor('rgba(1, 2, 3)', 'vec4')).toThrow('Invalid color to parse: "rgba(1, 2, 3)".');
});

test('a storm moves the short way between its points and rests at the ends of its track', () => {
  const observed = point({ lon: 178, speed: 20, ts: 1000 });
  const predicted = point({ lon: -176, speed: 50, pressure: 95_000, radius: 80, ts: 2000 });
  const other = point({ lat: 5, radius: 80, ts: 2000 });
  const storm = { forecast: { a: [predicted], b: [other] }, history: [observed] } as unknown as StormRecord;
  expect(interpolateStormRecord(storm, null, 1500)).toEqual(
    point({ lon: expect.closeTo(-179), speed: 35, type: 2, radius: 40, ts: 1500 }),
  );
  expect(interpolateStormRecord(storm, 'a', 0)).toBe(observed);
  expect(interpolateStormRecord(storm, 'unknown', 9000)).toBe(predicted);
  expect(interpolateStormRecord(storm, 'b', 9000)).toBe(other);
  expect(() => interpolateStormRecord({ ...storm, forecast: {}, history: [] })).toThrow(
    /no forecast or history/,
  );
});

test('a storm whose speed one point lacks is of the type of the other, and of none without both', () => {
  const typeBetween = (before: number | null, after: number | null) => {
    const history = [point({ speed: before })];
    const forecast = { a: [point({ speed: after, radius: 80, ts: 2000 })] };
    return interpolateStormRecord({ forecast, history } as unknown as StormRecord, null, 1500).type;
  };
  expect([typeBetween(72, null), typeBetween(null, 72), typeBetween(null, null)]).toEqual([6, 6, null]);
});

const buildCone = (...rows: [lat: number, lon: number, radius: number | null][]) =>
  buildPredictionCone(
    rows.map(([lat, lon, radius]) => ({ lat, lon, radius })),
    options,
  );
const measureSpan = (ring: Path, axis: 0 | 1) => {
  const values = ring.map((position) => position[axis]);
  return [Math.min(...values), Math.max(...values)] as const;
};

test('a cone is round on the ground, finely drawn and sharp at the newest observation', () => {
  const ring = buildCone([60, 20, 222], [60, 10, 111], [60, 0, null])!;
  expect(measureSpan(ring, 0)).toEqual([expect.closeTo(58, 1), expect.closeTo(62, 1)]);
  expect(measureSpan(ring, 1)).toEqual([0, expect.closeTo(24, 1)]);
  expect(ring.at(-1)).not.toEqual(ring[0]);
  const longEdges = ring
    .map((from, index) => [from, ring[(index + 1) % ring.length]!] as const)
    .filter(([from, to]) => Math.hypot(to[0] - from[0], to[1] - from[1]) > 0.2);
  expect(longEdges.map((edge) => edge.some(([, lon]) => lon === 0))).toEqual([true, true]);
});

test('cones of awkward tracks', () => {
  // A circle inside the one before, and a storm that stands still.
  expect(measureSpan(buildCone([0, 10, 333], [0, 9.5, 111], [0, 0, null])!, 1)).toEqual([
    0,
    expect.closeTo(13, 1),
  ]);
  expect(measureSpan(buildCone([0, 0, 222], [0, 0, 111], [0, 0, null])!, 1)[1]).toBeCloseTo(2, 1);
  expect(measureSpan(buildCone([0, 175, 111], [0, -175, null])!, 1)).toEqual([expect.closeTo(174, 1), 185]);
  expect(buildCone([0, 0, 100])).toBeNull();
  expect(() => buildCone([0, 5, null], [0, 0, null])).toThrow();
});

test('labels stand at local noon, on the peak, the newest observation and the ends', () => {
  // Every six hours from the 1st at 0:00 to the 5th at 0:00; observed up to the 3rd at 6:00.
  const track = Array.from({ length: 17 }, (_, step) =>
    point({
      ts: new Date(2026, 6, 1, 6 * step).getTime(),
      speed: (step === 3 || step === 4 ? 100 : 50) * knot,
      radius: step > 9 ? 50 : null,
    }),
  ).reverse();
  expect(selectTrackLabels(track).map(({ index, type }) => `${16 - index} ${type}`)).toEqual([
    ...['16 forecast', '14 forecast', '10 forecast', '9 latest'],
    ...['6 history', '4 history', '2 history', '0 history'],
  ]);
  expect(selectTrackLabels([track.at(-1)!])).toMatchObject([{ index: 0, type: 'latest' }]);
});

const label = (pathIndex: number, type: LabelToPlace['type'] = 'history') =>
  ({ pathIndex, type, width: 110, height: 44, iconSize: 30 }) satisfies LabelToPlace;

test('a label prefers the right of a northern storm’s way and the left of a southern one’s', () => {
  // prettier-ignore
  const northwards: Vector[] = [[0, 300], [0, 0], [0, -300]];
  expect(placeStormLabels(northwards, [label(1)], 1)).toMatchObject([{ cx: 75, cy: expect.closeTo(0) }]);
  expect(placeStormLabels(northwards, [label(1)], 0)).toMatchObject([{ cx: -75, cy: expect.closeTo(0) }]);
});

test.each([60, 150, 400])('on a hook of %i px no label covers the track or another label', (size) => {
  const path = Array.from({ length: 40 }, (_, i): Vector => [size * Math.cos(i / 9), size * Math.sin(i / 9)]);
  const labels = Array.from({ length: 10 }, (_, i) => label(4 * i, i === 5 ? 'latest' : 'history'));
  const placed = placeStormLabels(path, labels, 1);
  expect(placed[0]!.tooltipIndex).toBe(5);
  expect(placed.length).toBeGreaterThanOrEqual(size > 100 ? 10 : 4);
  const boxes = placed.map(({ cx, cy, w, h, tooltipIndex }): Box => {
    const [x, y] = path[4 * tooltipIndex]!;
    return { centre: [x + cx, y + cy], size: [w, h] };
  });
  for (const box of boxes) {
    expect(boxes.filter((other) => boxesOverlap(box, other))).toEqual([box]);
    expect(path.slice(1).some((to, index) => segmentMeetsBox([path[index]!, to], box))).toBe(false);
  }
});
