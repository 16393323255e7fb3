/*
 * Leaves a map and a globe open while the clock moves on by 25 hours for each overlay, and checks
 * that the weather files asked for last belong to the newest model runs. A request listener parses
 * each URL and keeps the last model and run by layer; the check compares them with the run that a
 * minifest made for the same moment names. Server and page are moved to the new time one after the
 * other, and between the two steps all files must count as old.
 */
import type { OverlayIdent } from '@kovraCore';
import { expect, onTestFinished, test } from 'vitest';
import type * as core from '../../../core/index';
import { createMinifest, getModel } from '../../../sandbox/world/models';
import { serveOnFixedDay } from '../../stress/serveOnFixedDay';
import { openGlobe } from '../../support/globe';
import { openApp, waitUntilDrawn } from '../../support/openApp';
import { sleepUntil } from '../../support/sleepUntil';

declare const K: typeof core;

/** Then every model has a newer run. */
const absenceMs = 25 * 3_600_000;

/** One overlay for each way to draw the weather, with the files that it asks for. */
const layersOfMap: Partial<Record<OverlayIdent, string[]>> = {
  temp: ['temp', 'wind', 'pressure', 'towns'],
  rainAccu: ['rainaccumulationlog'],
  fwi: ['fwi_genz'],
  efiWind: ['wsi'],
  turbulence: ['turbulence_max'],
  flightDangers: ['lightdens'],
};

const weatherFile = /\/im\/v3\.0\/(\w+\/[\w-]+)\/(\d{10})\/\d{10}\/\w+\/\d+\/\d+\/\d+\/(\w+)/;
const townsFile = /\/citytile\/v1\.0\/([\w-]+)\/.*[?&]refTime=([^&]+)/;

interface Asked {
  model: string;
  /** The ten digits that name the run's folder. */
  run: string;
}

/**
 * Turns '2026-01-19T12:00:00Z' into '2026011912', the form that the folders in the URLs have, so
 * that both can be compared as text.
 */
const nameRun = (ref: string) => ref.replace(/\D/g, '').slice(0, 10);

/**
 * The towns' URL names its model without the leading folder, so 'forecast/' is put before it to
 * match what the weather files give. Other requests yield undefined, and the listener skips them.
 */
function readRequest(url: string): [layer: string, asked: Asked] | undefined {
  const [, model, run, layer] = weatherFile.exec(url) ?? [];
  if (layer) return [layer, { model: model!, run: run! }];
  const [, townsModel, ref] = townsFile.exec(url) ?? [];
  if (ref) return ['towns', { model: `forecast/${townsModel}`, run: nameRun(decodeURIComponent(ref)) }];
  return undefined;
}

test.each<[kind: string, table: Partial<Record<OverlayIdent, string[]>>]>([
  ['map', layersOfMap],
  ['globe', { temp: ['temp', 'wind', 'pressure'] }],
])('the weather on a %s that is left open for a day is that of the newest runs', async (kind, table) => {
  // Shared by all overlays of a table: six of them take it from 13:10Z on the 19th to 19:10Z on
  // the 25th.
  let now = Date.parse('2026-01-19T13:10Z');
  const day = await serveOnFixedDay(new Date(now).toISOString());
  onTestFinished(() => day.stop());
  /** What was asked for last, by layer. */
  const asked = new Map<string, Asked>();
  const app = await openApp(
    '/#?50.1,14.4,5',
    'desktop',
    async (page) => {
      await page.clock.setFixedTime(now);
      await page.setViewportSize({ width: 900, height: 600 });
      page.on('request', (request) => {
        const found = readRequest(request.url());
        if (found) asked.set(...found);
      });
    },
    { particles: true, context: { baseURL: day.url } },
  );
  const { page } = app;
  await waitUntilDrawn(app);
  await page.evaluate(() => void K.store.set('isolinesOn', true));
  if (kind === 'globe') await openGlobe(page);

  // Reads the current value of now, so entries grow old as soon as it moves, without any request.
  const isOfNewestRun = ({ model, run }: Asked) => run === nameRun(createMinifest(getModel(model)!, now).ref);
  for (const [overlay, layers] of Object.entries(table)) {
    const listMissing = () =>
      layers.filter((layer) => !asked.has(layer) || !isOfNewestRun(asked.get(layer)!));
    await page.evaluate((overlay) => K.store.set('overlay', overlay as 'temp'), overlay);
    await expect.poll(listMissing, { message: overlay }).toEqual([]);

    now += absenceMs;
    await fetch(`${day.url}/sandbox/control`, { method: 'POST', body: JSON.stringify({ clock: now }) });
    // Shows that the jump did make a newer run for each layer; otherwise the last poll could pass
    // with the old files.
    expect(listMissing()).toEqual(layers);
    await sleepUntil(page, now);
    await expect.poll(listMissing, { message: overlay }).toEqual([]);
  }
  await app.close();
});
