/*
 * Checks which plugins stay open together on phones, tablets and desktops, and what taps and keys
 * can still reach around them. The tests in the tables share one app per kind of screen: `request`
 * sends the steps and waits for loading, then `openPanes` reads what is left and closes it for the
 * next test. The tests after them open an app of their own, because they need another address,
 * window size, message or a fresh start. Where only reach matters they click with `trial`, which
 * makes Playwright check that the control would get the click without clicking.
 */
import type { Page } from 'playwright';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { holdRequests, waitLonger } from './support/holdRequests';
import { openApp, waitUntilDrawn, type OpenedApp } from './support/openApp';
import { createUser, signedInAs } from './support/signIn';

/** `+ident` asks to open a plugin, `-ident` to close it, `back` is Android's button. Each request waits for the one before. */
async function request({ page }: OpenedApp, steps: string): Promise<void> {
  // One evaluate per step, awaited, keeps the order: in `+favs +share back` the button is pressed
  // only when both sheets are there.
  for (const step of steps.split(' ')) {
    await page.evaluate(async (text) => {
      const { broadcast, mobileUtils, plugins } = K as unknown as typeof import('@kovraCore');
      // Back names no plugin, so it skips the waits below; only what the call itself returns is
      // awaited.
      if (text === 'back') return mobileUtils.onAndroidBackButton();
      // Drops the sign, so `+favs` becomes `favs`. The cast merely satisfies the types, as the
      // text can be any ident.
      const ident = text.slice(1) as 'menu';
      // The viewer of files closes itself without one.
      const file = {
        content: '{"type": "LineString", "coordinates": [[10, 45], [18, 52]]}',
        type: 'geojson',
      };
      if (text.startsWith('-')) broadcast.emit('rqstClose', ident);
      else broadcast.emit('rqstOpen', ident, text === '+upload' ? file : undefined);
      // An ident without an entry, such as `nonsense`, is undefined here and ends the loop at
      // once. Otherwise this looks every 10 ms until loading is over.
      while (plugins[ident]?.isPending) await new Promise((done) => setTimeout(done, 10));
      // The plugin that a side pane replaces goes one turn later.
      await new Promise((done) => setTimeout(done, 10));
    }, step);
  }
}

/** What is open beside the start's weather and the map's points, which come when they are ready. */
const openPanes = ({ page }: OpenedApp) =>
  page.evaluate(() => {
    const { plugins, pluginsCtrl } = K as unknown as typeof import('@kovraCore');
    // Entries marked `neverClose` are open in any case and would turn up in each result, so they
    // are left out like the two that come in their own time.
    const open = Object.values(plugins).filter(
      (entry) => entry.isOpen && !entry.neverClose && !['startup-weather', 'poi-libs'].includes(entry.ident),
    );
    // The order is that of the app's table of plugins, not that of opening: `+distance +settings`
    // reads `settings distance`. With nothing open the result is an empty string.
    const idents = open.map(({ ident }) => ident).join(' ');
    // The names are taken before this, so the result still tells what the steps had left. Closing
    // belongs to the job: the next test in the same app would otherwise find these panes open.
    pluginsCtrl.closeAllPlugins();
    for (const entry of open) entry.close({ disableClosingAnimation: true });
    return idents;
  });

/** What keys and screen readers find of the map's controls although a screen lies over it. */
const findCovered = ({ page }: OpenedApp) =>
  page.evaluate(() => {
    // One free point of three is enough, so a control that is partly covered still counts as in
    // sight. With edges at 100 and 200 the points are 105, 150 and 195, at half its height.
    // `contains` also accepts the control itself and its children; outside the window
    // `elementFromPoint` gives null, which counts as covered.
    const isInSight = (control: Element) => {
      const { left, right, top, bottom } = control.getBoundingClientRect();
      const y = (top + bottom) / 2;
      return [left + 5, (left + right) / 2, right - 5].some((x) =>
        control.contains(document.elementFromPoint(x, y)),
      );
    };
    const controls = document.querySelectorAll(
      '#bottom-wrapper *, [data-plugin="bottom-controls-desktop"] *, #contrib',
    );
    // A control is reported if the Tab key can reach it and it is rendered, yet none of its points
    // can be hit. Those that the app hides by `visibility` drop out through `visibilityProperty`;
    // without that option they would be reported although keys skip them.
    return [...controls]
      .filter((control) => (control as HTMLElement).tabIndex >= 0)
      .filter((control) => control.checkVisibility({ visibilityProperty: true }) && !isInSight(control))
      .map(({ className, ariaLabel }) => `${className}: ${ariaLabel}`);
  });

