/*
 * Compares the app's start, with and without its start screen, with that of the bare engine
 * drawing the same data tiles. Each of seven rounds opens all three in turn, so that a slow spell
 * of the machine touches them alike. Afterwards it prints the bytes sent during the app's starts
 * and runs the measurement of a poor start.
 */
import { getDataTiles, getSentBytes, isComplete, median, openApp, openEngine, report } from '../harness.mjs';
import { measurePoorStart } from '../poorStart.mjs';

export default async function measureStart() {
  const times = { app: [], ungreeted: [], engine: [] };
  let shown;
  const spans = [];
  // A browser that has just started is busy with its own pages.
  for (let i = 0; i < 3; i++) await (await openApp()).close();
  for (let i = 0; i < 7; i++) {
    const app = await openApp(undefined, { greeting: true });
    // `completedAt` counts from the page's time origin. Adding the two gives a span in clock time,
    // which can be compared outside of the page.
    const [begunAt, tookMs] = await app.page.evaluate(() => [performance.timeOrigin, completedAt]);
    times.app.push(tookMs);
    spans.push([begunAt, begunAt + tookMs]);
    // Only the first round reads the tiles; every engine then draws that same set.
    shown ??= await getDataTiles(app.page);
    await app.close();
    const ungreeted = await openApp();
    times.ungreeted.push(await ungreeted.page.evaluate(() => completedAt));
    await ungreeted.close();
    const engine = await openEngine([shown]);
    await isComplete(engine.page);
    times.engine.push(await engine.page.evaluate(() => completedAt));
    await engine.close();
  }
  report('Start until the first weather is on the screen', median(times.app), median(times.engine), 1.5);
  report(
    'The same with the start screen against without it',
    median(times.app),
    median(times.ungreeted),
    1.1,
  );
  const bytes = median(spans.map((span) => getSentBytes(...span)));
  console.log(`Downloaded before the first weather: ${(bytes / 1000).toFixed(0)} kB (aim 750)`);
  await measurePoorStart();
}
