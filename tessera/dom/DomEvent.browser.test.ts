/*
 * Sends synthetic events to a real element and counts which listeners `DomEvent` calls. Each test
 * gets its own div in the body, taken out afterwards. The tap tests run on a fake clock, and the
 * last test changes a browser flag that it puts back when it ends.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { browserFlags } from './browserFlags';
import { DomEvent } from './DomEvent';
import { DomUtil } from './DomUtil';

let element: HTMLElement;
beforeEach(() => {
  element = DomUtil.create('div', '', document.body);
});
afterEach(() => element.remove());

test('a listener is registered once for each context, and can come back', () => {
  const listener = vi.fn();
  const context = {};
  DomEvent.on(element, 'wheel', listener);
  // Same type, listener and context as the line before, so this `wheel` is dropped; the entry with
  // a context has an id of its own, and one event gives two calls.
  DomEvent.on(element, 'wheel keyup', listener);
  DomEvent.on(element, { wheel: listener }, context);
  element.dispatchEvent(new Event('wheel'));
  expect(listener).toHaveBeenCalledTimes(2);
  // Only the entry without a context goes, so the next event adds one call (3). Once it is back,
  // an event adds two (5).
  DomEvent.off(element, 'wheel', listener);
  element.dispatchEvent(new Event('wheel'));
  expect(listener).toHaveBeenCalledTimes(3);
  DomEvent.on(element, 'wheel', listener);
  element.dispatchEvent(new Event('wheel'));
  expect(listener).toHaveBeenCalledTimes(5);
});

test('listeners go by type or all together', () => {
  const listener = vi.fn();
  DomEvent.on(element, 'wheel click dblclick mouseenter', listener);
  DomEvent.off(element, 'wheel');
  element.dispatchEvent(new Event('wheel'));
  expect(listener).not.toHaveBeenCalled();
  DomEvent.off(element);
  // `mouseenter` is registered as `mouseover`, so that is the event to send.
  for (const type of ['click', 'click', 'dblclick', 'mouseover']) element.dispatchEvent(new MouseEvent(type));
  expect(listener).not.toHaveBeenCalled();
});

test('the pointer enters an element once, not again from its children', () => {
  const child = DomUtil.create('b', '', element);
  const listener = vi.fn();
  DomEvent.on(element, 'mouseenter', listener);
  element.dispatchEvent(new MouseEvent('mouseover', { relatedTarget: child }));
  expect(listener).not.toHaveBeenCalled();
  element.dispatchEvent(new MouseEvent('mouseover', { relatedTarget: document.body }));
  expect(listener).toHaveBeenCalledOnce();
});

describe('taps', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  // The tap counter counts only clicks whose `detail` is 1.
  const tap = (pointerType: string) =>
    element.dispatchEvent(new PointerEvent('click', { pointerType, detail: 1, bubbles: true }));

  // A gap of exactly 200 ms still counts as quick. A third tap brings the count to 3, and only a
  // count of 2 fires.
  test.each([
    ['two quick taps', 'touch', [200], 1],
    ['two slow taps', 'touch', [201], 0],
    ['three quick taps', 'touch', [100, 100], 1],
    ['two clicks of a mouse, which the browser counts itself', 'mouse', [100], 0],
  ])('%s', (_, pointerType, gapsMs, doubleTaps) => {
    const listener = vi.fn();
    DomEvent.on(element, 'dblclick', listener);
    tap(pointerType);
    for (const gapMs of gapsMs) {
      vi.advanceTimersByTime(gapMs);
      tap(pointerType);
    }
    expect(listener).toHaveBeenCalledTimes(doubleTaps);
  });
});

test('without touch events, fingers are served from pointer events', () => {
  const { touchNative } = browserFlags;
  // The flag is read when a listener is added, so it has to change before `on`.
  browserFlags.touchNative = false;
  onTestFinished(() => void (browserFlags.touchNative = touchNative));
  const touches: [string, number[]][] = [];
  DomEvent.on(element, 'touchstart touchend', (event: PointerEvent & { touches: PointerEvent[] }) => {
    touches.push([event.type, event.touches.map(({ pointerId }) => pointerId)]);
  });
  const point = (type: string, pointerId: number, pointerType = 'touch') =>
    element.dispatchEvent(new PointerEvent(type, { pointerId, pointerType, bubbles: true }));
  point('pointerdown', 1, 'mouse');
  point('pointerup', 1, 'mouse');
  point('pointerdown', 2);
  point('pointerdown', 3);
  // The finger is forgotten before the listener runs, so `touches` holds only finger 3.
  point('pointerup', 2);
  expect(touches).toEqual([
    ['pointerdown', [2]],
    ['pointerdown', [2, 3]],
    ['pointerup', [3]],
  ]);
});