/** They cover controls of the map, or all of them. */
const covering = {
  phone: [
    'avalanche-danger-detail',
    'cap-alerts-detail',
    'delete-info',
    'detail',
    'multimodel',
    'rplanner',
    'search',
    'settings',
    'sounding',
    'station',
    'uploader',
  ],
  tablet: ['detail', 'menu', 'multimodel', 'rplanner', 'station'],
  desktop: ['detail', 'multimodel', 'rplanner', 'station'],
};

/**
 * Each row holds the steps for `request` and the exact text that `openPanes` must give afterwards.
 * On a phone `+favs +share` leaves both, one `back` takes only `share`, and `-favs` takes `share`
 * along with it. The same steps may end differently on a desktop, where `+hurricanes +upload`
 * keeps both.
 */
const cases = {
  phone: [
    ['+favs +settings', 'settings'],
    ['+nearest-webcams-mobile +multimodel +settings', 'settings'],
    ['+menu +picker-mobile +detail', 'detail'],
    ['+detail +station', 'station'],
    ['+distance +settings', 'settings distance'],
    ['+settings +login', 'login'],
    ['+login +consent', 'consent'],
    ['+sounding +radiosonde', 'radiosonde'],
    ['+settings +hurricanes', 'hurricanes'],
    ['+hurricanes +upload', 'upload'],
    ['+settings -settings', ''],
    ['+favs +share', 'favs share'],
    ['+detail +multimodel back', 'detail'],
    ['+favs +share back', 'favs'],
    ['+favs +share back back', ''],
    ['+favs +share -favs', ''],
  ],
  tablet: [['+settings +upload +hurricanes', 'hurricanes']],
  desktop: [
    ['+favs +settings', 'settings'],
    ['+sounding +radiosonde', 'radiosonde'],
    ['+menu +picker +detail', 'detail picker'],
    ['+detail +hurricanes', 'hurricanes'],
    ['+hurricanes +upload', 'hurricanes upload'],
    ['+menu +search', 'menu search'],
    ['+sun-moon +wind-trajectories', 'wind-trajectories'],
    ['+favs +share +settings', 'settings'],
  ],
} as const;

