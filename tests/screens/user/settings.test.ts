/*
 * Drives the settings and data panes as a user would, then checks that choices take effect,
 * persist and reach the rest of the app. Clicks and selections go through the page's accessible
 * names, while `page.evaluate` reads the running core through the global `K`. The second test
 * replaces the device's native side with a fake host, whose scripted answers decide what succeeds,
 * fails or never replies. The steps within a test build on each other, so their order matters.
 * `app.complaints` gathers what went wrong along the way and is checked near the end.
 */
import type { Page } from 'playwright';
import { expect, inject, test } from 'vitest';
import { installFakeHost, readHostCalls } from '../../support/fakeHost';
import { findBarriers } from '../../support/findBarriers';
import { openApp, waitUntilDrawn } from '../../support/openApp';

/**
 * Only a type, so nothing of the core is loaded into the test process. Callbacks given to
 * `page.evaluate` run in the browser, where `K` is cast to this type.
 */
type Core = typeof import('@kovraCore');

/**
 * Without `exact`, Playwright matches substrings regardless of case, and "Delete" would also find
 * "Delete all my data from this device".
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Looks for the unit only inside the group of its quantity, and by its whole name, because a short
 * one such as "in" is part of many other names.
 */
const chooseUnit = (page: Page, quantity: string, unit: string) =>
  page
    .getByRole('group', { name: quantity, exact: true })
    .getByRole('button', { name: unit, exact: true })
    .click();

test('what is chosen shows at once, and is there again after a restart', async () => {
  const app = await openApp('/#?temp,50.0,14.0,5');
  const { page } = app;
  await waitUntilDrawn(app);
  await page.tap('[data-ref="mobileHamburgerMenu"]');
  await page.getByTestId('settings').tap();

  await chooseUnit(page, 'Temperature', '°F');
  await expect.poll(() => page.locator('.metric-legend').first().textContent()).toContain('°F');
  await chooseUnit(page, 'Rain', 'in');
  await page.getByLabel('Time format').selectOption('12h');
  await page.getByRole('checkbox', { name: 'elevation' }).tap();
  await press(page, 'Fast');
  await press(page, 'Start-up layer and location');
  await page.getByLabel('Start-up location').selectOption('Use last location');
  await page.getByLabel('Start-up zoom level').selectOption({ label: '7' });
  await page.getByLabel('Start-up layer', { exact: true }).selectOption('Use last overlay');
  // The overlay named here comes from the address the app was opened with, not from a choice made
  // in the settings.
  await page.getByText('Saved overlay: Temperature (ECMWF)').waitFor();
  await press(page, 'Location forecast preferences');
  await page.getByRole('checkbox', { name: 'Always open' }).tap();
  await page.getByLabel('Model:').selectOption('GFS');
  await page.getByLabel('Display:').selectOption('Airgram');
  expect(await findBarriers(page)).toEqual([]);
  expect(await page.getByText('Notifications preferences').count()).toBe(0);

  // Choosing a language reloads the page. The wait for `load` is set up before the selection, so
  // that a quick reload can't slip past it.
  await Promise.all([page.waitForEvent('load'), page.getByLabel('Language').selectOption('Deutsch')]);
  await page.getByLabel('Sprache (language)').waitFor();

  // Leaving for a blank page ends the running app, so what follows is a full start. The address
  // used then names neither overlay nor position, so both must come from what was stored.
  await page.goto('about:blank');
  await page.goto(inject('appUrl'));
  await waitUntilDrawn(app);
  const readChoices = () =>
    page.evaluate(() => {
      const { store, metrics, map, format } = K as unknown as Core;
      const { lat, lng } = map.map.getCenter();
      return {
        view: [store.get('overlay'), Math.round(lat), Math.round(lng), map.map.getZoom()],
        units: [metrics.temp.metric, metrics.rain.metric, metrics.snow.metric],
        hour: format.getHoursFunction()(15, 0),
        others: [store.get('showPickerElevation'), store.get('animationSpeed')],
      };
    });
  // Zoom 7 is the start-up choice and replaces the 5 of the first address, while 50 and 14 are the
  // last location. Snow was never touched: its "cm" shows that inches for rain leave it alone. The
  // hour 15:00 reads "3:00 PM" because of the 12h choice.
  await expect.poll(readChoices).toEqual({
    view: ['temp', 50, 14, 7],
    units: ['°F', 'in', 'cm'],
    hour: '3:00 PM',
    others: [true, 'fast'],
  });
  // Asks for a forecast without naming model or display, so the address awaited next can get
  // "gfs/airgram" only from the preferences set above.
  await page.evaluate(() =>
    (K as unknown as Core).broadcast.emit('rqstOpen', 'detail', { lat: 50, lon: 14 }),
  );
  await page.waitForURL(/gfs\/airgram/);
  expect(app.complaints).toEqual([]);
  await app.close();
});

