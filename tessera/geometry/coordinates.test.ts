import { describe, expect, expectTypeOf, test } from 'vitest';
import { Bounds } from './Bounds';
import { Earth, mercator } from './CRS';
import { LatLng, latLng } from './LatLng';
import { LatLngBounds } from './LatLngBounds';
import { PointTSR } from './PointTSR';
import { zoomToEngine, type EngineZoom, type FacadeZoom } from './zoomUnits';

const anyLatLng = latLng as (...values: unknown[]) => LatLng;

describe('places', () => {
  test.each([
    [[[10, 20, 30]], { lat: 10, lng: 20, alt: 30 }],
    [[{ lat: 1, lon: 2 }], { lat: 1, lng: 2 }],
    [['1.5', 2], { lat: 1.5, lng: 2 }],
  ])('%j is a place', (values, expected) => {
    expect({ ...anyLatLng(...values) }).toEqual(expected);
  });

  test.each([
    [[[10]], 'an array of a length different than 2 or 3'],
    [[5], 'The second parameter of toLatLng cannot be null or undefined'],
    [[null], 'The first parameter of toLatLng cannot be null or undefined.'],
    [[1, 'x'], 'Invalid LatLng object: (1, x)'],
  ])('%j is none', (values, message) => {
    expect(() => anyLatLng(...values)).toThrow(message);
  });

  test('a LatLng is not copied', () => {
    const place = new LatLng(1, 2);
    expect(latLng(place)).toBe(place);
  });

  test('distances follow the great circle', () => {
    expect(latLng(0, 0).distanceTo([0, 1])).toBeCloseTo(111194.92664455874, 6);
    expect(Earth.distance([0, 0], [0, 180])).toBeCloseTo(20015086.79602057, 6);
    expect(() => Earth.project([0, 0])).toThrow('Not implemented.');
  });

  test('places are equal within a margin', () => {
    expect(latLng(10, 10).equals([10, 10.0000000005])).toBe(true);
    expect(latLng(10, 10).equals([10, 10.00001])).toBe(false);
    expect(latLng(10, 10).equals([10, 10.00001], 1e-4)).toBe(true);
  });
});

describe('boxes', () => {
  test('an empty box takes copies of its first corners', () => {
    const box = new LatLngBounds().extend(new LatLngBounds());
    expect(box.isValid()).toBe(false);
    const place = latLng(1, 2);
    box.extend(place).extend([5, 0]);
    expect(box.toBBoxString()).toBe('0,1,2,5');
    expect(place).toEqual(latLng(1, 2));
  });

  test.each([
    ['places', new LatLngBounds([0, 0], [2, 2]), new LatLngBounds([2, 0], [4, 2]), [2, 1]],
    ['pixels', new Bounds([0, 0], [2, 2]), new Bounds([2, 0], [4, 2]), [2, 1]],
  ] as const)('boxes of %s that touch share an edge, but no area', (_, box, other, onEdge) => {
    const [a, b] = [box as Bounds, other as Bounds];
    expect([a.contains([...onEdge]), a.intersects(b), a.overlaps(b)]).toEqual([true, true, false]);
    expect(a.pad(0.5).overlaps(b)).toBe(true);
  });

  test('a box wraps as a whole, by the turns of its centre', () => {
    const near = new LatLngBounds([0, 170], [10, 189]);
    expect(mercator.wrapLatLngBounds(near)).toBe(near);
    const beyond = mercator.wrapLatLngBounds(new LatLngBounds([0, 175], [10, 195]));
    expect(beyond.toBBoxString()).toBe('-185,0,-165,10');
  });
});

describe('projection', () => {
  test('the world is 256 pixels wide at zoom 0 and ends at its poles', () => {
    expect({ ...mercator.latLngToPoint([0, 0], 0) }).toEqual({ x: 128, y: 128 });
    expect(mercator.latLngToPoint([90, 0], 3).y).toBeCloseTo(0, 6);
    const place = latLng(49.2, 16.6);
    expect(mercator.pointToLatLng(mercator.latLngToPoint(place, 7.3), 7.3).equals(place)).toBe(true);
  });

  test('the two units of zoom do not mix', () => {
    const facadeZoom: FacadeZoom = 5;
    const engineZoom = zoomToEngine(facadeZoom);
    expect(engineZoom).toBe(4);
    expectTypeOf(engineZoom).toEqualTypeOf<EngineZoom>();
    // @ts-expect-error an engine zoom is no facade zoom
    mercator.scale(engineZoom);
  });
});

test('points compute with every form of a point and stay points', () => {
  const point = new PointTSR(6, 8);
  expect(point.add([1, 1]).subtract({ x: 2, y: 2 }).divByPoint([5, 7])).toEqual(new PointTSR(1, 1));
  expect(point.div(2)).toBeInstanceOf(PointTSR);
  expect(point.distanceTo([0, 0])).toBe(10);
});
