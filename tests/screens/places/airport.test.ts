/*
 * Follows the airport pane through its reports, tabs, failures, read marks and notifications, on
 * phones and on a desktop. Most steps replace or hold answers of the server through routes, act on
 * the pane, and then read the page, the store or the recorded requests. Pages are opened through a
 * local wrapper that remembers them, so that they are closed after each test, also after one that
 * failed. Where an airport follows another, it is opened by a broadcast in the running page, since
 * a reload would drop the state under test.
 */
import type { Page } from 'playwright';
import { afterEach, expect, test } from 'vitest';
import type * as core from '../../../core/index';
import { dragFinger } from '../../support/dragFinger';
import { installFakeHost, readHostCalls } from '../../support/fakeHost';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests } from '../../support/holdRequests';
import { openApp, type OpenedApp } from '../../support/openApp';
import { createUser, signedInAs } from '../../support/signIn';

declare const K: typeof core;

const apps: OpenedApp[] = [];
// Taking everything out with splice also empties the list, so the next test doesn't close these
// pages again.
afterEach(() => Promise.all(apps.splice(0).map((app) => app.close())));

async function open(...order: Parameters<typeof openApp>) {
  const app = await openApp(...order);
  apps.push(app);
  return app;
}

const section = (page: Page, name: string) => page.getByRole('region', { name, exact: true });
/**
 * Opens the airport in the page that is already running, so the pane has to replace the one it
 * shows.
 */
const openAirport = (page: Page, id: string) =>
  page.evaluate((id) => K.broadcast.emit('rqstOpen', 'airport', { id }), id);

/**
 * Sees only what is requested after the call, so it has to be set up before the step of interest.
 * Paths come without their query but stay encoded.
 */
function recordPaths(page: Page) {
  const paths: string[] = [];
  page.on('request', (request) => paths.push(new URL(request.url()).pathname));
  return paths;
}

test('a pilot reads the reports, swipes through the tabs and sees the airport on the map', async () => {
  // Assigned in the callback that prepares the page, so that the requests of the start are
  // recorded too.
  let paths: string[] = [];
  const { page, complaints } = await open('/#/engm', 'phone', async (page) => {
    paths = recordPaths(page);
    await installFakeHost(page, 'android');
  });
  await section(page, 'METAR')
    .getByText(/^Wind .* QNH \d+hPa\.$/)
    .waitFor();
  await section(page, 'TAF').getByText('(AMENDED)').waitFor();
  await expect
    .poll(() => page.title())
    .toMatch(/^Kovra: engm \(OSL\) Oslo.*, METAR, TAF, NOTAM and weather forecast$/);
  // The third runway is closed.
  await expect.poll(() => section(page, 'Runways').locator('li').count()).toBe(4);
  expect(await findBarriers(page, '#plugin-airport')).toEqual([]);
  await page.getByRole('checkbox', { name: 'raw mode' }).tap();
  await section(page, 'TAF')
    .getByText(/^TAF AMD ENGM \d{6}Z/)
    .waitFor();
  // The pane has shown its reports, yet images and notices have not been asked for: they load when
  // their tabs come up.
  expect(paths.filter((path) => /airports\/(images|notams)/.test(path))).toEqual([]);

  const tab = (name: string) => page.getByRole('tab', { name });
  await tab('METAR').tap();
  // Set up before the swipe, or a quick answer could be missed.
  const tile = page.waitForResponse(/airports\/images/);
  await dragFinger(page, [60, 330], [330, 330]);
  expect((await tile).url()).not.toContain('token');
  const readColour = (name: string) => tab(name).evaluate((button) => getComputedStyle(button).color);
  // The finger has left that tab.
  await expect.poll(async () => (await readColour('METAR')) === (await readColour('NOTAM'))).toBe(true);
  expect(await findBarriers(page, '#plugin-airport')).toEqual([]);
  await page.getByRole('link', { name: 'Web pages' }).click();
  await expect
    .poll(() => readHostCalls(page, 'Browser.open'))
    .toMatchObject([{ url: expect.stringContaining('outside-page') }]);

  // The button switches: the first click puts the reports on the map and centres it at a longitude
  // within 0.05 of 11.1, the second takes them off again.
  await page.getByRole('button', { name: 'Show on map' }).click();
  await page.waitForFunction(() => K.store.get('poisTemporary') === 'metars');
  await expect.poll(() => page.evaluate(() => K.map.map.getCenter().lng)).toBeCloseTo(11.1, 1);
  await page.getByRole('button', { name: 'Show on map' }).click();
  await page.waitForFunction(() => K.store.get('poisTemporary') === 'empty');
  expect(complaints.filter((text) => /airport/i.test(text))).toEqual([]);
});

