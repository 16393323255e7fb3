/*
 * Works through the debug screen on a tablet, its part for the native apps on a faked iOS host,
 * and the panel that calls up the cards of the start screen. The steps within a test build on each
 * other: the console is unlocked before its tabs are used, and an error is created before it is
 * looked up and deleted. Results are read from the page, from the app's own objects, from calls
 * noted by the fake host and from server answers.
 */
import { expect, test } from 'vitest';
import { installFakeHost, readHostCalls } from '../support/fakeHost';
import { findBarriers } from '../support/findBarriers';
import { openApp, waitUntilDrawn } from '../support/openApp';
import { createUser, signedInAs } from '../support/signIn';

type Core = typeof import('@kovraCore');

test('taps unlock the console, which shows errors, measures frames and hides the interface until Escape', async () => {
  const app = await openApp('/#/debug/testing', 'tablet');
  const { page } = app;
  const pane = page.locator('#plugin-debug');
  const tap = (name: string) => pane.getByRole('button', { name, exact: true }).click();
  const toggle = (name: string) => pane.getByRole('checkbox', { name }).click();
  await pane.getByText('Sweet, no errors reported').waitFor();
  await waitUntilDrawn(app);
  // The address asked for the testing tab; before the taps the screen falls back to the errors.
  await expect.poll(() => page.url()).toContain('#/debug/errors');
  const tapErrors = (count: number) =>
    pane.getByRole('button', { name: 'Errors' }).evaluate((button: HTMLElement, count) => {
      // All clicks happen in one go inside the page, so no delay between them can break up the
      // series.
      for (let i = 0; i < count; i++) button.click();
    }, count);
  await tapErrors(7);

  await tap('Testing');
  await tap('Create error');
  await page.waitForFunction(() =>
    (K as unknown as Core).errorLogger.sentErrors.some(({ msg }) => msg.includes('Test error')),
  );
  expect(await findBarriers(page, '#plugin-debug')).toEqual([]);

  await toggle('Performance overlay');
  await page.getByText('FPS now').waitFor();
  // void keeps the result of panBy from being sent back to the test.
  await page.evaluate(() => void (K as unknown as Core).map.map.engineMap.panBy([100, 0]));
  // The look-ahead turns down a reading that is still zero twice: "0.0 (0.0" does not match, while
  // "58.3 (60.0" does.
  await page.getByText(/FPS now: (?!0\.0 \(0\.0)/).waitFor();
  await toggle('Performance overlay');
  await page.getByText('FPS now').waitFor({ state: 'detached' });
  await tap('Errors');
  expect(await pane.locator('pre', { hasText: 'Test error' }).first().textContent()).toMatch(
    /Test error\n\t\t +at /,
  );
  await tap('Delete error messages');
  await pane.getByText('Sweet').waitFor();
  await tap('Minifests');
  await pane.getByRole('heading', { name: 'ecmwf', exact: true }).waitFor();

  /** Yields whether the press got through to the page. */
  const pressEscape = () =>
    page.evaluate(() => {
      let hasArrived = false;
      document.body.addEventListener('keydown', () => (hasArrived = true), { once: true });
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
      return hasArrived;
    });
  await tap('Media');
  await pane.getByRole('slider').fill('1');
  await pane.getByText('1 s / rotation').waitFor();
  const speed = await page.evaluate(
    () => (K as unknown as Core).store.get('promoControls').globeRotationSpeed,
  );
  expect(speed).toBeCloseTo(0.10472, 5);
  await toggle('Show labels');
  await toggle('Hide all GUI');
  await pane.waitFor({ state: 'detached' });
  const readDisplay = (selector: string) =>
    page
      .locator(selector)
      .first()
      .evaluate((node) => getComputedStyle(node).display);
  await expect
    .poll(() => Promise.all(['#bottom-wrapper', '.labels-layer'].map(readDisplay)))
    .toEqual(['none', 'none']);
  // The entries are evaluated from left to right. The first press is swallowed and brings the
  // interface back, which the display in the middle shows; the second has nothing left to undo and
  // reaches the page.
  expect([await pressEscape(), await readDisplay('#bottom-wrapper'), await pressEscape()]).toEqual([
    false,
    'flex',
    true,
  ]);
  await app.close();
});

test('staff test notifications: each tap reaches the server, the token stays out of the log, listeners go', async () => {
  const signIn = signedInAs(await createUser('kovra.example'));
  const info = { isRunning: false, deviceToken: 'secret-token', locationEntityId: crypto.randomUUID() };
  const printed: Promise<string>[] = [];
  let sentCount = 0;
  const { page, close } = await openApp('/#/debug/hostapps', 'phone', async (page) => {
    await signIn(page);
    await installFakeHost(page, 'ios', {
      'KovraNotificationLocationPlugin.getInfo': { yield: info },
      'KovraNotificationLocationPlugin.startUpdateService': { yield: { ...info, isRunning: true } },
      'Preferences.get': { yield: { value: null } },
    });
    page.on('console', (message) => {
      const values = Promise.all(message.args().map((value) => value.jsonValue()));
      // The values themselves are read, since the text of a message can shorten an object and so
      // hide a token deep inside it. Where they can no longer be read, the text has to do. Reading
      // takes time, so the promises are collected and awaited at the end.
      printed.push(values.then(JSON.stringify, () => message.text()));
    });
    page.on(
      'response',
      (answer) => void (answer.url().includes('/testNotification') && answer.ok() && sentCount++),
    );
  });
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).click();
  // Set up before the click, or a quick answer could slip by unseen.
  const stored = page.waitForResponse(
    (answer) => answer.request().method() === 'PUT' && answer.url().includes('/location/'),
  );
  await page.getByRole('checkbox', { name: 'StormNotification' }).click();
  await stored;
  await page.getByText('isRunning true').waitFor();
  await tap('Reload from BE');
  await page.getByText('"isTest": true').waitFor();
  // Waiting for the exact count after each tap shows that the second is sent as well and not
  // dropped as a repeat.
  for (const count of [1, 2]) {
    await tap('Send test notification');
    await expect.poll(() => sentCount).toBe(count);
  }
  await tap('Update location');
  await expect
    .poll(() => readHostCalls(page, 'KovraNotificationLocationPlugin.useCustomLocation'))
    .toEqual([{ lat: 0, lon: 0 }]);
  await tap('Test native storage');
  await page.getByText('wind: null temp: null rain: null snow: null').waitFor();
  expect(await findBarriers(page, '#plugin-debug')).toEqual([]);
  expect((await Promise.all(printed)).join()).not.toContain(info.deviceToken);

  // Each load of the tab asks the host once for the delivered notifications, so the number of
  // these calls tells how often it loaded.
  const countLoads = async () =>
    (await readHostCalls(page, 'PushNotifications.getDeliveredNotifications')).length;
  const before = await countLoads();
  await tap('Errors');
  await tap('Native apps');
  await expect.poll(countLoads).toBe(before + 1);
  await page.evaluate(() => fakeHost.emit('PushNotifications', 'pushNotificationReceived', { data: {} }));
  // One load came from returning to the tab and one from this event. A listener left over from the
  // first visit would add another and make it before + 3.
  await expect.poll(countLoads).toBe(before + 2);
  await close();
});

test('the test panel of the start screen outlives its hiding and opens each card', async () => {
  const app = await openApp('/#/startup-debug', 'phone');
  const { page } = app;
  await waitUntilDrawn(app);
  // The panel has to survive this, as its buttons are used right after.
  await page.evaluate(() => (K as unknown as Core).startup.hideStartupElements());
  // Pairs each button with something that only its card shows. No card is closed in between, so
  // each must also come up after the ones before it.
  for (const [name, card] of [
    ['1. Obsolete App', page.locator('#plugin-startup-promos.open .notice')],
    ['2. Live Alerts', page.getByText('A storm is close to you. Heavy rain likely')],
    ['3. Article', page.locator('#plugin-startup-articles.open')],
    ['4. Featured Promo', page.getByText('A test promotion')],
  ] as const) {
    await page.getByRole('button', { name }).click();
    await card.waitFor();
    expect(await findBarriers(page, '#search')).toEqual([]);
  }
  await page.locator('#plugin-startup-debug > .closing-x').click();
  await page.locator('#plugin-startup-debug').waitFor({ state: 'detached' });
  await app.close();
});
