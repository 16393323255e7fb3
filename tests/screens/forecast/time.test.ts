/*
 * Drives the time controls of the weather map in a browser page and compares the timestamp in the
 * app's store with the steps that were drawn and the hour that is named. The first two groups open
 * their page with openMap, which puts the core module into the page as the global core; the last
 * group works through the global K and shares one server, started before its tests and stopped
 * after them. An action shows its effect later than the call that causes it, so results are
 * polled. Listeners that record drawing have to be in place before the action they watch.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { serveOnFixedDay, type FixedDay } from '../../stress/serveOnFixedDay';
import { holdRequests, waitLonger } from '../../support/holdRequests';
import { openApp, waitUntilDrawn, type OpenedApp } from '../../support/openApp';

/**
 * Gives the compiler a type only. The value exists in the page, so K can be used just inside
 * functions that are handed to the page.
 */
declare const K: typeof import('../../../core/index');

type Page = OpenedApp['page'];

/**
 * Comes back only when the calendar exists and no tile load is pending. Tests can then read the
 * calendar without a check, and the first load of the map is not mistaken for a step they caused.
 */
async function openMap(screen: 'phone' | 'tablet' | 'desktop', overlay = 'wind') {
  const app = await openApp(`/#?${overlay},50,14,5`, screen);
  // As a text, since the test's own module loader would take the import for its own.
  await app.page.evaluate(`import('@kovraCore').then((core) => { globalThis.core = core; })`);
  await app.page.waitForFunction(
    () => core.store.get('calendar') && !core.store.get('tileLayerLoaderPresent'),
  );
  return app;
}

const getTime = (page: Page) => page.evaluate(() => core.store.get('timestamp'));
/**
 * Timestamps count milliseconds: 60 × 60 × 1000.
 */
const tsHour = 3_600_000;

/** The data folders of the steps that got complete on the map from now on. */
const recordSteps = (page: Page) =>
  page.evaluate(() => {
    // The window and the listener hold the same array, so steps pushed later are seen by getSteps.
    // Events without a path are left out.
    const steps: string[] = [];
    Object.assign(window, { steps });
    core.broadcast.on('redrawFinished', (params) => {
      const { path } = params as { path?: string };
      if (path) steps.push(path);
    });
  });
/**
 * The page hands over a copy, so a list that was read does not grow while the map goes on drawing.
 */
const getSteps = (page: Page) => page.evaluate(() => (window as unknown as { steps: string[] }).steps);

describe('a phone', () => {
  test('draws step after step while a film runs, and the finger moves on from there', async () => {
    const { page, complaints, close } = await openMap('phone');
    await recordSteps(page);
    await page.evaluate(() => core.store.set('animationSpeed', 'fast'));
    await page.locator('button.play').tap();
    await expect.poll(async () => (await getSteps(page)).length, { timeout: 60_000 }).toBeGreaterThan(5);
    await page.locator('button.play').tap();
    const steps = await getSteps(page);
    // Paths have to sort as text in the order of time for this to hold; a film that jumped back
    // would break it. The copy is needed because sort changes its array in place, which would make
    // the check compare a list with itself.
    expect(steps).toEqual([...steps].sort());

    const before = await getTime(page);
    const { y } = (await page.locator('.strip').boundingBox())!;
    // A tap would press and lift at once. Raw touch events keep the finger down over many separate
    // calls, which the long drag below needs.
    const finger = await page.context().newCDPSession(page);
    // Without an x the list of touch points is empty, which is what the end of a touch requires.
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x?: number) =>
      finger.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: x === undefined ? [] : [{ x, y: y + 20 }],
      });
    await touch('touchStart', 300);
    // Ten moves of 10 px, from 290 to 200. The finger stays down, so the expanded calendar is
    // awaited in the middle of the gesture.
    for (let x = 290; x >= 200; x -= 10) await touch('touchMove', x);
    await page.waitForSelector('.mobile-calendar--expanded');

    // A finger that never rests sees the weather of what it passes by.
    const drawnBefore = (await getSteps(page)).length;
    let move = 0;
    // Polling this function is itself the motion: one call moves the finger once and then counts
    // the steps. The cosine starts at 1, so the swing begins at x = 200, where the loop above
    // ended, and then runs between 100 and 200.
    const moveOn = async () => {
      await touch('touchMove', 150 + 50 * Math.cos(move++ / 5));
      return (await getSteps(page)).length;
    };
    await expect.poll(moveOn, { interval: 20, timeout: 60_000 }).toBeGreaterThan(drawnBefore + 2);
    // The swing may stop anywhere, so these moves bring the finger to a known end. At x = 100 it
    // is 200 px left of where it was put down, which has to be worth more than 8 hours.
    for (let x = 150; x >= 100; x -= 10) await touch('touchMove', x);
    await touch('touchEnd');
    await expect.poll(async () => (await getTime(page)) - before).toBeGreaterThan(8 * tsHour);
    await page.waitForSelector('.mobile-calendar:not(.mobile-calendar--expanded)');
    expect(complaints).toEqual([]);
    await close();
  });

  test('stops the clock of a film while the weather of its next step is on its way', async () => {
    const { page, close } = await openMap('phone');
    const release = await holdRequests(page, /weather-images/);
    // Runs in the page. It compares data paths and not timestamps, since the question is which
    // step is shown and not the exact moment.
    const readStep = () => core.store.get('calendar')!.ts2path(core.store.get('timestamp'));
    const first = await page.evaluate(readStep);
    // The page runs this again and again until it returns something truthy. Each round switches
    // the film on once more, and the first round that finds a load pending returns the path valid
    // at that moment.
    const waiting = await page.waitForFunction(() => {
      // A control that comes up late ends a film that has begun before it.
      core.store.set('animation', true);
      const isWaiting = core.store.get('tileLayerLoaderPresent');
      return isWaiting && core.store.get('calendar')!.ts2path(core.store.get('timestamp'));
    });
    // The images of the next step are still held back, so the clock must stand on the step it
    // started from. Only after the release may it leave that step.
    expect(await waiting.jsonValue()).toBe(first);
    release();
    await expect.poll(() => page.evaluate(readStep)).not.toBe(first);
    await close();
  });
});

