/*
 * Compares the time of a frame with a storm's tracker open and with it closed, while the map is
 * panned and while the time is dragged. Two rounds switch between both states, and their samples
 * are pooled before the medians are taken.
 */
import { hourMs, median, openStillApp, pan, report } from '../harness.mjs';

export const countsFrames = true;

/** Moves the time a little in every frame, to and fro within hours whose weather is there. */
const dragTime = (page) =>
  page.evaluate(async (hourMs) => {
    const { engineMap } = K.map.map;
    const { gl } = engineMap.painter.context;
    const start = K.store.get('timestamp');
    const times = [];
    for (let frame = 0, last = performance.now(); frame < 90; frame++) {
      // One minus the cosine runs from 0 to 2, so the time goes from the start to six hours later
      // and back in about 44 frames, and never before the start.
      void K.store.set('timestamp', start + 3 * hourMs * (1 - Math.cos(frame / 7)));
      engineMap.triggerRepaint();
      await new Promise((done) => engineMap.once('render', done));
      // Reading a pixel waits for the GPU, so its work counts towards this frame.
      gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
      times.push(performance.now() - last);
      last = performance.now();
    }
    // Each drag must leave the time as it found it, or the next would begin elsewhere.
    void K.store.set('timestamp', start);
    return times;
  }, hourMs);

export default async function measureStorms() {
  const { page } = await openStillApp();
  const id = await page.evaluate(async () => (await K.fetch.getHurricanesList()).data.storms[0].id);
  const times = { tracker: { pan: [], drag: [] }, none: { pan: [], drag: [] } };
  const measure = async (into) => {
    into.pan.push(...(await pan(page)));
    into.drag.push(...(await dragTime(page)));
  };
  for (let round = 0; round < 2; round++) {
    await page.evaluate((id) => K.broadcast.emit('rqstOpen', 'hurricanes', { id }), id);
    await page.waitForSelector('.storm-label');
    // The very first pan and drag go into arrays that are thrown away, so that warming up does not
    // count.
    if (!round) await measure({ pan: [], drag: [] });
    await measure(times.tracker);
    await page.evaluate(() => K.broadcast.emit('rqstClose', 'hurricanes'));
    await page.waitForSelector('.storm-icon', { state: 'detached' });
    await measure(times.none);
  }
  report('Frame while panning with a storm', median(times.tracker.pan), median(times.none.pan), 1.2);
  report(
    'Frame while dragging the time with a storm',
    median(times.tracker.drag),
    median(times.none.drag),
    1.2,
  );
}
