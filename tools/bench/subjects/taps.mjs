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

/** From the finger's lifting until the page has painted the screen's window, filled or loading. */
async function tapOpen(page, ident, params) {
  await page.evaluate(
    ([ident, params]) => {
      const button = document.body.appendChild(document.createElement('button'));
      button.style.cssText =
        'position: fixed; inset: 0 auto auto 0; width: 40px; height: 40px; z-index: 99999';
      globalThis.answered = new Promise((done) => {
        button.onclick = ({ timeStamp }) => {
          button.remove();
          K.broadcast.emit('rqstOpen', ident, params);
          const look = () => {
            if (K.plugins[ident].isOpen) setTimeout(() => done(performance.now() - timeStamp));
            else if (performance.now() - timeStamp > 10_000) done(Infinity);
            else requestAnimationFrame(look);
          };
          requestAnimationFrame(look);
        };
      });
    },
    [ident, { ...place, ...params }],
  );
  await page.touchscreen.tap(20, 20);
  const tookMs = await page.evaluate(() => answered);
  await page.waitForTimeout(400);
  await page.evaluate((ident) => K.plugins[ident].close({ disableClosingAnimation: true }), ident);
  await page.waitForTimeout(600);
  return tookMs;
}

export default async function measureTaps() {
  const { page, session } = await openStillApp();
  // A user looks at the weather first.
  await page.waitForTimeout(5000);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const times = { 'First tap, with the download of its code': [], 'A later tap': [] };
  for (const [ident, params] of Object.entries(screens)) {
    for (const row of Object.values(times)) row.push({ ident, ms: await tapOpen(page, ident, params) });
  }
  for (const [figure, row] of Object.entries(times)) {
    const slow = row.filter(({ ms }) => ms > aimMs).sort((a, b) => b.ms - a.ms);
    const mark = slow.length ? `MISSED by ${slow.length} of ${row.length}` : 'reached';
    const all = row.map(({ ms }) => ms);
    console.log(
      `${figure}, processor slowed four times: median ${inMs(median(all))}, slowest ${inMs(Math.max(...all))} (aim ${aimMs}, ${mark})`,
    );
    if (slow.length) console.log(`  ${slow.map(({ ident, ms }) => `${ident} ${ms.toFixed(0)}`).join(', ')}`);
  }
}
