/*
 * Checks the markers on the map: favourites, values of cities, airports with airspaces, tides,
 * fires, stations and webcams. Many tests share the one app that `beforeAll` opens for a signed-in
 * user, so settings, routes and complaints left by one test reach the next, and the order of the
 * tests counts. Those that need a desktop or a clock of their own open a separate app and close it
 * again. Data is changed through the store, the broadcast or a replaced response, and the result
 * is then polled from the DOM. `readValues` and `hasValuesOfPicker` tie the labels of cities to
 * what the picker computes for the same place.
 */
import type { Request } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type * as core from '../../core/index';
import { weatherAt } from '../../sandbox/world/weatherAt';
import { findLeftovers, watchLeftovers } from '../support/countLeftovers';
import { openApp, type OpenedApp, waitUntilDrawn } from '../support/openApp';
import { setFaults } from '../support/setFaults';
import { createUser, signedInAs } from '../support/signIn';

declare const K: typeof core;

let app: OpenedApp;

beforeAll(async () => {
  const user = await createUser();
  app = await openApp('/#?wind,49.0,13.0,6', 'phone', async (page) => {
    // The watch is set up here, for the whole shared page, although its findings are asked for
    // much later, through `findLeftovers`.
    await watchLeftovers(page);
    await signedInAs(user)(page);
  });
  await waitUntilDrawn(app);
});
afterAll(() => app.close());

test('the markers of favourites follow what their user does', async () => {
  const { page } = app;
  // Turns each marker into one string of text, type and latitude. Sorting makes the result
  // independent of the order in the DOM, and `textContent` would give "Home" without its tags if
  // the title had been taken for markup.
  const readMarkers = () =>
    page.evaluate(() =>
      [...document.querySelectorAll<HTMLElement>('.pois-favs .poi-point')]
        .map(({ textContent, dataset }) => `${textContent} ${dataset.type} ${dataset.lat}`)
        .sort(),
    );
  const ids = await page.evaluate(async () => {
    K.store.set('pois', 'favs');
    const add = (title: string, lat: number, type = 'fav', more = {}) =>
      K.userFavs.add({ title, lat, lon: 13, type, ...more } as never);
    // The ids come back in this order, so `ids[0]` is Home and `ids[2]` the airport further down.
    return [
      await add('<b>Home</b>', 49),
      await add('Near by', 49.005),
      await add('Airport', 50, 'airport', { icao: 'LKPR' }),
      await add('Way', 48, 'route', { route: '1' }),
    ];
  });
  // Four favourites are added and two are shown: "Near by" is just 0.005° from Home and makes way
  // for it, and a route gets no marker.
  await expect.poll(readMarkers).toEqual(['<b>Home</b> fav 49', 'Airport airport 50']);

  // Moving Home half a degree away frees the spot, so "Near by" has to appear now although it has
  // not been touched.
  await page.evaluate((id) => K.userFavs.update(id!, { title: 'Cabin', lat: 49.5 }), ids[0]);
  await expect.poll(readMarkers).toEqual(['Airport airport 50', 'Cabin fav 49.5', 'Near by fav 49.005']);
  await page.evaluate((id) => K.userFavs.remove(id!), ids[2]);
  await expect.poll(readMarkers).toEqual(['Cabin fav 49.5', 'Near by fav 49.005']);

  // Compares the middle of the first marker with the place of its coordinates on the map, in
  // horizontal direction only, with less than 2 pixels of tolerance.
  const readPlace = () =>
    page.evaluate(() => {
      const marker = document.querySelector('.pois-favs .poi-point')!;
      const box = marker.getBoundingClientRect();
      const { lat, lon } = (marker as HTMLElement).dataset;
      const point = K.map.map.latLngToContainerPoint([Number(lat), Number(lon)]);
      return Math.abs(box.left + box.width / 2 - point.x) < 2;
    });
  // One without a latitude must not hold the map up.
  await page.evaluate(async () => {
    // Written straight into the database, past `userFavs.add`, so the change must be announced by
    // hand.
    await K.idbInstances.userFavsIdb.put(
      'broken',
      { id: 'broken', type: 'fav', title: 'Broken', lon: 13 } as never,
      true,
    );
    K.broadcast.emit('favChanged');
  });
  // Still two: the record without a latitude is left out, and the others are drawn.
  await expect.poll(readMarkers).toHaveLength(2);
  const marker = page.locator('.pois-favs .poi-point').first();
  for (const key of ['Enter', 'Space']) {
    await marker.press(key);
    await page.waitForFunction(() => K.plugins.detail.isOpen);
    await page.evaluate(() => K.broadcast.emit('rqstClose', 'detail'));
  }

  await page.evaluate(() => K.map.map.setView([49, 14], 8));
  await expect.poll(readPlace).toBe(true);

  // Plays a sign-out and a sign-in by taking the user out of the store and putting the same one
  // back. The favourites themselves are not touched, so both markers must return.
  const user = await page.evaluate(() => {
    const user = K.store.get('user');
    K.store.remove('user');
    return user;
  });
  await expect.poll(readMarkers).toEqual([]);
  await page.evaluate((user) => void K.store.set('user', user), user);
  await expect.poll(readMarkers).toHaveLength(2);
  // `splice(0)` returns the complaints and empties the shared list at once. The one about the
  // broken record is expected here and must not fail a later test that wants the list empty.
  expect(app.complaints.splice(0)).toEqual([expect.stringContaining('broken of userFavs')]);
});

