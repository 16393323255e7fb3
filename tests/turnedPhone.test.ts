/*
 * Checks what the map keeps in view when the window of a phone changes its size, as it does when
 * the phone is turned or a keyboard opens. One app, opened before the first test, serves all of
 * them in order, so each test sets the window back to 390 by 844 at its end for the next one. The
 * tests open and close panes through the app's own broadcasts, resize the window, wait until the
 * page shows that it has noticed, and then read the map's position from within the page.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openApp, waitUntilDrawn, type OpenedApp } from './support/openApp';

type Core = typeof import('@kovraCore');

let app: OpenedApp;
beforeAll(async () => {
  app = await openApp();
  await waitUntilDrawn(app);
});
afterAll(() => app.close());

test('a forecast that was closed holds the map no more when the phone is turned', async () => {
  const { page } = app;
  await page.evaluate(() => {
    const { broadcast } = K as unknown as Core;
    broadcast.emit('rqstOpen', 'detail', { lat: 46.95, lon: 7.45 });
  });
  const pane = page.locator('#plugin-detail');
  await pane.getByText('Temperature').first().waitFor();
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstClose', 'detail'));
  await pane.waitFor({ state: 'detached' });

  // Far from the forecast's place, so that a hold that outlived the pane would show as a centre
  // near 47, 7 instead of 0, 0.
  await page.evaluate(() => (K as unknown as Core).map.map.setView([0, 0], 5, { animate: false }));
  await page.setViewportSize({ width: 844, height: 390 });
  // The new width tells that the map has taken up the turn; read earlier, the centre would be
  // right without proving anything.
  await page.waitForFunction(() => (K as unknown as Core).map.map.getSize().x === 844);
  const readCentre = () =>
    page.evaluate(() => {
      const { lat, lng } = (K as unknown as Core).map.map.getCenter();
      return [Math.round(lat), Math.round(lng)];
    });
  expect(await readCentre()).toEqual([0, 0]);
  await page.setViewportSize({ width: 390, height: 844 });
});

// Two of the cases name their place by an id alone, so the map can move there only after the app
// has found out where it is.
test.each([
  ['station', { id: 'ad-LSZB' }],
  ['sounding', { lat: 46.95, lon: 7.45 }],
  ['radiosonde', { id: 'radiosonde-111822' }],
] as const)('the place of a %s stays in view when the phone is turned', async (ident, params) => {
  const { page } = app;
  await page.evaluate(
    ([ident, params]) => {
      const { broadcast, map } = K as unknown as Core;
      // Starts away from the places, so that the wait below can tell by a latitude above 20 that
      // the map has moved to the pane's place.
      map.map.setView([0, 0], 5, { animate: false });
      broadcast.emit('rqstOpen', ident, params);
    },
    [ident, params] as const,
  );
  await page.waitForFunction((ident) => {
    const { map } = (K as unknown as Core).map;
    const pane = document.querySelector(`#plugin-${ident}`);
    // The map may be there before the pane has begun to slide in.
    const isOpen = pane && pane.getBoundingClientRect().bottom < innerHeight + 1;
    // All movement must have ended, of the map as well as the pane: the place read next is the
    // measure for both turns.
    return map.getCenter().lat > 20 && !map.engineMap.isMoving() && isOpen && !pane.getAnimations().length;
  }, ident);

  /** The place in the middle of what the pane leaves of the map. */
  const readPlace = () =>
    page.evaluate((ident) => {
      const { top } = document.querySelector(`#plugin-${ident}`)!.getBoundingClientRect();
      // With a window 390 wide and a pane whose upper edge is at 500, this is the point 195, 250.
      const { lat, lng } = (K as unknown as Core).map.map.containerPointToLatLng([innerWidth / 2, top / 2]);
      return { lat, lng };
    }, ident);
  const place = await readPlace();
  /** In degrees. */
  const readShift = async () => {
    const { lat, lng } = await readPlace();
    return Math.hypot(lat - place.lat, lng - place.lng);
  };
  await page.setViewportSize({ width: 844, height: 390 });
  // Polled, since the map may follow the new size only after a while. The comparison is with the
  // place read before the first turn, so small shifts can't add up unnoticed over the two.
  await expect.poll(readShift).toBeLessThan(0.1);
  await page.setViewportSize({ width: 390, height: 844 });
  await expect.poll(readShift).toBeLessThan(0.1);

  // A keyboard makes the window lower as well, and the user may have moved the map on.
  await page.evaluate(() => (K as unknown as Core).map.map.setView([0, 0], 5, { animate: false }));
  // The width stays the same here, which is what tells a keyboard from a turn. The map must stay
  // at 0, 0 and not go back to the pane's place.
  await page.setViewportSize({ width: 390, height: 500 });
  await page.waitForFunction(() => (K as unknown as Core).map.map.getSize().y < 600);
  const view = await page.evaluate(async () => {
    const { map } = (K as unknown as Core).map;
    // One frame gives a wrong movement the time to begin; `isMoving` then reveals it even if the
    // rounded latitude is still 0.
    await new Promise((resolve) => requestAnimationFrame(resolve));
    return [Math.round(map.getCenter().lat), map.engineMap.isMoving()];
  });
  expect(view).toEqual([0, false]);
  await page.setViewportSize({ width: 390, height: 844 });
});

