/*
 * Drives the picker of phones and the flag of desktops in a browser and checks what they show,
 * request and report while map, overlay, settings and network change. Tests open the app through
 * openMap, which keeps it in the shared variable app and collects the picker's events in told,
 * inside the page. After each test a hook demands an empty list of complaints and closes the app.
 * A test that provokes a failure therefore has to take the expected complaints out of the list
 * itself.
 */
import type { Locator, Page } from 'playwright';
import { afterEach, describe, expect, inject, test } from 'vitest';
import type * as core from '../../core/index';
import { weatherAt } from '../../sandbox/world/weatherAt';
import { findBarriers } from '../support/findBarriers';
import { holdRequests } from '../support/holdRequests';
import { openApp, type OpenedApp, type screens, waitUntilDrawn } from '../support/openApp';
import { setFaults } from '../support/setFaults';

declare const K: typeof core;
/**
 * These are declarations for the type checker only. The values live in the page, not in the test
 * process, and have to be set there before any code reads them.
 */
declare global {
  /** What the picker's emitter told. */
  var told: string[];
  /** The plugins that were asked for. */
  var asked: unknown[];
  /** What a layer of points finds under the dot. */
  var found: unknown;
}

let app: OpenedApp;

afterEach(async () => {
  expect(app.complaints).toEqual([]);
  await app.close();
});

async function openMap(screen: keyof typeof screens = 'phone', link = '/#?wind,50.0,10.0,5') {
  app = await openApp(link, screen);
  await waitUntilDrawn(app);
  const { page } = app;
  await page.evaluate(async () => {
    // The greeting would hide the value for a moment.
    await K.promo.hitCounter('pickerMobileHeart', false);
    // With this the phone's picker does not close by itself, so a test about closing has to set
    // another timeout first.
    K.store.set('pickerMobileTimeout', 'always');
    globalThis.told = [];
    K.picker.emitter.listenAll((name) => told.push(name));
  });
  return page;
}

/** Chooses the radar on a slow line: a place whose echo is not known yet has none to speak of, and gets it by itself. */
async function expectRadarLate(page: Page, picker: Locator) {
  // The tiles are held back before the overlay changes, so that none can arrive ahead of the first
  // reading.
  const release = await holdRequests(page, /\/radar-plus-/);
  await page.evaluate(async () => {
    // The listener must be in place before the overlay is set, or the event could pass unheard and
    // the wait would never end.
    const isDrawn = new Promise((done) => K.broadcast.once('redrawFinished', done));
    await K.store.set('overlay', 'radar');
    await isDrawn;
  });
  // A function cannot be returned from the page by value, so a handle keeps it there. The same
  // interpolator is asked before and after the tiles come, which shows that it needs no renewal.
  const sample = await page.evaluateHandle(async () => (await K.interpolator.getLatLonInterpolator())!);
  const read = () => sample.evaluate((sample) => sample({ lat: 50, lon: 14 }));
  // Undefined stands for not loaded yet, and in that state the picker must not claim that the
  // value is not available.
  expect(await read()).toBeUndefined();
  expect(await picker.getByText('not available').count()).toBe(0);
  release();
  await picker.locator('big', { hasText: 'dBZ' }).waitFor();
  expect(await read()).toHaveLength(3);
}

/**
 * Leaving out dimmed values means that a wait for this selector ends only when a value is shown in
 * full.
 */
const value = '#plugin-picker-mobile .value:not(.value--dimmed) big';
const isOpen = () => app.page.evaluate(() => K.plugins['picker-mobile'].isOpen);