/** The values under the names of cities, each with what the picker shows at the same place. */
const readValues = () =>
  app.page.evaluate(async () => {
    const overlay = K.overlays[K.store.get('overlay')];
    const sample = (await K.interpolator.getLatLonInterpolator())!;
    const labels = [...document.querySelectorAll<HTMLElement>('.label-wx')];
    return Promise.all(
      labels.map(async (label) => {
        // The element around the label has an id made of latitude and longitude, which are the
        // very coordinates that the interpolator is asked for.
        const [lat, lon] = label.parentElement!.dataset.id!.split('/').map(Number) as [number, number];
        const values = await sample({ lat, lon });
        const picker = document.createElement('div');
        // A detached element strips the markup from the HTML of the picker. Commas between
        // thousands are removed, so "1,013" becomes "1013". Without values the text stays empty.
        picker.innerHTML = values ? overlay.createPickerHTML(values, String) : '';
        return { lat, lon, text: label.dataset.value!, picker: picker.textContent.replace(/,/g, '') };
      }),
    );
  });

const hasValuesOfPicker = async () => {
  const values = await readValues();
  // `every` is true for an empty list, hence the minimum of labels. The picker may write its unit
  // behind the number, so "1013" has to match only the beginning of "1013hPa".
  return values.length > 5 && values.every(({ text, picker }) => picker.startsWith(text));
};

