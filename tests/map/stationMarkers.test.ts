import { afterAll, beforeAll, expect, test } from 'vitest';
import type * as core from '../../core/index';
import { openApp, type OpenedApp, waitUntilDrawn } from '../support/openApp';

declare const K: typeof core;

let app: OpenedApp;

beforeAll(async () => {
  app = await openApp('/#?wind,50.0,10.0,6,p:temp');
  await waitUntilDrawn(app);
}, 180_000);
afterAll(async () => {
  expect(app.complaints).toEqual([]);
  await app.close();
});

const markers = '.poi-point[data-id]:not(.covered)';

/** What some markers say, and the temperature that the records of their stations have, in the user's unit. */
const compare = () =>
  app.page.evaluate(async (markers) => {
    const shown = [...document.querySelectorAll<HTMLElement>(markers)].slice(0, 6);
    return Promise.all(
      shown.map(async ({ dataset }) => {
        const { data } = await K.http.get<{ temp: number }>(`/pois/v2/stations/${dataset.id}`);
        return { shown: dataset.value, measured: `${K.metrics.temp.convertNumber(data.temp + 273.15)}°` };
      }),
    );
  }, markers);

const countKinds = () =>
  app.page.evaluate(
    (markers) =>
      new Set(
        [...document.querySelectorAll<HTMLElement>(markers)].map(({ dataset }) => dataset.id!.split('-')[0]),
      ).size,
    markers,
  );

test('markers show what their stations measured, in the chosen unit', { timeout: 180_000 }, async () => {
  const { page } = app;
  await page.waitForSelector(markers);
  const inCelsius = await compare();
  expect(inCelsius.map(({ shown }) => shown)).toEqual(inCelsius.map(({ measured }) => measured));

  await page.evaluate(() => K.overlays.temp.setMetric('°F'));
  await expect.poll(async () => (await compare())[0]?.shown).not.toBe(inCelsius[0]!.shown);
  const inFahrenheit = await compare();
  expect(inFahrenheit.map(({ shown }) => shown)).toEqual(inFahrenheit.map(({ measured }) => measured));
});

test('the picker describes the station under its dot', { timeout: 180_000 }, async () => {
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
    const { id, x, y } = distances.sort((a, b) => Math.hypot(a.x, a.y) - Math.hypot(b.x, b.y))[0]!;
    K.map.map.panBy([x, y], { animate: false });
    return (await K.http.get<{ name: string }>(`/pois/v2/stations/${id}`)).data.name;
  }, markers);
  await page.locator('#plugin-picker-mobile', { hasText: name }).waitFor();
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'picker-mobile'));
});

test('kinds of stations can be hidden, and another layer leaves none', { timeout: 180_000 }, async () => {
  const { page } = app;
  expect(await countKinds()).toBeGreaterThan(1);
  await page.evaluate(() => {
    for (const name of ['displayWMOStations', 'displayMadisPWStations', 'displayShipStations'] as const) {
      K.store.set(name, false);
    }
  });
  await expect.poll(countKinds).toBe(1);

  await page.evaluate(() => K.store.set('pois', 'empty'));
  expect(await page.locator('.kovra-pois').count()).toBe(0);
  expect(await page.evaluate(() => K.store.get('tiledPoiLayer'))).toBe(null);
});
