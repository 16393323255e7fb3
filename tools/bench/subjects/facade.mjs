/*
 * Reads the address of the grey map's tiles from the app, closes it, and pans the facade and the
 * bare engine over those tiles in turn, once as a phone and once as a desktop.
 */
import { appPath, desktop, median, openEngine, openPage, pan, phone, report } from '../harness.mjs';

/**
 * Read by `runSubject`, which then launches the browser without its frame rate limit.
 */
export const countsFrames = true;

/** The map facade with a plain tile layer, beside the bare engine with the same tiles. */
export default async function measureFacade() {
  for (const [name, device] of Object.entries({ phone, desktop })) {
    const app = await openPage(appPath, undefined, device);
    await app.page.waitForFunction(() => globalThis.K?.map);
    const tiles = await app.page.evaluate(() => K.map.getMapTiles().graymap);
    await app.close();

    const engine = await openEngine([{ tiles, maxzoom: 11 }], device);
    const facade = await openPage('/bench/facade.html', undefined, device);
    await facade.page.evaluate((tiles) => showTiles(tiles), tiles);
    const times = { facade: [], engine: [] };
    for (let round = 0; round < 3; round++) {
      const [ofFacade, ofEngine] = [await pan(facade.page), await pan(engine.page)];
      // The first pan of each page is thrown away, as its tiles may still be loading; the medians
      // cover the single frames of the other two.
      if (round === 0) continue;
      times.facade.push(...ofFacade);
      times.engine.push(...ofEngine);
    }
    report(`Frame of the facade while panning on a ${name}`, median(times.facade), median(times.engine), 1.3);
    await facade.close();
    await engine.close();
  }
}
