/*
 * Drives the webcam panes in a real browser, from the viewer with its timeline to the paged list
 * and the phone's sheet of nearest webcams. A test opens the app, holds back or replaces chosen
 * network answers, and then reads what the page shows. Panes come either by the address or by
 * `request`, which emits `rqstOpen` inside the page. The timeline's `aria-valuenow` serves as the
 * number of the frame on show, and `waitForFrame` polls it. The opened app lies in one shared
 * variable that `afterEach` closes, so each test has to assign it.
 */
import type { Page, Response } from 'playwright';
import { afterEach, expect, test } from 'vitest';
import type * as core from '../../../core/index';
import { dragFinger } from '../../support/dragFinger';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests } from '../../support/holdRequests';
import { openApp, waitUntilDrawn, type OpenedApp } from '../../support/openApp';

/**
 * A global of the page, not of the test process: it may only be used inside functions that
 * `evaluate` sends there.
 */
declare const K: typeof core;

let app: OpenedApp;
afterEach(() => app.close());

/**
 * `evaluate` hands over a single serialized argument and no closure, so both values travel in one
 * array and are unpacked in the page.
 */
const request = (page: Page, ident: core.PluginName, params?: object) =>
  page.evaluate(([ident, params]) => K.broadcast.emit('rqstOpen', ident, params), [ident, params] as const);
const timeline = (page: Page) => page.locator('.webcam-viewer').getByRole('slider');
/**
 * A missing attribute would read as 0, because `Number(null)` is 0.
 */
const readFrame = async (page: Page) => Number(await timeline(page).getAttribute('aria-valuenow'));
const waitForFrame = (page: Page, index: number) => expect.poll(() => readFrame(page)).toBe(index);

test('a day is fetched once and in order, and plays through slow and lost frames', async () => {
  const asked: string[] = [];
  let archive!: Promise<Response>;
  app = await openApp('/#/webcams/94886', 'desktop', async (page) => {
    // Has to listen before the page asks for its first frame, and `archive` likewise, or early
    // traffic would be missed.
    page.on('request', (request) => /94886\/\d+\/full/.test(request.url()) && asked.push(request.url()));
    archive = page.waitForResponse(/archive\/94886/);
  });
  const { page } = app;
  const urls = ((await (await archive).json()) as { url: string }[]).map(({ url }) => url);
  // Turns addresses into positions in the archive, in the order of asking. An address that the
  // archive does not list gives -1 and is dropped.
  const listAsked = () => asked.map((url) => urls.indexOf(url)).filter((index) => index >= 0);
  await waitForFrame(page, 72);
  // The frames just before the one on show come first, backwards from 71 and ten of them. Frame 72
  // is displayed, yet is not among these requests.
  await expect.poll(listAsked).toEqual([71, 70, 69, 68, 67, 66, 65, 64, 63, 62]);
  await expect.poll(() => page.title()).toMatch(/^Kovra: Webcams - Thun/);

  // The bar is light where frames have settled, so that no download is under way any more.
  await page.waitForFunction(() => {
    // Reads a strip one pixel high near the right end: with a width of 200 it starts at 170 and is
    // 28 wide. The test covers alpha too, so a canvas that is still transparent, all zeros, does
    // not pass.
    const bar = document.querySelector<HTMLCanvasElement>('.loading-bar canvas')!;
    const { data } = bar.getContext('2d')!.getImageData(Math.ceil(bar.width * 0.85), 0, bar.width * 0.14, 1);
    return data.every((value) => value > 200);
  });
  // Begins only after the first downloads have settled, so that just the frames that playing asks
  // for are held.
  const release = await holdRequests(page, /94886\/\d+\/full/);
  await page.getByRole('button', { name: 'Play the timelapse' }).click();
  await page.locator('.webcam-player').getByRole('status').waitFor();
  await page.getByRole('combobox', { name: 'Speed' }).selectOption({ label: '7× Speed' });
  // The first ten entries are those from opening. Playing starts at the beginning of the day and
  // again asks for ten frames, while the picture stays at 72 until they arrive.
  await expect.poll(() => listAsked().slice(10)).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9]);
  expect(await readFrame(page)).toBe(72);
  // Records inside the page, since polling from here could skip frames at this speed. The handle
  // refers to the live array, so later reads see what has been added since.
  const shown = await timeline(page).evaluateHandle((slider) => {
    const shown: number[] = [];
    new MutationObserver(() => shown.push(Number(slider.ariaValueNow))).observe(slider, {
      attributeFilter: ['aria-valuenow'],
    });
    return shown;
  });
  release();
  // 75 entries are more than the 73 frames of one round, so a full round is certain to be
  // recorded. The surplus is cut off below.
  await page.waitForFunction((shown) => shown.length >= 75, shown);
  // The number in the address is taken as milliseconds, and the remainder is the time of day: 380
  // minutes are 06:20 UTC. If no frame has that time, `lost` is -1 and the full range from 0 to 72
  // is expected.
  const lost = urls.findIndex((url) => Number(/\/(\d+)\/full/.exec(url)![1]) % 86_400_000 === 380 * 60_000);
  const expected = [...Array(73).keys()].filter((index) => index !== lost);
  expect((await shown.jsonValue()).slice(0, expected.length)).toEqual(expected);
  // The lost frame may be asked for repeatedly; any other may occur once at most, counting both
  // opening and playing.
  const sound = listAsked().filter((index) => index !== lost);
  expect(sound).toHaveLength(new Set(sound).size);

  await page.locator('.webcam-player .picture').click();
  const { width } = (await timeline(page).boundingBox())!;
  // Half the width is the middle of 0 to 72, which is 36.
  await timeline(page).click({ position: { x: width / 2, y: 30 } });
  await waitForFrame(page, 36);
  // Together the three keys go back nine frames, from 36 to 27.
  for (const key of ['j', 'ArrowRight', 'J']) await page.keyboard.press(key);
  await waitForFrame(page, 27);

  await page.setViewportSize({ width: 1000, height: 800 });
  await page.getByRole('button', { name: 'Full screen' }).click();
  await expect.poll(async () => (await page.locator('.webcam-player').boundingBox())!.width).toBe(1000);
  await page.waitForFunction(() => document.fullscreenElement);
  // Leaves by the document and not by the button, so the button's pressed state has to follow the
  // browser.
  await page.evaluate(() => document.exitFullscreen());
  await page.getByRole('button', { name: 'Full screen', pressed: false }).waitFor();

  // With the month failing, the viewer must offer another try and empty its timeline, whose
  // highest value becomes 0.
  await page.route(/archiveType=month/, (route) => route.fulfill({ status: 500 }));
  await page.locator('.webcam-viewer').getByRole('combobox').first().selectOption({ label: '30 days' });
  await page.locator('.webcam-viewer').getByRole('button', { name: 'Retry' }).waitFor();
  await expect.poll(() => timeline(page).getAttribute('aria-valuemax')).toBe('0');
});