// Each row pairs a platform with the label of its cure, the host method that the cure must call,
// and the host call that is refused during the deletion.
test.each([
  ['android', 'Open device settings', 'openSettings', 'Preferences.remove'],
  ['ios', 'Open application settings', 'openApplicationSettings', 'KovraBackupPlugin.clearBackup'],
] as const)(
  'on %s problems lead to their cure, and a deletion that fails says so',
  async (platform, label, method, removal) => {
    const app = await openApp('/#/settings?wind,50.0,14.0,5', 'phone', (page) =>
      installFakeHost(page, platform, {
        'KovraServicesPlugin.getAppIcon': { yield: { iconName: 'hiking' } },
        'KovraServicesPlugin.setAppIcon': { refuse: {} },
        // A write that succeeds would mend the cloud's problem.
        'KovraCloudKitPlugin.set': 'silent',
        [removal]: { refuse: {} },
      }),
    );
    const { page } = app;
    await waitUntilDrawn(app);
    // Both problems are put in by hand: one will be cured, the other closed by the user.
    await page.evaluate(() => {
      const { add } = (K as unknown as Core).showableErrorsService;
      add({ errorId: 'LOC_1', category: 'location' });
      add({ errorId: 'ICLOUD_25', category: 'iCloud' });
    });
    const location = page.getByRole('region', { name: 'Location services are disabled' });
    await location.getByRole('button', { name: label }).tap();
    await expect.poll(() => readHostCalls(page, `KovraServicesPlugin.${method}`)).toHaveLength(1);
    // The new answer is in place before the app hears that it is active again. The other way
    // round, it could ask while the old answer still stood.
    await page.evaluate(() => {
      fakeHost.answers['KovraServicesPlugin.isGpsEnabled'] = { yield: { status: 'authorized' } };
      fakeHost.emit('App', 'appStateChange', { isActive: true });
    });
    await location.waitFor({ state: 'detached' });
    // Its only button closes it.
    await page.getByRole('region', { name: 'iCloud is full' }).getByRole('button').tap();
    // Only the iCloud problem is stored as closed. The location problem went away by being cured,
    // which must not count as closing it.
    await expect
      .poll(() => page.evaluate(() => localStorage.getItem('settings_closedErrors')))
      .toBe('["ICLOUD_25"]');
    // Turns the platform into the expected number of matches: 1 on Android, 0 on iOS.
    const onAndroid = Number(platform === 'android');
    await expect.poll(() => page.getByText('Battery usage is restricted').count()).toBe(onAndroid);
    await expect.poll(() => page.getByText('Notifications preferences').count()).toBe(onAndroid);

    await press(page, 'Customize Kovra App icon');
    await page.getByRole('button', { name: 'hiking', pressed: true }).waitFor();
    await press(page, 'boating');
    await page.getByRole('button', { name: 'boating', pressed: true }).waitFor();
    expect(await findBarriers(page)).toEqual([]);
    // The host refuses `setAppIcon`, so a complaint is expected here, and this test can't ask for
    // an empty list as the others do.
    await expect.poll(() => app.complaints.join()).toContain('Unable to change app icon');

    // Read before the deletion, to compare with what is left after it.
    const deviceId = await page.evaluate(() => localStorage.getItem('UUID'));
    await press(page, 'Delete all my data from this device');
    // The confirmation takes five presses. Each one waits until a button named exactly "Delete"
    // can be clicked.
    for (let count = 0; count < 5; count++) await press(page, 'Delete');
    const failure = page.getByRole('alert').filter({ hasText: 'could not be deleted' });
    await failure.waitFor();
    expect(await findBarriers(page)).toEqual([]);
    expect(await page.getByText('All your data were deleted').count()).toBe(0);
    // Lifts the refusal, so that the retry offered by the alert can succeed. `removal` is handed
    // over as an argument because the callback runs in the page and can't see the test's
    // variables.
    await page.evaluate((removal) => delete fakeHost.answers[removal], removal);
    await Promise.all([page.waitForEvent('load'), failure.getByRole('button').tap()]);
    // After the retry the device keeps its identifier, but the list of closed errors is gone; a
    // missing key reads as `undefined`.
    expect(await page.evaluate(() => [localStorage.UUID, localStorage.settings_closedErrors])).toEqual([
      deviceId,
      undefined,
    ]);
    await app.close();
  },
);

test('the pane about the data follows the map, and tells the same times as the menu', async () => {
  const app = await openApp('/#/menu?wind,50.0,14.0,5', 'tablet');
  const { page } = app;
  const menuText = await page.locator('#plugin-menu .update', { hasText: '(ref ' }).innerText();
  // From a text such as "(ref 06Z) 08:05" this takes "06", "08" and "05"; `\D*` skips whatever
  // stands between the bracket and the time.
  const [, refHour, hour, minutes] = /\(ref (\d\d)Z\)\D*(\d+):(\d\d)/.exec(menuText)!;
  await page.locator('#plugin-menu').getByRole('button', { name: 'About these data' }).click();
  const pane = page.locator('#plugin-info');
  // `Number` drops a leading zero, so an hour of "08" in the menu is looked for as "8" in the
  // pane.
  await pane.getByText(`Next update expected at: ${Number(hour)}:${minutes},`).waitFor();
  const readHeadings = () => pane.locator('h3').allInnerTexts();
  await expect.poll(readHeadings).toEqual([expect.stringContaining('Updated'), 'Wind', 'ECMWF 9km']);
  expect(await pane.getByText('Reference time').innerText()).toContain(`T${refHour}:`);
  // `[^]*` also runs across line breaks, which a dot would not.
  await expect.poll(() => pane.innerText()).toMatch(/Update interval: 6 - 7 hrs[^]*ECMWF: This service/);

  // The second request lacks the option to show the overlay first and follows at once. The
  // headings expected below still begin with the overlay and end with the update, the reverse of
  // the order seen before.
  await page.evaluate(() => {
    const { store, broadcast } = K as unknown as Core;
    store.set('overlay', 'aqi');
    store.set('pois', 'firespots');
    broadcast.emit('rqstOpen', 'info', { displayOverlayInfoFirst: true });
    broadcast.emit('rqstOpen', 'info');
  });
  await expect
    .poll(readHeadings)
    .toEqual([
      'Air quality index',
      expect.stringMatching(/CAMS|IFS/),
      'Active fires',
      expect.stringContaining('Updated'),
    ]);
  await expect.poll(() => pane.innerText()).toContain('Generated using Copernicus');
  expect(await findBarriers(page)).toEqual([]);
  expect(app.complaints).toEqual([]);
  await app.close();
});
