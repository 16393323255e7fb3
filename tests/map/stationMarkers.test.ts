/*
 * Compares the station markers on the map with the measurements that the sample stations yield for
 * the same ids, then follows a station into the picker and finally hides markers by kind and by
 * layer. The tests share one app and run in order, so the unit chosen in the first and the open
 * picker settings carry over. Polling bridges the time until the markers follow a change.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type * as core from '../../core/index';
import { readStation } from '../../sandbox/stations/observe';
import { findSite } from '../../sandbox/stations/sites';
import { openApp, type OpenedApp, waitUntilDrawn } from '../support/openApp';

declare const K: typeof core;

const startedAt = Date.now();
let app: OpenedApp;

beforeAll(async () => {
  app = await openApp('/#?wind,50.0,10.0,6,p:temp');
  await waitUntilDrawn(app);
});
// Judges the whole run: a complaint collected during any of the tests fails here.
afterAll(async () => {
  expect(app.complaints).toEqual([]);
  await app.close();
});

const markers = '.poi-point[data-id]:not(.covered)';

/** What some markers say. */
const readMarkers = () =>
  app.page.evaluate(
    (markers) =>
      [...document.querySelectorAll<HTMLElement>(markers)]
        .slice(0, 6)
        .map(({ dataset }) => ({ id: dataset.id!, text: dataset.value })),
    markers,
  );

/** Each marker must say what its station measured, in the user's unit; a new report may have come meanwhile. */
async function listMistaken() {
  const shown = await readMarkers();
  // Two readings for each station, one for the start of the file and one for now; a marker may
  // show either.
  const reports = shown.map(({ id }) =>
    [startedAt, Date.now()].map((now) => readStation(findSite('stations', id)!, now).temp),
  );
  const texts = await app.page.evaluate(
    (all) => all.map((each) => each.map((celsius) => `${K.metrics.temp.convertNumber(celsius + 273.15)}°`)),
    reports,
  );
  // Without markers there would be nothing mistaken and the test would pass on an empty map, so
  // that case returns an entry of its own.
  return shown.length ? shown.filter(({ text }, index) => !texts[index]!.includes(text!)) : ['no marker'];
}

/**
 * The kind is the part of the id before the first hyphen; the set counts each kind once.
 */
const countKinds = () =>
  app.page.evaluate(
    (markers) =>
      new Set(
        [...document.querySelectorAll<HTMLElement>(markers)].map(({ dataset }) => dataset.id!.split('-')[0]),
      ).size,
    markers,
  );

test('markers show what their stations measured, in the chosen unit', async () => {
  await expect.poll(listMistaken).toEqual([]);
  await app.page.evaluate(() => K.overlays.temp.setMetric('°F'));
  await expect.poll(listMistaken).toEqual([]);
});

test('the picker describes the station under its dot', async () => {
  const { page } = app;
  await page.evaluate(() => {
    K.store.set('pickerMobileTimeout', 'always');
    K.broadcast.emit('rqstOpen', 'picker-mobile');
  });
  await page.waitForSelector('#plugin-picker-mobile .value');
  const name = await page.evaluate(async (markers) => {
    const dot = K.picker.pickerDot.getDotPosition();
    const distances = [...document.querySelectorAll<HTMLElement>(markers)].map((marker) => {
      const { left, top, width, height } = marker.getBoundingClientRect();
      return { id: marker.dataset.id!, x: left + width / 2 - dot.x, y: top + height / 2 - dot.y };
    });
    // The offset from the dot to the nearest marker is also the way to pan: a marker 30 pixels to
    // the right and 10 below needs [30, 10]. Without animation the map is in place at once.
    const { id, x, y } = distances.sort((a, b) => Math.hypot(a.x, a.y) - Math.hypot(b.x, b.y))[0]!;
    K.map.map.panBy([x, y], { animate: false });
    return (await K.http.get<{ name: string }>(`/pois/v2/stations/${id}`)).data.name;
  }, markers);
  await page.locator('#plugin-picker-mobile', { hasText: name }).waitFor();
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'picker-mobile'));
});

test('kinds of stations can be hidden, and another layer leaves none', async () => {
  const { page } = app;
  // Several kinds must be there first, or the single one left below would prove nothing.
  await expect.poll(countKinds).toBeGreaterThan(1);
  await page.evaluate(() => {
    for (const name of ['displayWMOStations', 'displayMadisPWStations', 'displayShipStations'] as const) {
      K.store.set(name, false);
    }
  });
  await expect.poll(countKinds).toBe(1);

  await page.evaluate(() => K.store.set('pois', 'empty'));
  await expect.poll(() => page.locator('.kovra-pois').count()).toBe(0);
  await expect.poll(() => page.evaluate(() => K.store.get('tiledPoiLayer'))).toBe(null);
});