describe('the picker of phones', () => {
  test('comes with a touch of the map, follows it without requests and goes by itself', async () => {
    // On the open sea no name can come under the finger.
    const page = await openMap('phone', '/#?wind,50.0,-35.0,5');
    await page.touchscreen.tap(300, 500);
    await page.waitForSelector(value);
    const under = () =>
      page.evaluate(() => {
        const { x, y } = K.picker.pickerDot.getDotPosition();
        return { x, y, lat: K.picker.pickerDot.getLatLon().lat };
      });
    const { x, y, lat } = await under();
    // The tap was at 300, 500, but the dot is expected at 195, 295: its place on the screen does
    // not come from the finger.
    expect([x, y].map(Math.round)).toEqual([195, 295]);

    const requests: string[] = [];
    // Listening starts only after the value is shown, so requests made for opening the picker do
    // not count.
    page.on('request', (request) => requests.push(request.url()));
    const texts = await page.evaluate(async (value) => {
      const texts = new Set<string>();
      // Makes at least 40 moves, which are 160 pixels, and goes on to at most 400 until three
      // different texts have been seen, because an even wind can keep the same figure for a long
      // way.
      for (let i = 0; i < 40 || (i < 400 && texts.size < 3); i++) {
        K.map.map.panBy([0, 4]);
        await new Promise((done) => setTimeout(done, 50));
        texts.add(document.querySelector(value)?.textContent ?? '');
      }
      return [...texts];
    }, value);
    expect(texts.length).toBeGreaterThan(2);
    // Labels that come into view bring their temperatures; what has opened is told, and news are asked for, a little later.
    const isOfPicker = (url: string) =>
      /data-node\/(?!citytile|ruzevor|articles|services\/releases)/.test(url);
    // Only the paths excluded in the pattern may be requested from the data-node during the moves.
    // Anything else would mean that the picker loads its values anew instead of reading what the
    // map has.
    expect(requests.filter(isOfPicker)).toEqual([]);
    expect((await under()).lat).toBeLessThan(lat);

    await page.evaluate(() => K.store.set('pickerMobileTimeout', '3'));
    await expect.poll(isOpen).toBe(false);
    const events = await page.evaluate(() => told);
    // How many moves are reported is left open; only the opening has to come first.
    expect([events[0], events.includes('pickerMoved')]).toEqual(['pickerOpened', true]);
    await expect.poll(() => page.evaluate(() => told.at(-1))).toBe('pickerClosed');
  });

  test('changes its unit, keeps its settings open and hands its place to the point tools', async () => {
    const page = await openMap();
    await page.evaluate(() => {
      Object.assign(globalThis, { asked: [] });
      // This listener also hears the request emitted right below, which is why the end of the test
      // looks at the last entry and not at the first.
      K.broadcast.on('rqstOpen', (ident, params) => asked.push([ident, params]));
      K.broadcast.emit('rqstOpen', 'picker-mobile', { lat: 48.2, lon: 16.4 });
    });
    const unit = page.locator(`${value} span`);
    const before = await unit.textContent();
    await page.locator(value).tap();
    await expect.poll(() => unit.textContent()).not.toBe(before);

    await page.locator('.buttons .button', { hasText: 'Settings' }).tap();
    await page.getByText('Display coordinates & elevation').tap();
    await page.getByText(/\d+m \(\d+ft\)/).waitFor();
    await page.getByText(/N48°1[12]'/).waitFor();

    // A move ends the request for the height under the former place, which is no failure.
    await setFaults(page, [{ fault: 'slow', role: 'data-node', path: 'elevation', delayMs: 700 }]);
    const asksForHeight = () => page.waitForRequest(/elevation/);
    for (let move = 0; move < 2; move++) {
      // The wait begins before the move, so a request that goes out at once is not missed. It ends
      // when the request is sent, not when it is answered, so the second move falls into the 700
      // ms of the first answer.
      const request = asksForHeight();
      await page.evaluate(() => K.map.map.panBy([0, 3]));
      await request;
    }
    // Takes back the two moves of 3 pixels, so that the place handed to the forecast at the end is
    // again 48.2, 16.4.
    await page.evaluate(() => K.map.map.panBy([0, -6]));
    expect(await page.getByText('Unable to load elev.').count()).toBe(0);
    await setFaults(page, []);
    await page.evaluate(() => {
      K.store.set('pickerMobileTimeout', '3');
      K.store.set('numDirection', true);
    });
    await page.locator(`${value} i`, { hasText: '°' }).waitFor();
    // Outlasts the timeout set above, so a picker that did not wait for its open settings would
    // have closed by now.
    await page.waitForTimeout(3500);
    expect(await isOpen()).toBe(true);
    // Must come before the settings are closed, or the picker could go before the forecast button
    // is tapped.
    await page.evaluate(() => K.store.set('pickerMobileTimeout', 'always'));
    await page.locator('section .close').tap();

    await page.locator('.buttons .button', { hasText: 'Forecast' }).tap();
    await expect.poll(isOpen).toBe(false);
    const [ident, params] = (await page.evaluate(() => asked.at(-1))) as [string, core.LatLon];
    expect([ident, params.lat.toFixed(1), params.lon.toFixed(1)]).toEqual(['detail', '48.2', '16.4']);
  });

  test('shows nothing of the former overlay while the map moves before the next one is drawn', async () => {
    const page = await openMap();
    await page.evaluate(() => K.broadcast.emit('rqstOpen', 'picker-mobile'));
    await page.waitForSelector(value);
    const texts = await page.evaluate(async (value) => {
      let isDrawn = false;
      const former = { overlay: 'wind', product: K.store.get('product') } as core.RenderParams;
      await K.store.set('overlay', 'temp');
      // Its last tiles come late.
      K.broadcast.emit('redrawFinished', former);
      // Registered only after the late event of the former overlay was emitted, so that it hears
      // the drawing of the new one and not that stale event.
      K.broadcast.once('redrawFinished', () => (isDrawn = true));
      K.map.map.panBy([0, 4], { animate: false });
      const texts = [];
      for (;;) {
        // Looks every 5 ms and checks isDrawn before reading, so that no text of the finished new
        // overlay gets into the list.
        await new Promise((done) => setTimeout(done, 5));
        if (isDrawn) return texts;
        texts.push(document.querySelector(value)?.textContent);
      }
    }, value);
    // A missing element gives undefined and an empty one an empty string. Both are allowed here,
    // but no actual text is.
    expect(texts.filter(Boolean)).toEqual([]);
    await page.locator(value, { hasText: '°C' }).waitFor();

    await expectRadarLate(page, page.locator('#plugin-picker-mobile'));

    // Where there is no weather, no button without a name stays behind.
    await page.evaluate(() => K.store.set('overlay', 'topoMap'));
    await expect.poll(() => page.locator('#plugin-picker-mobile .value').count()).toBe(0);
    expect(await findBarriers(page, '#plugin-picker-mobile')).toEqual([]);
  });

  test('tells what lies under the dot, and forgets it when it no longer does', async () => {
    const page = await openMap();
    await page.evaluate(() => {
      Object.assign(globalThis, { found: false });
      // A layer tells of a point once, and then that it is still the same.
      const emulateOnMouseOver = () => {
        // The first call after found was set returns the point itself, and later calls return true
        // until found is set again. With false it stays false.
        const answer = found;
        if (found) found = true;
        return answer;
      };
      K.store.set('tiledPoiLayer', { ident: 'metars', emulateOnMouseOver });
      K.broadcast.emit('rqstOpen', 'picker-mobile');
    });
    await page.waitForSelector(value);
    const card = page.locator('.tools .item');
    const move = (poi: string | false) =>
      page.evaluate((id) => {
        // EDDM gets another latitude than the other points, so a change to or from it is a change
        // of place as well as of id.
        const lat = id === 'EDDM' ? 48 : 50;
        Object.assign(globalThis, { found: id && { id, type: 'metars', lat, lon: 10 } });
        // A move of one pixel is enough to make the picker ask the layer again.
        K.map.map.panBy([1, 0]);
      }, poi);
    await move('EDDM');
    await expect.poll(() => card.textContent()).toMatch(/EDDM/);

    await setFaults(page, [{ fault: 'slow', role: 'data-node', path: 'metars/EDDF', delayMs: 500 }]);
    // The answer for EDDF takes 500 ms, and by then the dot is over something else. The late card
    // must neither replace that of EDDM nor appear where nothing lies under the dot.
    for (const [next, shown] of [
      ['EDDM', [/EDDM/]],
      [false, []],
    ] as const) {
      await move('EDDF');
      await move(next);
      // What a late answer would do, it does within this time.
      await page.waitForTimeout(1000);
      await expect
        .poll(() => card.allTextContents())
        .toEqual(shown.map((text) => expect.stringMatching(text)));
    }

    await setFaults(page, [{ fault: 503, role: 'data-node', path: 'metars/EDDK', times: 1 }]);
    await move('EDDM');
    await expect.poll(() => card.textContent()).toMatch(/EDDM/);
    await move('EDDK');
    // The fault holds for one request only, and the card comes without a tap on any button. What
    // remains of the 503 is a complaint, which is taken out of the list next.
    await expect.poll(() => card.textContent()).toMatch(/EDDK/);
    expect(app.complaints.splice(0)).toEqual([expect.stringContaining('EDDK')]);

    // The card of another point never stays under the dot.
    await setFaults(page, [{ fault: 404, role: 'data-node', path: 'metars/EDDS', times: 1 }]);
    // Unlike the 503 before, a 404 ends in an alert with a button. Until that is tapped there must
    // be no card at all, neither a new one nor that of EDDK.
    await move('EDDS');
    const failure = page.locator('.tools [role=alert]');
    await failure.waitFor();
    expect(await card.count()).toBe(0);
    await failure.getByRole('button').tap();
    await expect.poll(() => card.textContent()).toMatch(/EDDS/);
    expect(app.complaints.splice(0)).toEqual([expect.stringContaining('EDDS')]);
    await move(false);

    // The points of a place may come after the map has come to rest.
    await page.evaluate(() => {
      Object.assign(globalThis, { found: { id: 'EDDH', type: 'metars', lat: 50, lon: 10 } });
      // Here the map does not move, so this event alone has to make the picker look again.
      K.picker.emitter.emit('poisChanged');
    });
    await expect.poll(() => card.textContent()).toMatch(/EDDH/);

    await page.locator('.buttons .button', { hasText: 'Settings' }).tap();
    await page.locator('section .close').tap();
    // The layer has already told of EDDH and now answers only true. The card can come back after
    // the settings only if the picker still knows the point, and it must be there just once.
    await expect.poll(() => card.allTextContents()).toEqual([expect.stringMatching(/EDDH/)]);
  });

  test('shows the same tides again when the dot comes back', async () => {
    const page = await openMap();
    // The test itself asks the sandbox for stations near this place, so that the id used below is
    // one for which tides exist.
    const near = `${inject('appUrl')}/sandbox/data-node/pois/v2/tide/49.3/-1.5`;
    const [station] = (await (await fetch(near)).json()) as { id: string }[];
    await page.evaluate(() => {
      Object.assign(globalThis, { found: false });
      // In contrast to the METAR test, the full point is returned at each call here.
      K.store.set('tiledPoiLayer', { ident: 'tide', emulateOnMouseOver: () => found });
      K.broadcast.emit('rqstOpen', 'picker-mobile');
    });
    await page.waitForSelector(value);
    const entries = page.locator('.tools .entry b');
    const find = (poi: unknown) =>
      page.evaluate((poi) => {
        Object.assign(globalThis, { found: poi });
        K.picker.emitter.emit('poisChanged');
      }, poi);
    const views = [];
    for (let view = 0; view < 3; view++) {
      await find({ ...station, type: 'tide' });
      await entries.first().waitFor();
      views.push((await entries.allTextContents()).join());
      await find(false);
      // The entries have to be gone before the next round, or it would read the old ones instead
      // of a view built anew.
      await entries.first().waitFor({ state: 'detached' });
    }
    // The texts were joined by commas, so four parts mean four entries. The set then has one
    // member only if all three views are equal.
    expect(views[0]!.split(',')).toHaveLength(4);
    expect(new Set(views).size).toBe(1);
  });

  test('adds the wind of the particles to the danger of fire', async () => {
    const page = await openMap('phone', '/#?fwi,40.0,-4.0,6');
    // An hour that both forecasts have.
    await page.evaluate(() => {
      // The map was opened with the fire overlay, so this calendar is that of its forecast. The
      // first hour after now is chosen before the overlay changes to wind.
      const { timestamps } = K.store.get('calendar')!;
      K.store.set(
        'timestamp',
        timestamps.find((ts) => ts > Date.now())!,
      );
      return K.store.set('overlay', 'wind');
    });
    await page.evaluate(() => K.broadcast.emit('rqstOpen', 'picker-mobile'));
    await page.waitForSelector(value);
    const wind = await page.locator(value).textContent();
    await page.evaluate(() => K.store.set('overlay', 'fwi'));
    // The text read under the wind overlay serves as the expected one, so speed and unit both have
    // to match.
    await expect.poll(() => page.locator('.value .picker-wind-row').textContent()).toBe(wind);
  });

  test('writes the figure under the class of turbulence as small as a wind row', async () => {
    const page = await openMap('phone', '/#?turbulence,40.0,-4.0,6');
    await page.evaluate(() => K.broadcast.emit('rqstOpen', 'picker-mobile'));
    await page.locator('.value .picker-secondary-row').waitFor();
    const [name, figure] = await page
      .locator('.value big')
      .evaluateAll((rows) => rows.map((row) => parseFloat(getComputedStyle(row).fontSize)));
    // With a name of 20 pixels the figure must stay below 14.
    expect(figure).toBeLessThan(0.7 * name!);
  });

  test('shows the names of installed plugins as they are written', async () => {
    const page = await openMap();
    await page.evaluate(async () => {
      // Inserted as markup, this title would create an image that fails to load, and its handler
      // would rename the document. Written as text it stays visible as it is.
      const title = '<img src="nowhere" onerror="document.title = \'taken\'">';
      await K.idbInstances.installedPluginsIdb.put('kovra-plugin-x', {
        id: 'kovra-plugin-x',
        name: 'kovra-plugin-x',
        title,
        url: `${K.servers.gallery}/kovra-plugin-x/plugin.min.js`,
        addToContextmenu: true,
      } as never);
      K.broadcast.emit('rqstOpen', 'picker-mobile');
    });
    // Attached is enough, since the button may be out of view. Finding the literal tag text shows
    // that it was not parsed as markup.
    await page.locator('.button--external', { hasText: '<img' }).waitFor({ state: 'attached' });
    expect(await page.title()).not.toBe('taken');
  });
});

test('a resized map keeps its place under the dot', async () => {
  const page = await openMap('tablet');
  const locate = () =>
    page.evaluate(() => {
      const { lat, lon } = K.picker.pickerDot.getLatLon();
      return [lat.toFixed(2), lon.toFixed(2)];
    });
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'picker-mobile', { lat: 48.2, lon: 16.4 }));
  await expect.poll(locate).toEqual(['48.20', '16.40']);
  await page.setViewportSize({ width: 768, height: 1024 });
  // Without this wait the next check could pass on the old size, where the place is right anyway.
  await expect.poll(() => page.evaluate(() => K.map.map.getSize().x)).toBe(768);
  await expect.poll(locate).toEqual(['48.20', '16.40']);
});

