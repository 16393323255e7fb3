/*
 * Runs two measurements in one opened app. First it times the painting of a route's airgram
 * against a point's, with both painters bundled from the plugin sources and run on canvases that
 * never enter the document. Then it opens the planner with a route of 100 waypoints and times the
 * frames while one of them is dragged, against the frames of a pan over the same map. The drag
 * needs the planner's table to be no longer busy, and it throws if the route's line has not
 * changed.
 */
import { build } from 'esbuild';
import { median, openStillApp, pan, report } from '../harness.mjs';

export const countsFrames = true;

/**
 * The longitude runs from 4 to 13.9 in steps of a tenth, while the latitude swings two degrees to
 * either side of 47.
 */
const waypoints = Array.from({ length: 100 }, (_, i) => `${47 + 2 * Math.sin(i / 5)},${4 + i / 10}`);

/** Circles with the middle waypoint and gives the time from frame to frame. */
const drag = (page) =>
  page.evaluate(async () => {
    const marker = document.querySelectorAll('.distance-icon')[50];
    const { x, y } = marker.getBoundingClientRect();
    const send = (type, step) => {
      // At step 0 the sine is 0 and the cosine 1, so the pointer starts right at the marker's
      // corner, without a jump. A round takes about 57 steps. Step 150 ends about 33 px to the
      // left and 63 px above the start, so a drag that works leaves a different path.
      const [clientX, clientY] = [x + 40 * Math.sin(step / 9), y + 40 * Math.cos(step / 9) - 40];
      marker.dispatchEvent(
        new MouseEvent(type, { bubbles: true, cancelable: true, buttons: 1, clientX, clientY }),
      );
    };
    const readPath = () => document.querySelector('.distance-rplanner-line').getAttribute('d');
    const [times, before] = [[], readPath()];
    send('mousedown', 0);
    for (let step = 1; step <= 150; step++) {
      const start = performance.now();
      send('mousemove', step);
      // The timer is set within the frame's callback and fires after that frame is rendered, so
      // the time covers the move's handlers and the painting.
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
      times.push(performance.now() - start);
    }
    send('mouseup', 150);
    if (readPath() === before) throw new Error('The waypoint was not dragged');
    return times;
  });

/** Both painters as one script that runs in the app's page, on the app's core. */
async function bundleAirgrams() {
  const contents = `
    import { createChart } from './rplanner/chart/createChart';
    import { paintChart } from './rplanner/chart/paint/paintChart';
    import { loadRouteData } from './rplanner/model/loadRouteData';
    import { AirgramRenderer } from './shared/forecast/forecast-table/AirgramRenderer';
    globalThis.airgrams = { createChart, paintChart, loadRouteData, AirgramRenderer };`;
  // The core and the engine stay as imports, so the painters run on the copies that the page has
  // already loaded. Svelte components and styles become empty modules, as painting on a canvas
  // needs neither. Nothing is written to disk: the script exists only in `outputFiles`.
  const { outputFiles } = await build({
    stdin: { contents, resolveDir: 'plugins' },
    bundle: true,
    write: false,
    format: 'esm',
    logLevel: 'error',
    external: ['@kovraCore', '@tessera'],
    loader: { '.svelte': 'empty', '.css': 'empty' },
  });
  return outputFiles[0].text;
}

async function measureAirgrams(page) {
  const body = await bundleAirgrams();
  // The page's policy lets no script in that stands in the page itself.
  await page.route('**/airgrams.js', (route) => route.fulfill({ contentType: 'text/javascript', body }));
  // The route above must be set up before this, as it is what answers the script's address.
  await page.addScriptTag({ type: 'module', url: '/airgrams.js' });
  // The bundle sets this global in its last statement, after its imports have run.
  await page.waitForFunction(() => globalThis.airgrams);
  return page.evaluate(async () => {
    const { createChart, paintChart, loadRouteData, AirgramRenderer } = globalThis.airgrams;
    const points = [-5, 15].map((lng) => ({ point: { lat: 47, lng } }));
    // The distance is in metres: 1,512 km is the great circle between the two points.
    const trip = { view: 'airgram', route: { points, totalDistance: 1_512_000 }, startTs: Date.now() };
    const chart = createChart(await loadRouteData(trip), 1260, 90);
    const { airgram } = (await K.http.get('/forecast/point/ecmwf/v3.0/47/9?days=7&include=airgram')).data;
    // Both painters get the same number of columns, so the values past the chart's width are cut
    // off.
    const columns = Object.entries(airgram).map(([name, values]) => [name, values.slice(0, chart.columns)]);
    const data = Object.fromEntries(columns);
    // A name such as `temp-850h` yields `850h`. Other names yield an empty array, which `flatMap`
    // drops.
    const levels = Object.keys(data).flatMap((name) => /^temp-(.+)/.exec(name)?.[1] ?? []);

    const painters = {
      route: (canvas) => paintChart(canvas, chart),
      point: (canvas) =>
        new AirgramRenderer(canvas, chart.columns, chart.tdWidth, chart.h).setLevels(levels).render(data),
    };
    const times = { route: [], point: [] };
    for (let round = 0; round < 25; round++) {
      for (const [name, paint] of Object.entries(painters)) {
        const [canvas, start] = [document.createElement('canvas'), performance.now()];
        paint(canvas);
        // Reading a pixel makes the canvas carry out its queued drawing, which would otherwise
        // fall outside of the measured time.
        canvas.getContext('2d').getImageData(0, 0, 1, 1);
        times[name].push(performance.now() - start);
      }
    }
    return times;
  });
}

export default async function measureRoutes() {
  const { page } = await openStillApp();
  const airgrams = await measureAirgrams(page);
  report("A route's airgram, against a point's", median(airgrams.route), median(airgrams.point), 1.5);

  await page.evaluate((coords) => K.broadcast.emit('rqstOpen', 'rplanner', { coords }), waypoints.join(';'));
  await page.waitForSelector('.main-table[aria-busy=false]');
  // These times are dropped, so that whatever only a first pan has to load or compile does not
  // count. The pan that counts runs after the drag, as arguments are evaluated in order.
  await pan(page);
  report(
    'Frame while dragging one of 100 waypoints, against panning',
    median(await drag(page)),
    median(await pan(page)),
    1.5,
  );
}
