/*
 * Drives a real BottomSlide with synthetic touch events and judges it by the sheet's inline
 * transform, its classes and the events heard on the bus. A test first calls `create`, which
 * builds the page and the slide; `touch` sends one event and `drag` strings several into a whole
 * gesture. The slide, the sheet, the recorded events and the resting fingers are shared by the
 * module, so they are reset before each test and the slide is released after it.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { broadcast } from '../../foundation/events/broadcast';
import { BottomSlide, type BottomSlideOptions } from './BottomSlide';

const heard: unknown[][] = [];
let slide: BottomSlide;
let sheet: HTMLElement;

function create(options: Partial<BottomSlideOptions> = {}): void {
  document.body.innerHTML = `
    <div id="sheet" style="position:fixed;inset:100px 0 0">
      <div class="sliding-x" style="height:20px"></div>
      <div class="plugin__content" style="height:300px;overflow:auto">
        <div style="height:900px"><i data-ignore-swipe>slider</i><b>text</b></div>
      </div>
    </div>`;
  sheet = document.querySelector('#sheet')!;
  const el = document.querySelector<HTMLElement>('.sliding-x')!;
  slide = new BottomSlide({ el, pluginEl: sheet, pluginName: 'favs', ...options });
}

/** Fingers that are on the screen already. */
let resting: Touch[] = [];

function touch(type: string, target: Element, y: number, x = 100): void {
  const point = new Touch({ identifier: 1, target, clientX: x, clientY: y, pageX: x, pageY: y });
  // A lifted finger stands in `changedTouches` only, as in a real browser, while the resting ones
  // remain in `touches`.
  const touches = type === 'touchend' || type === 'touchcancel' ? [] : [point];
  // The event must bubble: Drag hears the start on the handle, but moves and ends on the window.
  target.dispatchEvent(
    new TouchEvent(type, {
      touches: [...resting, ...touches],
      targetTouches: touches,
      changedTouches: [point],
      bubbles: true,
      cancelable: true,
    }),
  );
}

function drag(target: Element, ...path: [number, number?][]): void {
  const [first, ...rest] = path;
  touch('touchstart', target, ...first!);
  for (const point of rest) touch('touchmove', target, ...point);
  touch('touchend', target, ...path.at(-1)!);
}

const handle = () => document.querySelector('.sliding-x')!;

beforeEach(() => {
  heard.length = 0;
  resting = [];
  broadcast.listenAll((...event) => heard.push(event));
});

afterEach(() => {
  slide.release();
  broadcast.listenAll();
});

describe('a sheet', () => {
  // From 110 to 170 the sheet moves 60px. At 60 the finger is 50px above its start, and the -50 is
  // held at 0.
  test('follows the finger, but not above its place', () => {
    create();
    touch('touchstart', handle(), 110);
    touch('touchmove', handle(), 170);
    expect(sheet.style.transform).toBe('translateY(60px)');
    touch('touchmove', handle(), 60);
    expect(sheet.style.transform).toBe('translateY(0px)');
    touch('touchend', handle(), 60);
    expect(sheet.style.transform).toBe('');
  });

  test('follows its finger while a thumb rests on the map', () => {
    create();
    const map = document.body.appendChild(document.createElement('div'));
    // The thumb comes first in `touches`, so a position read from there instead of `targetTouches`
    // would be the thumb's.
    resting = [new Touch({ identifier: 2, target: map, clientX: 5, clientY: 40, pageX: 5, pageY: 40 })];
    touch('touchstart', handle(), 110);
    touch('touchmove', handle(), 170);
    // These bubble to the window too, and are passed over because their target lies outside the
    // handle.
    touch('touchmove', map, 42);
    touch('touchend', map, 42);
    expect(sheet.style.transform).toBe('translateY(60px)');
    touch('touchend', handle(), 170);
    expect(sheet.style.transform).toBe('');
  });

  test('is pulled down in two steps and up again', () => {
    create();
    // 25px is within the 30px that count as no drag; the 50px of the next one are enough.
    drag(handle(), [110], [135]);
    expect(heard).toEqual([]);
    drag(handle(), [110], [160]);
    expect(heard).toEqual([['pluginHalfOpened', 'favs', true]]);
    expect(sheet.className).toBe('open-half');
    drag(handle(), [200], [150]);
    expect(heard.at(-1)).toEqual(['pluginHalfOpened', 'favs', false]);
    drag(handle(), [110], [160]);
    // The same pull closes this time, because the sheet already has `open-half`.
    drag(handle(), [110], [160]);
    expect(heard.at(-1)).toEqual(['rqstClose', 'favs']);
  });

  test('goes back to its place when the system takes the finger away', () => {
    create();
    touch('touchstart', handle(), 110);
    touch('touchmove', handle(), 170);
    // The 60px would have opened it half-way if the finger had been lifted.
    touch('touchcancel', handle(), 170);
    expect([sheet.style.transform, sheet.className, heard]).toEqual(['', '', []]);
  });

  test('answers the bus for its own plugin only, and no more when released', () => {
    create();
    broadcast.emit('rqstHalfOpen', 'menu', true);
    expect(sheet.className).toBe('');
    // The last argument keeps `pluginHalfOpened` from being sent, so only the two requests are
    // heard.
    broadcast.emit('rqstHalfOpen', 'favs', true, false);
    expect(sheet.className).toBe('open-half');
    expect(heard.map(([name]) => name)).toEqual(['rqstHalfOpen', 'rqstHalfOpen']);
    slide.release();
    broadcast.emit('rqstHalfOpen', 'favs', false);
    expect(sheet.className).toBe('open-half');
  });

  // Points are y first, then x, which is 100 if left out. Each step is 90px, above the 80px at
  // which Swipe measures a direction.
  test.each([
    ['down from the top', 0, 'b', [[200], [290], [380]], true],
    ['down from further below', 50, 'b', [[200], [290], [380]], false],
    ['sideways', 0, 'b', [[200], [200, 190], [200, 280]], false],
    ['down and sideways', 0, 'b', [[200], [290], [290, 190]], false],
    ['down on a control with swipes of its own', 0, 'i', [[200], [290], [380]], false],
  ] as const)('a swipe %s closes it: %s', (_, scrollTop, selector, path, isClosed) => {
    create({ closeOnSwipeDown: true });
    // Set before the drag, since the scroll position is read at `touchstart`.
    document.querySelector('.plugin__content')!.scrollTop = scrollTop;
    drag(document.querySelector(selector)!, ...(path as unknown as [number, number?][]));
    expect(heard.some(([name]) => name === 'rqstClose')).toBe(isClosed);
  });

  // The first finger alone would make a swipe down, 300 to 390 to 480. The second `touchstart`
  // spoils it, and lifting one finger does not make it valid again.
  test('stays open when two fingers spread on it', () => {
    create({ closeOnSwipeDown: true });
    const target = document.querySelector('b')!;
    const send = (type: string, ...ys: number[]) => {
      const touches = ys.map(
        (clientY, identifier) => new Touch({ identifier, target, clientX: 100, clientY }),
      );
      target.dispatchEvent(new TouchEvent(type, { touches, bubbles: true }));
    };
    send('touchstart', 300);
    send('touchstart', 300, 260);
    send('touchmove', 390, 170);
    send('touchmove', 480, 110);
    send('touchend', 110);
    send('touchend');
    expect(heard).toEqual([]);
  });
});
