/*
 * Checks that a page that is loaded again shows what it showed before. A table of errands says how
 * a user leaves the page and, in some, how they go on; for these, the same steps on a second page
 * that was never reloaded serve as the judge. Other tests reload in the moment a screen opens, or
 * let time pass before the page comes back. Tests that skip time serve a day of their own, as the
 * shared one would move on for the others.
 */
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import type * as core from '../core/index';
import { serveOnFixedDay, type FixedDay } from './stress/serveOnFixedDay';
import { chooseInStarMenu } from './support/chooseInStarMenu';
import {
  choose,
  expectSameSight,
  expectSight,
  moveMap,
  open,
  openPage,
  present,
  readSettled,
  type OpenedPage,
} from './support/leftPage';
import { waitUntilDrawn } from './support/openApp';

declare const K: typeof core;

/**
 * leave runs on the page to be reloaded and, where goOn is given, again on the judge, so it has to
 * lead to the same sight both times. sends takes effect only together with goOn.
 */
interface Errand {
  on: 'phone' | 'desktop';
  map?: string;
  /** What the user does before the page is loaded again. */
  leave: (page: Page) => Promise<unknown>;
  /** What they do then. */
  goOn?: (page: Page) => Promise<unknown>;
  /** Is in what that changes on the servers. */
  sends?: string;
}

const place = { lat: 47.377, lon: 8.542 };

const waitFor = (page: Page, ident: string) => page.locator(`#plugin-${ident}.open`).waitFor();
async function openForecast(page: Page) {
  await open(page, 'detail', { ...place, name: 'My hut' });
  await page.locator('#plugin-detail .forecast-table').first().waitFor();
}

const close = (page: Page, ident: string) => page.locator(`#plugin-${ident}.open > .closing-x`).click();

/** Screens and tools as a user leaves them: none of it is in the page's address. */
const cases: Record<string, Errand> = {
  'a station, and the forecast of a favourite behind it': {
    on: 'phone',
    async leave(page) {
      await openForecast(page);
      await open(page, 'station', { id: 'ad-LSZH', view: 'compare' });
    },
    // Closing the station has to bring out the forecast from behind it, so the reload must have
    // kept both screens and their order.
    async goOn(page) {
      await close(page, 'station');
      await waitFor(page, 'detail');
    },
  },
  'a forecast over the air quality': {
    on: 'desktop',
    map: 'aqi,47.000,8.000,6',
    async leave(page) {
      await openForecast(page);
      await page.getByRole('radio', { name: 'Basic' }).click();
    },
    goOn: (page) => chooseInStarMenu(page, (star) => star.click(), 'Add to Favorites'),
    sends: 'My hut',
  },
  'the rain of eight days, and the moon': {
    on: 'desktop',
    map: 'rainAccu,47.000,8.000,6',
    async leave(page) {
      await choose(page, { acRange: 192 });
      await open(page, 'sun-moon', place);
    },
  },
  'the warnings of tomorrow': {
    on: 'phone',
    async leave(page) {
      await choose(page, { overlay: 'capAlerts' });
      await page.locator('#plugin-cap-alerts').getByText('Tomorrow').click();
    },
  },
  'aerial pictures': {
    on: 'phone',
    map: 'wind,47.000,8.000,9',
    async leave(page) {
      await choose(page, { map: 'sat', overlay: 'topoMap' });
      await waitFor(page, 'map-selector');
    },
  },
  'a sounding': {
    on: 'phone',
    leave: (page) => open(page, 'sounding', place),
  },
  'a day of the extreme forecast': {
    on: 'desktop',
    map: 'efiTemp,47.000,8.000,6',
    leave: (page) => page.locator('#plugin-day-switcher').getByText('22 Thu').click(),
  },
  'a new alert': {
    on: 'phone',
    async leave(page) {
      await open(page, 'alerts-edit', { action: 'new', ...place, locationName: 'My hut' });
      const editor = page.locator('#plugin-alerts-edit');
      // Waiting for the group of each step keeps the next tap from landing on the former step.
      for (const step of ['Type', 'Conditions']) {
        await editor.getByRole('button', { name: 'Next' }).tap();
        await editor.getByRole('group', { name: step, exact: true }).waitFor();
      }
      await editor.getByRole('checkbox', { name: 'Temperature' }).tap();
    },
    // Goes on without ticking the temperature again: the choice made before the reload has to be
    // there still.
    async goOn(page) {
      const editor = page.locator('#plugin-alerts-edit');
      await editor.getByRole('button', { name: 'Next' }).tap();
      await editor.getByLabel('I agree').tap();
      await editor.getByRole('button', { name: 'Save' }).tap();
      await waitFor(page, 'alerts');
    },
    sends: 'My hut',
  },
  'something for another dashboard': {
    on: 'desktop',
    async leave(page) {
      await open(page, 'dashboards', {
        mode: 'add_item',
        payload: { type: 'fav', favType: 'fav', ...place, title: 'Hut' },
      });
      await page.getByLabel('Title').fill('My hut');
      const target = page.getByRole('group', { name: 'Add to dashboard:' });
      await target.getByRole('button').first().click();
      await target.getByText('Winter camp').click();
    },
    async goOn(page) {
      await page.getByRole('button', { name: 'Add to dashboard' }).click();
      await page.getByText('My hut').first().waitFor();
      // Both pages have added to it.
      await close(page, 'dashboards');
    },
    sends: 'My hut',
  },
  'a flight tonight': {
    on: 'desktop',
    async leave(page) {
      // It is shown for a while, in place of the flight level.
      await page.evaluate(() => K.promo.neverSee('flightLevelDragHint'));
      await open(page, 'rplanner', { view: 'vfr', coords: '47.5,7.5;46.5,8.5;45.5,10.5' });
      const ninePm = Date.parse('2026-01-20T21:00Z');
      await page.evaluate((ts) => K.store.set('timestamp', ts, { UIident: 'map' }), ninePm);
    },
  },
  'the globe in place of the outdoor map': {
    on: 'desktop',
    map: 'topoMap,47.000,8.000,6',
    leave: (page) => open(page, 'globe'),
    // Closing the globe has to bring back the overlay from before it, which the reloaded page can
    // only know from what was kept.
    async goOn(page) {
      await page.evaluate(() => K.broadcast.emit('globeClose'));
      await page.waitForFunction(() => K.store.get('overlay') === 'topoMap');
    },
  },
  'the globe': {
    on: 'desktop',
    leave: (page) => open(page, 'globe'),
    goOn: (page) => open(page, 'settings'),
  },
};