// The app is opened once per screen and serves all the tests in this block, so what one of them
// leaves open is there for the next.
describe.each(Object.keys(cases) as (keyof typeof cases)[])('on a %s', (screen) => {
  let app: OpenedApp;
  beforeAll(async () => {
    app = await openApp('/', screen);
    await waitUntilDrawn(app);
  });
  afterAll(() => app.close());

  // `as const` makes the rows readonly tuples; the copy is a plain array, whose items become the
  // arguments. `%j` prints the expected text as JSON, so that an empty one is visible as a pair of
  // quotes in the title.
  test.each(cases[screen].map((row) => [...row]))('%s leaves %j', async (steps, open) => {
    await request(app, steps);
    expect(await openPanes(app)).toBe(open);
  });

  test.each(covering[screen])('%s hides the controls that it covers also from keys', async (ident) => {
    await request(app, `+${ident}`);
    // `request` waits for loading, not for the movement of the screen. Points tested while it
    // still slides in could hit controls that it is about to cover, so this waits until the open
    // element has no animation of its own left.
    await app.page.waitForFunction((ident) => {
      const screen = document.querySelector(`#plugin-${ident}.open`);
      return screen && !screen.getAnimations().length;
    }, ident);
    // Polled, since the app may hide the controls a little after the screen has come to rest.
    await expect.poll(() => findCovered(app)).toEqual([]);
    expect(await openPanes(app)).toBe(ident);
  });

  test.runIf(screen === 'phone')('who opens a screen by keys hears its name', async () => {
    const names = {
      articles: 'Weather news',
      detail: 'weather forecast',
      menu: 'Menu',
      rplanner: 'Route planner',
      share: 'Share',
      station: 'Weather station',
    };
    for (const [ident, name] of Object.entries(names)) {
      // `press` focuses the canvas first, so each round starts with the focus on the map and a key
      // as the last input. Shift alone types nothing.
      await app.page.locator('#tessera-map canvas').press('Shift');
      await request(app, `+${ident}`);
      // Without `exact` a name would also match as a part of a longer one and regardless of case.
      const screen = app.page.getByRole('group', { name, exact: true });
      // The focus must be on the group itself, not on a button within it: that is the element
      // which carries the name.
      await expect.poll(() => screen.evaluate((element) => element === document.activeElement)).toBe(true);
      expect(await openPanes(app)).toBe(ident);
    }
  });

  test.runIf(screen === 'phone')(
    'keys find no map behind a sheet, and are back on it with Escape',
    async () => {
      const { page } = app;
      const map = page.locator('#tessera-map canvas');
      // This one only looks, while `canHaveFocus` moves the focus and then looks. After Escape the
      // app has to bring the focus back by itself, so only `hasFocus` can show it there; behind
      // the open sheet the attempt has to fail.
      const hasFocus = () => map.evaluate((canvas) => canvas.matches(':focus'));
      const canHaveFocus = () => map.evaluate((canvas) => (canvas.focus(), canvas.matches(':focus')));
      await map.press('Shift');
      await request(app, '+favs');
      await page.locator('#plugin-favs.open').waitFor();
      await expect.poll(canHaveFocus).toBe(false);
      await page.keyboard.press('Escape');
      await expect.poll(hasFocus).toBe(true);
      await request(app, '+favs');
      await page.locator('#plugin-favs.open').waitFor();
      // Half open, the sheet leaves the map in use: the canvas must take the focus again although
      // `favs` stays open, as the last line confirms.
      await page.evaluate(() => {
        const { broadcast } = K as unknown as typeof import('@kovraCore');
        broadcast.emit('rqstHalfOpen', 'favs', true);
      });
      await expect.poll(canHaveFocus).toBe(true);
      expect(await openPanes(app)).toBe('favs');
    },
  );

  test('of several asked for at once the last one is shown alone', async () => {
    // The three requests go out in one turn, with no wait in between, unlike the steps of
    // `request`.
    await app.page.evaluate(() => {
      const { broadcast } = K as unknown as typeof import('@kovraCore');
      for (const ident of ['widgets', 'garmin', 'garmin-edge'] as const) broadcast.emit('rqstOpen', ident);
    });
    // Asking once more for the last one brings the waits of `request`, so the result is not read
    // while it is still loading.
    await request(app, '+garmin-edge');
    expect(await openPanes(app)).toBe('garmin-edge');
  });

  test('a screen that is asked for while another one is about to be replaced has the screen for itself', async () => {
    await request(app, '+settings');
    // Both are asked for while `settings` is open, so `login` comes before `articles` has taken
    // over. The returned promise makes evaluate wait until `login` is loaded.
    await app.page.evaluate(() => {
      const { broadcast, plugins } = K as unknown as typeof import('@kovraCore');
      for (const ident of ['articles', 'login'] as const) broadcast.emit('rqstOpen', ident);
      return plugins.login.load();
    });
    expect(await openPanes(app)).toBe('login');
  });

  test('what is always there can neither be closed nor opened twice', async () => {
    const base = screen === 'desktop' ? 'rhbottom' : 'mobile-ui';
    // The request to close must have no effect, and the one to open must not add a second element.
    await request(app, `-${base} +${base}`);
    // `querySelectorAll` also finds further elements with the same id, where `getElementById`
    // would return just the first.
    const count = await app.page.evaluate(
      (ident) => document.querySelectorAll(`#plugin-${ident}`).length,
      base,
    );
    expect(count).toBe(1);
  });
});

test('an unknown plugin is reported and closes nothing', async () => {
  const app = await openApp('/');
  await waitUntilDrawn(app);
  await request(app, '+favs +nonsense');
  expect(await openPanes(app)).toBe('favs');
  // Other complaints are not judged here; the one about the unknown name must come exactly once.
  expect(app.complaints.filter((text) => text.includes('non existent plugin: nonsense'))).toHaveLength(1);
  await app.close();
});

test("a message leaves the cross of a phone's sheet within reach", async () => {
  const app = await openApp('/');
  await waitUntilDrawn(app);
  await request(app, '+favs');
  await app.page.evaluate(() => {
    const { topMessage } = K as unknown as typeof import('@kovraCore');
    void topMessage.displayTopMessage({ html: 'Offline', hideClosingX: true });
  });
  await app.page.locator('.top-message.open').waitFor();
  // A real click, not a trial: it fails if the message lies over the cross, and the empty result
  // below shows that the sheet has gone.
  await app.page.locator('#plugin-favs > .closing-x').click();
  expect(await openPanes(app)).toBe('');
  await app.close();
});

