import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type * as core from '../core/index';
import { findDifferences } from './stress/compareSights';
import { keepDrawings, readSight, type Sight } from './stress/readSight';
import { serveOnFixedDay, type FixedDay } from './stress/serveOnFixedDay';
import { chooseInStarMenu } from './support/chooseInStarMenu';
import { openApp, waitUntilDrawn } from './support/openApp';
import { createUser, signedInAs } from './support/signIn';

declare const K: typeof core;

/** Clocks stand still here: minutes would tell one page from the other. */
const present = '2026-01-20T13:10Z';
const tonight = Date.parse('2026-01-20T22:00Z');

interface HalfWay {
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
const choose = (page: Page, choices: Partial<core.StoreValues>) =>
  page.evaluate((choices) => {
    for (const [key, value] of Object.entries(choices)) void K.store.set(key as 'map', value as 'sat');
  }, choices);

async function open(page: Page, ident: core.PluginIdent, params?: object) {
  await page.evaluate(([ident, params]) => K.broadcast.emit('rqstOpen', ident, params), [
    ident,
    params,
  ] as const);
  await page.waitForFunction((ident) => K.plugins[ident].isOpen, ident);
}

async function openForecast(page: Page) {
  await open(page, 'detail', { ...place, name: 'My hut' });
  await page.locator('#plugin-detail .forecast-table').first().waitFor();
}

const close = (page: Page, ident: string) => page.locator(`#plugin-${ident}.open > .closing-x`).click();

/** Screens and tools as a user leaves them: none of it is in the page's address. */
const cases: Record<string, HalfWay> = {
  'a station, and the forecast of a favourite behind it': {
    on: 'phone',
    async leave(page) {
      await openForecast(page);
      await open(page, 'station', { id: 'ad-LSZH', view: 'compare' });
    },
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
  'flight dangers within a band of heights': {
    on: 'desktop',
    map: 'flightDangers,47.000,8.000,6',
    leave: (page) => choose(page, { levelsRange: '700h-500h' }),
  },
  'the warnings of tomorrow': {
    on: 'phone',
    async leave(page) {
      await choose(page, { overlay: 'capAlerts' });
      await page.locator('#plugin-cap-alerts').getByText('Tomorrow').click();
    },
  },
  'a sounding': {
    on: 'phone',
    leave: (page) => open(page, 'sounding', place),
  },
  "a day of the radar's archive": {
    on: 'desktop',
    map: 'radar,50.000,14.000,6',
    async leave(page) {
      await page.locator('#plugin-radar-plus [role="slider"]').first().waitFor();
      await choose(page, { archiveOn: true, archiveTimestamp: Date.parse('2026-01-18T00:00Z') });
      await page.waitForFunction(() => (K.store.get('radarCalendar') as { isArchive?: boolean })?.isArchive);
      const noon = Date.parse('2026-01-18T12:00Z');
      await page.evaluate((noon) => K.store.set('timestamp', noon, { UIident: 'map' }), noon);
    },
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
      for (const step of ['Type', 'Conditions']) {
        await editor.getByRole('button', { name: 'Next' }).tap();
        await editor.getByRole('group', { name: step, exact: true }).waitFor();
      }
      await editor.getByRole('checkbox', { name: 'Temperature' }).tap();
    },
    async goOn(page) {
      const editor = page.locator('#plugin-alerts-edit');
      await editor.getByRole('button', { name: 'Next' }).tap();
      await editor.getByLabel('I agree').tap();
      await editor.getByRole('button', { name: 'Save' }).tap();
      await waitFor(page, 'alerts');
    },
    sends: 'My hut',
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

/** The machine may have other work. */
const patience = { timeout: 120_000 };

/** Ids are new each time. */
const withoutIds = (text: string) => text.replace(/[\w-]{20,}|\d{6,}/g, '…');

async function openPage({ on, map = 'wind,47.000,8.000,6' }: HalfWay) {
  const user = await createUser('team.example', day.url);
  const prepare = async (page: Page) => {
    await keepDrawings(page);
    await day.stopClockOf(page);
    await signedInAs(user)(page);
  };
  const app = await openApp(`/#?${map}`, on, prepare, { context: { baseURL: day.url, timezoneId: 'UTC' } });
  await waitUntilDrawn(app);
  await choose(app.page, { timestamp: tonight });
  const changes: string[] = [];
  app.page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    if (!['GET', 'HEAD'].includes(request.method()))
      changes.push(withoutIds(`${pathname} ${request.postData()}`));
  });
  return { ...app, changes };
}

const states = [
  '[aria-pressed="true"]',
  '[aria-checked="true"]',
  '[aria-selected="true"]',
  '[aria-valuetext]',
];

/** Signs without a word, such as that of a warning, take turns, and the word for how certain a day is gives way to a dot. */
async function read(page: Page): Promise<Sight> {
  const sight = await readSight(page);
  const chosen = await page.$$eval(states.join(), (controls) =>
    controls
      .filter((control) => control.checkVisibility())
      .map((control) => `${control.textContent} ${control.getAttribute('aria-valuetext')}`),
  );
  const texts = Object.entries({ ...sight.texts, chosen }).map(([screen, texts]) => [
    screen,
    texts.filter((text) => /[\p{L}\d]/u.test(text) && text !== 'predictability'),
  ]);
  return { ...sight, texts: Object.fromEntries(texts) as Sight['texts'] };
}

/** What is on the screen once nothing comes any more. */
async function readSettled(page: Page): Promise<Sight> {
  let settled: Sight | undefined;
  const findNews = async () => {
    const former = settled;
    settled = await read(page);
    const isLoading = await page.evaluate(
      () => K.store.get('tileLayerLoaderPresent') || !K.map.map.engineMap.areTilesLoaded(),
    );
    return isLoading || !former ? ['still loads'] : findDifferences(settled, former);
  };
  await expect.poll(findNews, { ...patience, interval: 1000 }).toEqual([]);
  return settled!;
}

const expectSight = async (page: Page, expected: Sight) => {
  const compare = async () => {
    const shown = await read(page);
    return [shown.choice, ...findDifferences(shown, expected)];
  };
  await expect.poll(compare, patience).toEqual([expected.choice]);
};

test.each(Object.entries(cases))('a reload leaves as it was: %s', async (_, halfWay) => {
  const { leave, goOn, sends } = halfWay;
  const app = await openPage(halfWay);
  await leave(app.page);
  const left = await readSettled(app.page);
  await app.page.reload();
  await waitUntilDrawn(app);
  await expectSight(app.page, left);
  if (goOn) {
    const judge = await openPage(halfWay);
    await leave(judge.page);
    await expectSight(judge.page, left);
    for (const { changes, page } of [judge, app]) {
      changes.length = 0;
      await goOn(page);
    }
    await expectSight(app.page, await readSettled(judge.page));
    if (sends) {
      const listChanges = ({ changes }: typeof app) => changes.filter((change) => change.includes(sends));
      await expect.poll(() => listChanges(judge)).not.toEqual([]);
      await expect.poll(() => listChanges(app)).toEqual(listChanges(judge));
    }
    await judge.close();
  }
  expect(app.complaints).toEqual([]);
  await app.close();
});
