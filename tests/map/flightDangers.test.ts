/*
 * Drives the app in a browser and checks what the flightDangers layer shows when files it needs
 * fail. The first test compares pixels read with the layer hidden and with it shown, which tells a
 * tint for danger that is not known from the words for missing data. The second follows the
 * message that names what could not be loaded. Faults are set before the view, the time or the
 * overlay changes, so that the requests which follow meet them.
 */
import { expect, onTestFinished, test } from 'vitest';
import type * as core from '../../core/index';
import { getColorDistance, readPixels } from '../support/globe';
import { openApp, waitUntilDrawn } from '../support/openApp';
import { setFaults } from '../support/setFaults';

/**
 * Exists only in the page. Functions given to page.evaluate run there and see no variables of the
 * test, so values are passed to them as arguments.
 */
declare const K: typeof core;

test('unknown danger passes neither for none nor for missing data, and symbols that failed come later', async () => {
  const symbols = /ptype2_v4\.png/;
  let comeLater!: Promise<unknown>;
  const app = await openApp('/#?flightDangers,50.000,10.000,5', 'desktop', async (page) => {
    await page.setViewportSize({ width: 780, height: 600 });
    await page.route(symbols, (route) => route.fulfill({ status: 503 }), { times: 2 });
    // Listens before the page asks for anything. The promise is kept rather than returned, because
    // a callback that waited for it would hold up the opening that brings the answer.
    comeLater = page.waitForResponse((answer) => symbols.test(answer.url()) && answer.ok());
  });
  onTestFinished(app.close);
  const { page } = app;
  await waitUntilDrawn(app);
  await comeLater;
  await page.locator('.noUi-target').first().waitFor();
  await page.waitForFunction(() => !K.store.get('tileLayerLoaderPresent'));

  // The finer tiles of Europe go on standing in for parts of the coarse ones.
  const failWith = (fault: 404 | 503) =>
    setFaults(
      page,
      ['_max-', 'lightdens-'].map((file) => ({ fault, path: `wm_grid_257/2/*${file}` })),
    );
  await failWith(503);
  await page.evaluate(() => K.map.map.setView([50, 10], 3));
  const show = (visibility: 'visible' | 'none') =>
    page.evaluate(async (visibility) => {
      // Waits for a frame drawn after the change, as pixels read earlier would still show the
      // former state.
      const { engineMap } = K.map.map;
      engineMap.setLayoutProperty('flightDangers', 'visibility', visibility);
      engineMap.triggerRepaint();
      await engineMap.once('render');
    }, visibility);
  const readWith = async (visibility: 'visible' | 'none', [right, down]: readonly [number, number]) => {
    await show(visibility);
    return (await readPixels(page, right, down))[0]!;
  };
  // Measures what the layer alone adds at a spot: the same pixel is read without and with it.
  const getGrey = async (place: readonly [number, number]) =>
    getColorDistance(await readWith('none', place), await readWith('visible', place));
  for (const place of [
    [-220, 60],
    [150, 30],
    [-20, -135],
  ] as const) {
    await expect.poll(() => getGrey(place), { timeout: 90_000 }).toBeGreaterThan(5);
  }

  /** The words for missing data are the only thing that is much lighter than the weather beneath. */
  const readWords = async () => {
    const readArea = async (visibility: 'visible' | 'none') => {
      await show(visibility);
      return (await readPixels(page, -300, 20, 150, 20)).flat();
    };
    const weather = await readArea('none');
    // Both readings cover the same area, so equal indices mean the same channel of the same pixel.
    // Over a byte of 100 only 171 or more counts, and darkening never does.
    return (await readArea('visible')).some((byte, i) => byte - weather[i]! > 70);
  };
  await expect.poll(readWords, { timeout: 90_000 }).toBe(false);
  const goOn = () =>
    page.evaluate(() => void K.store.set('timestamp', K.store.get('timestamp') + 6 * 3_600_000));
  await failWith(404);
  await goOn();
  await expect.poll(readWords, { timeout: 90_000 }).toBe(true);

  // While another time loads, they do not give way to a map without danger.
  await page.waitForFunction(() => !K.store.get('tileLayerLoaderPresent'));
  await failWith(503);
  await goOn();
  // This state is brief, so the colour is read once below. Polling could pass on a later state.
  await page.waitForFunction(() => K.store.get('tileLayerLoaderPresent'));
  expect(await getGrey([-220, 60])).toBeGreaterThan(5);
});

test('dangers that stay away are named for as long as they do, and while they are chosen', async () => {
  const app = await openApp('/#?wind,50.000,10.000,5', 'phone');
  onTestFinished(app.close);
  const { page } = app;
  await waitUntilDrawn(app);
  // Each call gives the whole list of faults: leaving out icing_max lets icing load again, and a
  // call without names ends them all.
  const failWith503 = (...files: string[]) =>
    setFaults(
      page,
      files.map((path) => ({ fault: 503, path })),
    );
  const show = (overlay: core.OverlayIdent) =>
    page.evaluate((overlay) => void K.store.set('overlay', overlay), overlay);
  // Compares the whole list of messages, so one too many fails as well, and no arguments means
  // that none may be left.
  const expectMessage = (...texts: string[]) =>
    expect.poll(() => page.locator('.top-message').allInnerTexts(), { timeout: 90_000 }).toEqual(texts);

  await failWith503('turbulence_max', 'icing_max');
  await show('flightDangers');
  await expectMessage('Clear air turbulence, Icing: This could not be loaded.');
  await page.evaluate(() => void K.topMessage.displayTopMessage({ html: 'Removed', timeout: 5000 }));
  await expectMessage('Removed');
  await expectMessage('Clear air turbulence, Icing: This could not be loaded.');
  await failWith503('turbulence_max');
  await expectMessage('Clear air turbulence: This could not be loaded.');
  // The fault still lasts here. The message goes only because the overlay is no longer chosen, and
  // it returns with it below.
  await show('wind');
  await expectMessage();

  await show('flightDangers');
  await expectMessage('Clear air turbulence: This could not be loaded.');
  await failWith503();
  await expectMessage();
});
