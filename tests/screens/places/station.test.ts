/*
 * Takes the station pane through a long visit on a phone and on a desktop: scrolling, turning the
 * screen, failures, new reports and the comparison with the models. Answers are fetched before the
 * app opens, altered in memory and served through routes, so expected values come from the same
 * data that the page receives. Timers of one minute run only when a test calls passMinute, which
 * fixes the moment of every update. The app sits in one variable that a hook closes after each
 * test, and the steps rely on the state left by earlier ones.
 */
import type { Page } from 'playwright';
import { afterEach, expect, inject, test } from 'vitest';
import type * as core from '../../../core/index';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests } from '../../support/holdRequests';
import { openApp, type OpenedApp, screens, waitUntilDrawn } from '../../support/openApp';
import { createUser, signedInAs } from '../../support/signIn';

declare const K: typeof core;

/**
 * The data is kept in columns: the same index in every column belongs to the time at that index of
 * ts. The summary has an entry for each day, and the segments are the stretches between gaps in
 * the reports.
 */
interface Answer {
  header: Record<string, unknown>;
  data: Record<string, number[]> & Record<'ts' | 'temp' | 'wind', number[]>;
  summary: Record<string, { date: string; timestamp: number; end: number }>;
  segments: { start: number; end: number }[];
}

const hourMs = 3_600_000;
const scroller = '.station__timeline__scroller';

let app: OpenedApp;
afterEach(() => app.close());

async function loadAnswer(path: string): Promise<Answer> {
  // Runs in the test process and not in the page, so the routes of a test do not affect it.
  const response = await fetch(`${inject('appUrl')}/sandbox/data-node/obs/measurement/v3/${path}/10/1`);
  return response.json() as Promise<Answer>;
}

/** The station's record as it was some reports ago. */
function cutOff(answer: Answer, count: number): Answer {
  // Every column loses the same number of values, which keeps the indexes aligned. count must be
  // at least 1, since slice(0, -0) is empty, and smaller than the number of reports.
  const data = Object.entries(answer.data).map(([key, column]) => [key, column.slice(0, -count)]);
  // The last report that is kept: for the times 10, 20, 30, 40 and a count of 2, at(-3) gives 20.
  const end = answer.data.ts.at(-count - 1)!;
  // A segment that reaches past the new end is shortened; one that begins after it is dropped
  // below.
  const segments = answer.segments.map((segment) => ({ ...segment, end: Math.min(segment.end, end) }));
  return {
    ...answer,
    data: Object.fromEntries(data),
    segments: segments.filter(({ start }) => start <= end),
  };
}

/** Lets the test say when a minute has passed. */
const holdMinutes = (page: Page) =>
  page.addInitScript(() => {
    // Init scripts run before the code of the page, so the real functions are put aside before
    // anything can call the replacements.
    const [start, stop] = [window.setInterval, window.clearInterval];
    const ticks = new Map<number, () => void>();
    Object.assign(window, {
      passMinute: () => ticks.forEach((tick) => tick()),
      setInterval(tick: () => void, ms: number) {
        // A minute becomes 1e9 ms, more than eleven days, so the timer does not fire during a test
        // but still yields a genuine id. Other intervals keep their length.
        const timer = start(tick, ms === 60_000 ? 1e9 : ms);
        if (ms === 60_000) ticks.set(timer, tick);
        return timer;
      },
      clearInterval(timer: number) {
        // Deleting an id that is not in the map does nothing, so intervals of other lengths can
        // pass through here too.
        ticks.delete(timer);
        stop(timer);
      },
    });
  });
/**
 * Passed as text, because the function exists on the window of the page and has no type here.
 */
const passMinute = (page: Page) => page.evaluate('passMinute()');

const open = (page: Page, params: Record<string, unknown>) =>
  page.evaluate((params) => K.broadcast.emit('rqstOpen', 'station', params), params);
/**
 * Takes the first match and folds any run of white space, non-breaking spaces included, into one
 * space, so expectations can be written plainly.
 */
