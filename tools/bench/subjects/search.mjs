import { median, openStillApp, report } from '../harness.mjs';

const towns = 'Berlin Madrid Oslo Lisbon Vienna Dublin Warsaw Athens Tokyo Cairo Lima Quebec'.split(' ');

/** Runs in the page. Types a text, and gives the time from the end of the wait to the frame with its list. */
async function searchInApp(text) {
  const box = document.querySelector('#q');
  const setTimer = setTimeout;
  let start;
  globalThis.setTimeout = (callback, ms, ...rest) =>
    setTimer(ms === 300 ? () => ((start ??= performance.now()), callback()) : callback, ms, ...rest);
  box.value = text;
  box.dispatchEvent(new Event('input', { bubbles: true }));
  globalThis.setTimeout = setTimer;
  await new Promise((done) => {
    const results = document.querySelector('#plugin-search .results');
    const observer = new MutationObserver(() => results.ariaBusy === 'false' && done(observer.disconnect()));
    observer.observe(results, { attributeFilter: ['aria-busy'] });
  });
  await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  return performance.now() - start;
}

/** Runs in the page. The same request, and nothing done with its answer. */
async function searchBare(text) {
  const { lat, lon } = K.geolocation.getMyLatestPos();
  const start = performance.now();
  await (await fetch(K.http.getURL(`/search/v4.1/${lat}/${lon}/${text}?lang=en&size=13`))).json();
  return performance.now() - start;
}

/** Runs in the page. The same request, and the titles of its answer as plain lines, until their frame. */
async function searchPlainly(text) {
  const { lat, lon } = K.geolocation.getMyLatestPos();
  const list = document.querySelector('#search-hits').appendChild(document.createElement('pre'));
  const start = performance.now();
  const { data } = await (
    await fetch(K.http.getURL(`/search/v4.1/${lat}/${lon}/${text}?lang=en&size=13`))
  ).json();
  list.textContent = data.map(({ title }) => title).join('\n');
  await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  const ms = performance.now() - start;
  list.remove();
  return ms;
}

export default async function measureSearch() {
  const { page, session, close } = await openStillApp();
  await page.tap('#q');
  await page.locator('#plugin-search.open').waitFor();

  // A server on the same machine answers within one frame, which no list can be painted in.
  for (const [latency, line, write] of [
    [0, 'on this machine', (town) => town],
    [100, 'with 100 ms of latency', (town) => town.toLowerCase()],
  ]) {
    const conditions = { offline: false, latency, downloadThroughput: -1, uploadThroughput: -1 };
    await session.send('Network.emulateNetworkConditions', conditions);
    const times = { app: [], bare: [], plain: [] };
    for (const town of towns.map(write)) {
      // The sample back end builds the index of a word when it is first asked for, and keeps a few.
      await page.evaluate(searchBare, town);
      times.app.push(await page.evaluate(searchInApp, town));
      // The flags and badges of the list come meanwhile.
      await page.waitForTimeout(500);
      times.bare.push(await page.evaluate(searchBare, town));
      times.plain.push(await page.evaluate(searchPlainly, town));
    }
    report(`Search until the painted list, ${line}`, median(times.app), median(times.bare), 1.5);
    console.log(
      `  the titles alone, as plain text: ${(median(times.plain) / median(times.bare)).toFixed(2)}`,
    );
  }
  await close();
}
