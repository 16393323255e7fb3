/*
 * Changes the hour and then the overlay in the app, and after each change points the bare engine
 * at the same kind of tiles for another hour. Both pages stay open throughout. The engine's
 * address is derived from what the app shows at that moment, so the app has to change first.
 */
import {
  changeApp,
  getDataTiles,
  hourMs,
  isComplete,
  median,
  openEngine,
  openStillApp,
  report,
} from '../harness.mjs';

const changeEngine = (page, tiles) =>
  page.evaluate(async (tiles) => {
    const start = performance.now();
    map.getSource('pictures0').setTiles([tiles]);
    await new Promise((done) => {
      // `isComplete` and `map` are globals of the engine's page here, not the import. Each
      // unfinished frame asks for the next one.
      const look = () => (isComplete() ? done(map.off('render', look)) : map.triggerRepaint());
      map.on('render', look);
    });
    return performance.now() - start;
  }, tiles);

/** The hours differ each time, so that neither side finds what was asked for before. */
export default async function measureChange() {
  const app = await openStillApp();
  const shown = await getDataTiles(app.page);
  const engine = await openEngine([shown]);
  await isComplete(engine.page);
  // Hours before the forecast's first one would all show the same pictures.
  const start = Math.ceil(Date.now() / hourMs) * hourMs;
  const moveEngine = async (hours) => {
    // 2030-01-02T03:00:00.000Z becomes 2030010203, the form of the hour in a tile's address.
    const path = new Date(start + hours * hourMs).toISOString().replace(/\D/g, '').slice(0, 10);
    const { tiles } = await getDataTiles(app.page);
    return changeEngine(engine.page, tiles.replace(/\/\d{10}(?=\/wm_grid)/, `/${path}`));
  };

  let times = { app: [], engine: [] };
  for (let i = 1; i <= 12; i++) {
    times.app.push(await changeApp(app.page, 'timestamp', start + i * 6 * hourMs));
    times.engine.push(await moveEngine(i * 6 + 3));
  }
  report('Change of time until the last tile is drawn', median(times.app), median(times.engine), 1.1);

  // The first round only lets the servers get ready for each overlay.
  const overlays = ['temp', 'rh', 'clouds', 'pressure', 'gust', 'dewpoint', 'cape', 'rain'];
  for (const round of [1, 2, 3]) {
    // Round 3 goes on with the lists begun in round 2, so each median covers 16 changes.
    times = round === 3 ? times : { app: [], engine: [] };
    await changeApp(app.page, 'timestamp', start + (90 + 6 * round) * hourMs);
    for (const [i, overlay] of overlays.entries()) {
      times.app.push(await changeApp(app.page, 'overlay', overlay));
      times.engine.push(await moveEngine(93 + 6 * round + (i % 2)));
    }
  }
  report('Change of overlay until the last tile is drawn', median(times.app), median(times.engine), 1.1);
  await app.close();
  await engine.close();
}
