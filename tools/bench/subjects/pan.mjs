/*
 * Compares panning in the app with panning in the bare engine, which is given the app's current
 * data tiles and `graymap` pictures. Each page pans once unrecorded, then they take turns, so that
 * drift falls on both.
 */
import { getDataTiles, median, openEngine, openStillApp, pan, report } from '../harness.mjs';

export const countsFrames = true;

export default async function measurePan() {
  const app = await openStillApp();
  const pictures = await app.page.evaluate(() => K.map.getMapTiles().graymap);
  const engine = await openEngine([await getDataTiles(app.page), { tiles: pictures, maxzoom: 11 }]);
  await engine.page.waitForTimeout(2000);
  const times = { app: [], engine: [] };
  for (const { page } of [app, engine]) await pan(page);
  for (let i = 0; i < 3; i++) {
    times.app.push(...(await pan(app.page)));
    times.engine.push(...(await pan(engine.page)));
  }
  report('Frame while panning', median(times.app), median(times.engine), 1);
}