const read = async (page: Page, selector: string) =>
  (await page.locator(selector).first().textContent())!.replace(/\s+/g, ' ').trim();
/**
 * Converts with the metrics of the page, so the pattern fits whichever units are set there. A
 * negative index counts back from the latest report.
 */
const writeValues = (page: Page, { data }: Answer, index: number) =>
  page.evaluate(
    ([temp, wind]) =>
      new RegExp(
        `^Temperature: ${K.metrics.temp.convertNumber(temp!)} °.*/ ${K.metrics.wind.convertNumber(wind!)} `,
      ),
    [data.temp.at(index), data.wind.at(index)],
  );
const expectValues = async (page: Page, answer: Answer, index: number) =>
  expect.poll(() => read(page, '.station__values')).toMatch(await writeValues(page, answer, index));
const getScroll = (page: Page) => page.$eval(scroller, ({ scrollLeft }) => scrollLeft);

/** With a mouse; until the graph rests, the box of the slider hides. */
const scrollAndRest = (page: Page, left: number) =>
  page.$eval(
    scroller,
    (element, left) =>
      new Promise<void>((rest) => {
        // The observer has to be in place before the scroll starts, or the box could hide and
        // return unseen. It resolves on the first class change that leaves the box visible, so
        // left must differ from the present position.
        const box = document.querySelector('.station__timecode')!;
        new MutationObserver(() => box.classList.contains('hidden') || rest()).observe(box, {
          attributeFilter: ['class'],
        });
        element.scrollLeft = left;
      }),
    left,
  );

