/*
 * Runs the app in a browser and checks which place lies under the crosshair once a screen that had
 * led the map is closed. `open` resets the view, requests a screen over the broadcast and waits
 * for its place; `close` clicks the pane away and waits until the map rests. After that,
 * `measureFromCrosshair` tells the distance that remains, or `readView` shows that the view has
 * not changed. Code inside `page.evaluate` runs in the page, where `K` exists, so values from the
 * test have to be handed in as arguments.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type * as core from '../../core/index';
import { dragFinger } from '../support/dragFinger';
import { openApp, waitUntilDrawn, type OpenedApp, type screens } from '../support/openApp';

declare const K: typeof core;

const start = '/#?wind,48.500,9.200,7';
const saulgau = { lat: 48.017, lon: 9.5 };
const zurichAirport = { lat: 47.458, lon: 8.548 };

/** Waits until it has led the map to its place. */
async function open({ page }: OpenedApp, ident: string, params: object) {
  await page.evaluate(
    ([ident, params]) => {
      // One app runs through several cases, and some of them share a place. Going back to the
      // start makes the map travel anew for each screen.
      K.map.map.setView([48.5, 9.2], 7);
      K.broadcast.emit('rqstOpen', ident as never, params);
    },
    [ident, params] as const,
  );
  // A place that has been found is not enough: while the map still moves, a measurement would
  // belong to a view in passing.
  await page.waitForFunction(() => K.map.findLedPlace() && !K.map.map.engineMap.isMoving());
}

async function close({ page }: OpenedApp, ident: string) {
  const pane = page.locator(`#plugin-${ident}`);
  await pane.locator('> .closing-x').click();
  await pane.waitFor({ state: 'detached' });
  // The pane can be gone before the map has come to rest, so both are awaited in turn.
  await page.waitForFunction(() => !K.map.map.engineMap.isMoving());
}

/** In pixels. */
const measureFromCrosshair = (page: Page, { lat, lon }: typeof saulgau) =>
  page.evaluate(
    ([lat, lon]) => {
      // Both points are pixels within the map. The result is rounded, so a limit of "less than 3"
      // lets at most 2 pixels through.
      const dot = K.picker.pickerDot.getDotPosition();
      return Math.round(K.map.map.latLngToContainerPoint([lat, lon]).distanceTo([dot.x, dot.y]));
    },
    [lat, lon] as const,
  );

const readView = (page: Page) =>
  page.evaluate(() => [K.map.map.getCenter().lat, K.map.map.getCenter().lng, K.map.map.getZoom()]);

/**
 * The first column picks the device: the phone goes through five cases in one app, the tablet
 * through one. The station comes twice because its `source` differs, and both ways must end at the
 * same place.
 */
const cases: [keyof typeof screens, ident: string, params: object, place: typeof saulgau][] = [
  ['phone', 'sounding', saulgau, saulgau],
  ['phone', 'radiosonde', { id: 'radiosonde-111822' }, { lat: 49.404, lon: 11.078 }],
  ['phone', 'station', { id: 'ad-LSZH', source: 'search' }, zurichAirport],
  ['phone', 'station', { id: 'ad-LSZH', source: 'poi-icon' }, zurichAirport],
  ['phone', 'sun-moon', saulgau, saulgau],
  ['tablet', 'airport', { id: 'LSZH' }, zurichAirport],
];

test.each(['phone', 'tablet'] as const)(
  'whoever closes a screen on a %s has its place under the crosshair',
  async (screen) => {
    const app = await openApp(start, screen);
    await waitUntilDrawn(app);
    for (const [, ident, params, place] of cases.filter(([device]) => device === screen)) {
      await open(app, ident, params);
      // While the screen is open, the place has to be clearly away from the crosshair. Otherwise
      // the check after closing would also pass if the map had not moved at all.
      expect(await measureFromCrosshair(app.page, place)).toBeGreaterThan(40);
      await close(app, ident);
      expect(await measureFromCrosshair(app.page, place), ident).toBeLessThan(3);
    }
    expect(app.complaints).toEqual([]);
    await app.close();
  },
);