let day: FixedDay;
beforeAll(async () => {
  day = await serveOnFixedDay(present);
});
afterAll(() => day.stop());

test.each(Object.entries(cases))('a reload leaves as it was: %s', async (_, halfWay) => {
  const { leave, goOn, sends } = halfWay;
  const app = await openPage(day, halfWay);
  await leave(app.page);
  await moveMap(app);
  // Read once all has settled and before the reload, this is the measure for the reloaded page and
  // for the judge alike.
  const left = await readSettled(app);
  await app.page.reload();
  await waitUntilDrawn(app);
  await expectSight(app.page, left);
  if (goOn) {
    // The judge takes the same steps but is not reloaded. Only once it shows the same sight do
    // both go on, so a difference after that points to the reload.
    const judge = await openPage(day, halfWay);
    await leave(judge.page);
    await moveMap(judge);
    await expectSight(judge.page, left);
    for (const { changes, page } of [judge, app]) {
      // Empties the array in place: a new one would not reach the page's object, from which the
      // changes are read later. What goOn sends is then not mixed with what leave sent.
      changes.length = 0;
      await goOn(page);
    }
    await expectSight(app.page, await readSettled(judge));
    if (sends) {
      const listChanges = ({ changes }: OpenedPage) => changes.filter((change) => change.includes(sends));
      // The judge must have sent something first, or two empty lists would pass as equal.
      await expect.poll(() => listChanges(judge)).not.toEqual([]);
      await expect.poll(() => listChanges(app)).toEqual(listChanges(judge));
    }
    await judge.close();
  }
  expect(app.complaints).toEqual([]);
  await app.close();
});

test.each([
  ['alerts', 'alerts'],
  ['kovra-plugin-sailing', 'plugin/sailing'],
])('a reload leads to the screen that has opened a moment before, not to %s', async (former, path) => {
  const { page, close: end } = await openPage(day, { on: 'desktop' });
  await page.evaluate(() =>
    K.externalPlugins.installExternalPlugin('/sandbox/gallery/kovra-plugin-sailing/plugin.min.js', 'gallery'),
  );
  await open(page, former as 'alerts');
  // Waits until the address names the former screen, for only then could it mislead the reload.
  await expect.poll(() => page.evaluate(() => location.hash)).toContain(path);
  // Set up before the reload, as the load event could otherwise pass unseen.
  const loaded = page.waitForEvent('load');
  await page.evaluate(() => {
    // Reloads inside the event of opening, when the address may still name the former screen.
    K.broadcast.once('pluginOpened', () => void location.reload());
    K.broadcast.emit('rqstOpen', 'settings');
  });
  await loaded;
  await waitFor(page, 'settings');
  await expect.poll(() => page.evaluate(() => location.hash)).toContain('settings');
  expect(await page.locator(`#plugin-${former}.open`).count()).toBe(0);
  await end();
});