test('cities have the value that the picker shows there, after every change', async () => {
  const { page } = app;
  await page.evaluate(() => {
    K.map.map.setView([49, 13], 6);
    K.store.set('pois', 'cities');
  });
  await expect.poll(hasValuesOfPicker).toBe(true);
  // Counted in the page right after the change of layer: values of the old layer must be gone by
  // then, not stand under the new colours until others have loaded.
  const old = await page.evaluate(async () => {
    await K.store.set('overlay', 'pressure');
    return document.querySelectorAll('.label-wx').length;
  });
  expect(old).toBe(0);
  await expect.poll(hasValuesOfPicker).toBe(true);

  const { path, directory } = await page.evaluate(() => {
    // The brackets reach a member that the types do not offer for access from outside. Its path
    // tells which hour the map really shows.
    const { path, directory } = K.tileInterpolator.tileLayerInterpolator['latestParams']!;
    return { path, directory };
  });
  // Reads the hour from the path: "2026012706" becomes "2026-01-27T06:00Z".
  const ts = Date.parse(path.replace(/(....)(..)(..)(..)/, '$1-$2-$3T$4:00Z'));
  for (const { lat, lon, text } of await readValues()) {
    // So far labels have been compared with the picker, and both could share an error. This value
    // comes from the simulated weather itself; dividing by 100 turns pascals into hectopascals,
    // 101325 into 1013.25.
    const { pressure } = weatherAt({ lat, lon, ts, level: 'surface', model: { directory, refTs: ts } });
    expect(Math.abs(Number(text) - pressure / 100)).toBeLessThan(2);
  }

  // Serves as a fingerprint of the labels. Without waiting for it to change, the next comparison
  // could be made with labels of the former hour.
  const before = (await readValues()).map(({ text }) => text).join();
  await page.evaluate(() => K.store.set('timestamp', K.store.get('timestamp') + 36 * 3_600_000));
  await expect.poll(async () => (await readValues()).map(({ text }) => text).join()).not.toBe(before);
  await expect.poll(hasValuesOfPicker).toBe(true);
  // Ten minutes of delay keep the pictures of the next hour away for as long as this step lasts.
  // The labels have to disappear meanwhile, since their values belong to another time.
  await setFaults(page, [{ fault: 'slow', role: 'weather-images', delayMs: 600_000 }]);
  await page.evaluate(() => K.store.set('timestamp', K.store.get('timestamp') + 6 * 3_600_000));
  await expect.poll(() => page.locator('.label-wx').count()).toBe(0);
  await setFaults(page, []);
  // The delay is lifted before another hour is chosen, so the pictures for this one arrive
  // normally.
  await page.evaluate(() => K.store.set('timestamp', K.store.get('timestamp') + 6 * 3_600_000));
  await expect.poll(hasValuesOfPicker).toBe(true);
  await page.evaluate(() => K.metrics.pressure.setMetric('inHg'));
  await expect.poll(hasValuesOfPicker).toBe(true);
  await page.evaluate(() => K.store.set('product', 'gfs'));
  await expect.poll(hasValuesOfPicker).toBe(true);
  await page.evaluate(() => K.store.set('overlay', 'waves'));
  await expect.poll(() => page.locator('.label-wx').count()).toBe(0);
  expect(app.complaints).toEqual([]);
});

test('airspaces take the place of the names while airports are shown; heliports come when asked for', async () => {
  const { page } = app;
  const airports = '.pois-metars .poi-point:not(.heliport.rulesU)';
  // Matches markers that have both classes, the exact counterpart of the selector above. A
  // heliport without `rulesU` counts among the airports.
  const silentHeliports = '.pois-metars .heliport.rulesU';
  const set = (values: Record<string, unknown>) =>
    page.evaluate((values) => {
      for (const [key, value] of Object.entries(values)) K.store.set(key as 'pois', value as 'metars');
    }, values);
  const countReadableNames = () => page.locator('.labels-layer .tessera-grid-feature:not(.covered)').count();
  // Reads both facts in one go, so the names and the layer must agree at the same moment. `Number`
  // turns true into 1, so a second layer in that bucket would fail the check too.
  const expectAirspaces = (areShown: boolean) =>
    expect
      .poll(() =>
        page.evaluate(() => ({
          hasNames: getComputedStyle(document.querySelector('.labels-layer')!).display !== 'none',
          layers: K.map.map._layerOrdering._buckets.filter(({ bucketID }) => bucketID === 500).length,
        })),
      )
      .toEqual({ hasNames: !areShown, layers: Number(areShown) });

  await set({ pois: 'metars', overlay: 'wind', displayAirspaces: true, displayHeliports: false });
  await page.locator(airports).first().waitFor();
  await expectAirspaces(true);
  expect(await page.locator(silentHeliports).count()).toBe(0);
  await set({ displayHeliports: true });
  await page.locator(silentHeliports).first().waitFor();
  await set({ displayAirspaces: false });
  await expectAirspaces(false);
  await set({ displayAirspaces: true });
  await expectAirspaces(true);
  await page.evaluate(() => {
    // The listener is added before the map moves, and the returned promise holds the test until
    // the names have been arranged. That happens while their layer is hidden, and afterwards
    // enough of them must still be readable.
    const arranged = new Promise<void>((done) =>
      K.cityLabels.cityLabels.once('labelsArranged', () => done()),
    );
    K.map.map.panBy([0, 20]);
    return arranged;
  });
  await set({ pois: 'empty' });
  await expectAirspaces(false);
  await expect.poll(countReadableNames).toBeGreaterThan(3);
  await expect.poll(() => page.locator('.pois-metars').count()).toBe(0);
});