test('the map comes back to the place of a screen also after a reload, but not from where its user has moved it', async () => {
  const app = await openApp(start);
  const { page } = app;
  const reload = async () => {
    await page.reload();
    await waitUntilDrawn(app);
    // `close` clicks into the pane, so the pane must have come back by itself after the reload;
    // nothing opens it again here.
    await page.waitForSelector('#plugin-sounding.open');
  };
  await waitUntilDrawn(app);
  await open(app, 'sounding', saulgau);
  await reload();
  await close(app, 'sounding');
  expect(await measureFromCrosshair(page, saulgau)).toBeLessThan(3);

  await open(app, 'sounding', saulgau);
  await dragFinger(page, [200, 150], [120, 200]);
  await page.waitForFunction(() => !K.map.map.engineMap.isMoving());
  // The comparison below is exact for latitude, longitude and zoom, so the view is read only after
  // the drag has run out.
  const view = await readView(page);
  await close(app, 'sounding');
  expect(await readView(page)).toEqual(view);
  await app.close();
});

test('a place that is read beside a screen stays under the crosshair', async () => {
  const app = await openApp(start, 'tablet');
  const { page } = app;
  await waitUntilDrawn(app);
  await open(app, 'airport', { id: 'LSZH' });
  await page.touchscreen.tap(220, 200);
  await page.waitForFunction(() => K.plugins['picker-mobile'].isOpen);
  await page.waitForFunction(() => !K.map.map.engineMap.isMoving());
  // Taken with both the airport and the picker open. Closing the airport must then leave the map
  // to the place that is being read.
  const view = await readView(page);
  await close(app, 'airport');
  expect(await readView(page)).toEqual(view);
  await app.close();
});

test('a station to which a webcam has led back has its place under the crosshair, too', async () => {
  const app = await openApp(start);
  const { page } = app;
  await waitUntilDrawn(app);
  await open(app, 'station', { id: 'ad-LSZH', source: 'poi-icon' });
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'webcams-detail', { id: 94891 } as never));
  await page.waitForSelector('#plugin-webcams-detail.open');
  await close(app, 'webcams-detail');
  // The station is not asked for again: closing the webcam has to bring it back, and `close` needs
  // its pane.
  await page.waitForSelector('#plugin-station.open');
  await close(app, 'station');
  expect(await measureFromCrosshair(page, zurichAirport)).toBeLessThan(3);
  await app.close();
});

test('whoever has been led to their position reads its weather with the next tap', async () => {
  const app = await openApp(start);
  const { page } = app;
  await waitUntilDrawn(app);
  await page.getByLabel('Find my location').tap();
  await page.waitForSelector('#plugin-search-my-location.open');
  await page.touchscreen.tap(150, 600);
  await page.waitForSelector('#plugin-picker-mobile.open');
  // The tap lands somewhere else on the map, yet the position found before is what has to arrive
  // under the crosshair. Polling covers the time in which the map still moves.
  await expect.poll(() => measureFromCrosshair(page, { lat: 46.948, lon: 7.447 })).toBeLessThan(3);
  await app.close();
});

test('on a desktop the crosshair of the keys has the place, and a mouse finds the map where it was', async () => {
  const app = await openApp(start, 'desktop');
  const { page } = app;
  await waitUntilDrawn(app);
  await open(app, 'airport', { id: 'LSZH' });
  // Read after the airport has led the map. A close by mouse must keep this view, whereas the
  // close by Escape further down puts the airport under the crosshair.
  const view = await readView(page);
  await close(app, 'airport');
  expect(await readView(page)).toEqual(view);

  await page.locator('#q').focus();
  await page.keyboard.type('LSZH');
  await page.getByRole('option', { name: /LSZH/ }).first().waitFor();
  await page.keyboard.press('Enter');
  await page.waitForSelector('#plugin-airport.open');
  await page.keyboard.press('Escape');
  await expect.poll(() => measureFromCrosshair(page, zurichAirport)).toBeLessThan(3);
  await app.close();
});