/** A phone drops the page, which sees nothing of the time that passes until it is loaded again. */
async function comeBackAfter(page: Page, ms: number, from: FixedDay) {
  const leftAt = await page.evaluate(() => Date.now());
  await from.skip(ms);
  // The old page is given the time of leaving although the day has moved on, and the new one
  // leftAt + ms: for twenty minutes, 1200000 ms later. The init script is needed because a reload
  // throws away the globals of the old page, and it runs before the app's own scripts.
  await page.evaluate((ts) => void (globalThis.stoppedAt = ts), leftAt);
  await page.addInitScript((ts) => void (globalThis.stoppedAt = ts), leftAt + ms);
  await page.reload();
}

test.each([
  ['twenty minutes', 20],
  ['five hours', 5 * 60],
  ['a night', 18 * 60],
])('who comes back after %s finds the weather of that moment, also on the way back', async (_, minutes) => {
  const ownDay = await serveOnFixedDay(present);
  onTestFinished(() => ownDay.stop());
  const start = { on: 'phone', time: null } as const;
  async function leave(app: OpenedPage) {
    await open(app.page, 'station', { id: 'ad-LSZH' });
    // It leads the map to itself.
    await readSettled(app);
    await openForecast(app.page);
  }
  const app = await openPage(ownDay, start);
  await leave(app);
  await readSettled(app);
  const hash = await app.page.evaluate(() => location.hash);
  await comeBackAfter(app.page, minutes * 60_000, ownDay);
  await waitUntilDrawn(app);

  // After a longer pause the address alone leads.
  const isShort = minutes < 60;
  // Twenty minutes count as short, so the judge repeats all the steps; after 300 or 1080 minutes
  // it opens the address alone, which was read before the time was skipped.
  const judge = await openPage(ownDay, isShort ? start : { ...start, hash });
  if (isShort) await leave(judge);
  await expectSameSight(app, judge);
  // Closing the forecast on both shows what lies behind it, so the way back is compared as well.
  for (const { page } of [judge, app]) await close(page, 'detail');
  await expectSameSight(app, judge);
  expect(await app.page.evaluate(() => K.store.get('timestamp') - Date.now())).toBe(0);
  expect(app.complaints).toEqual([]);
  await judge.close();
  await app.close();
});

test('who looks again finds the present, or an hour still to come, whether the page stayed open or was dropped', async () => {
  const ownDay = await serveOnFixedDay('2026-01-22T07:24Z');
  onTestFinished(() => ownDay.stop());
  const [open, dropped] = await Promise.all([
    openPage(ownDay, { on: 'phone', time: null }),
    openPage(ownDay, { on: 'desktop', time: null }),
  ]);
  // The open page is only told that it is hidden or seen; it is never loaded again, unlike the
  // dropped one.
  const see = (isSeen: boolean) =>
    open.page.evaluate((isSeen) => void K.store.set('visibility', isSeen), isSeen);
  const readNow = () => open.page.evaluate(() => Date.now());
  // What is chosen before, when they come back, and what they find then; null for the present.
  for (const [chosen, back, found] of [
    [null, '2026-01-22T10:26Z', null],
    ['2026-01-22T04:00Z', '2026-01-22T10:27Z', '2026-01-22T04:00Z'],
    [null, '2026-01-22T13:26Z', null],
    ['2026-01-22T19:00Z', '2026-01-22T15:27Z', '2026-01-22T19:00Z'],
    ['2026-01-24T15:00Z', '2026-01-24T20:00Z', null],
    ['2026-01-25T15:00Z', '2026-01-26T12:00Z', null],
  ] as const) {
    // The rows follow on from each other. 04:00 is chosen at 10:26 and holds a minute later, but
    // is given up by 13:26, though nothing new was chosen. 19:00 holds at 15:27, being still to
    // come; 15:00 of the 24th has passed by 20:00 and yields to the present.
    for (const { page } of [open, dropped]) {
      if (!chosen) continue;
      await choose(page, { timestamp: Date.parse(chosen) });
      await expect.poll(() => page.evaluate(() => location.hash)).toContain(chosen.slice(0, 10));
    }
    await see(false);
    // The first row goes from 07:24 to 10:26, which makes 10920000 ms.
    await comeBackAfter(dropped.page, Date.parse(back) - (await readNow()), ownDay);
    await see(true);
    await waitUntilDrawn(dropped);
    await Promise.all([open, dropped].map(readSettled));
    for (const { page } of [open, dropped]) {
      const times = await page.evaluate(() => [K.store.get('timestamp'), K.getChosenTime()]);
      // With null in found, the map stands at the time of return and no time counts as chosen;
      // otherwise both values are the chosen time.
      expect(times, back).toEqual([Date.parse(found ?? back), found && Date.parse(found)]);
    }
  }
  expect([...open.complaints, ...dropped.complaints]).toEqual([]);
  await Promise.all([open.close(), dropped.close()]);
});
