/*
 * Compares frames of the turning globe when plain with frames that also have isolines, a storm and
 * stars, then follows memory over time steps with the isolines still on. Both frame figures start
 * from the same pose over the storm, so what is drawn differs but the view does not.
 */
import {
  appPath,
  countGpuMemory,
  isComplete,
  median,
  openPage,
  report,
  watchFirstWeather,
} from '../harness.mjs';
import { measureMemory, turn } from './globe.mjs';

export const countsFrames = true;

/** Phones have no stars. */
const tablet = { viewport: { width: 800, height: 600 }, screen: { width: 800, height: 600 } };

export default async function measureGlobeLayers() {
  const app = await openPage(appPath, `(${countGpuMemory})(); (${watchFirstWeather})();`, tablet);
  const { page } = app;
  await isComplete(page);
  const storm = await page.evaluate(async () => {
    K.store.set('particlesAnim', 'off');
    await K.plugins.globe.open();
    // At least one storm must be listed: from an empty list this is undefined, and the
    // destructuring in `measureFrames` throws.
    return (await K.fetch.getHurricanesList()).data.storms[0];
  });
  const measureFrames = async (showStars) => {
    await page.waitForTimeout(4000);
    await page.evaluate(({ lat, lon }) => {
      const [tilt, rotation] = [lat, lon].map(K.utils.deg2rad);
      K.plugins.globe.plugin.globeMain.control.jumpTo({ rotation, tilt, scale: 0.95 });
    }, storm);
    return median(await turn(page, 120, { showStars }));
  };
  const plain = await measureFrames(false);
  await page.evaluate((id) => {
    K.store.set('isolinesOn', true);
    K.broadcast.emit('rqstOpen', 'hurricanes', { id });
  }, storm.id);
  await page.waitForSelector('.storm-stats');
  report('Globe: frame with isolines, a storm and stars', await measureFrames(true), plain, 1.5);

  // Closes the storm first, so that the memory figures are for the isolines alone, as their label
  // says.
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'hurricanes'));
  await app.session.send('Network.disable');
  await measureMemory(app, ' with isolines');
  await app.close();
}