test('a tide without sense costs only its station, a tile without sense only the time until the next load', async () => {
  const { page } = app;
  const tiles = /\/pois\/v2\/tide\/tiles\//;
  const glyphOfUnknown = 'q';
  const countMarkers = (which: { hasText: string } | { hasNotText: string }) =>
    page.locator('.pois-tide .poi-point', which).count();
  // The route calls `spoil` at each request, so assigning another function changes the answers
  // from then on. At first a text takes the place of the whole list.
  let spoil = (_tides: unknown[]): unknown => 'text';
  await page.route(tiles, async (route) => {
    const tile = (await (await route.fetch()).json()) as { tides?: unknown[] };
    await route.fulfill({ json: { ...tile, tides: spoil(tile.tides ?? []) } });
  });

  const [senseless] = await Promise.all([
    page.waitForResponse(tiles),
    page.evaluate(() => {
      // Without animation the map jumps, so tiles are asked for at the final view and not on the
      // way.
      K.map.map.setView([49, -2], 7, { animate: false });
      K.store.set('pois', 'tide');
    }),
  ]);
  await senseless.finished();
  // The address without its query identifies the tile, so its second request can be recognised
  // below.
  const [address = ''] = senseless.url().split('?');
  // Spoils the first row only: [a, b, c] becomes ["text", b, c].
  spoil = (tides) => tides.map((events, row) => (row ? events : 'text'));
  await Promise.all([
    page.waitForResponse((response) => response.url().startsWith(address)),
    page.evaluate(() => K.broadcast.emit('metricChanged')),
  ]);
  // The station with the spoilt row still has a marker, and its neighbours keep theirs with proper
  // content. Both counts are needed to show that the damage stays with one station.
  await expect.poll(() => countMarkers({ hasText: glyphOfUnknown })).toBeGreaterThan(0);
  await expect.poll(() => countMarkers({ hasNotText: glyphOfUnknown })).toBeGreaterThan(0);
  // Waits for handlers that are still fetching, which could otherwise fail after their test is
  // over.
  await page.unrouteAll({ behavior: 'wait' });
  await page.evaluate(() => K.store.set('pois', 'empty'));
});

test.each([
  ['fires', 'firespots', /frpfire-surface/],
  ['stations', 'temp', /pois\/v2\/temp\/tiles/],
  ['airspaces', 'metars', /airspaces\/tiles/],
] as const)('%s that can’t be had do not pass for none', async (_, pois, tiles) => {
  const { page } = app;
  await page.route(tiles, (route) => route.fulfill({ status: 503 }));
  await page.evaluate((pois) => {
    K.map.map.setView([41, -100], 6, { animate: false });
    // Set in all three cases, though it matters for the airspaces, which come together with the
    // airports.
    K.store.set('displayAirspaces', true);
    K.store.set('pois', pois);
  }, pois);
  const message = page.locator('.top-message.open').getByText('could not be loaded');
  /** A return ends the pause before the next request. */
  const countAfterReturn = async () => {
    await page.evaluate(() => K.broadcast.emit('onResume'));
    return message.count();
  };
  // Exactly one message, although each poll may cause another failed request.
  await expect.poll(countAfterReturn).toBe(1);
  await page.unroute(tiles);
  await expect.poll(countAfterReturn).toBe(0);
  // The app is shared, so the settings go back to what the next test expects.
  await page.evaluate(() => {
    K.store.set('displayAirspaces', false);
    K.store.set('pois', 'empty');
  });
});