describe('a desktop', () => {
  test('moves the time by click, drag, wheel and key within the model run', async () => {
    const { page, complaints, close } = await openMap('desktop');
    const range = await page.evaluate(() => {
      const { refTimeTs, start, end } = core.store.get('calendar')!;
      // The first time that can be reached is the later of the two: a calendar that starts before
      // its reference time is cut off there. Drag and Home below are measured against it.
      return { first: Math.max(refTimeTs, start), end };
    });
    const handle = page.getByRole('slider', { name: 'Time' });
    const line = (await page.locator('.line').boundingBox())!;
    const middle = line.y + line.height / 2;
    /** Waits until it has come to rest. */
    const pointAtKnob = () => handle.hover({ position: { x: 22, y: 48 } });

    await page.mouse.click(line.x + line.width / 2, middle);
    await expect.poll(() => getTime(page)).toBeGreaterThan(range.first + 100 * tsHour);
    // Beside what is seen of the handle, a click is for the line and for the day below.
    const knobX = line.x + line.width / 2;
    const before = await getTime(page);
    await pointAtKnob();
    // 14 px to the right of the knob's centre is still close to the handle, but the click has to
    // reach the line and give a later time.
    await page.mouse.click(knobX + 14, middle);
    await expect.poll(() => getTime(page)).toBeGreaterThan(before);
    await pointAtKnob();
    // 4 px to the right and 25 px below the top of the line, the click meets the day and not the
    // line, and picks noon in the page's own time zone.
    await page.mouse.click(knobX + 4, line.y + 25);
    await page.waitForFunction(() => new Date(core.store.get('timestamp')).getHours() === 12);
    const half = await getTime(page);
    await page.mouse.wheel(0, -100);
    // One turn of the wheel by -100 goes back three hours, so noon becomes 9:00 on a day without a
    // clock change.
    await expect.poll(() => getTime(page)).toBe(half - 3 * tsHour);

    await pointAtKnob();
    await page.mouse.down();
    // The pointer goes 200 px past the end of the line, yet the time has to stop at the end of the
    // calendar. The button stays down, and the next move tests the other end in the same drag.
    await page.mouse.move(line.x + line.width + 200, middle, { steps: 5 });
    await expect.poll(() => getTime(page)).toBe(range.end);
    await page.mouse.move(0, middle, { steps: 5 });
    await page.mouse.up();
    await expect.poll(() => getTime(page)).toBe(range.first);

    await handle.press('PageUp');
    await expect.poll(() => getTime(page)).toBe(range.first + 24 * tsHour);
    await handle.press('End');
    await expect.poll(() => handle.getAttribute('aria-valuenow')).toBe(String(range.end));
    await handle.press('Home');
    await expect.poll(() => getTime(page)).toBe(range.first);
    expect(complaints).toEqual([]);
    await close();
  });

  test('keeps the chosen height and day while calendars are renewed, and gives back the earlier ones', async () => {
    const { page, close } = await openMap('desktop');
    // The order of the three values matters: callers below cut off the first two or pick by
    // position.
    const read = () =>
      page.evaluate(() => [
        core.store.get('levelsRange'),
        core.store.get('level'),
        core.store.get('timestamp'),
      ]);
    const show = (overlay: 'flightDangers' | 'drought40' | 'wind') =>
      page.evaluate((ident) => core.store.set('overlay', ident), overlay);
    // Writing the value that is already there would change nothing by itself, so the change is
    // forced.
    const renew = () =>
      page.evaluate(() => core.store.set('product', core.store.get('product'), { forceChange: true }));
    const [, levelBefore, timeBefore] = await read();
    // What wind is drawn with, from its very first picture on.
    await page.evaluate(() => {
      // A pair is noted at the moment of the event. A first picture with a wrong level or time
      // would therefore stay in the list even if it were put right at once.
      const drawn: unknown[] = [];
      Object.assign(window, { drawn });
      core.broadcast.on('paramsChanged', ({ overlay, level }) => {
        if (overlay === 'wind') drawn.push([level, core.store.get('timestamp')]);
      });
    });
    const getDrawn = () => page.evaluate(() => (window as unknown as { drawn: unknown[] }).drawn);

    await show('flightDangers');
    await page.locator('.levels').getByRole('slider', { name: 'Altitude' }).last().press('ArrowRight');
    await expect.poll(async () => (await read()).slice(0, 2)).toEqual(['700h-250h', '250h']);
    await renew();
    // Read once, without polling: the range and the level must not be lost even for a moment after
    // the renewal.
    expect((await read()).slice(0, 2)).toEqual(['700h-250h', '250h']);
    await show('wind');
    await page.waitForSelector('.noUi-handle-upper', { state: 'detached' });
    // Exactly one entry: wind is drawn straight away with its earlier level and time, not first
    // with 250h.
    await expect.poll(getDrawn).toEqual([[levelBefore, timeBefore]]);

    await show('drought40');
    const days = page.locator('.switch').last().getByRole('button');
    await days.nth(2).click();
    await expect.poll(() => days.nth(2).getAttribute('aria-pressed')).toBe('true');
    const [, level, day] = await read();
    expect(level).toBe(levelBefore);
    await renew();
    await expect.poll(() => days.nth(2).getAttribute('aria-pressed')).toBe('true');
    expect((await read())[2]).toBe(day);

    await show('wind');
    // The visit to the other layer may add just one picture of wind, and it has to equal the
    // first.
    await expect.poll(async () => (await getDrawn()).length).toBe(2);
    expect((await getDrawn())[1]).toEqual([levelBefore, timeBefore]);
    await close();
  });
});