/** The meridian of the open sea on which the temperatures of two parallels differ most now. */
function findGradient(lat: number, otherLat: number): number {
  const measure = (lon: number) => {
    const [here, there] = [lat, otherLat].map((lat) => weatherAt({ lat, lon, ts: Date.now() }).temperature);
    return Math.abs(here! - there!);
  };
  // Sorts six meridians by falling difference and takes the first, so the strongest change of
  // temperature wins.
  return [-30, -25, -20, -15, -10, -5].sort((a, b) => measure(b) - measure(a))[0]!;
}

test('a finger that moves the map goes on though the map gets another height', async () => {
  const page = await openMap();
  // Playwright's touchscreen can only tap, so a finger that stays down has to be sent as raw
  // events through the DevTools protocol. An end of touch is sent with no points.
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...xs: number[]) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: xs.map((x) => ({ x, y: 400 })) });
  const readPlace = () => page.evaluate(() => K.map.map.latLngToContainerPoint([50, 10]).x);
  // The picker holds the place of the move before.
  await touch('touchStart', 200);
  for (const x of [180, 160, 140]) await touch('touchMove', x);
  await touch('touchEnd');
  // The first gesture must have come to rest, or its remaining motion would be mixed into the
  // place measured next.
  await page.waitForFunction(() => K.picker.pickerDot.lat !== null && !K.map.map.engineMap.isMoving());
  const before = await readPlace();
  await touch('touchStart', 300);
  for (const x of [280, 260, 240]) await touch('touchMove', x);
  // The map follows with its next frame.
  await page.waitForFunction(() => K.map.map.engineMap.isMoving());
  await page.evaluate(async () => {
    const { engineMap } = K.map.map;
    engineMap.getContainer().style.height = '700px';
    // The finger goes on only after the map has taken its new height, so the resize falls into the
    // middle of the gesture.
    await engineMap.once('resize');
  });
  for (const x of [220, 200, 180]) await touch('touchMove', x);
  // The finger went from 300 to 180, so the place must lie 120 pixels further left. A precision of
  // -1 allows a difference of less than 5 pixels. The check comes before the finger is lifted.
  await expect.poll(readPlace).toBeCloseTo(before - 120, -1);
  await touch('touchEnd');
});

