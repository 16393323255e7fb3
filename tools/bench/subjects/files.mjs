/*
 * Measures what a large GPX track costs in the running app: the time from handing it to the upload
 * plugin until its line is on the map, held against merely parsing the same text, and then the
 * frames while panning. The track left by the last timed round stays on the map for the pans, so
 * the steps can't change places: pan with the file, close the plugin, pan bare, open the distance
 * tool. The two frame ratios share the same bare median.
 */
import { median, openStillApp, pan, report } from '../harness.mjs';

export const countsFrames = true;

/** Times of showing a winding track of 50,000 points, and of only parsing its text. */
const showTrack = (page) =>
  page.evaluate(async () => {
    // The last point lies near longitude 13.3 (5 + 49,999 / 6000), latitudes stay within 47 ±
    // 2.05, and the times, ten seconds apart, span about 5.8 days.
    const points = Array.from({ length: 50_000 }, (_, i) => {
      const [lat, lon] = [
        47 + 2 * Math.sin(i / 2500) + 0.05 * Math.sin(i / 40),
        5 + i / 6000 + 0.05 * Math.cos(i / 55),
      ];
      const time = new Date(Date.UTC(2025, 0, 1) + i * 10_000).toISOString();
      return `<trkpt lat="${lat.toFixed(6)}" lon="${lon.toFixed(6)}"><ele>${i % 900}</ele><time>${time}</time></trkpt>`;
    });
    const content = `<gpx xmlns="http://www.topografix.com/GPX/1/1"><trk><trkseg>${points.join('\n')}</trkseg></trk></gpx>`;
    const drawFrame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    // Opened once outside the timing, so that the first timed round finds the plugin already open.
    await K.plugins.upload.open({ params: { content: '<gpx/>', type: 'gpx' } });
    const isShown = () => document.querySelector('.tessera-pane path');
    const works = {
      parsed: () => new DOMParser().parseFromString(content, 'text/xml'),
      shown: async () => {
        // The file before leaves the map at once; the new one is read in a worker.
        await K.plugins.upload.open({ params: { content, type: 'gpx' } });
        // The plugin's promise is not taken as the end; the clock runs on until a path is in the
        // pane.
        while (!isShown()) await drawFrame();
      },
    };
    const times = { parsed: [], shown: [] };
    for (let round = 0; round < 5; round++) {
      for (const [name, work] of Object.entries(works)) {
        await drawFrame();
        const start = performance.now();
        await work();
        times[name].push(performance.now() - start);
      }
    }
    return times;
  });

export default async function measureFiles() {
  const { page } = await openStillApp();
  const { shown, parsed } = await showTrack(page);
  report('Showing a GPX of 50,000 points, against parsing it', median(shown), median(parsed), 4);

  await pan(page);
  const withFile = median(await pan(page));
  await page.evaluate(() => K.plugins.upload.close({ disableClosingAnimation: true }));
  const bare = median(await pan(page));
  await page.evaluate(() => K.plugins.distance.open());
  report('Frame while panning with that file, against without', withFile, bare, 1.3);
  report('Frame while measuring a distance, against panning', median(await pan(page)), bare, 1.3);
}
