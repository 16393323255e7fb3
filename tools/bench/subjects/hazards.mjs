/*
 * Compares panning under two hazard overlays with panning the same view under temperature. The
 * view for warnings is looked up at run time, where they are densest, while the avalanche view is
 * fixed. Each overlay alternates with temperature, and the first pan of either goes unrecorded.
 */
import { median, openStillApp, pan, report } from '../harness.mjs';

export const countsFrames = true;

/** Pans over a place with an overlay, once its `selector` is on the map, and with the temperature. */
async function compare(page, figure, overlay, selector, view) {
  const times = { temp: [], [overlay]: [] };
  await page.evaluate((view) => K.map.centerMap(view), view);
  for (const [round, shown] of [overlay, 'temp', overlay, 'temp'].entries()) {
    await page.evaluate((shown) => K.store.set('overlay', shown), shown);
    await page.waitForSelector(selector, { state: shown === overlay ? 'attached' : 'detached' });
    // The first way loads the tiles.
    if (round < 2) await pan(page);
    else times[shown].push(...(await pan(page)));
  }
  report(figure, median(times[overlay]), median(times.temp), 1.3);
}

export default async function measureHazards() {
  const { page } = await openStillApp();
  const warned = await page.evaluate(async () => {
    const tiles = Array.from({ length: 64 }, async (_, i) => {
      const { data } = await K.http.get(`/capalerts/tiles/3/${i % 8}/${i >> 3}?0`, { cache: false });
      const marks = data.features.flatMap(({ type, geometry }) => (type === 1 ? geometry : []));
      // Turns a place within a tile (0 to 4096) into a fraction of the whole map, eight tiles
      // wide: x = 2048 in column 4 gives (4 + 0.5) / 8 = 0.5625.
      return marks.map(([x, y]) => [((i % 8) + x / 4096) / 8, ((i >> 3) + y / 4096) / 8]);
    });
    const [busiest] = (await Promise.all(tiles)).sort((a, b) => b.length - a.length);
    // Takes the middle mark of the fullest tile; with no marks in any tile this destructuring
    // throws.
    const [x, y] = busiest[busiest.length >> 1];
    return { lat: K.utils.unitYToLatDeg(y), lon: K.utils.unitXToLonDeg(x), zoom: 5 };
  });
  await compare(page, 'Frame while panning with warnings', 'capAlerts', '.cap-layer .glyph', warned);
  const alps = { lat: 45.5, lon: 9, zoom: 6 };
  await compare(
    page,
    'Frame while panning with avalanche regions',
    'avalancheDanger',
    '.avalanche-high-part',
    alps,
  );
}