test('a click on a desktop plants a flag that can be dragged', async () => {
  // The flag is dragged north from 30 degrees south, so a meridian with a strong difference
  // towards 22 degrees south makes a changed figure most likely.
  const page = await openMap('desktop', `/#?temp,-30.0,${findGradient(-30, -22)}.0,5`);
  const flag = page.locator('.picker-flag');
  const shownValue = flag.locator('big');
  const locate = () => page.evaluate(() => K.store.get('pickerLocation'));
  // At the edge a click plants none, and while the picker is still loading no other counts.
  await page.mouse.click(50, 700);
  // The click at the edge loads the plugin but must leave it closed. Only then can the next click
  // count.
  await page.waitForFunction(() => K.plugins.picker.isLoaded && !K.plugins.picker.isOpenOrOpening);
  await page.mouse.click(700, 450);
  await shownValue.waitFor();
  const [before, start] = [await shownValue.textContent(), (await locate())!];

  const { x, y, height } = (await flag.boundingBox())!;
  // The pole stands at the left edge of the flag's box, so x needs no offset, and the grip is 20
  // pixels above its foot.
  await page.mouse.move(x, y + height - 20);
  await page.mouse.down();
  // Not so far that the logo comes over its cross.
  await page.mouse.move(x, y + height - 220, { steps: 8 });
  await expect.poll(() => shownValue.textContent()).not.toBe(before);
  await page.mouse.up();
  // The drag goes 200 pixels up, which at zoom 5 and this latitude is more than 7 degrees.
  await expect.poll(async () => (await locate())!.lat - start.lat).toBeGreaterThan(5);
  // Beside its pole, below its box, a click is for the map.
  const planted = (await flag.boundingBox())!;
  await page.mouse.click(planted.x + 60, planted.y + planted.height - 10);
  // 60 pixels at zoom 5 are about 2.6 degrees of longitude, so more than 1 shows that the click
  // has moved the flag.
  await expect.poll(async () => (await locate())!.lon - start.lon).toBeGreaterThan(1);

  await shownValue.locator('span').click();
  await expect.poll(() => shownValue.textContent()).toMatch(/°F/);
  await page.evaluate(() => {
    K.store.set('showPickerElevation', true);
    K.store.set('latlon', true);
  });
  await flag.getByText(/^\d+m \(\d+ft\)$/).waitFor();
  await flag.getByText(/^S\d+°/).waitFor();
  // Where the logo has been, the cross is still in reach.
  const cross = (await flag.locator('.close').boundingBox())!;
  const logo = (await page.locator('#home-logo').boundingBox())!;
  const pole = (await flag.boundingBox())!;
  await page.mouse.move(pole.x, pole.y + pole.height - 20);
  await page.mouse.down();
  // The pointer is moved by the distance that takes the cross to 30 pixels right of the logo's
  // left edge. With the cross at x = 800 and the logo at 20, that is 750 pixels to the left.
  await page.mouse.move(pole.x + logo.x + 30 - cross.x, pole.y + pole.height - 20 + logo.y - cross.y, {
    steps: 8,
  });
  await page.mouse.up();
  // The flag grows with what it tells of the new place, and its cross moves.
  await page.waitForFunction(() => !K.store.get('pickerDragging'));
  await flag.getByText(/^\d+m \(\d+ft\)$/).waitFor();
  await flag.locator('.close').click();
  await expect.poll(locate).toBeNull();
  // The three moves are the first drag, the click beside the pole and the second drag. Changes of
  // unit and settings must not be reported as moves.
  await expect
    .poll(() => page.evaluate(() => told))
    .toEqual(['pickerOpened', 'pickerMoved', 'pickerMoved', 'pickerMoved', 'pickerClosed']);

  // Beside the names of the map's layers all of the flag is in reach, too. They stay folded as the map moves.
  const names = page.locator('#plugin-rhpane-top');
  const readEdge = async () => (await names.boundingBox())!.x;
  const edge = await readEdge();
  await page.mouse.click(edge - 240, 300);
  // An edge further to the right means that the names have folded to make room for the flag.
  await expect.poll(readEdge).toBeGreaterThan(edge);
  const foldedEdge = await readEdge();
  // The event is fired by hand, without a real move. With void the result of fire is not sent back
  // to the test.
  await page.evaluate(() => void K.map.map.fire('moveend'));
  expect(await readEdge()).toBe(foldedEdge);
  await page.mouse.click(1200, 300);
  // Playwright clicks only where the element itself would receive the pointer, so this fails if
  // something covers the button.
  await flag.locator('.forecast').click();
  await page.locator('#plugin-detail').waitFor();
});

