/*
 * Drives the app in a browser against stubbed hazard routes: warnings painted on the map, the pane
 * listing the warnings of a point, and avalanche regions with their bulletin. The routes are set
 * up before the app opens, and their handlers read local variables at each request, so a test
 * changes the server's answer by reassigning a variable between two steps. Colours are read from
 * the map's WebGL canvas, while markers and texts come from the DOM. Because the app reacts some
 * time after a click, most checks poll. The tests end by comparing the collected complaints with
 * the expected ones.
 */
import type { Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import type * as core from '../../../core/index';
import { findBarriers } from '../../support/findBarriers';
import { openApp, waitUntilDrawn } from '../../support/openApp';

/**
 * Exists in the page alone: code may touch it inside functions passed to `page.evaluate`, while in
 * the test process it would be a ReferenceError.
 */
declare const K: typeof core;

const hourMs = 3_600_000;

/**
 * Closing is registered before the wait for the drawing, so the browser page goes away even if
 * that wait or a later check fails.
 */
async function open(...where: Parameters<typeof openApp>) {
  const app = await openApp(...where);
  onTestFinished(app.close);
  await waitUntilDrawn(app);
  return app;
}

/**
 * Gives back an unfinished polling assertion: the caller must add a matcher and await the result,
 * or nothing is checked.
 */
const count = (page: Page, selector: string) => expect.poll(() => page.locator(selector).count());

/** The colour that the map shows in its middle. */
const readMapColor = (page: Page) =>
  page.evaluate(async () => {
    const { engineMap } = K.map.map;
    const canvas = engineMap.getCanvas();
    const gl = canvas.getContext('webgl2')!;
    const pixel = new Uint8Array(4);
    // The pixel is read inside the `render` event because a WebGL buffer may be cleared once the
    // frame has been shown. The listener comes before `triggerRepaint`, so the frame can't be
    // missed.
    await new Promise<void>((done) => {
      engineMap.once('render', () => {
        gl.readPixels(canvas.width / 2, canvas.height / 2, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
        done();
      });
      engineMap.triggerRepaint();
    });
    // Alpha is dropped, which leaves a string such as `165,0,0`.
    return [...pixel.slice(0, 3)].join();
  });

test('warnings on the map follow the chosen day and outlast a failing server', async () => {
  // Keeps distinct values in the order of their first request, so index 1 is the second version of
  // the tiles that was asked for.
  const queries = new Set<string>();
  let isFailing = false;
  let severity = 'E';
  let broken: unknown[] = [];
  // Open sea, so that no line of the map lies over the areas.
  const { page, complaints } = await open('/#?capAlerts,30.500,-45.500,6', 'phone', async (page) => {
    // Runs before the app's own scripts, so the app finds the replaced `setInterval`. Timers of
    // exactly one minute are stored instead of started, and the test fires them by hand.
    await page.addInitScript(() => {
      const everyMinute: (() => void)[] = [];
      const { setInterval } = window;
      Object.assign(window, {
        everyMinute,
        // `push` returns the new length, so the first stored timer gets the id -1. Negative ids
        // can't collide with those of real timers, which are positive.
        setInterval: (run: () => void, ms: number) =>
          ms === 60_000 ? -everyMinute.push(run) : setInterval(run, ms),
      });
    });
    await page.route('**/capalerts/tiles/**', (route) => {
      queries.add(/\?(\d+)/.exec(route.request().url())![1]!);
      // The warning begins 80 hours ahead. Tomorrow ends about 48 hours ahead at the latest, so at
      // whatever hour the test runs, the warning falls under neither Today nor Tomorrow.
      const tags = { severity, type: 'W', start: Date.now() + 80 * hourMs, end: Date.now() + 90 * hourMs };
      // prettier-ignore
      const features = [
        ...broken,
        { type: 3, geometry: [[[-9, -9], [4100, -9], [4100, 4100], [-9, 4100]]], tags },
        { type: 1, geometry: [[2000, 2000]], tags },
      ];
      // The failure is a body of the wrong shape under status 200, so looking at the status would
      // not reveal it.
      return route.fulfill({ json: isFailing ? 'rubbish' : { features } });
    });
  });
  const control = page.locator('.hazard-control');
  await expect.poll(() => readMapColor(page)).toBe('165,0,0');
  await page.locator('.cap-layer .glyph').first().waitFor();
  expect([...queries]).toEqual(['0']);

  await control.getByText('Tomorrow').click();
  await count(page, '.cap-layer .glyph').toBe(0);
  await expect.poll(() => readMapColor(page)).not.toBe('165,0,0');
  await control.getByText('Later').click();

  isFailing = true;
  const failure = control.getByText('Warnings could not be loaded');
  // Passed as a string because TypeScript knows no global `everyMinute` here. It stands for a
  // minute having passed and makes the app ask for the tiles again.
  await page.evaluate('everyMinute.forEach((run) => run())');
  await failure.waitFor();
  // The first request carried 0; the next carries a number the size of a time in milliseconds. A
  // time in seconds would be near 1.7e9 and fail here.
  expect(Number([...queries][1])).toBeGreaterThan(1e12);
  // The areas and glyphs loaded earlier must still be drawn while the failure is shown.
  await expect.poll(() => readMapColor(page)).toBe('165,0,0');
  await count(page, '.cap-layer .glyph').toBeGreaterThan(0);

  // The server answers again with another severity, but one feature has a string for its geometry.
  // The sound features must be drawn in the new colour, and Retry stays on offer until an answer
  // comes without the broken one.
  [isFailing, severity] = [false, 'M'];
  broken = [{ type: 3, geometry: 'none', tags: { severity } }];
  await control.getByText('Retry').click();
  await expect.poll(() => readMapColor(page)).toBe('179,179,0');
  broken = [];
  // Waits until the button is no longer busy, so that the click does not fall into the request
  // that is still running.
  await control.locator('button:not([aria-busy="true"])', { hasText: 'Retry' }).click();
  await count(page, '.hazard-control .load-failure').toBe(0);

  // A failure belongs to its place.
  const moveTo = (lon: number) =>
    page.evaluate((lon) => void K.map.map.setView([30.5, lon], 6, { animate: false }), lon);
  // The request for the new place fails, and the way back to the first place must take the message
  // away.
  isFailing = true;
  await moveTo(-10);
  await failure.waitFor();
  isFailing = false;
  await moveTo(-45.5);
  await count(page, '.hazard-control .load-failure').toBe(0);

  // They go on over the detailed map, whose sea is blue.
  await page.evaluate(() => void K.map.map.setZoom(13, { animate: false }));
  // Green minus blue tells the yellow tint from the sea: `179,179,0` alone would give 179, a blue
  // pixel gives zero or less. A blend of the two lies between, hence the low threshold of 20.
  const readYellow = async () => {
    const [, green, blue] = (await readMapColor(page)).split(',').map(Number);
    return green! - blue!;
  };
  await expect.poll(readYellow).toBeGreaterThan(20);
  await page.locator('#legend-mobile').getByText('Extreme').waitFor();
  await control.getByText('Today').click();
  await expect.poll(readYellow).toBeLessThan(10);
  expect(complaints).toEqual([]);
});

test('the pane shows the warnings of the newest point, and never a failure as none', async () => {
  const wording = (event: string) => ({ event, description: 'Gusts <b>over</b> 100' });
  const info = { en: wording('Gale'), fr: wording('Coup de vent') };
  const gale = { severity: 'S', certainty: 'Likely', languages: ['en', 'fr'], info };
  // Keyed by the latitude as the URL writes it. A latitude without an entry gets the gale, and
  // `4.000` gets an empty 204.
  const answers: Record<string, unknown> = { '1.000': { data: [gale] }, '2.000': 'rubbish' };
  let release = () => {};
  // The executor runs at once, so `release` already resolves `held` after this line. The same
  // variable later serves a second promise.
  const held = new Promise<void>((done) => (release = done));
  let answerClick = Promise.resolve();
  const { page, complaints } = await open('/#/cap-alert/1/9?capAlerts,30.500,-45.500,6', 'desktop', (page) =>
    page.route(/capalerts\/[\d.]+\/.*detailed/, async (route) => {
      const lat = /capalerts\/([\d.]+)/.exec(route.request().url())![1]!;
      // `answerClick` is read when a request arrives, so replacing it holds back later requests
      // and leaves earlier ones alone.
      await (lat === '3.000' ? held : answerClick);
      return route.fulfill(lat === '4.000' ? { status: 204 } : { json: answers[lat] ?? { data: [gale] } });
    }),
  );
  const pane = page.locator('#plugin-cap-alerts-detail');
  // Takes `unknown` so that a word can be sent in place of a latitude.
  const openAt = (lat: unknown) =>
    page.evaluate((lat) => K.broadcast.emit('rqstOpen', 'cap-alerts-detail', { lat, lon: 9 }), lat);
  // The tags in the description must appear as plain characters; parsed as markup they would not
  // be found in the text.
  await pane.getByText('Gusts <b>over</b> 100').waitFor();
  await pane.getByText('Certainty: Likely').waitFor();
  await pane.getByRole('button', { name: 'fr', exact: true }).click();
  await pane.getByText('Coup de vent').waitFor();
  expect(await findBarriers(page, '#plugin-cap-alerts-detail')).toEqual([]);

  await openAt(2);
  await pane.getByText('The warnings could not be loaded').waitFor();
  // A failed request must show neither a warning nor the statement that there are none.
  await count(page, '.cap-alert, .no-warnings').toBe(0);
  // An entry with the severity `X` and no `info`: it is shown as an advisory, with the event name
  // from its top level.
  answers['2.000'] = { data: [{ severity: 'X', event: 'Flood' }] };
  await pane.getByText('Retry').first().click();
  await pane.locator('.cap-alert', { hasText: /Advisory\s*Flood/ }).waitFor();

  // The answer for latitude 3 is held while latitude 4 is opened and answered. When the older
  // answer arrives last, it must not replace the newer one.
  await openAt(3);
  await openAt(4);
  await pane.locator('.no-warnings').waitFor();
  // Listening starts before the release, since the response could otherwise pass unnoticed.
  const late = page.waitForResponse(/capalerts\/3\.000/);
  release();
  await (await late).finished();
  // One animation frame gives the page time to act on the late answer. Without it the count below
  // could be zero just because nothing had happened yet.
  await page.evaluate(() => new Promise(requestAnimationFrame));
  expect(await pane.locator('.cap-alert').count()).toBe(0);

  await openAt('north');
  await pane.getByText('This link does not name a valid place').waitFor();
  await page.mouse.click(400, 300);
  await pane.getByText('Gale').waitFor();

  // Whoever has turned to another screen before the answer stays there.
  answerClick = new Promise((done) => (release = done));
  // Picks the request in which `detailed=true` is followed by a parameter other than `lang`.
  const click = page.waitForRequest(/detailed=true&(?!lang)/);
  await page.mouse.click(400, 350);
  // The promise is kept without being awaited: the response can't come before `release`, so
  // awaiting it here would block the test for good.
  const answer = (await click).response();
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'settings'));
  // The pane must be closed before the answer is let through, or the check below would say nothing
  // about reopening.
  await page.waitForFunction(() => !K.plugins['cap-alerts-detail'].isOpenOrOpening);
  release();
  await (await answer)!.finished();
  await page.evaluate(() => new Promise(requestAnimationFrame));
  expect(await page.evaluate(() => K.plugins['cap-alerts-detail'].isOpenOrOpening)).toBe(false);
  expect(complaints).toEqual([]);
});

