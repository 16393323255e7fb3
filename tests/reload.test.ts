import type { Page } from 'playwright';
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest';
import type * as core from '../core/index';
import { findDifferences } from './stress/compareSights';
import { keepDrawings, readSight, type Sight } from './stress/readSight';
import { serveOnFixedDay, type FixedDay } from './stress/serveOnFixedDay';
import { watchRequests } from './stress/watchRequests';
import { chooseInStarMenu } from './support/chooseInStarMenu';
import { screens, type HalfWay } from './support/halfWay';
import { openApp, waitUntilDrawn } from './support/openApp';
import { createUser, signedInAs } from './support/signIn';

declare const K: typeof core;

/** Clocks stand still here: minutes would tell one page from the other. */
const present = '2026-01-20T13:10Z';
const tonight = Date.parse('2026-01-20T22:00Z');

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
const cases: Record<string, Errand> = {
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

async function openPage({ on, map = 'wind,47.000,8.000,6' }: Pick<Errand, 'on' | 'map'>) {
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
  return { ...app, changes, isBusy: watchRequests(app.page, /\/sandbox\//) };
}

type OpenedPage = Awaited<ReturnType<typeof openPage>>;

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
      // The map's level shows there for a moment.
      .filter((control) => control.checkVisibility() && !control.closest('#plugin-rhpane-top'))
      .map((control) => `${control.textContent} ${control.getAttribute('aria-valuetext')}`),
  );
  const texts = Object.entries({ ...sight.texts, chosen }).map(([screen, texts]) => [
    screen,
    texts.filter((text) => /[\p{L}\d]/u.test(text) && text !== 'predictability'),
  ]);
  return { ...sight, texts: Object.fromEntries(texts) as Sight['texts'] };
}

/** What is on the screen once nothing comes any more. */
async function readSettled({ page, isBusy }: OpenedPage): Promise<Sight> {
  let settled: Sight | undefined;
  const findNews = async () => {
    const former = settled;
    settled = await read(page);
    const isDrawing = await page.evaluate(
      () => K.store.get('tileLayerLoaderPresent') || !K.map.map.engineMap.areTilesLoaded(),
    );
    return isBusy() || isDrawing || !former ? ['still loads'] : findDifferences(settled, former);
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
  const left = await readSettled(app);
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
    await expectSight(app.page, await readSettled(judge));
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

describe.each(['phone', 'desktop'] as const)('a reload leaves as it was, half-way on a %s', (on) => {
  let app: OpenedPage;
  beforeAll(async () => {
    app = await openPage({ on });
  });
  afterAll(() => app.close());

  const visits = Object.entries(screens).filter(
    (entry): entry is [core.PluginIdent, HalfWay] => typeof entry[1] === 'object' && entry[1].on === on,
  );
  test.each(visits)('%s', async (ident, { params, act }) => {
    const { complaints, page } = app;
    complaints.length = 0;
    onTestFinished(() => page.evaluate((ident) => K.broadcast.emit('rqstClose', ident), ident));
    await open(page, ident, params);
    await act?.(page.locator(`#plugin-${ident}`), page);
    const left = await readSettled(app);
    await page.reload();
    await waitUntilDrawn(app);
    await expectSight(page, left);
    expect(complaints).toEqual([]);
  });
});
