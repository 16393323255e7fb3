/*
 * Reads GPU and page memory after 10 overlay changes and again after 90 more on the same page, so
 * that anything kept per change shows as growth over the early figure.
 */
import {
  changeApp,
  countGpuMemory,
  hourMs,
  inMb,
  openStillApp,
  readPageBytes,
  report,
  watchFirstWeather,
} from '../harness.mjs';

export default async function measureMemory() {
  const app = await openStillApp(`(${countGpuMemory})(); (${watchFirstWeather})();`);
  // Watching the network would keep every answer in the page's memory.
  await app.session.send('Network.disable');
  const now = await app.page.evaluate(() => K.store.get('timestamp'));
  const overlays = ['wind', 'temp', 'rh', 'clouds', 'pressure', 'rain'];
  const change = async (from, to) => {
    for (let i = from; i < to; i++) {
      await changeApp(app.page, 'overlay', overlays[(i + 1) % overlays.length]);
      // Odd steps also move the time, by 6 to 60 hours, through ten different hours that then
      // repeat.
      if (i % 2) await changeApp(app.page, 'timestamp', now + (1 + (i % 20)) * 3 * hourMs);
    }
    // Ends on an overlay outside the list, so both readings are taken with the same one showing.
    await changeApp(app.page, 'overlay', 'gust');
    // Tiles stay some seconds after their last use.
    await app.page.waitForTimeout(14_000);
    return { gpu: await app.page.evaluate(() => getGpuBytes()), page: await readPageBytes(app.session) };
  };
  const early = await change(0, 10);
  const late = await change(10, 100);
  report('GPU memory after 100 changes', late.gpu, early.gpu, 1.05, inMb);
  report('Page memory after 100 changes', late.page, early.page, 1.05, inMb);
  await app.close();
}