test("a question waits below the search's results and the menu of the star", async () => {
  // The menu closes by itself after a while.
  const app = await openApp('/#/46.948/7.447', 'phone', (page) => page.addInitScript(waitLonger, 10_000));
  const { page } = app;
  await waitUntilDrawn(app);
  await page.evaluate(() => {
    const { topMessage } = K as unknown as typeof import('@kovraCore');
    const html = 'Please verify your address. '.repeat(3);
    void topMessage.displayTopMessage({ html, buttons: [{ label: 'Not now' }] });
  });
  await page.locator('.top-message.open').waitFor();
  await page.getByRole('button', { name: 'Add to Favorites' }).tap();
  // Were the message on top, the trial would run into its timeout. As nothing is tapped, the menu
  // stays as it is and the next step can go on to the search.
  await page.locator('#search .menu-row').first().tap({ trial: true });
  await page.locator('#search input').tap();
  await page.locator('#plugin-search.open .filters button').first().tap({ trial: true });
  await app.close();
});

test('a half open sheet shows its end, too', async () => {
  const app = await openApp('/');
  await waitUntilDrawn(app);
  await request(app, '+settings');
  await app.page.evaluate(() => {
    const { broadcast } = K as unknown as typeof import('@kovraCore');
    broadcast.emit('rqstHalfOpen', 'settings', true);
  });
  const content = app.page.locator('#plugin-settings.open-half .plugin__content');
  // How far the content's end lies below the window's lower edge: 0 if they meet, positive if the
  // end is cut off, negative if it stops short. The test allows less than 2 px either way.
  const readEnd = () => content.evaluate((element) => element.getBoundingClientRect().bottom - innerHeight);
  await expect.poll(async () => Math.abs(await readEnd())).toBeLessThan(2);
  await app.close();
});

test('on desktops a message leaves the search and the account within reach, also beside a pane', async () => {
  const app = await openApp('/', 'desktop');
  const { page } = app;
  await page.setViewportSize({ width: 1024, height: 700 });
  await waitUntilDrawn(app);
  await page.evaluate(() => {
    const { topMessage } = K as unknown as typeof import('@kovraCore');
    void topMessage.displayTopMessage({ html: 'Please verify your address. '.repeat(5) });
  });
  await page.locator('.top-message.open').waitFor();
  // Trial clicks change nothing, so the same check can run before and after the pane opens.
  const reach = async () => {
    for (const name of ['Find my location', 'Login'])
      await page.getByRole('button', { name, exact: true }).click({ trial: true });
  };
  await reach();
  await request(app, '+favs');
  await page.locator('#plugin-favs.open').waitFor();
  await reach();
  // Where the pane leaves hardly anything, it lies on it rather than become a column of letters.
  await page.setViewportSize({ width: 620, height: 700 });
  const readBox = async () => (await page.locator('.top-message').boundingBox())!;
  // The layout follows the new size with some delay, hence the poll. The width rules out a narrow
  // column, and the check of `x` a box that sticks out on the left.
  await expect.poll(async () => (await readBox()).width).toBeGreaterThan(300);
  expect((await readBox()).x).toBeGreaterThanOrEqual(0);
  await app.close();
});

test('in a low desktop window a forecast over the radar leaves menu and cross within reach', async () => {
  const app = await openApp('/#?radar,48,11,6', 'desktop', async (page) => {
    await page.setViewportSize({ width: 960, height: 530 });
    // `signedInAs` returns a function that prepares a page. It is called by hand here because the
    // same callback also sets the window's size.
    await signedInAs(await createUser('team.example'))(page);
  });
  const { page } = app;
  await waitUntilDrawn(app);
  await page.locator('.radsat-logos a').first().waitFor();
  await page.evaluate(() => {
    const { broadcast } = K as unknown as typeof import('@kovraCore');
    // Sent directly because `request` cannot pass a place along.
    broadcast.emit('rqstOpen', 'detail', { lat: 48, lon: 11 });
  });
  await page.locator('#plugin-detail .forecast-table').first().waitFor();
  await page.getByRole('button', { name: 'Menu', exact: true }).click({ trial: true });
  await page.locator('#plugin-detail > .closing-x').click();
  // Only `detail` matters here; other panes may be open as well.
  expect(await openPanes(app)).not.toContain('detail');
  await app.close();
});

