/*
 * Drives the globe's control without a canvas or a renderer: tests set a pose or play pointer
 * input, then step the movement by hand. Results are mostly compared as places on the globe, which
 * shows whether a pixel still means the same spot. Two clocks run in the gesture tests: the `ts`
 * of an input decides what a gesture is, and fake timers decide when a waiting tap acts. Neither
 * moves the globe; that takes `advance`.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { GlobeCamera } from '../engine/GlobeCamera';
import { dirToPlace, placeToDir, radiansPerDegree } from '../engine/GlobeUtils';
import { GlobeControl } from './GlobeControl';
import { GlobeGestures } from './GlobeGestures';
import { vec3 } from 'gl-matrix';

let control: GlobeControl;
const advance = (frames: number, onFrame = () => {}) => {
  for (let frame = 0; frame < frames; frame++) {
    control.updateGlobeMove(20);
    onFrame();
  }
};
/**
 * The point has to lie on the globe, or there is no place to return.
 */
const placeAt = (x: number, y: number) => dirToPlace(control.screenCoordsToGlobe([x, y])!);
/**
 * One digit allows an error below 0.05 degrees, and zero digits below 0.5.
 */
const near = ({ lat, lon }: { lat: number; lon: number }, digits = 1) => ({
  lat: expect.closeTo(lat, digits),
  lon: expect.closeTo(lon, digits),
});

beforeEach(() => {
  control = new GlobeControl();
  control.onCanvasChanged(400, 800, 2);
});

test('the control and the camera put a place on the same pixel', () => {
  control.jumpTo({ rotation: 3.2, tilt: 0.7, scale: 1.3 });
  // Rotation is kept within half a turn either way: 3.2 - 2π = -3.0832.
  expect(control.rotation).toBeCloseTo(-3.0832, 4);
  const camera = new GlobeCamera();
  // The camera gets device pixels, twice the 400 by 800 page pixels of the control.
  camera.update(control, 800, 1600);
  const place = { lat: 55, lon: 170 };
  const [x, y] = control.globeCoordsToScreen(placeToDir(place));
  const [clipX, clipY] = vec3.transformMat4([0, 0, 0], placeToDir(place), camera.matMVP);
  // Clip space runs from -1 to 1 with y upwards, so the middle of the page is 200, 400 and y
  // changes its sign.
  expect([200 + 200 * clipX!, 400 - 400 * clipY!]).toEqual([expect.closeTo(x, 2), expect.closeTo(y, 2)]);
  // The place lies north and west of the middle. Without this check, a mirrored globe could pass
  // if both sides were mirrored alike.
  expect([x < 200, y < 400]).toEqual([true, true]);
  expect(placeAt(x, y)).toEqual(near(place, 4));
  expect(control.zoomToScale(5)).toBeCloseTo(6.519, 3);
});

test.each([
  [{ lat: 47, lon: 8 }, 200, 250],
  [{ lat: -30, lon: -179 }, 90, 500],
])('it turns so that %j lies at %d, %d', (place, x, y) => {
  control.jumpTo(control.getPoseWith(placeToDir(place), [x, y], 0.95));
  expect(control.globeCoordsToScreen(placeToDir(place)).slice(0, 2)).toEqual([
    expect.closeTo(x, 3),
    expect.closeTo(y, 3),
  ]);
});

test.each([
  [100, 14.4815, Math.max],
  [0.01, 0.25, Math.min],
])('a zoom by %d goes beyond its limit %d and springs back', (factor, limit, getFarthest) => {
  control.jumpTo({ rotation: 0, tilt: 0, scale: limit });
  control.updateScale(factor);
  let farthest = limit;
  // The overshoot shows only on the way, so the farthest scale is gathered from step to step.
  advance(60, () => (farthest = getFarthest(farthest, control.scale)));
  // Counted in doublings: from 14.4815 the scale has to pass about 16.6 but not 28.97, and from
  // 0.25 it has to fall below about 0.218 but not below 0.125.
  expect(Math.abs(Math.log2(farthest / limit))).toSatisfy((steps: number) => steps > 0.2 && steps <= 1);
  expect(control.scale).toBeCloseTo(limit, 4);
});

test('a flight takes the short way across 180°', () => {
  control.jumpTo({ rotation: 170 * radiansPerDegree, tilt: 0, scale: 1 });
  control.flyTo({ rotation: -170 * radiansPerDegree, tilt: Math.PI / 2, scale: 2 });
  // The short way is 20° and stays beyond 170° on both sides; the long one would pass through 0°.
  // The missing hundredth allows for rounding.
  advance(80, () => expect(Math.abs(control.rotation) / radiansPerDegree).toBeGreaterThan(169.99));
  // A tilt of a quarter turn asks for the pole, but the flight ends at latitude 85.
  expect({ ...placeAt(200, 400), scale: control.scale }).toEqual({
    ...near({ lat: 85, lon: -170 }),
    scale: 2,
  });
});

