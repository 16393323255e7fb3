import { createCanvas } from '@napi-rs/canvas';
import type { Page } from 'playwright';
import type * as core from '../../core/index';
import { openGlobe } from '../support/globe';
import { openApp, waitUntilDrawn } from '../support/openApp';
import { watchWishes } from './readMap';
import { keepDrawings } from './readSight';
import { type FixedDay, patienceMs } from './serveOnFixedDay';
import { watchGlobe } from './watchGlobe';

declare const K: typeof core;

export type MapKind = 'phone' | 'desktop' | 'globe';

/** Lines over the weather, which may come later than it. */
const baseMapTiles = /\/tiles\/(v11\.2\/darkmap[^/]*\/)?\d+\/\d+\/\d+\.png/;
const emptyTile = createCanvas(1, 1).toBuffer('image/png');

const place = { lat: 46.948, lon: 7.447 };
/** Small, for the maps are drawn in software. */
const desktop = { width: 900, height: 600 };

/** A page with the weather, the towns and a picker, and with little else that has colours. */
export async function openWeatherMap(
  day: FixedDay,
  kind: MapKind,
  prepare?: (page: Page) => Promise<unknown>,
): Promise<{ page: Page; close: () => Promise<void> }> {
  const app = await openApp(
    `/#?${place.lat},${place.lon},5`,
    kind === 'phone' ? 'phone' : 'desktop',
    async (page) => {
      page.setDefaultTimeout(patienceMs);
      await Promise.all([day.setClockOf(page), keepDrawings(page)]);
      if (kind !== 'phone') await page.setViewportSize(desktop);
      await prepare?.(page);
      await page.route(baseMapTiles, (route) =>
        route.fulfill({ contentType: 'image/png', body: emptyTile }).catch(() => {}),
      );
    },
    { context: { baseURL: day.url, deviceScaleFactor: 0.5, timezoneId: 'Europe/Zurich' } },
  );
  await waitUntilDrawn(app);
  const { page } = app;
  if (kind === 'globe') {
    await openGlobe(page);
    await watchGlobe(page);
    await page.mouse.click(desktop.width / 2, desktop.height / 2);
  } else {
    await page.evaluate(
      async ([ident, place]) => {
        // The greeting would hide the value for a moment.
        await K.promo.hitCounter('pickerMobileHeart', false);
        K.store.set('pickerMobileTimeout', 'always');
        K.store.set('isolinesOn', true);
        K.broadcast.emit('rqstOpen', ident, place);
      },
      [kind === 'phone' ? 'picker-mobile' : 'picker', place] as const,
    );
  }
  await watchWishes(page);
  return app;
}