test('sections fail alone, a pull asks again, and late answers are dropped', async () => {
  const { page } = await open('/#/airport/LKPR', 'phone', (page) =>
    page.route(/airports\/(adinfo|taf)\//, (route) => route.fulfill({ status: 500 })),
  );
  await page.getByText('Error loading airport data').waitFor();
  await section(page, 'METAR').getByText(/QNH/).waitFor();
  await page.unrouteAll();
  // The answer succeeds but has a number where the report's text belongs; it must be treated like
  // a failed one and leave the earlier report in place.
  await page.route(/airports\/metar\//, (route) => route.fulfill({ json: { trend: [{ metar: 7 }] } }));
  // A pull that takes seconds counts for none, and each that counts brings the loader back for a moment.
  const indicator = page.locator('[role="tabpanel"]:not([inert]) .indicator');
  // The status may last too briefly for a poll to see, so the observer leaves a lasting mark on
  // the element. Its filter leaves that mark out, so writing it doesn't call the observer again.
  await indicator.evaluate((element) =>
    new MutationObserver(() => {
      if (element.dataset.status === 'dragging') element.dataset.hasCounted = 'true';
    }).observe(element, { attributeFilter: ['data-status'] }),
  );
  // Each round pulls anew by 260 pixels, until one has counted.
  await expect
    .poll(async () => {
      await dragFinger(page, [200, 300], [200, 560]);
      return indicator.getAttribute('data-has-counted');
    })
    .toBe('true');
  await page.getByText('Error loading METARs').waitFor();
  // What was on the screen stays, and doesn't pass for new.
  await section(page, 'METAR').getByText('Outdated').waitFor();
  expect(await section(page, 'METAR').getByText(/QNH/).count()).toBe(1);
  // Its route is open again, so the same pull brings the report that failed at the start.
  await section(page, 'TAF')
    .getByText(/^Issued/)
    .waitFor();
  await page.unrouteAll();

  // A server that doesn't find its notices has not said that there are none.
  await page.route(/airports\/notams\//, (route) => route.fulfill({ status: 404 }));
  await page.getByTestId('airport-tab-notam').tap();
  await page.getByText('Error loading NOTAMs').waitFor();
  await page.unrouteAll();
  await section(page, 'NOTAMS').getByRole('button', { name: 'Retry' }).tap();
  await page.getByRole('checkbox', { name: /CRANE/ }).waitFor();
  await page.getByTestId('airport-tab-metar').tap();

  // Three airports in a row: the answers for KJFK are held, the pane must already have dropped
  // Prague, and EDAH is opened before KJFK's answers are let go.
  const release = await holdRequests(page, /airports\/\w+\/KJFK/);
  const asked = page.waitForRequest(/metar\/KJFK/);
  await openAirport(page, 'KJFK');
  await asked;
  await expect.poll(() => page.locator('#plugin-airport').innerText()).not.toMatch(/Prague|Issued/);
  await openAirport(page, 'EDAH');
  await section(page, 'Helipads').getByText('H2').waitFor();
  const late = ['adinfo', 'metar'].map((name) => page.waitForResponse(new RegExp(`${name}/KJFK`)));
  release();
  // Waits for the whole bodies, so the check that follows can't pass merely because the late
  // answers were still on their way.
  await Promise.all(late.map(async (answer) => (await answer).finished()));
  await section(page, 'METAR').getByText('according to the forecast model').waitFor();
  expect(await page.locator('#plugin-airport').innerText()).not.toMatch(/JFK|Altimeter/);

  const paths = recordPaths(page);
  await openAirport(page, '../x?y');
  await page.getByText('We know of no airport with the code ../x?y').waitFor();
  // The slash and the question mark are encoded, so the odd code stays one segment of the path and
  // starts no query.
  expect(paths).toContain('/sandbox/data-node/airports/adinfo/..%2Fx%3Fy');
});

test("read marks reach the account's other device, and what comes from outside stays text", async () => {
  const user = await createUser();
  const first = await open('/#/airport/LKPR', 'desktop', signedInAs(user));
  // Two steps with the arrow key lead from the METAR tab to the notices, without a pointer.
  await first.page.getByTestId('airport-tab-metar').press('ArrowRight');
  await first.page.keyboard.press('ArrowRight');
  const crane = (page: Page) => page.getByRole('checkbox', { name: /CRANE/ });
  await crane(first.page).waitFor();
  expect(await findBarriers(first.page, '.notam')).toEqual([]);
  await crane(first.page).press('Space');
  await first.page.getByRole('checkbox', { name: /CRANE/, checked: true }).waitFor();
  await first.page.getByRole('button', { name: 'Add to Favorites' }).click();
  await first.page.getByRole('button', { name: 'Remove from Favorites' }).waitFor();
  expect(first.complaints).toEqual([]);
  await first.close();

  // Another page for the same user: the mark can only have come through the account.
  const { page } = await open('/#/airport/LKPR', 'phone', signedInAs(user));
  await page.getByTestId('airport-tab-notam').click();
  await page.getByRole('checkbox', { name: /CRANE/, checked: true }).waitFor();
  // Saving fails from here on, so the mark set next must be taken back and the user told.
  await page.route(/data\/notams\//, (route) => route.fulfill({ status: 500 }));
  await page.getByRole('checkbox', { name: /BIRD/ }).click();
  await page.getByText('Your change could not be saved.').waitFor();
  await page.getByRole('checkbox', { name: /BIRD/, checked: false }).waitFor();

  // Goes into the name, the body and the raw text of a notice, and must show up as these very
  // characters, without becoming an element.
  const markup = '<img src=x onerror=alert(1)>';
  await page.route(/airports\/notams\//, (route) =>
    route.fulfill({ json: [{ id: 1, raw: `A1/26 B) 1 C) PERM E) ${markup}`, body: markup }] }),
  );
  await page.route(/airports\/adinfo\//, (route) =>
    route.fulfill({
      json: { info: { id: 'LKTB', name: markup, lat: 49, lon: 16, home_link: 'javascript:alert(1)' } },
    }),
  );
  await openAirport(page, 'LKTB');
  await section(page, 'NOTAMS').getByText(markup).waitFor();
  await page.getByRole('checkbox', { name: 'raw mode' }).click();
  // In the raw text "A1/26 B) 1 C) PERM E) ..." only the field letters are set in bold; the text
  // after E) is not.
  await expect.poll(() => page.locator('.notam b:not(:empty)').allInnerTexts()).toEqual(['B)', 'C)', 'E)']);
  await page.getByTestId('airport-tab-runways').click();
  await page.getByRole('link', { name: 'Google Maps' }).waitFor();
  expect(await page.locator('img[src=x], a[href^=javascript]').count()).toBe(0);
});

test('a device is told of the next METAR once it has asked for it', async () => {
  const { page } = await open('/#/airport/EGLL', 'phone', (page) =>
    installFakeHost(page, 'android', {
      'PushNotifications.checkPermissions': { yield: { receive: 'granted' } },
    }),
  );
  const request = page.waitForRequest(
    (request) => request.method() === 'POST' && /notif.*metar/.test(request.url()),
  );
  await page.getByRole('button', { name: 'Notify me on METAR update' }).click();
  await page.waitForFunction(() => fakeHost.calls.some(({ method }) => method === 'register'));
  // The test plays the system's part: after the page has called register, it hands over the token
  // that the request must carry.
  await page.evaluate(() => fakeHost.emit('PushNotifications', 'registration', { value: 'token-1' }));
  // The time has the form used in the reports, day, hour and minute in UTC: 201150Z is the 20th at
  // 11:50.
  expect((await request).postDataJSON()).toEqual({
    checkLaterThan: expect.stringMatching(/^\d{6}Z$/),
    platform: 'android',
    deviceToken: 'token-1',
  });
  await page.getByText('Done! We will send you updated METAR once').waitFor();
});

test("the airport's map has its buttons in the user's language", async () => {
  // Only the browser's locale is German; no language is stored, so the app has to follow the
  // browser.
  const german = { context: { locale: 'de-DE' } };
  const { page } = await open('/#/airport/EGLL', 'desktop', undefined, german);
  await page.getByTestId('airport-tab-runways').click();
  const buttons = page.locator('#plugin-airport .tessera-control-zoom a');
  const readNames = () =>
    buttons.evaluateAll((list) => list.map((button) => button.getAttribute('aria-label')));
  await expect.poll(readNames).toEqual(['Vergrößern', 'Verkleinern']);
});
