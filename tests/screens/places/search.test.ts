/*
 * Tests the search box and its pane from the first key to the place it leads to, by touch, mouse,
 * pen and keyboard. Every test opens an app of its own, waits until it is drawn and closes it at
 * the end; what the page has come to is read from the text of #q, from the panes or through the
 * global K. Timing is part of the matter: the script of the pane, answers of the service and
 * positions are held back and let go at chosen moments. Within a test the steps build on each
 * other, since recents, favourites and open panes carry over.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { chooseInStarMenu } from '../../support/chooseInStarMenu';
import { dragFinger } from '../../support/dragFinger';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests } from '../../support/holdRequests';
import { openApp, waitUntilDrawn } from '../../support/openApp';
import { createUser, signedInAs } from '../../support/signIn';

type Core = typeof import('@kovraCore');

const start = '/#?wind,50.0,14.0,5';
/**
 * Reads the live value property, because the attribute of the same name does not follow what is
 * typed.
 */
const waitForBox = (page: Page, text: string) =>
  page.waitForFunction((text) => document.querySelector<HTMLInputElement>('#q')!.value === text, text);
/**
 * Waits for detached rather than hidden, so a pane that merely fades out still counts as open.
 */
const waitUntilClosed = (page: Page, ident: string) =>
  page.locator(`#plugin-${ident}`).waitFor({ state: 'detached' });
/**
 * Looks inside a list that is marked as not busy, so a hit is not picked while an answer is still
 * outstanding; first() settles the case of several matches.
 */
const findHit = (page: Page, text: string | RegExp) =>
  page.locator('#plugin-search [aria-busy="false"]').getByRole('option', { name: text }).first();

/** Holds the search pane back until the function that it yields is called. */
async function holdPane(page: Page): Promise<() => void> {
  // The executor of the promise runs at once, so letLoad is already the resolver when it is
  // returned. Calling it frees the waiting request, and later ones pass without delay.
  let letLoad = () => {};
  const mayLoad = new Promise<void>((done) => (letLoad = done));
  // Exactly eight characters may stand between "search-" and ".js": a name such as
  // search-my-location-abcdefgh.js has too many and is not held.
  await page.route(/\/plugins\/search-[\w-]{8}\.js/, (route) => mayLoad.then(() => route.continue()));
  return letLoad;
}

