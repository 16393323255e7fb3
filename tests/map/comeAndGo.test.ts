import type { Page, Route } from 'playwright';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import type * as core from '../../core/index';
import { findDifferences } from '../stress/compareSights';
import { keepDrawings, readSight } from '../stress/readSight';
import { serveOnFixedDay, type FixedDay } from '../stress/serveOnFixedDay';
import { openApp, waitUntilDrawn } from '../support/openApp';

declare const K: typeof core;
declare global {
  /** Resolves once the timers that wait at its call have run or been given up, but for those of the long run. */
  var endTimers: () => Promise<void>;
}

interface Stop {
  overlay: core.OverlayIdent;
  screen?: core.PluginIdent;
  zoom?: number;
  /** What is called off: one before its code has come, one that still waits for its answers. */
  others: [withoutCode: string, withoutAnswers: string];
}

/** From this zoom on streets cover what lies below the base map. */
const streets = 12;

/** Of each kind of layer, and of each control at the bottom, one. */
const stops: Record<string, Stop> = {
  wind: { overlay: 'wind', others: ['radar', 'waves'] },
  radar: { overlay: 'radar', zoom: streets, others: ['warnings', 'extremes'] },
  'summed rain': { overlay: 'rainAccu', others: ['satellite', 'the sea'] },
  warnings: { overlay: 'capAlerts', zoom: streets, others: ['radar', 'avalanches'] },
  extremes: { overlay: 'efiTemp', others: ['radar', 'satellite'] },
  satellite: { overlay: 'satellite', others: ['the outdoor map', 'warnings'] },
  'the outdoor map': { overlay: 'topoMap', others: ['summed rain', 'radar'] },
  waves: { overlay: 'waves', others: ['satellite', 'fires'] },
  avalanches: { overlay: 'avalancheDanger', zoom: streets, others: ['storms', 'wind'] },
  icing: { overlay: 'icing', others: ['fires', 'the outdoor map'] },
  storms: { overlay: 'wind', screen: 'hurricanes', others: ['fires', 'radar'] },
  fires: { overlay: 'fwi', others: ['avalanches', 'icing'] },
  'flight dangers': { overlay: 'flightDangers', others: ['storms', 'summed rain'] },
  'the sea': { overlay: 'sst', others: ['extremes', 'satellite'] },
};

/** `STRESS_ACTIONS=1` calls all others off, in both ways. */
const isLongRun = Number(process.env.STRESS_ACTIONS ?? 0) > 0;

let day: FixedDay;
beforeAll(async () => {
  day = await serveOnFixedDay('2026-01-20T13:10Z');
});
afterAll(() => day.stop());

/** Runs in a page before its scripts. */
function watchTimers(): void {
  // What belongs to another layer may stand in for so long.
  const longestMs = 3100;
  const waiting = new Map<number, () => void>();
  const { setTimeout, clearTimeout } = window;
  const end = (id?: number) => {
    waiting.get(id!)?.();
    waiting.delete(id!);
  };
  Object.assign(window, {
    setTimeout(run: (...args: unknown[]) => void, ms = 0, ...args: unknown[]) {
      const id: number = setTimeout(() => {
        end(id);
        run(...args);
      }, ms);
      if (ms <= longestMs) waiting.set(id, () => {});
      return id;
    },
    clearTimeout(id?: number) {
      end(id);
      clearTimeout(id);
    },
    endTimers: () =>
      Promise.all([...waiting.keys()].map((id) => new Promise<void>((done) => waiting.set(id, done)))),
  });
}

