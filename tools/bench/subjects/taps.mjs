/*
 * Opens each listed screen twice by a real touch, with the processor slowed, and prints how long
 * the page takes to show an answer and to open the window. The first tap includes loading the
 * screen's code, while the later one follows directly and finds it loaded. Every tap ends with the
 * screen closed, so that the next begins from the map.
 */
import { inMs, median, openStillApp } from '../harness.mjs';

const aimMs = 200;
const place = { lat: 47, lon: 9, source: 'bench' };

/** The screens that a tap opens on a phone, with what they need beyond a place. */
const screens = {
  airport: { id: 'LSZH' },
  alerts: {},
  'alerts-edit': { action: 'new' },
  articles: {},
  'avalanche-danger-detail': { regionId: 'ALP-30' },
  'cap-alerts-detail': {},
  colors: {},
  dashboards: {},
  detail: {},
  distance: {},
  'external-plugins': {},
  favs: {},
  garmin: {},
  hurricanes: {},
  info: {},
  login: {},
  'map-selector': {},
  menu: {},
  multimodel: {},
  'picker-mobile': {},
  radiosonde: { id: 'radiosonde-111822' },
  'report-issue': {},
  rplanner: { view: 'vfr', coords: '47,8;48,10' },
  search: {},
  settings: {},
  share: {},
  sounding: {},
  station: { id: 'ad-LSZH' },
  'sun-moon': {},
  uploader: {},
  'watch-faces': {},
  webcams: {},
  'webcams-detail': { id: 94891 },
  widgets: {},
  'wind-trajectories': {},
};

/** From the finger's lifting until the page has painted its first answer, and the screen's window, filled or loading. */
async function tapOpen(page, ident, params) {
  // This call only sets things up and must return before the tap. It leaves the promise in a
  // global, since returning it would make the call wait for a tap that has not come yet.
  await page.evaluate(
    ([ident, params]) => {
      const button = document.body.appendChild(document.createElement('button'));
      // The button covers the page's first 40 px each way, above everything else, so the tap at
      // 20, 20 hits its middle.
      button.style.cssText =
        'position: fixed; inset: 0 auto auto 0; width: 40px; height: 40px; z-index: 99999';
      globalThis.answered = new Promise((done) => {
        // The event's time stamp and `performance.now()` share one clock, so the delay before this
        // handler runs counts too.
        button.onclick = ({ timeStamp }) => {
          // Removed first, so that it is gone from the frames that are measured.
          button.remove();
          K.broadcast.emit('rqstOpen', ident, params);
          const whenPainted = (isThere) =>
            new Promise((painted) => {
              const look = () => {
                // The condition is looked at before a frame is painted, and the timer fires after
                // it. A screen that has not come within ten seconds counts as infinitely slow, so
                // it shows up as missed and does not hang the run.
                if (isThere()) setTimeout(() => painted(performance.now() - timeStamp));
                else if (performance.now() - timeStamp > 10_000) painted(Infinity);
                else requestAnimationFrame(look);
              };
              requestAnimationFrame(look);
            });
          const isOpen = () => K.plugins[ident].isOpen;
          // An open window is an answer as well, for screens that never show the busy line.
          const isAnswered = () => isOpen() || document.querySelector('.busy-line');
          done(Promise.all([whenPainted(isAnswered), whenPainted(isOpen)]));
        };
      });
    },
    [ident, { ...place, ...params }],
  );
  await page.touchscreen.tap(20, 20);
  const [answerMs, windowMs] = await page.evaluate(() => answered);
  await page.waitForTimeout(400);
  // Without the animation the window does not linger into the next tap.
  await page.evaluate((ident) => K.plugins[ident].close({ disableClosingAnimation: true }), ident);
  await page.waitForTimeout(600);
  return { ident, answerMs, windowMs };
}

export default async function measureTaps() {
  const { page, session } = await openStillApp();
  // A user looks at the weather first.
  await page.waitForTimeout(5000);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const [first, later] = [[], []];
  for (const [ident, params] of Object.entries(screens)) {
    // Both taps on a screen come one after the other, before the next screen is opened.
    for (const taps of [first, later]) taps.push(await tapOpen(page, ident, params));
  }
  console.log(`${first.length} screens, with the processor slowed four times:`);
  reportTaps('First tap until an answer', first, 'answerMs', aimMs);
  reportTaps('First tap until the window, with the download of its code', first, 'windowMs');
  reportTaps('A later tap until the window', later, 'windowMs', aimMs);
}

function reportTaps(figure, taps, key, aim) {
  const times = taps.map((tap) => tap[key]);
  // Without an aim the comparison with `undefined` is false for every tap, so nothing is listed
  // and no mark is printed.
  const slow = taps.filter((tap) => tap[key] > aim).map((tap) => `${tap.ident} ${inMs(tap[key])}`);
  const mark = aim ? ` (aim ${aim}, ${slow.length ? `MISSED by ${slow.join(', ')}` : 'reached'})` : '';
  console.log(`${figure}: median ${inMs(median(times))}, slowest ${inMs(Math.max(...times))}${mark}`);
}
