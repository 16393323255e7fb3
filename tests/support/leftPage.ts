import type { Page } from 'playwright';
import { expect } from 'vitest';
import type * as core from '../../core/index';
import { findDifferences } from '../stress/compareSights';
import { keepDrawings, readSight, type Sight } from '../stress/readSight';
import type { FixedDay } from '../stress/serveOnFixedDay';
import { watchRequests } from '../stress/watchRequests';
import { openApp, waitUntilDrawn } from './openApp';
import { createUser, signedInAs } from './signIn';

declare const K: typeof core;

/** Clocks stand still here: minutes would tell one page from the other. */
export const present = '2026-01-20T13:10Z';
const tonight = Date.parse('2026-01-20T22:00Z');

export const choose = (page: Page, choices: Partial<core.StoreValues>) =>
  page.evaluate((choices) => {
    for (const [key, value] of Object.entries(choices)) void K.store.set(key as 'map', value as 'sat');
  }, choices);

export async function open(page: Page, ident: core.PluginIdent, params?: object) {
  await page.evaluate(([ident, params]) => K.broadcast.emit('rqstOpen', ident, params), [
    ident,
    params,
  ] as const);
  await page.waitForFunction((ident) => K.plugins[ident].isOpen, ident);
}

/** The machine may have other work. */
const patience = { timeout: 120_000 };

/** Ids are new each time. */
const withoutIds = (text: string) => text.replace(/[\w-]{20,}|\d{6,}/g, '…');

interface Start {
  on: 'phone' | 'desktop';
  map?: string;
  /** In place of the map alone. */
  hash?: string;
  /** The hour that the user chooses; null for none. */
  time?: number | null;
}

export async function openPage(
  day: FixedDay,
  { on, map = 'wind,47.000,8.000,6', hash = `#?${map}`, time = tonight }: Start,
) {
  const user = await createUser('team.example', day.url);
  const prepare = async (page: Page) => {
    await keepDrawings(page);
    await day.stopClockOf(page);
    await signedInAs(user)(page);
  };
  const app = await openApp(`/${hash}`, on, prepare, { context: { baseURL: day.url, timezoneId: 'UTC' } });
  await waitUntilDrawn(app);
  if (time) await choose(app.page, { timestamp: time });
  const changes: string[] = [];
  app.page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    if (!['GET', 'HEAD'].includes(request.method()))
      changes.push(withoutIds(`${pathname} ${request.postData()}`));
  });
  return { ...app, changes, isBusy: watchRequests(app.page, /\/sandbox\//) };
}

export type OpenedPage = Awaited<ReturnType<typeof openPage>>;

const states = [
  '[aria-pressed="true"]',
  '[aria-checked="true"]',
  '[aria-selected="true"]',
  '[aria-valuetext]',
];

const readView = (page: Page) => page.evaluate(() => K.store.get('mapCoords')!);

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
  const { lat, lon, zoom } = await readView(page);
  const choice = [sight.choice, lat.toFixed(1), lon.toFixed(1), zoom].join(' ');
  return { ...sight, choice, texts: Object.fromEntries(texts) as Sight['texts'] };
}

/** What is on the screen once nothing comes any more. */
export async function readSettled({ page, isBusy }: OpenedPage): Promise<Sight> {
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

/** The screen may have led the map to its place: its user looks beside it by now. */
export async function moveMap(app: OpenedPage) {
  const { page } = app;
  await readSettled(app);
  const { lat, lon } = await readView(page);
  await page.evaluate((place) => K.map.centerMap(place), { lat: lat - 1, lon: lon + 2 });
}

/** Words that a page shows only for a moment may still stand on either. */
export async function expectSameSight({ page }: OpenedPage, judge: OpenedPage) {
  await readSettled(judge);
  const compare = async () => {
    const [shown, expected] = await Promise.all([read(page), read(judge.page)]);
    return [...(shown.choice === expected.choice ? [] : [shown.choice]), ...findDifferences(shown, expected)];
  };
  await expect.poll(compare, patience).toEqual([]);
}

export const expectSight = async (page: Page, expected: Sight) => {
  const compare = async () => {
    const shown = await read(page);
    return [shown.choice, ...findDifferences(shown, expected)];
  };
  await expect.poll(compare, patience).toEqual([expected.choice]);
};