/** All that a user sees, and how the map's layers lie over each other. */
async function readAll(page: Page) {
  const sight = await readSight(page);
  const map = await page.evaluate(() => {
    const { engineMap } = K.map.map;
    const layers = engineMap.getLayersOrder().map((id) => id.replace(/_\d+$/, ''));
    const tilesOf = (id: string) =>
      (engineMap.getLayer(id) as { implementation?: { options?: object } } | undefined)?.implementation
        ?.options;
    const screens = Object.values(K.plugins).filter(({ isOpen }) => isOpen);
    return {
      layers,
      baseMap: JSON.stringify(tilesOf(K.baseMap.baseMapLayerId)),
      screens: screens.map(({ ident }) => ident),
      time: new Date(K.store.get('timestamp')).toISOString(),
      isLoading: K.store.get('tileLayerLoaderPresent'),
      isolines: K.store.get('isolinesOn'),
    };
  });
  return { sight, map };
}

const goTo = (page: Page, { overlay, screen }: Stop, former: Stop) =>
  page.evaluate(
    ([overlay, screen, former]) => {
      if (former && former !== screen) K.broadcast.emit('rqstClose', former);
      // Also the one that is still there calls off what is to take its place.
      void K.store.set('overlay', overlay).catch(() => {});
      if (screen) K.broadcast.emit('rqstOpen', screen);
    },
    [overlay, screen, former.screen] as const,
  );

/** Nothing that the page asks for comes, until the answer is called. */
async function holdLine(page: Page, isHeld: (url: string) => boolean) {
  const held: Route[] = [];
  let isOpen = false;
  await page.route('**/*', (route) => {
    if (isOpen || !isHeld(route.request().url())) return route.fallback();
    return void held.push(route);
  });
  const release = async () => {
    isOpen = true;
    await Promise.all(held.map((route) => route.fallback().catch(() => {})));
  };
  return { held, release };
}

test.each(Object.entries(stops).map(([name, stop], index) => ({ name, stop, isHasty: index % 2 === 1 })))(
  'the map shows $name as if nothing else had been called off',
  async ({ name, stop, isHasty }) => {
    const { overlay, screen, zoom = 5, others } = stop;
    const open = async () => {
      const app = await openApp(
        `/#${screen ? `/${screen}` : ''}?${overlay},46.948,7.447,${zoom}`,
        'phone',
        (page) => Promise.all([day.stopClockOf(page), keepDrawings(page), page.addInitScript(watchTimers)]),
        { context: { baseURL: day.url, deviceScaleFactor: 0.5, timezoneId: 'Europe/Zurich' } },
      );
      onTestFinished(app.close);
      await waitUntilDrawn(app);
      return app.page;
    };
    // Nothing is ever called off on the second one.
    const [page, alone] = await Promise.all([open(), open()]);
    const settle = async () => {
      await page.evaluate(() => endTimers());
      await page.waitForFunction(() => !K.store.get('tileLayerLoaderPresent'));
    };
    await settle();
    const findHarm = async () => {
      const [shown, wanted] = await Promise.all([readAll(page), readAll(alone)]);
      const keys = Object.keys(wanted.map) as (keyof typeof wanted.map)[];
      const others = keys.filter((key) => JSON.stringify(shown.map[key]) !== JSON.stringify(wanted.map[key]));
      return [
        ...others.map((key) => `${key}: ${String(shown.map[key])} for ${String(wanted.map[key])}`),
        ...findDifferences(shown.sight, wanted.sight),
      ];
    };

    const all = Object.keys(stops).filter((other) => other !== name);
    for (const [at, other] of (isLongRun ? [...others, ...all, ...all.reverse()] : others).entries()) {
      const isCode = (url: string) => /\/v\/.*\.js$/.test(url);
      const { held, release } = await holdLine(page, (url) => at % 2 === 0 || !isCode(url));
      await goTo(page, stops[other]!, stop);
      await expect.poll(() => held.length).toBeGreaterThan(0);
      // Half of the users wait for a while.
      if (!isHasty) await page.evaluate(() => endTimers());
      await goTo(page, stop, stops[other]!);
      await release();
      await settle();
      await expect.poll(findHarm, { message: other }).toEqual([]);
      await page.unrouteAll({ behavior: 'ignoreErrors' });
    }
  },
);