test('on a phone a station is scrolled through, with its gap, its webcams and its failures', async () => {
  const answer = await loadAnswer('pws/CH100442');
  // The name holds markup and the link a script address: the first has to appear as text, the
  // second must not become a link.
  answer.header = { ...answer.header, name: '<b>Roof</b>', content: { url: 'javascript:alert(1)' } };
  // Used as a stack: the first request takes the 503, and once it is empty the answer is served.
  const failures = [503];
  const archives: string[] = [];
  app = await openApp('/#/station/pws-CH100442', 'phone', async (page) => {
    await holdMinutes(page);
    await page.route('**/reverse/v3/**', (route) => route.fulfill({ json: {} }));
    await page.route('**/obs/measurement/v3/pws/CH100442/**', (route) =>
      route.fulfill(failures.length ? { status: failures.pop() } : { json: answer }),
    );
    await page.route('**/archive/hourly/**', (route) => {
      const { pathname } = new URL(route.request().url());
      archives.push(pathname);
      return archives.length === 1 ? route.fulfill({ status: 500 }) : route.continue();
    });
  });
  const { page } = app;
  expect(await read(page, '#plugin-station [role="alert"]')).toContain('(error 503)');
  await page.click('#plugin-station [role="alert"] button');
  await expectValues(page, answer, -1);
  expect(await read(page, '.station__timecode h2')).toBe('pws <b>Roof</b>');
  expect(await page.locator('.station__about-box a').count()).toBe(0);
  await expect.poll(() => page.evaluate(() => K.map.map.getZoom())).toBe(9);
  expect(await findBarriers(page, '#plugin-station')).toEqual([]);

  // The middle of the screen selects; beyond the last report the slider stays behind.
  const days = Object.values(answer.summary);
  // The graph starts 130 pixels in and is 2100 wide for all days together. Half of the visible
  // width is taken off because the middle selects: for a time halfway through and a width of 390,
  // 130 + 1050 - 195 = 985.
  const scrollTo = (ts: number) =>
    page.$eval(
      scroller,
      (element, share) => (element.scrollLeft = 130 + 2100 * share - element.clientWidth / 2),
      (ts - days[0]!.timestamp) / (days.at(-1)!.end - days[0]!.timestamp),
    );
  await scrollTo(answer.data.ts.at(-1)! + 3 * hourMs);
  // The parent of the slider tells its two states apart: inside the graph it stays with the last
  // report, directly in the timeline it stands over the middle.
  await page.waitForSelector('.station__timeline-graph .station__slider');
  await page.waitForSelector('.station__webcam');
  const [before, after] = answer.segments.slice(-2);
  // Halfway between the last two segments lies a gap, where the values are dimmed.
  await scrollTo((before!.end + after!.start) / 2);
  await page.waitForSelector('.station__timeline > .station__slider');
  await page.waitForSelector('.value-box.dim');

  // Every camera shows the hour before the chosen time, also the one whose archive failed at first.
  await expect.poll(() => app.complaints.some((text) => text.includes('/archive/hourly/'))).toBe(true);
  // Must be the time of a real report: indexOf would give -1 for another, and expectValues would
  // then compare with the latest one.
  const pastTs = before!.end - 2 * hourMs;
  await open(page, { id: 'pws-CH100442', moveToTimestamp: pastTs });
  await expectValues(page, answer, answer.data.ts.indexOf(pastTs));
  const middle = await getScroll(page);
  await page.setViewportSize({ width: 844, height: 390 });
  // The turned screen is 454 pixels wider, so its middle lies 227 further right; scrolling back by
  // that much keeps the same time selected.
  await expect.poll(() => getScroll(page)).toBe(middle - (844 - 390) / 2);
  await expectValues(page, answer, answer.data.ts.indexOf(pastTs));
  await page.setViewportSize(screens.phone.viewport);
  await expect.poll(() => getScroll(page)).toBe(middle);
  // The last but one part of an image address is its time in milliseconds. Whole hours up to
  // pastTs give 0 for a picture from the hour before; a later picture would come out negative.
  const listAges = async () =>
    (
      await page.$$eval('.station__webcam img', (images) => images.map((image) => image.getAttribute('src')))
    ).map((address) => Math.floor((pastTs - Number(address!.split('/').at(-2))) / hourMs));
  await expect.poll(listAges).toEqual([0, 0, 0, 0, 0, 0]);
  // Six different cameras, and a seventh request for the one that failed at first.
  expect([archives.length, new Set(archives).size]).toEqual([7, 6]);

  await page.getByText('3 hours').click();
  // Three times the 2100 on which scrollTo reckons, so that helper fits only before this click.
  await expect.poll(() => page.$eval('.station__timeline-graph', (graph) => graph.clientWidth)).toBe(6300);

  // A sensor has one view, and shows the index of its worst pollutant.
  const sensor = await loadAnswer('airq/100394');
  await page.route('**/obs/measurement/v3/airq/**', (route) => route.fulfill({ json: sensor }));
  // Asks for a view that a sensor lacks; the address has to come out without it.
  await open(page, { id: 'airq-100394', view: 'compare' });
  const aqi = Math.max(sensor.data.pm25_aqi!.at(-1)!, sensor.data.pm10_aqi!.at(-1)!);
  await expect.poll(() => read(page, '.value-box b')).toBe(String(aqi));
  await expect.poll(() => page.url()).toMatch(/#\/station\/airq-100394(\?|$)/);

  // The part after the first hyphen is the name in the message. The last text ends in three dots:
  // two are the id and one closes the sentence.
  for (const [id, text] of [
    ['pws-silent', 'The station silent has sent no data'],
    ['pws-<i>/../x?', 'We do not know the station <i>/../x?.'],
    ['pws-..', 'We do not know the station ...'],
  ]) {
    await open(page, { id });
    await expect.poll(() => read(page, '#plugin-station [role="alert"]')).toContain(text);
  }
  expect(app.complaints.filter((text) => !/Failed to load resource|Error loading obs/.test(text))).toEqual(
    [],
  );
  // Slashes and the question mark are encoded, so the id remains one part of the path and its dots
  // cannot lead out of it.
  expect(app.complaints.join()).toContain('/v3/pws/%3Ci%3E%2F..%2Fx%3F/10/1');
});

test('on a desktop new reports arrive without moving anything, and the models are compared', async () => {
  const whole = await loadAnswer('ad/LSZH');
  // The routes read these variables at every request, so assigning them decides the next answer.
  // The record starts four reports short and gets them back one at a time.
  let [served, isDown] = [cutOff(whole, 4), false];
  let archiveFault: number | undefined = 404;
  const requests: string[] = [];
  app = await openApp('/#?47.3,8.4,8', 'desktop', async (page) => {
    await signedInAs(await createUser())(page);
    await holdMinutes(page);
    await page.route('**/obs/measurement/v3/ad/LSZH/**', (route) => {
      requests.push(route.request().url().includes('latestObs') ? 'poll' : 'all');
      return route.fulfill(isDown ? { status: 500 } : { json: served });
    });
    // Fails a single time, so that the next passed minute can bring the data of the second
    // station.
    await page.route('**/obs/measurement/v3/wmo/**', (route) => route.fulfill({ status: 500 }), { times: 1 });
    await page.route('**/forecast/archive/**', (route) => {
      // With 404 every model is missing, with 500 only gfs, and with undefined none.
      const isLost = archiveFault === 404 || route.request().url().includes('/archive/gfs/');
      return archiveFault && isLost ? route.fulfill({ status: archiveFault }) : route.continue();
    });
  });
  const { page } = app;
  await waitUntilDrawn(app);
  await open(page, { id: 'LSZH' });
  // splice empties the list as it reads, so one failure cannot satisfy two calls, and the expected
  // ones are gone before the last check.
  const waitForFailure = () =>
    expect.poll(() => app.complaints.splice(0).join()).toContain('Error loading obs data');
  // The second station there is asked for again.
  await waitForFailure();
  await passMinute(page);
  await page.getByText('Temperature and precipitation are taken from that station.').waitFor();
  expect(await read(page, '.station__values')).not.toContain('Precipitation');
  expect(await findBarriers(page, '#plugin-station')).toEqual([]);

  await page.waitForFunction(() => K.user.isLoggedIn());
  await page.click('.station__timecode [aria-label="Add to Favorites"]');
  await page.waitForSelector('.station__timecode [aria-label="Remove from Favorites"]');
  await expect
    .poll(() => page.evaluate(() => K.userFavs.getAll()))
    .toMatchObject([{ type: 'station', stationId: 'ad-LSZH', title: 'Zürich Airport', cc: 'ch' }]);

  // The slider follows the mouse, but not beyond the last report.
  const readTime = () => read(page, '.station__how-old b');
  const latestTime = await readTime();
  const slider = page.locator('.station__slider');
  // The slider is measured after the animations of the pane, as the mouse positions below all
  // start from its resting place.
  await page.waitForFunction(() => !document.querySelector('#plugin-station')!.getAnimations().length);
  const { x, y } = (await slider.boundingBox())!;
  await page.mouse.move(x - 400, y + 40);
  await expect.poll(readTime).not.toBe(latestTime);
  await page.mouse.move(x + 6, y + 40);
  await expect.poll(readTime).toBe(latestTime);
  await page.mouse.move(x - 400, y + 40);
  await expect.poll(readTime).not.toBe(latestTime);
  const [pastTime, scrolled] = [await readTime(), await getScroll(page)];
  const resize = async (size: typeof screens.desktop.viewport) => {
    await page.setViewportSize(size);
    await page.waitForFunction((width) => innerWidth === width, size.width);
    // The second frame starts after the first has been drawn, so the page has had time to react to
    // the new size.
    await page.evaluate(
      () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))),
    );
  };
  // The graph moves only where the chosen time would be out of sight.
  await resize({ width: 1400, height: 900 });
  expect([await readTime(), await getScroll(page)]).toEqual([pastTime, scrolled]);
  await resize(screens.desktop.viewport);

  isDown = true;
  await passMinute(page);
  await waitForFailure();
  [served, isDown] = [cutOff(whole, 3), false];
  // The notice is gone again after a moment.
  const notice = await page.$eval('.station__timeline > [role="status"]', (status) => {
    (window as unknown as { passMinute: () => void }).passMinute();
    return new Promise((done) => {
      new MutationObserver(() => done(status.textContent)).observe(status, { childList: true });
    });
  });
  expect(notice).toBe('Observations updated');
  expect([await readTime(), await getScroll(page)]).toEqual([pastTime, scrolled]);
  // Nearly the same spot chose latestTime before; with one report more it chooses the newer one.
  await page.mouse.move(x + 7, y + 40);
  await expect.poll(() => read(page, '.station__how-old')).toContain('latest observation');
  expect(await readTime()).not.toBe(latestTime);

  // Also for whoever looks at the latest one, a graph that has been moved back stays there.
  await page.mouse.move(x + 12, y + 40);
  await scrollAndRest(page, scrolled - 5);
  const formerTime = await readTime();
  served = cutOff(whole, 2);
  await passMinute(page);
  await expect.poll(readTime).not.toBe(formerTime);
  expect(await read(page, '.station__how-old')).toContain('latest observation');
  expect(await getScroll(page)).toBe(scrolled - 5);

  // A new day brings the whole record once more, and not from the cache.
  const today = Object.values(whole.summary).at(-1)!;
  // Begins where today ends, so the days follow on each other without a gap.
  const next = { ...today, date: 'next', timestamp: today.end, end: today.end + 24 * hourMs };
  served = { ...cutOff(whole, 1), summary: { ...whole.summary, next } };
  await passMinute(page);
  await expect.poll(() => page.locator('.station__timeline .day').count()).toBe(11);
  // Five minutes have passed so far, each with one poll, also the one that failed. The last poll
  // showed the new day, which led to the second full request.
  expect(requests).toEqual(['all', 'poll', 'poll', 'poll', 'poll', 'poll', 'all']);

  await page.getByText('Observations vs. forecast').click();
  const retry = page.locator('.station__timeline').getByRole('button', { name: 'Retry' });
  await retry.waitFor();
  // From here on the models come back except gfs, while ecmwf is held by the next line.
  archiveFault = 500;
  const releaseSlow = await holdRequests(page, '**/archive/ecmwf/**');
  await retry.click();
  await retry.waitFor({ state: 'detached' });
  const readScores = (model: string) => read(page, `[data-model="${model}"]`);
  const scores = /Temp. error \d\.\d °[CF].*Wind error \d\.\d/;
  // One that is slow and one that fails hold nothing else back, and come later.
  await expect.poll(() => readScores('iconEu')).toMatch(scores);
  await expect.poll(() => readScores('gfs')).toMatch(/NA.*NA/);
  expect(await readScores('ecmwf')).toMatch(/….*…/);
  await expect.poll(() => page.locator('#plugin-station .disabled').count()).toBe(0);
  releaseSlow();
  // Cleared so that gfs can succeed when it is asked for again; until then its scores stay at NA.
  archiveFault = undefined;
  await expect.poll(() => readScores('ecmwf')).toMatch(scores);
  await expect.poll(() => readScores('gfs')).toMatch(scores);
  await expect.poll(() => page.locator('.score.best').count()).toBe(2);
  expect(await findBarriers(page, '#plugin-station')).toEqual([]);
  await expect.poll(() => page.url()).toContain('#/station/ad-LSZH/compare');
  await passMinute(page);

  await page.click('[data-model="ecmwf"] [role="checkbox"]');
  const atTable = await getScroll(page);
  await expect.poll(() => readScores('ecmwf')).toMatch(/NA.*NA/);
  expect(await getScroll(page)).toBe(atTable);
  // New reports are compared too, and leave the table where it is.
  await scrollAndRest(page, 1e6);
  const atEnd = await getScroll(page);
  const comparedTime = await readTime();
  // The last report returns, but the summary keeps the added day, so the days stay as they were
  // and a poll is enough.
  served = { ...whole, summary: served.summary };
  await passMinute(page);
  await expect.poll(readTime).not.toBe(comparedTime);
  expect(await getScroll(page)).toBe(atEnd);
  // The first seven were compared above; the two minutes passed since then added a poll each and
  // no full request.
  expect(requests.slice(7)).toEqual(['poll', 'poll']);
  expect(app.complaints.filter((text) => !/status of (404|500)|Request failed for URL/.test(text))).toEqual(
    [],
  );
});