test('avalanche regions show the danger of the chosen day, and a press opens their bulletin', async () => {
  // `size` is half a side in degrees: `square(9, 0.5)` spans longitudes 8.5 to 9.5 and latitudes
  // 45.5 to 46.5.
  const square = (lon: number, size: number) => ({
    type: 'Polygon',
    // prettier-ignore
    coordinates: [[[lon - size, 46 - size], [lon + size, 46 - size], [lon + size, 46 + size], [lon - size, 46 + size]]],
  });
  // The first region can't be drawn and must not cost the second one. The second id holds a slash
  // and a space, which have to be escaped in the bulletin's path.
  const microRegions = [
    { id: 'broken', geojson: { type: 'Polygon', coordinates: 7 } },
    { id: '../a b', geojson: square(9, 0.5), highElevation: { geojson: square(9, 0.2) } },
  ];
  const bulletin = {
    dangerRatings: [{ mainValue: 'high' }],
    validTime: {
      startTime: new Date(Date.now() - 1000).toISOString(),
      endTime: new Date(Date.now() + 1000).toISOString(),
    },
    snowpackStructure: { comment: '<h2>Title</h2><p onclick="alert(1)">Loose<img src=x></p>' },
  };
  // Looked up by the first word of the requested path. `extra` is not among the regions and brings
  // its own shape.
  const answers: Record<string, unknown> = {
    regions: 'rubbish',
    overview: { '../a b': { low: 2, high: 3 }, extra: { low: 1, high: 4, geojson: square(10.2, 0.4) } },
    bulletin: 'rubbish',
  };
  const paths: string[] = [];
  let sendBulletin = () => {};
  const isSent = new Promise<void>((done) => (sendBulletin = done));
  const { page, complaints } = await open('/#?avalancheDanger,46.000,9.000,7', 'phone', async (page) => {
    await page.route('**/avalanches/**', async (route) => {
      const path = new URL(route.request().url()).pathname.split('/avalanches/')[1]!;
      paths.push(path);
      // Bulletins alone wait, so the pane can be seen while it has nothing but the overview's
      // danger.
      if (path.startsWith('bulletin')) await isSent;
      return route.fulfill({ json: answers[/^\w+/.exec(path)![0]] });
    });
  });
  const control = page.locator('.hazard-control');
  // Sorted, so the order in which regions are drawn does not matter. As with `count`, the caller
  // adds the matcher.
  const fills = () =>
    expect.poll(() =>
      page.$$eval('[class*="avalanche-"][fill]', (all) => all.map((one) => one.getAttribute('fill')).sort()),
    );

  await control.getByText('could not be loaded').waitFor();
  answers.regions = [{ microRegions }];
  await control.getByText('Retry').click();
  // Danger 2 gives `#ffff00` below and 3 gives `#ff9900` on the high part of `../a b`. `extra` has
  // no high part and takes the colour of its higher danger, 4.
  await fills().toEqual(['#ff0000', '#ff9900', '#ffff00']);

  // The town's name stands above its region, and leaves it the presses.
  const town = page.locator('.labels-layer [data-label="Lugano"]');
  await town.waitFor();
  const isAbove = (name: Element) =>
    document.querySelector('.avalanche-high-part')!.compareDocumentPosition(name) ===
    Node.DOCUMENT_POSITION_FOLLOWING;
  // Following in the document means painted on top, as long as no z-index says otherwise.
  await expect.poll(() => town.evaluate(isAbove)).toBe(true);
  await expect.poll(() => town.evaluate((name) => name.style.pointerEvents)).toBe('none');

  answers.overview = { '../a b': { low: 1, high: 1 } };
  const formerDay = control.locator('[aria-pressed]').first();
  await formerDay.click();
  // Equal danger at both heights leaves one fill instead of two, and `extra` is gone because this
  // day's overview does not name it.
  await fills().toEqual(['#ccff66']);
  const { x, y, width, height } = (await town.boundingBox())!;
  // The tap hits the middle of the town's name, so it reaches the region only if the name lets
  // presses through.
  await page.touchscreen.tap(x + width / 2, y + height / 2);
  const pane = page.locator('#plugin-avalanche-danger-detail');
  // The danger of a former day says so, and is not left to stand for the present one.
  const danger = pane.locator('.danger-ratings', { hasText: 'Low' });
  // The number on the day's button must return in the pane: 14 there asks for a heading such as
  // `Monday 14`.
  const [dayOfMonth] = /\d+/.exec(await formerDay.innerText())!;
  await danger.getByText(new RegExp(`^[a-z]+day ${dayOfMonth}$`, 'i')).waitFor();
  sendBulletin();
  await pane.getByText('could not be loaded').waitFor();
  // Once the bulletin has failed, the overview's danger must not stay beside the message.
  expect(await danger.count()).toBe(0);
  // Escaped, the id remains a single path segment; a bare `../` would climb out of the folder.
  expect(paths).toContain('bulletin/latest/..%2Fa%20b.json');
  answers.bulletin = { bulletin };
  await pane.getByText('Retry').click();
  await pane.locator('.danger-ratings', { hasText: 'Today' }).getByText('High', { exact: true }).waitFor();
  expect(await findBarriers(page, '#plugin-avalanche-danger-detail, .hazard-control')).toEqual([]);
  // The heading, the image and the `onclick` must be gone from the bulletin's text. Empty comment
  // nodes around the paragraph are allowed.
  expect(await pane.locator('.bulletin-text').innerHTML()).toMatch(/^(<!---->)*<p>Loose<\/p>(<!---->)*$/);
  await pane.locator('.closing-x').click();
  await count(page, 'path[stroke="#8B00FF"]').toBe(0);

  answers.overview = 'rubbish';
  await control.getByText('Tomorrow').click();
  await control.getByText('could not be loaded').waitFor();
  // Without an overview the known region stays on the map in grey and can't be pressed.
  await fills().toEqual(['#cccccc']);
  await count(page, '.avalanche-region.tessera-interactive').toBe(0);

  await control.getByText('Today').click();
  // The server still answers with rubbish, so these colours come from what was loaded for today
  // before.
  await fills().toEqual(['#ff0000', '#ff9900', '#ffff00']);
  // After midnight today is the day whose overview fails.
  await page.clock.setFixedTime(Date.now() + 24 * 3_600_000);
  await fills().toEqual(['#cccccc']);
  expect(complaints).toEqual([expect.stringContaining('region broken')]);
});