test('a planned route stays in view when the phone is turned', async () => {
  const { page } = app;
  await page.evaluate(() => {
    const { broadcast } = K as unknown as Core;
    broadcast.emit('rqstOpen', 'rplanner', { view: 'boat', coords: '43.5,13.6;42.7,14.7;41.5,14.1' });
  });
  const waypoints = page.locator('#map-container .distance-icon');
  /** How many waypoints lie on the map beside or above the planner. */
  const countShown = () =>
    waypoints.evaluateAll((icons) => {
      const pane = document.querySelector('#plugin-rplanner')!.getBoundingClientRect();
      return icons.filter((icon) => {
        const { left, right, top, bottom } = icon.getBoundingClientRect();
        // The planner may lie beside the map or below it, so an icon counts when it ends above the
        // pane or to the left of it. An icon that is partly outside the window doesn't count.
        return left >= 0 && top >= 0 && right <= innerWidth && (right <= pane.left || bottom <= pane.top);
      }).length;
    });
  await expect.poll(countShown).toBe(3);
  await page.setViewportSize({ width: 844, height: 390 });
  await expect.poll(countShown).toBe(3);
  await page.setViewportSize({ width: 390, height: 844 });
  await expect.poll(countShown).toBe(3);
  // Closed alone, it would lead back to the screen before, which moves the map.
  await page.evaluate(() => (K as unknown as Core).pluginsCtrl.closeAllPlugins());
  await page.locator('#plugin-rplanner').waitFor({ state: 'detached' });
});

test('a keyboard leaves the map as it is', async () => {
  const { page } = app;
  const readMap = () =>
    page.evaluate(() => {
      const { map } = (K as unknown as Core).map;
      // Where a fixed point of the earth is drawn reveals a shift as well as a change of zoom,
      // unless the point is the centre of both; height and scroll position cover the rest.
      const { x, y } = map.latLngToContainerPoint([0, 0]);
      return [map.getSize().y, Math.round(x), Math.round(y), scrollY];
    });
  await page.evaluate(() => (K as unknown as Core).map.map.setView([0, 0], 5, { animate: false }));
  // The focus in a text field is what makes this a keyboard. In the test of the places nothing is
  // focused, and there the same change of height does make the map lower.
  await page.locator('#search input').focus();
  const before = await readMap();
  await page.setViewportSize({ width: 390, height: 500 });
  // The app keeps a hundredth of the window's height in `--vh`: 500 gives 5px, and 844 gives
  // 8.44px. The map's own size can't serve as the signal here, since it must not change.
  await page.waitForFunction(() => document.documentElement.style.getPropertyValue('--vh') === '5px');
  // Nothing is expected to happen, so there is nothing to wait for; the pause lets a late reaction
  // show itself.
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 200)));
  expect(await readMap()).toEqual(before);
  await page.setViewportSize({ width: 390, height: 844 });
  await page.waitForFunction(() => document.documentElement.style.getPropertyValue('--vh') === '8.44px');
  expect(await readMap()).toEqual(before);
});
