/*
 * Turns one control and some throws of the dice into a user's action, given as a description and a
 * function that performs it. Nothing touches the page until that function is called, so Walk can
 * put the description in its trail first, and what goes wrong during the action is noted with it.
 * Walk calls the function again if a reload broke it off, so it must bear being run twice.
 */
import type { Page } from 'playwright';
import type * as core from '../../core/index';
import { dragFinger } from '../support/dragFinger';
import type { Dice } from './dice';
import { markup } from './plantedMarkup';
import type { Control } from './readPage';

declare const K: typeof core;

// prettier-ignore
const keys = ['Tab', 'Tab', 'Shift+Tab', 'Enter', 'Enter', 'Space', 'Escape', 'ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'PageDown', 'Home', 'End', 'Delete', 'f'];
const texts = [
  'Zurich',
  'LSZH',
  'LAX JFK',
  '46.5, 8',
  'a@b.example',
  'Password1',
  '-1',
  '1e99',
  ' ',
  '%',
  '雨🌧',
  markup,
];

async function drag(page: Page, hasTouch: boolean, { x, y }: Control, toX: number, toY: number) {
  if (hasTouch) return dragFinger(page, [x, y], [toX, toY]);
  await page.mouse.move(x, y);
  await page.mouse.down();
  // Moves in between let the page see a drag under way, not one jump.
  await page.mouse.move(toX, toY, { steps: 3 });
  await page.mouse.up();
}

async function turnScreen(page: Page) {
  const { width, height } = page.viewportSize()!;
  // A window that fills the screen keeps its size.
  await page.evaluate(() => document.fullscreenElement && document.exitFullscreen());
  await page.setViewportSize({ width: height, height: width });
}

/** One thing that a user might do, at that control; the page gets real input. */
export function chooseAction(
  page: Page,
  hasTouch: boolean,
  control: Control,
  dice: Dice,
): [description: string, perform: () => Promise<unknown>] {
  const { width, height } = page.viewportSize()!;
  const tap = (x = control.x, y = control.y) =>
    hasTouch ? page.touchscreen.tap(x, y) : page.mouse.click(x, y);
  // Position, key, text and chance are drawn on each call, used or not, so the control's kind does
  // not shift them. With a width of 360, a throw of 0.5 gives 180.
  const [anyX, anyY] = [Math.round(dice.next() * (width - 1)), Math.round(dice.next() * (height - 1))];
  const key = dice.pick(keys);
  const text = dice.pick(texts);
  const chance = dice.next() * 100;

  // The limits add up: 12 in 100 press a key, the next 5 tap anywhere, and a chance of 20 drags.
  // From 35 on, the control's kind decides.
  if (chance < 12) return [`key ${key}`, () => page.keyboard.press(key)];
  if (chance < 17) return [`tap at ${anyX},${anyY}`, () => tap(anyX, anyY)];
  if (chance < 23)
    return [`drag ${control.name} to ${anyX},${anyY}`, () => drag(page, hasTouch, control, anyX, anyY)];
  if (chance < 33) {
    // The wheel acts where the pointer is, so that moves first. At a height of 800 the distance
    // runs from -160 to 639, mostly downwards.
    return [
      `wheel on ${control.name}`,
      () => page.mouse.move(control.x, control.y).then(() => page.mouse.wheel(0, anyY - height / 5)),
    ];
  }
  if (chance < 34) {
    return hasTouch
      ? ['back button', () => page.evaluate(() => K.mobileUtils.onAndroidBackButton())]
      : [`right click at ${anyX},${anyY}`, () => page.mouse.click(anyX, anyY, { button: 'right' })];
  }
  if (chance < 35) return ['turn the screen', () => turnScreen(page)];
  if (control.kind === 'field') {
    return [
      `type ${text.slice(0, 12)} in ${control.name}`,
      () => tap().then(() => page.keyboard.insertText(text)),
    ];
  }
  if (control.kind === 'select') {
    return [
      `choose in ${control.name}`,
      async () => {
        // Focus by script spares the tap that would open the list. If nothing is there, the key
        // goes to whatever has the focus.
        await page.evaluate(
          ({ x, y }) => (document.elementFromPoint(x, y) as HTMLElement | null)?.focus(),
          control,
        );
        await page.keyboard.press(dice.pick(['ArrowDown', 'ArrowUp', 'End']));
      },
    ];
  }
  // The second tap does not wait for the first, so it may arrive while the app still handles that
  // one.
  if (chance < 41) return [`tap twice ${control.name}`, () => Promise.all([tap(), tap()])];
  return [`tap ${control.name}`, () => tap()];
}
