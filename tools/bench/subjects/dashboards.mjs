/*
 * Takes two measurements in one app. First it recolours five overlays and compares the repaint
 * with a change of overlay, counting the tiles requested meanwhile. Then it signs in and opens two
 * dashboards by turns, with and without a delay in their service; a ratio near 1 means that an
 * opening does not wait for the service.
 */
import { changeApp, median, openStillApp, report, url } from '../harness.mjs';

const firstTitles = { 'summit-days': 'Ridge winds', 'avalanche-watch': 'New snow in the Alps' };

const signIn = (page) =>
  page.evaluate(async () => {
    const username = `bench${Date.now()}`;
    const data = {
      username,
      email: `${username}@team.example`,
      password: 'Password1',
      passwordConfirm: 'Password1',
    };
    const { userInfo } = (await K.http.post(`${K.servers.account}/api/register`, { data })).data;
    K.store.set('userToken', userInfo.token);
    K.store.set('user', userInfo.userInfo);
  });

const delayService = (delayMs) =>
  fetch(`${url}/sandbox/control`, {
    method: 'POST',
    body: JSON.stringify({ faults: delayMs ? [{ fault: 'slow', path: '/dashboards/api/', delayMs }] : [] }),
  });

/** From the request until the frame in which the dashboard's items are there. */
const timeOpening = (page, dashboardId) =>
  page.evaluate(
    async ([dashboardId, title]) => {
      const start = performance.now();
      K.broadcast.emit('rqstOpen', 'dashboards', { dashboardId });
      // No dashboard is closed between openings, so two in a row must differ: a title left on the
      // screen by the same one could be found at once.
      while (!document.querySelector(`li[aria-label="${title}"]`)) await K.utils.wait(0);
      // A timer set in a frame's callback fires after that frame, so its drawing is part of the
      // time.
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
      const time = performance.now() - start;
      // The next one finds the small maps drawn.
      await K.utils.wait(1200);
      return time;
    },
    [dashboardId, firstTitles[dashboardId]],
  );

const timeGradient = (page, round) =>
  page.evaluate(async (round) => {
    const { broadcast, map, overlays, store } = K;
    const scale = overlays[store.get('overlay')].overlayColor;
    // `with` returns a changed copy, which leaves the default gradient as it is. Rounds 0 to 4 set
    // channel 0, 1, 2, 0 and 1 to 200.
    const gradient = scale.defaultColorGradient.map(([value, color]) => [value, color.with(round % 3, 200)]);
    const start = performance.now();
    // Subscribed before the redraw is requested, or a quick finish would be missed and the wait
    // would not end.
    const loaded = new Promise((done) => broadcast.once('redrawFinished', done));
    void scale.setCustomColor(gradient, false);
    broadcast.emit('redrawLayers');
    broadcast.emit('metricChanged');
    await loaded;
    await new Promise((done) => map.map.engineMap.once('render', done));
    return performance.now() - start;
  }, round);

const isTile = (request) => request.url().includes('/wm_grid_');

/** At rest the map loads its surroundings. A tile of them that a gradient finds still on its way is a first download. */
function watchTiles(page) {
  const underWay = new Set();
  page.on('request', (request) => isTile(request) && underWay.add(request));
  for (const end of ['requestfinished', 'requestfailed']) page.on(end, (request) => underWay.delete(request));
  // The first pause gives the surroundings time to begin loading, for an empty set may also mean
  // that nothing has started yet.
  return async () => {
    await page.waitForTimeout(1500);
    while (underWay.size) await page.waitForTimeout(200);
    await page.waitForTimeout(200);
  };
}

async function measureGradient(page) {
  const times = { gradient: [], overlay: [] };
  let tiles = 0;
  const countTile = (request) => (tiles += isTile(request) ? 1 : 0);
  const waitUntilLoaded = watchTiles(page);
  for (const [round, overlay] of ['temp', 'rh', 'pressure', 'dewpoint', 'gust'].entries()) {
    times.overlay.push(await changeApp(page, 'overlay', overlay));
    await waitUntilLoaded();
    page.on('request', countTile);
    times.gradient.push(await timeGradient(page, round));
    await page.waitForTimeout(1000);
    // Counting covers just the gradient and the second after it; the next change of overlay has to
    // download tiles.
    page.off('request', countTile);
  }
  report(
    'A gradient until the map is repainted, against a change of overlay',
    median(times.gradient),
    median(times.overlay),
    1,
  );
  console.log(`Tiles downloaded again for it: ${tiles} (aim 0)`);
}

export default async function measureDashboards() {
  const { page, close } = await openStillApp();
  await measureGradient(page);

  await signIn(page);
  const times = { 0: [], 2000: [] };
  // Round 0 is dropped as the first opening of each dashboard. The undelayed rounds 1, 4, 5, 8 and
  // the delayed 2, 3, 6, 7 both average 4.5, so a steady drift weighs on both alike. The closing 0
  // leaves the service undelayed.
  for (const [round, delayMs] of [0, 0, 2000, 2000, 0, 0, 2000, 2000, 0].entries()) {
    await delayService(delayMs);
    for (const id of Object.keys(firstTitles)) {
      const time = await timeOpening(page, id);
      if (round) times[delayMs].push(time);
    }
  }
  report(
    'A dashboard seen before with the service 2 s late, against no delay',
    median(times[2000]),
    median(times[0]),
    1.1,
  );
  await close();
}