test('the list comes page by page, follows map and category, and leads to a webcam and back', async () => {
  const queries: URLSearchParams[] = [];
  app = await openApp('/#?46.700,8.000,7', 'desktop');
  const { page } = app;
  await waitUntilDrawn(app);
  page.on(
    'request',
    (request) => request.url().includes('popularity') && queries.push(new URL(request.url()).searchParams),
  );
  const cards = page.locator('.webcam-list-card');
  // The browser clamps the huge value to the end of the list, which is what brings the next page.
  const scrollDown = () =>
    page.locator('#plugin-webcams .plugin__content').evaluate((list) => (list.scrollTop = 1e5));
  // Held before the list opens, so that the waiting state of the category choice can be seen
  // further down.
  const sendCategories = await holdRequests(page, '**/webcams/v1.0/categories?*');
  await request(page, 'webcams');
  await expect.poll(() => cards.count()).toBe(25);
  await scrollDown();
  await expect.poll(() => cards.count()).toBe(45);
  // The set drops repeated requests but keeps the order of first appearance: 25 cards from offset
  // 0, then 20 more from 25.
  expect([...new Set(queries.map((query) => query.get('offset')))]).toEqual(['0', '25']);

  // The third page is held while the map moves away, and let go when the list already belongs to
  // the new place. Its cards must not be added there.
  const release = await holdRequests(page, /offset=45/);
  const latePage = page.waitForResponse(/offset=45/);
  await scrollDown();
  await page.getByText('Loading more webcams').waitFor();
  await page.evaluate(() => K.map.centerMap({ lat: 52.4, lon: 5 }));
  await expect.poll(() => cards.count()).toBe(25);
  release();
  // Waits for the whole body, so that the late page has had its chance to get into the list before
  // the counts are read.
  await (await latePage).finished();
  await scrollDown();
  await expect.poll(() => cards.count()).toBe(45);
  expect(await cards.getByText(/Switzerland|Italy/).count()).toBe(0);
  await page.getByRole('button', { name: 'Filter by category' }).press('Enter');
  await page.locator('#plugin-webcams .choices').getByRole('status').waitFor();
  sendCategories();
  await page.getByRole('button', { name: 'Ski resorts' }).waitFor();
  expect(await findBarriers(page, '#plugin-webcams')).toEqual([]);
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Filter by category', expanded: false }).click();
  const sendResorts = await holdRequests(page, /[?&]category=/);
  await page.getByRole('button', { name: 'Ski resorts' }).click();
  // The old cards stay while the filtered ones are under way, and the list around them is marked
  // as busy.
  await page.locator('#plugin-webcams [aria-busy=true]', { has: cards }).waitFor();
  sendResorts();
  await page.getByText('No webcams found in this location for the selected category.').waitFor();
  await page.locator('#plugin-webcams').getByRole('button', { name: 'all webcams' }).click();

  await cards.first().click();
  await page.locator('#plugin-webcams').waitFor({ state: 'detached' });
  await page.locator('.icon-webcam').waitFor({ state: 'attached' });
  await expect.poll(() => page.evaluate(() => K.store.get('poisTemporary'))).toBe('cams');
  await expect.poll(() => page.locator('#plugin-webcams-detail .webcam-card').count()).toBe(8);
  expect(await findBarriers(page, '#plugin-webcams-detail')).toEqual([]);
  // Read before the made-up webcam and the unknown id below, so that these have no part in it.
  expect(app.complaints).toEqual([]);

  // Markup in the title must appear as plain text, which the heading's name proves, and a
  // `javascript:` address must not become a link in the header.
  await page.route(/detail\/7\?/, (route) =>
    route.fulfill({
      json: {
        id: 7,
        title: '<img src=x>',
        location: { lat: 46.7, lon: 8 },
        images: {},
        pageUrl: 'javascript:1',
        stream: 'data:,',
      },
    }),
  );
  await request(page, 'webcams-detail', { id: 7 });
  await page.getByRole('heading', { name: '<img src=x>' }).waitFor();
  expect(await page.locator('#plugin-webcams-detail header a').count()).toBe(0);
  await request(page, 'webcams-detail', { id: 999_999_999 });
  await page.getByRole('button', { name: 'go to the list of all webcams' }).click();
  await cards.first().waitFor();
});

