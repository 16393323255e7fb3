/*
 * Checks on a phone that sliders inside scrolling panes tell two gestures apart: along the slider
 * a finger changes the value, across it the finger scrolls. One test runs for each row of a table,
 * which gives the address, the slider's selector, the two movements and, where needed, a function
 * that brings the slider up. The value is changed first and the pane scrolled second, so that the
 * scroll is judged against the value just chosen.
 */
import type { PluginIdent } from '@kovraCore';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { dragFinger } from '../support/dragFinger';
import { openApp, waitUntilDrawn } from '../support/openApp';
import { createUser, signedInAs } from '../support/signIn';

declare const K: typeof import('@kovraCore');

const open = (page: Page, plugin: PluginIdent, params?: object) =>
  page.evaluate(([plugin, params]) => K.broadcast.emit('rqstOpen', plugin, params), [
    plugin,
    params,
  ] as const);

/**
 * Goes through the steps of a new alert. Waiting for the current step's name keeps the second tap
 * from coming before the first has taken effect.
 */
async function openConditions(page: Page) {
  await open(page, 'alerts-edit', { action: 'new', lat: 47, lon: 8, locationName: 'Pass' });
  for (const step of ['Type', 'Conditions']) {
    await page.getByRole('button', { name: 'Next', exact: true }).tap();
    await page.locator('[aria-current="step"]', { hasText: step }).waitFor();
  }
  for (const name of ['Wind', 'Temperature']) await page.getByRole('checkbox', { name, exact: true }).tap();
}

async function openMenu(page: Page) {
  await page.tap('[data-ref="mobileHamburgerMenu"]');
  await page.locator('#plugin-menu.open').waitFor();
}

async function openParticles(page: Page) {
  await open(page, 'settings');
  await page.getByText('Intensive', { exact: true }).tap();
}

async function openTrajectories(page: Page) {
  // Higher ones show all of it.
  await page.setViewportSize({ width: 320, height: 568 });
  await open(page, 'wind-trajectories', { lat: 47, lon: 8 });
  await page.locator('#plugin-wind-trajectories').getByRole('button', { name: 'More' }).tap();
}

/**
 * Movements of the finger in pixels. Each strays a little to the other axis, as a real finger
 * does, so the main direction has to decide.
 */
type Distance = [x: number, y: number];
const upwards: Distance = [12, -120];
const downwards: Distance = [12, 120];
const aside: Distance = [60, 4];

// In the last row the axes are swapped: that slider is upright, so it is dragged by [4, -60] and
// its surroundings scroll sideways by [-120, 12].
test.each<
  [name: string, path: string, selector: string, scroll: Distance, drag: Distance, open?: typeof openMenu]
>([
  ['limits of an alert', '/', '#plugin-alerts-edit [role="slider"]', upwards, aside, openConditions],
  ['altitude in the menu', '/', '#plugin-menu [role="slider"]', upwards, aside, openMenu],
  ['look of the particles', '/', '#particles-velocity', upwards, aside, openParticles],
  [
    'duration of wind trajectories',
    '/',
    '#plugin-wind-trajectories [type=range]',
    downwards,
    aside,
    openTrajectories,
  ],
  ['time of a webcam', '/#/webcams/94891', '#plugin-webcams-detail [role="slider"]', upwards, aside],
  [
    'altitude of a flight',
    '/#/route-planner/vfr/47.6,7.6;45.5,9.2',
    '.level[role="slider"]',
    [-120, 12],
    [4, -60],
  ],
])(
  'a finger moves the %s one way, and scrolls the other way without a change',
  async (_, path, selector, scroll, drag, open) => {
    const user = await createUser();
    const app = await openApp(path, 'phone', signedInAs(user));
    const { page } = app;
    await waitUntilDrawn(app);
    // Rows without a function have an address that leads straight to the slider.
    await open?.(page);
    const slider = page.locator(selector).first();
    // An input has a `value`. On other elements it is undefined, and the ARIA value is taken.
    const readValue = () =>
      slider.evaluate((element) => (element as HTMLInputElement).value ?? element.ariaValueNow);
    const readPlace = async () => (await slider.boundingBox())!;
    const moveFinger = async ([x, y]: Distance) => {
      // Read before the gesture and returned, so that the caller can measure how far the slider
      // has moved. A slider 300 wide is touched at 120 from its left edge, one 100 wide at 80.
      const place = await readPlace();
      // Beside the middle, where a slider that only feels the finger moves.
      const start = [place.x + Math.min(place.width * 0.8, 120), place.y + place.height / 2] as const;
      await dragFinger(page, [...start], [start[0] + x, start[1] + y]);
      return place;
    };
    // Waits until it stands still, and may scroll a wide one to either end meanwhile.
    await slider.tap({ trial: true });
    // In the middle of the pane there is room to scroll either way.
    await slider.evaluate((element) => element.scrollIntoView({ block: 'center', inline: 'start' }));
    const before = await readValue();
    await moveFinger(drag);
    const chosen = await readValue();
    expect(chosen).not.toBe(before);

    const { x, y } = await moveFinger(scroll);
    // The distance from where the slider stood before the gesture. More than 50 pixels show that
    // the pane scrolled, and polling allows for a scroll that follows late.
    const measureWay = async () => Math.hypot((await readPlace()).x - x, (await readPlace()).y - y);
    await expect.poll(measureWay).toBeGreaterThan(50);
    expect(await readValue()).toBe(chosen);
    expect(app.complaints).toEqual([]);
    await app.close();
  },
);
