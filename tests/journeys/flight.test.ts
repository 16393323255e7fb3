/*
 * Plans the same flight from Zurich to Malpensa twice, by touch on a phone and by mouse and keys
 * on a desktop. Both journeys read the airports' reports, open the route, drag the flight level,
 * take a sounding on the way, open the route again to see that its level is kept, and export it.
 * The helpers at the top read what is on the page and wait for it to be ready; each test brings
 * its own search, since a tap on a hit and an Enter in the field are different paths. The exported
 * points are compared with the airports' coordinates.
 */
import { readFileSync } from 'node:fs';
import type { Locator, Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { dragFinger } from '../support/dragFinger';
import { findBarriers } from '../support/findBarriers';
import { openApp } from '../support/openApp';
import { takeFirstSteps } from '../support/takeFirstSteps';

/** As the airports publish them. */
const zurich = [47.458, 8.548];
const malpensa = [45.63, 8.723];
/**
 * Latitude and longitude of the start, then of the end, in the order that readExport yields. One
 * digit of precision allows less than 0.05 degrees, and the fixed length of four numbers rules out
 * an extra point on the route.
 */
const endsOfFlight = [...zurich, ...malpensa].map((degrees) => expect.closeTo(degrees, 1));

async function startFirstTime(screen: 'phone' | 'desktop', press: (button: Locator) => Promise<void>) {
  // Else the picker closes after some seconds, which a busy machine may take for one tap.
  const keepPicker = (page: Page) =>
    page.addInitScript(() => localStorage.setItem('settings_pickerMobileTimeout', '"always"'));
  // An init script has to be there before the page loads, so it is passed to openApp instead of
  // being run afterwards.
  const app = await openApp('/', screen, keepPicker, { firstRun: true });
  onTestFinished(app.close);
  await takeFirstSteps(app.page, press, 'Set up later', "Don't allow", 'Aviation', 'Save');
  return app;
}

/**
 * A list that is still busy is not matched, so hits left from fewer typed letters are not pressed.
 */
const findHit = (page: Page, name: RegExp) =>
  page.locator('#plugin-search [aria-busy="false"]').getByRole('option', { name }).first();
const findLevel = (page: Page) => page.getByRole('slider', { name: 'set desired altitude' });
const readLevel = (page: Page) => findLevel(page).getAttribute('aria-valuetext');
const waitForChart = (page: Page) => page.locator('.main-table[aria-busy=false] [data-view=vfr]').waitFor();

async function readReports(page: Page, codes: string) {
  const pane = page.locator('#plugin-airport');
  // The codes come first because the pane may still show the airport of the search before, whose
  // reports would satisfy the waits below.
  await pane.getByText(codes).first().waitFor();
  const section = (name: string) => pane.getByRole('region', { name, exact: true });
  await section('METAR')
    .getByText(/QNH \d+hPa/)
    .first()
    .waitFor();
  await section('TAF')
    .getByText(/^Issued/)
    .waitFor();
}

/** The middle of an element that has come to rest. */
async function findMiddle(element: Locator): Promise<[x: number, y: number]> {
  // A trial hover leaves the pointer where it is and waits until the element is visible and no
  // longer moving.
  await element.hover({ trial: true });
  const { x, y, width, height } = (await element.boundingBox())!;
  return [x + width / 2, y + height / 2];
}

/**
 * Halfway on the screen between the first two discs, in the viewport coordinates that the mouse
 * takes as well. Centres at (400, 200) and (440, 420) give (420, 310). The width stands in for the
 * height, as the discs are round, and two of them must already be on the page.
 */
async function findHalfway(page: Page): Promise<[x: number, y: number]> {
  const [from, to] = await page
    .locator('.distance-icon')
    .evaluateAll((discs) =>
      discs
        .map((disc) => disc.getBoundingClientRect())
        .map(({ x, y, width }) => ({ x: x + width / 2, y: y + width / 2 })),
    );
  return [(from!.x + to!.x) / 2, (from!.y + to!.y) / 2];
}

async function readSounding(page: Page) {
  await page.locator('#plugin-sounding .curve.temperature').first().waitFor({ state: 'attached' });
  await page.waitForURL(/#\/sounding\//);
  // The pattern takes no minus sign, so it reads places north of the equator and east of
  // Greenwich; others would give no match and throw.
  const [lat, lon] = /sounding\/([\d.]+)\/([\d.]+)/.exec(page.url())!.slice(1).map(Number);
  return { lat: lat!, lon: lon! };
}

async function readExport(page: Page, press: () => Promise<void>) {
  // The wait starts before the press, as a download that begins at once would otherwise be missed.
  const [download] = await Promise.all([page.waitForEvent('download'), press()]);
  const gpx = readFileSync(await download.path(), 'utf8');
  // Flattens the points to latitude, longitude, latitude, longitude. The pattern needs `lat` right
  // before `lon` in the tag.
  return [...gpx.matchAll(/<rtept lat="(.+?)" lon="(.+?)"/g)].flatMap(([, lat, lon]) => [
    Number(lat),
    Number(lon),
  ]);
}

test('a pilot plans a flight over the Alps by touch', async () => {
  const { page, complaints } = await startFirstTime('phone', (button) => button.click());
  const planner = page.locator('#plugin-rplanner');
  async function search(text: string, hit: RegExp) {
    await page.locator('#q').tap();
    await page.keyboard.type(text);
    await findHit(page, hit).tap();
  }
  async function close(ident: string) {
    await page.locator(`#plugin-${ident} > .closing-x`).tap();
    await page.locator(`#plugin-${ident}`).waitFor({ state: 'detached' });
  }
  async function planVisualFlight() {
    await page.locator('#plugin-distance').getByRole('button', { name: 'VFR' }).tap();
    await waitForChart(page);
  }

  await search('zurich air', /Zürich Airport/);
  await readReports(page, 'LSZH - ZRH');
  await close('airport');
  await search('mxp', /Malpensa/);
  await readReports(page, 'LIMC - MXP');
  await close('airport');

  await search('ZRH MXP', /Route weather from ZRH to MXP 109 Nm/);
  await planVisualFlight();
  await expect.poll(() => readLevel(page)).toBe('FL60 / 6,000ft');
  // The finger has to start on the glyph. Screen y grows downwards, so the smaller y of the drag
  // raises the level.
  const [x, y] = await findMiddle(findLevel(page).locator('.glyph'));
  // 176 pixels are 3750 metres.
  await dragFinger(page, [x, y], [x, y - 50]);
  await expect.poll(() => readLevel(page)).toBe('FL100 / 10,000ft');
  expect(await findBarriers(page, '#plugin-rplanner')).toEqual([]);

  // The map stays as the route has left it, with the picker's dot on the way.
  await close('rplanner');
  await page.touchscreen.tap(195, 300);
  const sounding = page.getByRole('button', { name: 'Sounding for this point' });
  await sounding.waitFor();
  expect(await findBarriers(page, '#plugin-picker-mobile')).toEqual([]);
  await sounding.tap();
  // The route runs nearly north to south, so the longitude is held to 0.05 degrees, while the
  // latitude, which depends on where the tap falls along it, may be off by up to half a degree.
  expect(await readSounding(page)).toEqual({ lat: expect.closeTo(46.1, 0), lon: expect.closeTo(8.65, 1) });
  await close('sounding');

  // The route is the first of the recents, and its level is kept.
  await search('', /Route weather from ZRH to MXP/);
  await planVisualFlight();
  await expect.poll(() => readLevel(page)).toBe('FL100 / 10,000ft');
  await planner.getByRole('button', { name: 'More' }).tap();
  expect(await readExport(page, () => planner.getByRole('button', { name: 'Export GPX' }).tap())).toEqual(
    endsOfFlight,
  );
  expect(complaints).toEqual([]);
});

test('a pilot plans a flight over the Alps by mouse and keys', async () => {
  const { page, complaints } = await startFirstTime('desktop', (button) => button.press('Enter'));
  const { keyboard, mouse } = page;
  const planner = page.locator('#plugin-rplanner');
  async function search(text: string, hit: RegExp) {
    await page.locator('#q').click();
    await keyboard.type(text);
    // Enter acts on what the list holds at that moment, so the hit must be there before the key is
    // pressed.
    await findHit(page, hit).waitFor();
    await keyboard.press('Enter');
    await page.locator('#plugin-search').waitFor({ state: 'detached' });
  }
  async function chooseOnMap(point: [number, number], name: string) {
    await mouse.click(...point, { button: 'right' });
    await page.locator('#plugin-contextmenu').getByRole('button', { name }).click();
    await page.locator('#plugin-contextmenu').waitFor({ state: 'detached' });
  }

  await search('LSZH', /Zürich Airport/);
  await readReports(page, 'LSZH - ZRH');
  await search('LIMC', /Malpensa/);
  await readReports(page, 'LIMC - MXP');

  await search('LSZH LIMC', /Route weather from LSZH to LIMC/);
  await waitForChart(page);
  const [x, y] = await findMiddle(findLevel(page));
  await mouse.move(x, y);
  await mouse.down();
  // 196 pixels are 3750 metres.
  await mouse.move(x, y - 56, { steps: 2 });
  await mouse.up();
  await expect.poll(() => readLevel(page)).toBe('FL100 / 10,000ft');
  // 700 hPa lies at about 3,000 metres, near 10,000 feet, so the pane has followed the drag.
  await page.locator('#plugin-rhpane-top').getByText('700hPa').waitFor();
  await findLevel(page).press('ArrowUp');
  await expect.poll(() => readLevel(page)).toBe('FL110 / 11,000ft');
  expect(await findBarriers(page)).toEqual([]);

  await chooseOnMap(await findHalfway(page), 'Sounding');
  // The mean of the two airports is 46.544 and 8.636, within the 0.05 degrees allowed here.
  expect(await readSounding(page)).toEqual({ lat: expect.closeTo(46.55, 1), lon: expect.closeTo(8.64, 1) });

  // Opening the planner from a spot off the route must neither add a point nor reset the level;
  // the export at the end would show a third point.
  await chooseOnMap([300, 300], 'Route planner');
  await waitForChart(page);
  await expect.poll(() => readLevel(page)).toBe('FL110 / 11,000ft');
  await planner.getByRole('button', { name: 'More options' }).press('Enter');
  // Escape must close the window with the options and leave the planner open beneath it.
  await keyboard.press('Escape');
  await page.locator('#window-route-detail').waitFor({ state: 'detached' });
  await page.locator('#plugin-rplanner.open').waitFor();
  // This Enter names no target and goes to whatever has the focus. It opens the options again only
  // if the focus has returned to their button.
  await keyboard.press('Enter');
  expect(
    await readExport(page, () => planner.getByRole('button', { name: 'Export GPX' }).press('Enter')),
  ).toEqual(endsOfFlight);
  expect(complaints).toEqual([]);
});
