/*
 * Leaves many screens open in one page while the clock jumps by hours, and compares them with a
 * page opened afresh. The server starts at the opening time, and both its clock and that of the
 * page are then moved on together. The first reading becomes the baseline, the second must equal
 * that of the fresh page and differ from the baseline. In the last step the servers fail, and each
 * row that has a sign must show it.
 */
import type { PluginIdent } from '@kovraCore';
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type * as core from '../../core/index';
import { serveOnFixedDay, type FixedDay } from '../stress/serveOnFixedDay';
import { openApp, waitUntilDrawn, type OpenedApp } from '../support/openApp';
import { createUser, signedInAs, type TestUser } from '../support/signIn';
import { sleepUntil } from '../support/sleepUntil';
import { askDataNode } from '../support/userData';

declare const K: typeof core;

const place = { lat: 50.1, lon: 14.4 };

/** Users see one at a time, but each renews itself. */
const opened: [ident: PluginIdent, params?: object][] = [
  ['detail', place],
  ['multimodel', place],
  ['airport', { id: 'LKPR' }],
  ['station', { id: 'ad-LSZH' }],
  ['webcams-detail', { id: 94891 }],
  ['sounding', place],
  ['favs'],
  ['alerts'],
];

/**
 * Both are Playwright selectors and may use :has-text(), so they have to be read through the
 * page's own methods and not with querySelectorAll.
 */
interface LeftOpen {
  /** Where it says what changes with the hours. */
  values: string;
  /** How old values give themselves away while nothing newer can be had. */
  sign?: string;
}

/**
 * The prefix is put on once, so a selector with a top-level comma would be confined to the screen
 * in its first part only. Without a sign the row is skipped when the servers fail.
 */
const screen = (ident: PluginIdent, values: string, sign?: string): LeftOpen => ({
  values: `#plugin-${ident} ${values}`,
  sign: sign && `#plugin-${ident} ${sign}`,
});

const outdated = '.load-failure:has-text("Outdated")';

/**
 * The keys name the rows in failures. Two rows may read the same screen, as those of the station
 * do, and the radar is opened by the address in open() and not by the list above.
 */
const table: Record<string, LeftOpen> = {
  'the forecast': screen('detail', '.forecast-table'),
  'the comparison': screen('multimodel', '.forecast-table'),
  'an airport': screen('airport', '[aria-label="METAR"] .words', outdated),
  'a station': screen('station', '.station__values', '.station__how-old:has-text("2h")'),
  'webcams near a station': screen('station', '.station__webcam', '.station__webcam:has-text("2h")'),
  'a webcam': screen('webcams-detail', '.badge', '.badge:has-text("2h")'),
  'a sounding': screen('sounding', '.sounding-info', outdated),
  'the favourites': screen('favs', 'li:not(:has-text("Zermatt"))', 'li:has-text("2h")'),
  'the alerts': screen('alerts', 'article', outdated),
  'the radar': screen('radar-plus', '[role="slider"]'),
};

/** Between the first two, the models that show have a new run. */
const [opening, present, later] = ['2026-01-20T09:10Z', '2026-01-20T11:10Z', '2026-01-20T13:10Z'].map(
  Date.parse,
) as [number, number, number];

let day: FixedDay;
/**
 * Reads the address when called, since the server exists only after beforeAll has run.
 */
const control = (change: object) =>
  fetch(`${day.url}/sandbox/control`, { method: 'POST', body: JSON.stringify(change) });

beforeAll(async () => {
  day = await serveOnFixedDay(new Date(opening).toISOString());
});
afterAll(() => day.stop());

async function open(now: number, user: TestUser): Promise<OpenedApp> {
  const prepare = async (page: Page) => {
    // Holds the page's date still at this moment while its timers go on running, so two pages
    // opened for the same time agree on what is now.
    await page.clock.setFixedTime(now);
    await signedInAs(user)(page);
  };
  const app = await openApp('/#?radar,50.1,14.4,7', 'desktop', prepare, { context: { baseURL: day.url } });
  await waitUntilDrawn(app);
  // One after the other, each awaited before the next. The cast to 'menu' only satisfies the
  // types; the real name is still used.
  await app.page.evaluate(async (opened) => {
    for (const [ident, params] of opened) await K.plugins[ident as 'menu'].open({ params: params as never });
  }, opened);
  return app;
}

/** Sliders write their values in their attributes. */
const read = ({ page }: OpenedApp, selector: string) =>
  page.$$eval(selector, (elements) =>
    (elements as HTMLElement[])
      .map(({ ariaValueText, textContent }) =>
        [ariaValueText, textContent].join(' ').replace(/\s+/g, ' ').trim(),
      )
      .sort(),
  );

async function readAll(app: OpenedApp): Promise<Record<string, string[]>> {
  const rows = Object.entries(table).map(
    async ([name, { values }]) => [name, await read(app, values)] as const,
  );
  return Object.fromEntries(await Promise.all(rows));
}

/** The rows that still lack something, so that a failure tells which. */
const listNames = (isListed: (name: string) => boolean) => Object.keys(table).filter(isListed);

test('what is left open for hours is that of a fresh page, or says that it is old', async () => {
  const patience = { timeout: 120_000 };
  const user = await createUser('team.example', day.url);
  const left = await open(opening, user);
  let before: Record<string, string[]> = {};
  // Each poll also replaces the baseline, so what remains is the reading in which all rows were
  // filled. A row counts as filled once it has a digit: a bare "Loading" or no element at all is
  // still listed.
  const listEmpty = async () => {
    before = await readAll(left);
    return listNames((name) => !/\d/.test(before[name]!.join()));
  };
  await expect.poll(listEmpty, patience).toEqual([]);
  // Saved after the baseline was taken and not through the open page, which therefore has to fetch
  // it to match the fresh one.
  const favourite = { type: 'fav', title: 'Added elsewhere', ...place };
  await askDataNode(user, '/users/v1/data/favs', favourite, day.url);

  // The server moves first, so that whatever the page asks for on waking is answered for 11:10 and
  // not for 09:10.
  await control({ clock: present });
  await sleepUntil(left.page, present);
  const fresh = await open(present, user);
  // Equality with the fresh page is not enough: if a row read 4 before and both pages still read
  // 4, nothing has shown that it renews itself, so it is listed too. With 6 on both it passes. The
  // pairs that are returned show both readings in a failure.
  const findOld = async () => {
    const [shown, expected] = await Promise.all([readAll(left), readAll(fresh)]);
    const isOld = (name: string) =>
      String(shown[name]) !== String(expected[name]) || String(shown[name]) === String(before[name]);
    return Object.fromEntries(listNames(isOld).map((name) => [name, [shown[name], expected[name]]]));
  };
  await expect.poll(findOld, patience).toEqual({});
  await fresh.close();

  const faults = ['data-node', 'webcams', 'radar'].map((role) => ({ fault: 503, role }));
  // Clock and faults go in one request, so no answer for 13:10 gets through before the failures
  // start. From 11:10 it is two hours, the age that the signs with "2h" look for.
  await control({ clock: later, faults });
  await sleepUntil(left.page, later);
  // Rows without a sign and rows whose sign is found give an empty list, which flat() removes, so
  // only the names of silent rows remain.
  const findSilent = async () => {
    const signs = Object.entries(table).map(async ([name, { sign }]) =>
      !sign || (await left.page.locator(sign).count()) ? [] : name,
    );
    return (await Promise.all(signs)).flat();
  };
  await expect.poll(findSilent, patience).toEqual([]);
  await left.close();
});