test('a name and Enter lead to its forecast, even if the pane was still loading', async () => {
  const app = await openApp(start, 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  // The route has to be there before the tap, and both the text and Enter are sent before letLoad,
  // so the page must keep them until the script arrives.
  const letLoad = await holdPane(page);
  await page.locator('#q').tap();
  await page.keyboard.type('Zurich');
  await page.keyboard.press('Enter');
  letLoad();
  await page.locator('#plugin-detail.open').waitFor();
  await waitForBox(page, 'Zurich');
  await app.close();
});

// After "ber" the box ends as "berg", which puts another hit under the finger, or as "berzzz",
// which leaves no hit at all.
test.each([
  ['another hit', 'g'],
  ['no hit', 'zzz'],
])('a press opens the hit on which it began, also if it ends on %s', async (_, letters) => {
  const app = await openApp(start, 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  await page.locator('#q').tap();
  await page.keyboard.type('ber');
  const hit = findHit(page, /^Bern\b/);
  const { x, y } = (await hit.boundingBox())!;
  // A tap of the locator would send down and up together; raw touch events leave room to change
  // the list between them.
  const finger = await page.context().newCDPSession(page);
  // With the answer to the new letters held, Bern is still listed when the finger comes down at
  // the place measured above.
  const release = await holdRequests(page, /\/search\//);
  await page.keyboard.type(letters);
  await finger.send('Input.dispatchTouchEvent', {
    type: 'touchStart',
    touchPoints: [{ x: x + 80, y: y + 20 }],
  });
  release();
  // This wait ignores the busy mark on purpose: the finger may rise only after the pressed hit has
  // left the page, else the case would not be tested.
  await page
    .getByRole('option', { name: /^Bern\b/ })
    .first()
    .waitFor({ state: 'detached' });
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await page.locator('#plugin-detail.open').waitFor();
  await waitForBox(page, 'Bern');
  await app.close();
});

test.each(['mouse', 'pen'] as const)(
  'a %s that leaves the hit on which it was pressed opens none',
  async (pointerType) => {
    const app = await openApp(start, 'desktop');
    const { page } = app;
    await waitUntilDrawn(app);
    await page.locator('#q').click();
    await page.keyboard.type('ber');
    const other = findHit(page, /^Bern\b/);
    const from = (await findHit(page, /^Berlin\b/).boundingBox())!;
    const to = (await other.boundingBox())!;
    const pointer = await page.context().newCDPSession(page);
    // The last number is the mask of buttons still held: 1 while pressing and moving, 0 on
    // release. The press begins on Berlin and ends on Bern, and neither may open.
    for (const [type, { x, y }, buttons] of [
      ['mousePressed', from, 1],
      ['mouseMoved', to, 1],
      ['mouseReleased', to, 0],
    ] as const) {
      // A bounding box gives the top left corner, so the offset brings the pointer inside the row.
      const at = { x: x + 50, y: y + 10 };
      await pointer.send('Input.dispatchMouseEvent', {
        type,
        ...at,
        button: 'left',
        buttons,
        clickCount: 1,
        pointerType,
      });
    }
    // This click needs the list to be still open, which it would not be if the drag had chosen
    // something.
    await other.click();
    await waitForBox(page, 'Bern');
    await app.close();
  },
);

test('on a phone a town is found, starred and offered again; the position opens its tools', async () => {
  // The favourites are later compared as a whole list, so the test takes a user of its own.
  const app = await openApp(start, 'phone', signedInAs(await createUser()));
  const { page } = app;
  await waitUntilDrawn(app);
  const box = page.locator('#q');

  // The first letters are typed while the pane still loads.
  const letLoad = await holdPane(page);
  await box.tap();
  await page.keyboard.type('zur');
  letLoad();
  await page.keyboard.type('ich');
  await findHit(page, /Zürich Airport.*LSZH, ZRH.*[VI]FR/).waitFor();
  expect(await findBarriers(page)).toEqual([]);

  // A finger that scrolls the list chooses nothing.
  const finger = await page.context().newCDPSession(page);
  // The lower screen leaves the list less room, so that there is something to scroll; the former
  // height comes back after the gesture.
  await page.setViewportSize({ width: 390, height: 500 });
  await finger.send('Input.synthesizeScrollGesture', {
    x: 200,
    y: 400,
    yDistance: -200,
    gestureSourceType: 'touch',
  });
  await page.setViewportSize({ width: 390, height: 844 });
  // A chosen hit would have written its title, "Zurich" with a capital, in place of the typed
  // text.
  expect(await box.inputValue()).toBe('zurich');

  await findHit(page, /^Zurich Zürich/).tap();
  await page.locator('#plugin-detail.open:focus').waitFor();
  await waitUntilClosed(page, 'search');
  await waitForBox(page, 'Zurich');
  // The selector includes the focus, so it stops matching when the box loses it, though the box
  // itself stays.
  await page.locator('#q:focus').waitFor({ state: 'detached' });

  // The second wish does not wait for the answer to the first.
  const answer = await holdRequests(page, '**/data/favs*');
  for (const wish of ['Add to Favorites', 'Pin to homepage'])
    await chooseInStarMenu(page, (target) => target.tap(), wish);
  answer();
  const star = page.locator('#plugin-search-input .star');
  // Every poll looks for the menu first and taps the star only where it is missing, so it may be
  // called any number of times.
  const countUnpin = async () => {
    // The menu folds by itself after a while.
    if (!(await star.locator('.favourite-menu').count())) await star.locator('> button').tap();
    return star.getByRole('button', { name: 'Unpin from homepage' }).count();
  };
  await expect.poll(countUnpin).toBe(1);
  await page.getByLabel('Remove from Favorites').waitFor();
  const readFavourites = () => page.evaluate(() => (K as unknown as Core).userFavs.getAll());
  // The list must have exactly one entry, so the two wishes may not end as two favourites. One
  // digit of closeTo accepts latitudes less than 0.05 away from 47.37.
  await expect.poll(readFavourites).toMatchObject([
    {
      type: 'fav',
      title: 'Zurich',
      cc: 'ch',
      lat: expect.closeTo(47.37, 1),
      pin2homepage: expect.any(Number),
    },
  ]);

  // The recent, without the favourite at the same place; then the favourite alone.
  await box.tap();
  await page.locator('.item--type-city').waitFor();
  // Zurich is now both a recent and a favourite, yet it may take up one option only.
  await expect
    .poll(async () => [await box.inputValue(), await page.getByRole('option').count()])
    .toEqual(['', 1]);
  await page.getByRole('button', { name: 'Clear search history' }).tap();
  await page.locator('.item--type-fav').waitFor();

  await page.getByLabel('Find my location').tap();
  await waitForBox(page, 'Bern');
  // 46.948 degrees are 46° and 0.948 × 60 = 56.88 minutes, of which the pattern asks for the whole
  // ones.
  await page.getByText(/N46°56'/).waitFor();
  expect(await findBarriers(page, '#search')).toEqual([]);
  await page
    .locator('#plugin-search-my-location')
    .getByRole('button', { name: /Forecast/ })
    .tap();
  await waitUntilClosed(page, 'search-my-location');
  await page.waitForURL(/46\.948\/7\.447/);
  await waitForBox(page, 'Bern');
  expect(app.complaints).toEqual([]);
  await app.close();
});

test('on a desktop the keys lead through the search, also when the service or the position fails', async () => {
  const app = await openApp(start, 'desktop');
  const { page } = app;
  const { keyboard } = page;
  await waitUntilDrawn(app);
  const box = page.locator('#q');
  async function openSearch() {
    await box.click();
    await page.locator('#plugin-search.open').waitFor();
  }

  // Who passes the box with Tab leaves the open screen as it is.
  await box.focus();
  // Focus alone must not open the pane; the arrow key that follows does.
  expect(await page.evaluate(() => (K as unknown as Core).plugins.search.isOpenOrOpening)).toBe(false);
  await keyboard.press('ArrowDown');
  await page.getByText('to display flying route').waitFor();
  await keyboard.type('qqzzqq');
  await page.getByText('No results found for qqzzqq').waitFor();
  // The first Escape empties the box, which brings the hint back, and the second closes the pane.
  // Later steps that leave a text behind therefore press it twice.
  await keyboard.press('Escape');
  await page.getByText('to display flying route').waitFor();
  await keyboard.press('Escape');
  await waitUntilClosed(page, 'search');

  await openSearch();
  await keyboard.type('dew p');
  await findHit(page, 'Menu > Dew point').waitFor();
  await box.click();
  await keyboard.press('ArrowDown');
  await keyboard.press('ArrowUp');
  // A menu hit reached by the keys makes the menu icon shake; Enter has to switch the overlay and
  // also take that class away again.
  await page.locator('body.shake-menu-icon').waitFor();
  await keyboard.press('Enter');
  await page.locator('body.overlay-dewpoint:not(.shake-menu-icon)').waitFor();

  // Enter does not wait for the list, and means the text all the same.
  await openSearch();
  await keyboard.type('portugal');
  await keyboard.press('Enter');
  // Adding 7.9 measures the distance from 7.9° west. A country moves the map and opens no
  // forecast, hence the count of zero below.
  await page.waitForFunction(() => {
    const { lat, lng } = (K as unknown as Core).map.map.getCenter();
    return Math.abs(lat - 39.6) < 1 && Math.abs(lng + 7.9) < 1;
  });
  await waitUntilClosed(page, 'search');
  expect(await page.locator('#plugin-detail').count()).toBe(0);

  // The box of a country that the 180th meridian divides ends west of where it begins.
  const fiji = { type: 'country', title: 'Fiji', bounds: '-20.7,177,-12.5,-178', lat: -17.8, lon: 178 };
  await page.route(/\/search\/v4.*\/fiji\?/, (route) => route.fulfill({ json: { data: [fiji] } }));
  await openSearch();
  await keyboard.type('fiji');
  await keyboard.press('Enter');
  // The box runs from 177 to -178, which is 182 when counted onwards, so its middle is (177 + 182)
  // / 2 = 179.5; the plain mean would be -0.5, on the far side of the earth. The zoom tells that
  // the box was taken as 5 degrees wide and not as 355.
  await page.waitForFunction(() => {
    const { map } = (K as unknown as Core).map;
    return Math.abs(map.getCenter().wrap().lng - 179.5) < 0.1 && map.getZoom() > 6;
  });
  await waitUntilClosed(page, 'search');

  // A name of one letter is searched for too: the recent that is still listed is another place.
  await openSearch();
  await findHit(page, 'Portugal').waitFor();
  // insertText enters the character without key events, much as an input method does.
  await keyboard.insertText('鬱');
  await keyboard.press('Enter');
  await page.getByText('No results found for 鬱').waitFor();
  for (let step = 0; step < 2; step++) await keyboard.press('Escape');
  await waitUntilClosed(page, 'search');

  // The screen that Enter opens has the focus, until Escape leaves it for the map.
  for (const name of ['zurich', 'bern']) {
    // In the second round a forecast is already open, so the focus must reach it although no new
    // pane appears.
    await openSearch();
    await keyboard.type(name);
    await keyboard.press('Enter');
    await page.locator('#plugin-detail.open:focus').waitFor();
  }
  await keyboard.press('Escape');
  await waitUntilClosed(page, 'detail');
  await page.locator('canvas:focus').waitFor();

  await openSearch();
  await findHit(page, 'Portugal').hover();
  await page.locator('.preview:not(.point) img').waitFor();
  expect(await findBarriers(page)).toEqual([]);

  // Tab only passes through the empty box, on to the filters.
  await page.mouse.move(900, 500);
  await page.locator('.preview').waitFor({ state: 'detached' });
  for (let step = 0; step < 2; step++) await keyboard.press('Tab');
  await page.locator('#plugin-search .filters :focus').waitFor();
  await keyboard.press('Escape');
  await waitUntilClosed(page, 'search');
  await openSearch();
  expect(app.complaints).toEqual([]);

  // One usable hit whose title looks like markup, one without title and position, and a null. A
  // single option may come of them, with its title shown as plain text.
  const data = [{ type: 'city', title: '<img src=x> Town', lat: 1, lon: 2 }, { type: 'city' }, null];
  // The question mark closes the term in both patterns, so "osl" fails while "oslo" gets the data.
  await page.route(/\/search\/v4.*\/osl\?/, (route) => route.fulfill({ status: 503 }));
  await page.route(/\/search\/v4.*\/oslo\?/, (route) => route.fulfill({ json: { data } }));
  await keyboard.type('osl');
  await page.getByText('There was an error. Please try it again later.').waitFor();
  // A failed request must not be reported as an empty result.
  expect(await page.getByText('No results found').count()).toBe(0);
  await keyboard.type('o');
  await findHit(page, '<img src=x> Town').waitFor();
  expect(await page.getByRole('option').count()).toBe(1);
  await page.mouse.click(900, 500);
  await waitUntilClosed(page, 'search');

  await page.evaluate(() => {
    const { geolocation } = navigator;
    // The watch reports nothing and the stored position is dated 1970, which leaves the answer to
    // getCurrentPosition.
    geolocation.watchPosition = () => 0;
    (K as unknown as Core).store.set('gpsLocation', { lat: 0, lon: 0, ts: 0, source: 'gps', name: '' });
    // Refused once.
    geolocation.getCurrentPosition = (_, refuse) => {
      // The replacement is an own property that covers the method of the prototype. Deleting it
      // during its first call uncovers that method, so the second press gets a real answer.
      Reflect.deleteProperty(geolocation, 'getCurrentPosition');
      refuse?.({ code: 1, PERMISSION_DENIED: 1 } as GeolocationPositionError);
    };
  });
  await page.getByLabel('Find my location').click();
  await page.locator('.top-message.bg-error').waitFor();
  await page.getByLabel('Find my location').click();
  await page.getByRole('button', { name: 'Show weather picker' }).waitFor();
  await app.close();
});

test('a position that is found late leaves whoever has gone on where they are', async () => {
  const app = await openApp('/', 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  const open = async (ident: 'settings' | 'detail', params?: object) => {
    // void drops the result of emit, which evaluate would otherwise have to send back to the test.
    await page.evaluate(
      ([ident, params]) => void (K as unknown as Core).broadcast.emit('rqstOpen', ident, params),
      [ident, params] as const,
    );
    await page.locator(`#plugin-${ident}.open`).waitFor();
  };
  // Yields plain values, so that two readings can be compared directly. Two decimals let the
  // centre drift by less than about a kilometre without counting as a move.
  const readPlace = () =>
    page.evaluate(() => {
      const { map, plugins } = K as unknown as Core;
      const idents = ['settings', 'search-my-location', 'detail'] as const;
      const { lat, lng } = map.map.getCenter();
      return {
        open: idents.filter((ident) => plugins[ident].isOpen),
        map: [lat.toFixed(2), lng.toFixed(2), map.map.getZoom()],
        path: location.hash.split('?')[0],
      };
    });
  const isMoving = () =>
    page.evaluate(() => {
      // A forecast counts as loading until it has a table without the disabled class; with no
      // forecast open, the map alone decides.
      const forecast = document.querySelector('#plugin-detail');
      const isLoading = forecast && !forecast.querySelector('.main-table__data-table:not(.disabled)');
      return (K as unknown as Core).map.map.engineMap.isMoving() || Boolean(isLoading);
    });
  /** Where the user has come to. */
  async function readRest() {
    // Rest means two equal readings a second apart with nothing moving at the second one; each
    // failed try becomes the reading that the next is compared with.
    let place = await readPlace();
    const isAtRest = async () => {
      const former = JSON.stringify(place);
      // By the clock of the page: a busy one writes its address late.
      await page.evaluate(() => new Promise((done) => setTimeout(done, 1000)));
      place = await readPlace();
      return !(await isMoving()) && JSON.stringify(place) === former;
    };
    await expect.poll(isAtRest).toBe(true);
    return place;
  }
  // What the user does between asking for the position and getting it. The order matters: "next
  // forecast" expects the pane that "forecast" has left open.
  const turns: Record<string, () => Promise<unknown>> = {
    settings: () => open('settings'),
    forecast: () => open('detail', { lat: 46, lon: 9 }),
    'next forecast': () => open('detail', { lat: 47, lon: 8 }),
    map: () => dragFinger(page, [200, 250], [100, 350]),
  };
  // The button of the search box, and that of the way home, held down.
  for (const key of ['MENU_LOCATION', 'HOME'] as const) {
    // The label comes from the translations of the page, so the button is found in whatever
    // language it runs.
    const label = await page.evaluate((key) => (K as unknown as Core).trans.t[key], key);
    const button = page.getByRole('button', { name: label, exact: true });
    for (const [name, turn] of Object.entries(turns)) {
      await button.evaluate(async (button: HTMLElement, key) => {
        const { geolocation } = navigator;
        // Keeps the callback until the test dispatches "found" on the window; once sees to it that
        // a callback is answered a single time.
        const findLate = (onFound: PositionCallback) => {
          const position = { coords: { latitude: 50, longitude: 14 } } as GeolocationPosition;
          addEventListener('found', () => onFound(position), { once: true });
        };
        geolocation.watchPosition = (onFound) => (findLate(onFound), 1);
        // The promise ends when the page asks for a position, which puts the turn after the
        // question and before the answer. HOME gets a touchstart without an end, so it stays
        // pressed.
        await new Promise<void>((isAsked) => {
          geolocation.getCurrentPosition = (onFound) => isAsked(findLate(onFound));
          if (key === 'HOME') button.dispatchEvent(new TouchEvent('touchstart'));
          else button.click();
        });
      }, key);
      await turn();
      const place = await readRest();
      // The late position, 50 and 14, lies well away from both forecasts, so a jump to it would
      // show in the reading.
      await page.evaluate(() => dispatchEvent(new Event('found')));
      // Something that should not happen cannot be waited for, so the page gets 1.5 seconds to do
      // it.
      await page.evaluate(() => new Promise((done) => setTimeout(done, 1500)));
      expect(await readPlace(), `${key}, ${name}`).toEqual(place);
      // The next one is chosen while it is open, when there is no way home.
      if (name === 'forecast' && key !== 'HOME') continue;
      // Panes and a running search for the position would otherwise reach into the next turn.
      await page.evaluate(() => {
        const { pluginsCtrl, showMyPosition } = K as unknown as Core;
        pluginsCtrl.closeAllPlugins();
        showMyPosition.stop();
      });
      for (const ident of ['settings', 'detail']) await waitUntilClosed(page, ident);
    }
  }
  await app.close();
});