test.each([
  ['desktop', 'picker', '.picker-flag'],
  ['phone', 'picker-mobile', '#plugin-picker-mobile'],
] as const)(
  'on a %s airspaces that could not be had are neither free air nor those of another place',
  async (screen, ident, element) => {
    const page = await openMap(screen, '/#?wind,50.1,14.3,7');
    await page.evaluate(async (ident) => {
      await K.promo.hitCounter('airspacePicker', false);
      K.store.set('displayAirspaces', true);
      K.store.set('pois', 'metars');
      K.broadcast.emit('rqstOpen', ident, { lat: 50.0, lon: 14.1 });
    }, ident);
    // Matches limits that begin with a height in feet or with the ground, such as "4500ft - " or
    // "GND - ".
    const limits = page.locator(element).getByText(/(ft|GND) - /);
    await limits.first().waitFor();

    await setFaults(page, [{ fault: 503, role: 'data-node', path: 'airspaces/points' }]);
    await page.evaluate((ident) => {
      const place = { lat: 48.25, lon: 11.6 };
      // The desktop picker is asked to open at the new place, while on the phone the dot is moved
      // there directly.
      if (ident === 'picker') K.broadcast.emit('rqstOpen', ident, place);
      else K.picker.pickerDot.setPosition(place.lat, place.lon);
    }, ident);
    const failure = page.locator(element).getByRole('alert');
    await failure.getByText('could not be loaded').waitFor();
    // The limits of the former place must go as well, or they would pass for those of the new one.
    expect(await limits.count()).toBe(0);
    // The service has to answer again before the retry. The buttons are clicked through
    // evaluateAll because it also accepts an empty list, whereas an ordinary click would wait for
    // a button that may be gone.
    await setFaults(page, []);
    // A phone's map that gets its last size just now has asked again by itself.
    await failure
      .getByRole('button')
      .evaluateAll((buttons) => buttons.forEach((button) => (button as HTMLElement).click()));
    await limits.first().waitFor();
    // How many requests failed is not fixed, so complaints about this path are ignored and all
    // others still fail the test. The list is emptied for the hook.
    expect(app.complaints.splice(0).filter((text) => !text.includes('airspaces/points'))).toEqual([]);
  },
);

