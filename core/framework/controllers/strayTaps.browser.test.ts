/*
 * Plays quick taps on a small page whose pane may change between them, and checks which button
 * hears the second. `tap` sends the three events of a tap to whatever lies at the point and sums
 * up what arrived as one id, or undefined if the tap was dropped. The listeners and their memory
 * of the last tap outlast each case, so the clock `now` runs on through the whole file and each
 * case opens with a long pause.
 */
import { expect, onTestFinished, test } from 'vitest';
import * as strayTaps from './strayTaps';

strayTaps.init();

/**
 * At the height of the taps `cross` spans x from 0 to 50, `more` from 50 to 100, and the pane's
 * bare ground from 100 to 150. `locate` lies beneath them, so it is hit as soon as the pane is
 * gone.
 */
const page = `
  <style>
    body > *, button { position: fixed; left: 0; top: 0; width: 150px; height: 100px; margin: 0; padding: 0 }
    #plugin-a button { width: 50px }
    #plugin-a button + button { left: 50px }
  </style>
  <section><button id="locate"></button></section>
  <div id="plugin-a"><button id="cross"><i>x</i></button><button id="more"></button></div>`;

const byId = (id: string) => document.getElementById(id)!;
const close = () => byId('plugin-a').remove();
const hide = () => (byId('plugin-a').style.display = 'none');
const cover = () => document.body.insertAdjacentHTML('beforeend', '<div><button id="star"></button></div>');
const drawAnew = () => (byId('cross').innerHTML = '<i>y</i>');
const goOn = () => (byId('plugin-a').innerHTML = '<button id="next"></button>');
const ask = () => (byId('plugin-a').innerHTML = '<div data-question><button id="yes"></button></div>');
/**
 * The tap between is on the first question's button and becomes the one remembered; the second
 * `ask` then puts a new element in place of that question, though it looks the same.
 */
const answer = () => (ask(), tap({ after: 10_000 }), ask());

interface Tap {
  x?: number;
  /** Milliseconds since the tap before. */
  after?: number;
  detail?: number;
  pointerType?: string;
}

let now = 0;

/** Taps as a finger does, on whatever lies there, and tells which thing has heard the whole of it. */
function tap({ x = 40, after = 200, detail = 1, pointerType = 'touch' }: Tap = {}): string | undefined {
  now += after;
  const heard: string[] = [];
  const target = document.elementFromPoint(x, 50)!;
  const hear = (event: Event) => heard.push(event.type);
  for (const type of ['mousedown', 'click', 'dblclick']) {
    target.addEventListener(type, hear, { once: true });
    const event = new PointerEvent(type, {
      bubbles: true,
      cancelable: true,
      clientX: x,
      clientY: 50,
      detail,
      pointerType,
    });
    // An own property hides the browser's real stamp, by which the taps would be apart by mere run
    // time.
    Object.defineProperty(event, 'timeStamp', { value: now });
    // `dispatchEvent` yields false once the default is prevented, so a dropped event must be both
    // prevented and kept from its target.
    const isLeft = target.dispatchEvent(event);
    expect(isLeft).toBe(heard.includes(type));
    target.removeEventListener(type, hear);
  }
  // A press that gets through without its click, or the other way round, fails here.
  expect([0, 3]).toContain(heard.length);
  return heard.length ? target.closest('[id]')!.id : undefined;
}

const mouse = { pointerType: 'mouse' };

test.each<{ when: string; first?: Tap; then?: () => void; second?: Tap; hit: string | undefined }>([
  { when: 'the pane has closed', then: close, hit: undefined },
  { when: 'the pane is hidden', then: hide, hit: undefined },
  { when: 'another pane covers the button', then: cover, hit: undefined },
  { when: 'the pane has closed, and it is a slow one', then: close, second: { after: 400 }, hit: undefined },
  { when: 'a question has come in the same pane', then: ask, hit: undefined },
  { when: 'a question has come after another one', then: answer, hit: undefined },
  {
    when: 'a mouse has closed the pane',
    first: mouse,
    then: close,
    second: { ...mouse, detail: 2 },
    hit: undefined,
  },
  { when: 'the mouse clicks anew', first: mouse, then: close, second: mouse, hit: 'locate' },
  { when: 'it comes later', then: close, second: { after: 500 }, hit: 'locate' },
  { when: 'it falls elsewhere', then: close, second: { x: 90 }, hit: 'locate' },
  { when: 'a key clicks', then: close, second: { detail: 0 }, hit: 'locate' },
  { when: 'the button is still there', hit: 'cross' },
  { when: 'the button has changed its sign', then: drawAnew, hit: 'cross' },
  { when: 'the next step has come', then: goOn, hit: 'next' },
  { when: 'it means the button beside', second: { x: 60 }, hit: 'more' },
  { when: 'the first was on the text around', first: { x: 110 }, second: { x: 90 }, hit: 'more' },
])('the second of two quick taps, when $when, hits $hit', ({ first, then, second, hit }) => {
  document.body.innerHTML = page;
  onTestFinished(() => document.body.replaceChildren());
  expect(tap({ after: 10_000, ...first })).toBe(first?.x ? 'plugin-a' : 'cross');
  then?.();
  expect(tap(second)).toBe(hit);
  // A third one belongs to them, too.
  if (!hit) expect(tap({ ...second, after: 20 })).toBe(hit);
});

test('whoever goes on tapping is heard again', () => {
  document.body.innerHTML = page;
  onTestFinished(() => document.body.replaceChildren());
  tap({ after: 10_000 });
  close();
  // A dropped tap does not renew the memory: these come 200, 400 and 600 ms after the first one,
  // and 600 is past the limit of 450.
  expect([1, 2, 3].map(() => tap())).toEqual([undefined, undefined, 'locate']);
});