test('no layer of markers leaves anything behind', async () => {
  const { page } = app;
  const showEach = () =>
    page.evaluate(async () => {
      // A pause of 800 milliseconds gives each layer time to load and draw before the next one
      // replaces it.
      const rest = () => new Promise((done) => setTimeout(done, 800));
      for (const ident of Object.keys(K.rootScope.pois)) {
        K.store.set('pois', ident as 'favs');
        await rest();
      }
      K.store.set('pois', 'empty');
      await rest();
    });
  // A first round beforehand brings into being what is created once, on first use, and then kept.
  await showEach();
  await expect.poll(() => findLeftovers(page, showEach), { timeout: 300_000 }).toEqual([]);
});

test('an airport whose record has no sensible name tells the rest under the mouse, with its present age', async () => {
  const now = Date.now();
  const { page, complaints, close } = await openApp('/#?wind,49.0,13.0,6,p:metars', 'desktop', (page) =>
    page.clock.setFixedTime(now),
  );
  // The name is a number instead of a text, and the popup must show the rest all the same. `diff`
  // is the age in minutes, which appears as "12m ago".
  await page.route(/\/pois\/v2\/metars\/\w{4}\b/, (route) =>
    route.fulfill({ json: { name: 7, metar: 'LKPR 271000Z CAVOK=', flight_category: 'V', diff: 12 } }),
  );
  // A marker that is drawn once more takes its popup along.
  const pointAtAirport = () => page.locator('.pois-metars .poi-point').first().dispatchEvent('mouseover');
  const readPopup = () => page.locator('.metars-popup').allInnerTexts();
  await expect
    .poll(() => pointAtAirport().then(readPopup))
    .toEqual([expect.stringMatching(/12m ago[^]*271000Z CAVOK/)]);
  // Asked for again, the answer is still known.
  await page.clock.setFixedTime(now + 4 * 60_000);
  // The clock has moved on by four minutes: 12 + 4 = 16. The age must be worked out when the popup
  // is shown, not stored as text with the answer.
  await expect.poll(() => pointAtAirport().then(readPopup)).toEqual([expect.stringContaining('16m ago')]);
  expect(complaints).toEqual([]);
  await close();
});

test('the card of a fire goes when the mouse leaves the map', async () => {
  const { page, close } = await openApp('/#?wind,49.0,13.0,6', 'desktop');
  const fire = { frp: 60, lat: 49, lon: 13, fireArea: 3, scanDate: '2026-01-01', tileX: 274, tileY: 175 };
  // The response is arranged by columns: each field has a list, here with a single entry, such as
  // `lat: [49]`.
  const json = Object.fromEntries(Object.entries(fire).map(([name, value]) => [name, [value]]));
  await page.route(/frpfire-surface/, (route) => route.fulfill({ json }));
  await page.evaluate(() => K.store.set('pois', 'firespots'));
  const { width, height } = page.viewportSize()!;
  const countCards = () => page.locator('.fires-popup').count();
  let moves = 0;
  // Alternates between two neighbouring pixels, because a mouse that stays put causes no further
  // movement for the map to notice. The fire has the coordinates of the start, so it lies in the
  // middle of the window.
  const pointAtFire = () => page.mouse.move(width / 2 + (moves++ % 2), height / 2);
  await expect.poll(() => pointAtFire().then(countCards)).toBe(1);
  await page.locator('#plugin-search-input input').first().hover();
  await expect.poll(countCards).toBe(0);
  await close();
});