test('on the outdoor map the picker tells of no weather, and on a map of regions to ask them', async () => {
  const page = await openMap('desktop');
  const flag = page.locator('.picker-flag');
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'picker', { lat: 50, lon: 10 }));
  await flag.locator('big').waitFor();
  await page.evaluate(() => K.store.set('overlay', 'topoMap'));
  await expect.poll(() => flag.locator('h2').textContent()).toBe('Outdoor map');
  await expect.poll(() => flag.locator('.value').textContent()).toBe('');
  await page.evaluate(() => K.store.set('overlay', 'avalancheDanger'));
  await flag.getByText('Click on region for details').waitFor();
  // Going back to a weather overlay shows that the value returns after two overlays without one.
  await page.evaluate(() => K.store.set('overlay', 'temp'));
  await expect.poll(() => flag.locator('.value').textContent()).toContain('°');
});

test('the flag tells the echo once the radar has come, also while a film changes it sooner than it is read', async () => {
  const page = await openMap('desktop');
  const shownValue = page.locator('.picker-flag big');
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'picker', { lat: 50, lon: 14 }));
  await shownValue.waitFor();
  await expectRadarLate(page, page.locator('.picker-flag'));
  // Without a delay the interval fires every few milliseconds. A flag that dropped its unfinished
  // reading at each event would never get to show the new unit, and the poll below would time out.
  const film = await page.evaluate(() => Number(setInterval(() => K.picker.emitter.emit('dataChanged'))));
  const before = await shownValue.textContent();
  await page.evaluate(() => K.metrics.radar.cycleMetric());
  await expect.poll(() => shownValue.textContent()).not.toBe(before);
  await page.evaluate((film) => clearInterval(film), film);
});