test("the map above a phone's sheet shows no crosshair, whose value would be hidden", async () => {
  const app = await openApp('/');
  await waitUntilDrawn(app);
  const crosshair = app.page.locator('#picker-dot');
  // Waiting for `hidden` also succeeds when there is no such element, so the crosshair has to be
  // seen first for the later wait to mean anything.
  await crosshair.waitFor({ state: 'visible' });
  await request(app, '+favs');
  await crosshair.waitFor({ state: 'hidden' });
  await app.close();
});

test('the button back takes back a screen that is still loading', async () => {
  const app = await openApp('/');
  await waitUntilDrawn(app);
  await app.page.evaluate(async () => {
    const { broadcast, mobileUtils, plugins } = K as unknown as typeof import('@kovraCore');
    broadcast.emit('rqstOpen', 'colors');
    // Called in the same turn as the request, before the plugin can have loaded. Waiting for the
    // load afterwards gives a plugin that opens in spite of it the chance to show up in the
    // result.
    mobileUtils.onAndroidBackButton();
    await plugins.colors.load();
  });
  expect(await openPanes(app)).toBe('');
  await app.close();
});

test('no control of a phone that lies on its side is under its camera or rounded corners', async () => {
  const insetPx = 47;
  // Sets the insets that the page's CSS gets from `env(safe-area-inset-…)`. They come through the
  // DevTools protocol, so this needs Chromium.
  const cutOut = async (page: Page) => {
    const devtools = await page.context().newCDPSession(page);
    const insets = { left: insetPx, right: insetPx, bottom: 21 };
    await devtools.send('Emulation.setSafeAreaInsetsOverride', { insets });
  };
  const lying = { context: { viewport: { width: 844, height: 390 } } };
  const app = await openApp('/', 'phone', cutOut, lying);
  await waitUntilDrawn(app);
  const findHidden = () =>
    app.page.evaluate((insetPx) => {
      const found = new Set<string>();
      // Both columns lie 5 px inside an inset: at a width of 844 they are x = 42 and x = 802. Each
      // is probed every 10 px from top to bottom.
      for (const x of [insetPx - 5, innerWidth - insetPx + 5]) {
        for (let y = 5; y < innerHeight; y += 10) {
          // The menu's cross takes taps all over the map.
          const control = document.elementFromPoint(x, y)?.closest('button:not(.closing-x), input');
          // The start of the markup is enough to recognise the control when the test fails, and
          // the set keeps one entry for a control that is hit at several heights.
          if (control) found.add(control.outerHTML.slice(0, 100));
        }
      }
      return [...found];
    }, insetPx);
  // Without the buttons in the document the first check would pass on an empty map.
  await app.page.waitForSelector('#plugin-mobile-ui.open', { state: 'attached' });
  await expect.poll(findHidden).toEqual([]);
  for (const ident of ['settings', 'detail', 'menu', 'search'] as const) {
    await request(app, `+${ident}`);
    await app.page.waitForSelector(`#plugin-${ident}.open`);
    await expect.poll(findHidden, { message: ident }).toEqual([]);
    // Called for its closing, so that the next screen is measured alone.
    await openPanes(app);
  }
  await app.close();
});

const smallLying = { context: { viewport: { width: 568, height: 320 } } };

test('every round button is in reach on the smallest phone that lies on its side', async () => {
  const app = await openApp('/#?rainAccu,50.0,10.0,5', 'phone', undefined, smallLying);
  await waitUntilDrawn(app);
  await app.page.waitForSelector('[data-plugin="bottom-controls-mobile"] .open');
  const buttons = app.page.locator('#plugin-mobile-ui button:visible');
  // `all()` below does not wait but takes the buttons of that moment, so their number has to be
  // settled first.
  await expect.poll(() => buttons.count()).toBe(5);
  for (const button of await buttons.all()) await button.click({ trial: true });
  await app.close();
});

