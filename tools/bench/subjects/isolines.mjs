import { appPath, desktop, isComplete, median, openPage, report, watchFirstWeather } from '../harness.mjs';

/** Runs before the app: the isolines are so many small rings all over the view, as around showers or in hilly land. */
function drawRings() {
  const { fetch } = window;
  const createRing = () => {
    const [lat, lon, radius] = [34 + 24 * Math.random(), -20 + 58 * Math.random(), 0.1 + Math.random() / 3];
    const points = Array.from({ length: 13 }, (_, i) => [
      lat + radius * Math.sin((i * Math.PI) / 6),
      lon + radius * Math.cos((i * Math.PI) / 6),
    ]);
    const bbox = [lat + radius, lon + radius, lat - radius, lon - radius];
    return { bbox, points: points.flat(), value: 100_000 + 200 * Math.floor(20 * Math.random()) };
  };
  window.fetch = async (url, options) => {
    if (!String(url).includes('/wm_isolines/')) return fetch(url, options);
    const none = { value: [], points: [] };
    const isoline = Array.from({ length: globalThis.ringCount }, createRing);
    return Response.json({ isoline, low: none, high: none });
  };
}

/** Times of the drawing after each small move, which the layer does while the map tells of its frame. */
const measureDrawing = (page, ringCount, hours) =>
  page.evaluate(
    async ([count, hours]) => {
      const { engineMap } = K.map.map;
      const wait = (ms) => new Promise((done) => setTimeout(done, ms));
      // It hears of each frame before the layer that comes after it.
      if (!globalThis.getFrameStart) {
        let start;
        engineMap.on('render', () => (start = performance.now()));
        globalThis.getFrameStart = () => start;
      }
      globalThis.ringCount = count;
      // Another hour has lines of its own.
      await K.store.set('timestamp', K.store.get('timestamp') + hours * 3_600_000);
      await K.store.set('isolinesOn', true);
      await wait(3000);
      const times = [];
      for (let round = 0; round < 15; round++) {
        const { lng, lat } = engineMap.getCenter();
        engineMap.jumpTo({ center: [lng + (round % 2 ? -0.2 : 0.2), lat] });
        await new Promise((done) => engineMap.once('render', done));
        times.push(performance.now() - globalThis.getFrameStart());
        await wait(50);
      }
      return times;
    },
    [ringCount, hours],
  );

export default async function measureIsolines() {
  const prepare = `(${drawRings})(); (${watchFirstWeather})()`;
  const { page } = await openPage(`/desktop.html${appPath.slice(1)}`, prepare, desktop);
  await isComplete(page);
  const few = median(await measureDrawing(page, 250, 0));
  const many = median(await measureDrawing(page, 2500, 3));
  report('Drawing 2,500 small isolines, against 250', many, few, 12);
}