describe('the hour that is named', () => {
  let day: FixedDay;
  // In the night to come the clocks of Europe change.
  beforeAll(async () => {
    day = await serveOnFixedDay('2026-03-28T13:41Z');
  });
  afterAll(() => day.stop());

  // The clock and the longer waits are set up before the page loads, because an init script does
  // not reach a page that is already there. The time zone belongs to the browser context, so dates
  // formatted in the page follow it.
  async function open(screen: 'phone' | 'desktop', timezoneId: string, hash: string) {
    const prepare = async (page: Page) => {
      await day.stopClockOf(page);
      await page.addInitScript(waitLonger, 60_000);
    };
    const app = await openApp(`/${hash}`, screen, prepare, { context: { baseURL: day.url, timezoneId } });
    await waitUntilDrawn(app);
    await app.page.waitForFunction(() => K.store.get('calendar'));
    return app;
  }

  const showTime = (page: Page, time: string) =>
    page.evaluate((ts) => void K.store.set('timestamp', ts), Date.parse(time));
  const readSpoken = (page: Page) =>
    page.getByRole('slider', { name: 'Time' }).first().getAttribute('aria-valuetext');

  test.each([
    ['phone', 'UTC'],
    ['phone', 'Asia/Kolkata'],
    ['desktop', 'Europe/Berlin'],
  ] as const)('is that of the weather on a %s in %s', async (screen, zone) => {
    const app = await open(screen, zone, '#?temp,47.000,8.000,6');
    const { page } = app;
    // Pairs of a chosen time and the step it belongs to, the nearest one. 15:41 goes up to 16:00
    // and 21:29 down to 21:00. With steps of three hours, 10:40 is 80 minutes from 12:00 and 100
    // from 9:00, so 12:00 is named.
    for (const [time, hour] of [
      ['2026-03-28T15:41Z', '2026-03-28T16:00Z'],
      ['2026-03-28T21:29Z', '2026-03-28T21:00Z'],
      ['2026-03-29T00:40Z', '2026-03-29T01:00Z'],
      // By then the forecast has one for each third hour only.
      ['2026-04-02T10:40Z', '2026-04-02T12:00Z'],
    ] as const) {
      await showTime(page, time);
      // Built in the page, since the test process may run in another time zone. 16:00Z on the 28th
      // reads "Sat 28 - 21:30" in Kolkata, and 01:00Z on the 29th reads 3:00 in Berlin, where the
      // clocks have just gone forward.
      const text = await page.evaluate((hour) => {
        const date = new Date(hour);
        const day = `${date.toLocaleDateString('en', { weekday: 'short' })} ${date.getDate()}`;
        return `${day} - ${date.getHours()}:${String(date.getMinutes()).padStart(2, '0')}`;
      }, hour);
      await expect.poll(() => readSpoken(page)).toBe(text);
      const label = page.locator(screen === 'phone' ? '.timecode .box' : '.handle .box').first();
      expect(text).toContain((await label.innerText()).split('\n')[0]);
      // Whoever gets the link sees the same.
      const getLink = () => page.evaluate(() => K.location.getURL());
      // The link carries the hour in UTC whatever the zone of the page, for example 2026-03-28-16.
      await expect.poll(getLink).toContain(hour.slice(0, 13).replace('T', '-'));
    }
    // The loop has left the page at its last time, so the pane that opens has to name 12:00Z of 2
    // April.
    if (screen === 'desktop') {
      await page.evaluate(() => K.broadcast.emit('rqstOpen', 'sounding', { lat: 47, lon: 8 }));
      const named = page.locator('#plugin-sounding time');
      expect(await named.getAttribute('datetime')).toBe('2026-04-02T12:00:00.000Z');
    }
    expect(app.complaints).toEqual([]);
    await app.close();
  });

  test('comes back after a layer whose run begins later', async () => {
    const { page, close } = await open('desktop', 'UTC', '#?pm2p5,47.000,8.000,6');
    await showTime(page, '2026-03-28T03:00Z');
    // Wind has nothing for 3:00 and shows 6:00 instead. Going back must give 3:00 again, so the
    // substitute may not replace the time that was chosen.
    for (const [overlay, hour] of [
      ['wind', 6],
      ['pm2p5', 3],
    ] as const) {
      await page.evaluate((overlay) => K.store.set('overlay', overlay), overlay);
      await expect.poll(() => readSpoken(page)).toBe(`Sat 28 - ${hour}:00`);
    }
    await close();
  });

  test('goes on with the clock in view, also over midnight, unless somebody has chosen it', async () => {
    const place = '#/47.377/8.542?temp,47.000,8.000,6';
    const map = '#?temp,47.000,8.000,6';
    const [untouched, chosen, forecast] = await Promise.all([
      open('phone', 'UTC', map),
      open('desktop', 'UTC', map),
      open('phone', 'UTC', place),
    ]);
    const apps = [untouched, chosen, forecast];
    await showTime(chosen.page, '2026-03-29T18:00Z');
    const mark = forecast.page.locator('#plugin-detail .time-mark');
    // Dividing the offset by the mark's own width gives its place in columns, so 0 is the first
    // column of the table.
    const readMark = () =>
      mark.evaluate((element) => {
        const { offsetLeft, offsetWidth } = element as HTMLElement;
        return offsetLeft / offsetWidth;
      });
    expect(await readMark()).toBeGreaterThan(0);
    // 13:41 plus 11 hours is 00:41 on the next day, and the nearest step is 1:00. The waits are
    // ended by hand afterwards, so nothing has to run for real hours.
    await day.skip(11 * tsHour);
    for (const { page } of apps) await page.evaluate(() => globalThis.endWaits());
    await expect.poll(() => readSpoken(untouched.page)).toBe('Sun 29 - 1:00');
    expect(await readSpoken(chosen.page)).toBe('Sun 29 - 18:00');
    // The table is renewed, and begins with the new day.
    await expect.poll(readMark).toBe(0);
    await expect.poll(async () => (await mark.boundingBox())!.x).toBeLessThan(390);
    for (const { complaints, close } of apps) {
      expect(complaints).toEqual([]);
      await close();
    }
  });
});
