/*
 * Plays a newcomer's first starts of the app on a phone and checks which introductory steps
 * appear, what they store and when they stay away. The tests hand openApp a preparation that
 * installs a fake host or holds back requests, and release those answers by hand, so that the
 * order of events is fixed and not left to chance. Outcomes are read from local storage, the calls
 * the host received and the DOM. Much of the state arrives late, so it is polled for.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { installFakeHost, readHostCalls } from '../../support/fakeHost';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests } from '../../support/holdRequests';
import { openApp, waitUntilDrawn } from '../../support/openApp';

type Core = typeof import('@kovraCore');

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap();
/**
 * Settings are stored as JSON under a prefixed key. A key not yet written reads as null and does
 * not throw, so this can be polled before the app has stored anything.
 */
const readSetting = (page: Page, key: string) =>
  page.evaluate((key) => JSON.parse(localStorage.getItem(`settings_${key}`) ?? 'null'), key);

test('a newcomer takes four steps though the account server answers late, and is greeted from then on', async () => {
  // A placeholder until prepare runs inside openApp and puts the real release function here.
  let answer = () => {};
  const prepare = async (page: Page) => {
    await installFakeHost(page, 'android', {
      'Device.getLanguageTag': { yield: { value: 'de-AT' } },
      'Geolocation.requestPermissions': { yield: { location: 'denied' } },
    });
    answer = await holdRequests(page, '**/api/info*');
  };
  const { page, close } = await openApp('/', 'phone', prepare, { firstRun: true });
  await press(page, 'mph');
  // The map above the sheet can be moved.
  const isMapAt = (y: number) => Boolean(document.elementFromPoint(200, y)?.closest('#map-container'));
  expect(await page.evaluate(isMapAt, 300)).toBe(true);
  expect(await findBarriers(page, '#plugin-onboarding')).toEqual([]);
  await press(page, 'Set units');
  // Keys and screen readers follow from step to step.
  await page.locator('#plugin-onboarding [role="dialog"]:focus').waitFor();
  await press(page, 'Continue');
  await press(page, 'Boating');
  // Released only after two steps are done and Boating is chosen. The late answer must bring the
  // steps to four without losing that choice, which the stored interests confirm further down.
  answer();
  await page.locator('.dots[aria-valuemax="4"]').waitFor();
  expect(await findBarriers(page, '#plugin-onboarding')).toEqual([]);
  // "Other" is pressed twice and so ends up unselected: only boating and aviation are stored.
  for (const name of ['Other', 'Aviation', 'Other', 'Save', "Don't allow"]) await press(page, name);
  await page.locator('#plugin-onboarding').waitFor({ state: 'detached' });

  const keys = [
    'metric_wind',
    'locationPermissionsGranted',
    'userInterests',
    'consent',
    'onboardingFinished',
  ];
  await expect
    .poll(() => Promise.all(keys.map((key) => readSetting(page, key))))
    .toMatchObject(['mph', true, ['boating', 'aviation'], { analytics: false, explicit: true }, true]);
  const readReminders = () =>
    readHostCalls(page, 'KovraLocalNotificationPlugin.registerRetentionNotification');
  await expect.poll(readReminders).toHaveLength(1);
  const reminders = await readReminders();
  const [{ marketingId }] = reminders as [{ marketingId: string }];
  // The variant of the reminder is not fixed, so the expected link is derived from the one
  // received: LAYERS leads to /menu, another has no link.
  expect(reminders).toMatchObject([
    { deepLink: marketingId === 'LAYERS' ? '/menu' : null, showAfter: 86_400 },
  ]);

  await page.reload();
  await page.locator('#plugin-startup-weather .now').waitFor();
  expect(await page.locator('#plugin-onboarding').count()).toBe(0);
  await close();
});

test('the first steps cover no form that the newcomer fills in meanwhile, and come at the next start', async () => {
  let sendCode = () => {};
  // With the plugin's code held back the app starts, but its first steps cannot open until
  // sendCode is called.
  const holdCode = async (page: Page) => {
    sendCode = await holdRequests(page, '**/plugins/onboarding-*.js');
  };
  const { page, close } = await openApp('/', 'phone', holdCode, { firstRun: true });
  await page.waitForFunction(() => 'broadcast' in K);
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstOpen', 'login'));
  await page.locator('#plugin-login.open').waitFor();
  sendCode();
  // The plugin must have loaded before the next check, as "not open" would prove nothing while its
  // code is still held.
  await page.waitForFunction(() => (K as unknown as Core).plugins.onboarding.isLoaded);
  expect(await page.evaluate(() => (K as unknown as Core).plugins.onboarding.isOpenOrOpening)).toBe(false);
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstClose', 'login'));
  // A reload starts from the current address, so the login has to be gone from it first.
  await expect.poll(() => page.url()).not.toContain('login');
  await page.reload();
  await page.getByText('Set up your units').waitFor();
  await close();
});

test('an iPhone where no consent is needed has two steps, and none from the sixth start on', async () => {
  const prepare = async (page: Page) => {
    await installFakeHost(page, 'ios');
    await page.route('**/api/info*', (route) => route.fulfill({ json: { auth: false, userInfo: {} } }));
  };
  const { page, close } = await openApp('/', 'phone', prepare, { firstRun: true });
  await press(page, 'Set units');
  await page.getByText('Tell us about yourself').waitFor();
  expect(await page.locator('.dots span').count()).toBe(2);

  // Nobody has finished the steps here. With five sessions counted, the reload is the sixth start,
  // and the app marks the onboarding as finished by itself.
  await page.evaluate(() => (K as unknown as Core).store.set('sessionCounter', 5));
  await page.reload();
  await page.locator('#plugin-startup-weather, #plugin-location-permission').first().waitFor();
  await expect.poll(() => readSetting(page, 'onboardingFinished')).toBe(true);
  expect(await page.locator('#plugin-onboarding').count()).toBe(0);
  await close();
});

test("the position's explainer answers everybody, and takes a pane only to show itself", async () => {
  const app = await openApp('/', 'phone', (page) =>
    installFakeHost(page, 'android', {
      'KovraServicesPlugin.getLocationPermissions': { yield: { status: 'notDetermined' } },
      'Geolocation.getCurrentPosition': { yield: { coords: { latitude: 47, longitude: 8 } } },
    }),
  );
  const { page } = app;
  await waitUntilDrawn(app);
  // Clears the stored grant before asking, so that no earlier answer counts. A rejection becomes
  // the word 'refused', so that both outcomes can be compared as plain values.
  const ask = () =>
    page.evaluate(() => {
      const { geolocation, store } = K as unknown as Core;
      store.set('locationPermissionsGranted', false);
      return geolocation.getGPSlocation().then(
        ({ lat }) => lat,
        () => 'refused',
      );
    });

  // Two callers wait for one pane. They are not awaited yet, since they settle only once it is
  // closed, and then both must be refused.
  const abandoned = Promise.all([ask(), ask()]);
  await page.locator('#plugin-location-permission.open').waitFor();
  expect(await findBarriers(page, '#plugin-location-permission')).toEqual([]);
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstClose', 'location-permission'));
  expect(await abandoned).toEqual(['refused', 'refused']);

  const asked = ask();
  await press(page, "Don't show again");
  expect(await asked).toBe('refused');

  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstOpen', 'settings'));
  await page.locator('#plugin-settings.open').waitFor();
  // After "Don't show again" the question goes past the explainer to the host, which yields
  // latitude 47, and the open settings keep their pane.
  expect(await ask()).toBe(47);
  expect(await page.locator('#plugin-settings.open').count()).toBe(1);
  await app.close();
});