describe('gestures', () => {
  let gestures: GlobeGestures;
  const onAction = vi.fn();
  const mouse = (x: number, y: number, ts = 0) => ({ id: 0, isMouse: true, x, y, ts });
  const finger = (x: number, y: number, ts = 0, id = 1) => ({ id, isMouse: false, x, y, ts });
  const press = (from: ReturnType<typeof mouse>, to = from) => {
    gestures.down(from);
    gestures.up(to);
  };

  beforeEach(() => {
    vi.useFakeTimers();
    // The mock is shared by the tests, so calls of an earlier one would be counted again.
    onAction.mockClear();
    gestures = new GlobeGestures(control, onAction);
  });
  afterEach(() => void vi.useRealTimers());

  // The time is the rest between the last move and the release: 100 ms stop the spin. Each
  // direction is judged for itself, so 8 pixels down give no tilt while 20 across still turn the
  // globe.
  test.each([
    [99, 12, [true, true]],
    [99, 8, [true, false]],
    [100, 12, [false, false]],
  ])('released after %d ms, a drag of 20 by %d pixels spins on: %j', (restMs, dy, moves) => {
    gestures.down(mouse(200, 400));
    gestures.move(mouse(220, 400 + dy, 10));
    gestures.up(mouse(220, 400 + dy, 10 + restMs));
    // Taken after the release, so that only the spin is measured and not the drag.
    const { rotation, tilt } = control;
    advance(3);
    expect([control.rotation < rotation - 0.01, control.tilt > tilt + 0.01]).toEqual(moves);
  });

  // The way is judged along each axis: 4 pixels both across and down are still a click, though
  // their diagonal is longer than the 5 pixels that make a drag. For a finger, 500 ms are a long
  // press.
  test.each([
    ['a click', mouse(9, 9), mouse(13, 13), 350],
    ['a short drag', mouse(9, 9), mouse(14, 9), undefined],
    ['a tap', finger(9, 9), finger(9, 9, 499), 400],
    ['a long press', finger(9, 9), finger(9, 9, 500), undefined],
  ])('%s and the primary action', (_, from, to, delayMs) => {
    press(from, to);
    // Stops one millisecond short, so that the action has to come exactly at its delay. Where none
    // is due, ten seconds pass in silence.
    vi.advanceTimersByTime((delayMs ?? 9999) - 1);
    expect(onAction).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(onAction.mock.calls).toEqual(delayMs ? [[[to.x, to.y]]] : []);
  });

  test('a tap means the place that it touched, also on a globe that is dragged on at once', () => {
    const place = placeAt(180, 350);
    press(finger(180, 350));
    gestures.down(finger(200, 400));
    gestures.move(finger(260, 400, 10));
    vi.runAllTimers();
    const [[[x, y]]] = onAction.mock.calls as [[[number, number]]];
    // The globe may have turned while the tap waited, so the place is compared and not the pixel.
    expect(placeAt(x, y)).toEqual(near(place));
  });

  // Scales start from 0.95. A second tap 40 pixels away doubles it to 1.9, one 50 pixels away
  // leaves it, and a double click with shift halves it to 0.475.
  test.each([
    ['the end of the globe', () => gestures.release(), 0.95],
    ['a second tap nearby', () => press(finger(140, 300)), 1.9],
    ['a second tap far off', () => press(finger(150, 300)), 0.95],
    ['a double click with shift', () => gestures.doubleClick({ x: 140, y: 300, shiftKey: true }), 0.475],
  ])('%s calls a waiting tap off', (_, act, scale) => {
    press(finger(100, 300));
    act();
    // Timers and movement run to their end, so a tap that was merely late would be noticed.
    vi.runAllTimers();
    advance(60);
    expect([onAction.mock.calls, control.scale]).toEqual([[], expect.closeTo(scale, 5)]);
  });

  test('the place under the wheel or a finger stays there', () => {
    const place = placeAt(260, 300);
    gestures.wheel([260, 300], -1000);
    advance(40);
    expect(control.scale).toBeCloseTo(0.95 * 1.16, 5);
    expect(placeAt(260, 300)).toEqual(near(place, 0));

    const middle = placeAt(200, 400);
    gestures.down(finger(200, 400));
    gestures.move(finger(220, 400, 10));
    // The first move of a finger leaves the globe as it was; the second catches up with the whole
    // 40 pixels.
    expect(placeAt(200, 400)).toEqual(middle);
    gestures.move(finger(240, 400, 20));
    expect(placeAt(240, 400)).toEqual(near(middle, 0));
  });

  test('two fingers pinch, and a third one stops them', () => {
    gestures.down(finger(150, 400));
    gestures.down(finger(250, 400, 0, 2));
    // The distance grows from 100 to 200 pixels, which doubles the scale from 0.95 to 1.9. The
    // move after the third finger would make it 300, but has no effect.
    gestures.move(finger(100, 400, 10));
    gestures.move(finger(300, 400, 10, 2));
    gestures.down(finger(9, 9, 20, 3));
    gestures.move(finger(0, 400, 30));
    advance(60);
    expect(control.scale).toBeCloseTo(1.9, 5);
  });
});