test('where a panel takes the place of the time bar, the round buttons stand right above it', async () => {
  const app = await openApp('/#?topoMap,50.0,10.0,5', 'phone');
  const panel = app.page.locator('[data-plugin="bottom-below-controls-mobile"] .open');
  const menu = app.page.locator('#plugin-mobile-ui').getByRole('button', { name: 'Menu' });
  await panel.waitFor();
  // From the lower edge of the button to the upper edge of the panel: a button at y = 600 that is
  // 44 high and a panel at 660 give 16.
  const readGap = async () => {
    const [{ y, height }, { y: top }] = [(await menu.boundingBox())!, (await panel.boundingBox())!];
    return top - y - height;
  };
  await expect.poll(readGap).toBeLessThan(20);
  await app.close();
});

test('a forecast higher than a phone that lies on its side can be scrolled from its first to its last row', async () => {
  const app = await openApp('/#/50.000/10.000/airgram', 'phone', undefined, smallLying);
  const names = app.page.locator('#plugin-detail .legend:not(.narrow) .legend-item');
  await names.last().waitFor();
  // A trial click scrolls its target into view. Going to the last row and then back to the first
  // needs scrolling that works in both directions.
  for (const name of [names.last(), names.first()]) await name.click({ trial: true });
  await app.close();
});

test('what lies near the place of a high forecast stays clear of the search', async () => {
  const app = await openApp('/#/50.000/10.000/airgram', 'phone', undefined, smallLying);
  const bubble = app.page.locator('#plugin-detail .nearby button').first();
  // Only `attached`, because the button may well be invisible at this size.
  await bubble.waitFor({ state: 'attached' });
  await app.page.setViewportSize({ width: 390, height: 650 });
  const isBelowSearch = () =>
    bubble.evaluate((bubble) => {
      const search = document.querySelector('[data-plugin="search-input"]')!;
      return bubble.getBoundingClientRect().top > search.getBoundingClientRect().bottom;
    });
  // The first value shows that at a height of 650 the button really would reach up to the search,
  // the second that it is hidden for that reason. At 844 there is room and it must appear.
  await expect.poll(async () => [await isBelowSearch(), await bubble.isVisible()]).toEqual([false, false]);

  await app.page.setViewportSize({ width: 390, height: 844 });
  await bubble.waitFor();
  await app.close();
});

test.each([
  ['station', 'LSGS', '**/obs/measurement/**'],
  ['airport', 'LSGS', '**/airports/adinfo/**'],
  ['webcams-detail', '94891', '**/webcams/v2.0/detail/**'],
  ['radiosonde', 'radiosonde-111822', '**/obs/measurement/**'],
] as const)('%s, coming late, leaves the map where its user has moved it', async (ident, id, address) => {
  const app = await openApp('/#?temp,48.530,12.162,8', 'desktop', (page) =>
    page.emulateMedia({ reducedMotion: 'reduce' }),
  );
  const { page } = app;
  await waitUntilDrawn(app);
  // Set up before the plugin is asked for, so that its data cannot arrive before the map has been
  // dragged.
  const release = await holdRequests(page, address);
  const readLongitude = () =>
    page.evaluate(() => (K as unknown as typeof import('@kovraCore')).map.map.getCenter().lng);
  await page.evaluate(
    ([ident, id]) =>
      (K as unknown as typeof import('@kovraCore')).broadcast.emit('rqstOpen', ident, {
        id,
        source: 'search',
      }),
    [ident, id] as const,
  );
  await page.locator(`#plugin-${ident}.open`).waitFor();
  // It makes way for a side pane.
  await page
    .locator('#map-container')
    .evaluate((map) => Promise.all(map.getAnimations().map(({ finished }) => finished)).then(() => {}));
  // Dragging to the left moves the centre east. At zoom 8 the world is 256 · 2^8 = 65536 px wide,
  // so 200 px are about 1.1 degrees: from 12.162 to roughly 13.26, well beyond the 12.5 asked for.
  await page.mouse.move(400, 300);
  await page.mouse.down();
  await page.mouse.move(200, 300, { steps: 5 });
  await page.mouse.up();
  await expect.poll(readLongitude).toBeGreaterThan(12.5);
  const titleBefore = await page.title();
  release();
  // The new title is the sign that the late data has been taken in. Only after that does the
  // second reading of the longitude say anything.
  await expect.poll(() => page.title()).not.toBe(titleBefore);
  expect(await readLongitude()).toBeGreaterThan(12.5);
  await app.close();
});