test('from a linked webcam, which leaves half of a phone to the map, the list shows its surroundings', async () => {
  // The address names a webcam and no position, so the list can only show Swiss cards if the map
  // has gone there.
  app = await openApp('/#/webcams/94891', 'phone');
  const { page } = app;
  await page.getByRole('button', { name: 'all webcams' }).click();
  await page.locator('.webcam-list-card', { hasText: 'Switzerland' }).first().waitFor();
});

test("the forecast's bubble opens the nearest webcams, of which only the last one tapped shows", async () => {
  app = await openApp('/#?46.700,8.000,7', 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  await request(page, 'detail', { lat: 46.69, lon: 7.68 });
  await page.locator('[data-plugin="nearest-webcams"] button').click();
  const sheet = page.locator('#plugin-nearest-webcams-mobile');
  await sheet.getByText(/, distance:\s+0\.4km/).waitFor();
  await waitForFrame(page, 72);
  expect(await findBarriers(page, '#plugin-nearest-webcams-mobile')).toEqual([]);

  // A finger that moves along the timeline scrubs, also where it ends below it, and never closes the sheet.
  await timeline(page).hover();
  const { x, y, width } = (await timeline(page).boundingBox())!;
  // Starts 5 pixels inside the right end and finishes at half the width, 70 pixels lower. The
  // height is ignored, so frame 36 results.
  await dragFinger(page, [x + width - 5, y + 30], [x + width / 2, y + 100]);
  await waitForFrame(page, 36);

  // The answer for the first webcam tapped is held until the second one shows, and then arrives
  // late. It must replace neither the heading nor the badge.
  const release = await holdRequests(page, /detail\/94886/);
  const late = page.waitForResponse(/detail\/94886/);
  await sheet.getByRole('button', { name: /^Thun/ }).click();
  // Proves that the first tap has taken effect before the second follows.
  await sheet.locator('.placeholder img[src*="/94886/"]').waitFor();
  await sheet.getByRole('button', { name: /^Münsingen/ }).click();
  await sheet.locator('.badge').waitFor();
  const badge = await sheet.locator('.badge').innerText();
  release();
  await (await late).finished();
  await sheet.getByRole('heading', { name: /^Münsingen/ }).waitFor();
  // Compares just the part between the first comma and the next; what stands before it may change
  // meanwhile.
  expect((await sheet.locator('.badge').innerText()).split(',')[1]).toBe(badge.split(',')[1]);

  // A place in the open Atlantic gives the empty message, and the next request has to bring the
  // sheet back from it.
  await request(page, 'nearest-webcams-mobile', { lat: 40, lon: -40 });
  await sheet.getByText('There are no webcams around this location').waitFor();
  const detailLink = sheet.getByRole('link', { name: 'open webcam detail' });
  await request(page, 'nearest-webcams-mobile', { lat: 46.69, lon: 7.68 });
  await detailLink.waitFor();
  // A second tap on the bubble begins anew.
  await request(page, 'nearest-webcams-mobile', { lat: 46.69, lon: 7.68 });
  await detailLink.click();
  await sheet.waitFor({ state: 'detached' });
  await page
    .locator('#plugin-webcams-detail')
    .getByRole('heading', { name: /^Spiez/ })
    .waitFor();

  // One that only ends on the timeline is a swipe of the pane.
  await timeline(page).hover();
  // While it waits for the pane to come to rest, `hover` may scroll it, and only a pane at its top is swiped away.
  await page
    .locator('#plugin-webcams-detail .plugin__content')
    .evaluate((content) => (content.scrollTop = 0));
  // The finger starts 170 pixels above the timeline's upper edge and stops 30 below it. Where it
  // starts decides, so the pane closes instead of the frame changing.
  const end = (await timeline(page).boundingBox())!;
  await dragFinger(page, [end.x + 50, end.y - 170], [end.x + 50, end.y + 30]);
  await page.locator('#plugin-webcams-detail').waitFor({ state: 'detached' });
  expect(app.complaints).toEqual([]);
});