test.each([
  ['fires', 'firespots', 'frpfire-surface'],
  ['airspaces', 'metars', '/airspaces/tiles/'],
] as const)(
  '%s that were asked for while the app was offline come when it is back',
  async (_, pois, path) => {
    const { page, close } = await openApp('/#?wind,49.0,13.0,6,p:cities', 'desktop');
    // Markers of cities show that the app has started fully before the connection is cut.
    await page.locator('.pois-cities').waitFor({ state: 'attached' });
    await page.context().setOffline(true);
    await page.evaluate((pois) => K.store.set('pois', pois), pois);
    // The app must have noticed the loss first; otherwise there would be no return for it to react
    // to.
    await expect.poll(() => page.evaluate(() => K.store.get('connection'))).toBe(false);
    await Promise.all([
      page.waitForResponse((response) => response.ok() && response.url().includes(path)),
      page.context().setOffline(false),
    ]);
    await close();
  },
);

test('of webcams whose pictures would cover one another only those that can be seen are loaded', async () => {
  const { page } = app;
  const asked = new Set<string>();
  const note = (request: Request) => {
    // Other requests do not match, and the empty list then leaves `id` undefined. The set counts a
    // webcam once, however often it is asked for.
    const [, id] = /webcams\/image-url\/(\d+)/.exec(request.url()) ?? [];
    if (id) asked.add(id);
  };
  page.on('request', note);
  await page.evaluate(() => K.store.set('pois', 'cams'));
  const markers = page.locator('.pois-cams .webcams-thumbnail');
  const shown = markers.and(page.locator(':not(.covered)'));
  await shown.locator('img[src]').first().waitFor();
  // All uncovered webcams must have their picture before the requests are counted, or a low count
  // would just mean that loading was not finished.
  await expect.poll(() => shown.locator('img:not([src])').count()).toBe(0);
  page.off('request', note);
  expect(asked.size).toBeLessThan(await markers.count());
});

test('a webcam keeps its picture and the age of it until a newer picture has loaded', async () => {
  const now = Date.now();
  // The routes below read this variable at each request, so a later assignment makes the server
  // report a newer picture.
  let newest = now - 20 * 60_000;
  let lost = 0;
  const { page, close } = await openApp('/#?wind,49.0,13.0,8,p:cams', 'phone', async (page) => {
    await page.clock.setFixedTime(now);
    await page.route(/pois\/meteo\/tiles/, (route) => {
      // One tile holds the single webcam and the others are empty, so exactly one marker can
      // appear.
      const isInMiddle = route.request().url().includes('/tiles/8/137/87');
      const tile = { id: [94891], tileX: [128], tileY: [128], lastUpdatedOn: [newest] };
      return route.fulfill({ json: isInMiddle ? tile : {} });
    });
    await page.route(/last-updated-on/, (route) =>
      route.fulfill({ json: { webcamId: [94891], lastUpdatedOn: [newest] } }),
    );
    await page.route(/image-url/, async (route) => {
      const response = await route.fetch();
      // The time becomes part of the address of the picture, so a newer picture has a new address
      // and can't be served from the cache of the old one.
      return route.fulfill({ response, body: `${await response.text()}?${newest}` });
    });
  });
  const readWebcams = () =>
    page.$$eval('.webcams-thumbnail', (webcams) =>
      webcams.map((webcam) => [webcam.querySelector('img')!.naturalWidth > 0, webcam.textContent]),
    );
  // Pretends that the map has moved, which makes the layer ask again while the view stays the
  // same.
  const refresh = () => page.evaluate(() => void K.map.map.fire('moveend'));
  await expect.poll(readWebcams).toEqual([[true, '20m ago']]);

  await page.route(/\/picture\//, async (route) => {
    await route.fulfill({ status: 404 });
    lost++;
  });
  newest = now;
  // The second one is asked for because the first one did not load.
  await expect.poll(() => refresh().then(() => lost)).toBeGreaterThan(1);
  // Two attempts to load the newer picture have failed. The old one must still be there with its
  // own age; "Now" would claim a freshness that the visible picture does not have.
  expect(await readWebcams()).toEqual([[true, '20m ago']]);

  await page.unroute(/\/picture\//);
  await expect.poll(() => refresh().then(readWebcams)).toEqual([[true, 'Now']]);
  await close();
});
