/*
 * Sends the app to the background and back on a faked Android phone, with a page clock that can be
 * set ahead, and checks whether it goes on as it was, turns to the present and home, or starts
 * anew. Each step moves the clock before the host reports the app active, then reads the store and
 * the names heard on the broadcast. The clock's lead and those names are globals of the page, so
 * they do not outlast a reload.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { installFakeHost } from './support/fakeHost';
import { openApp, waitUntilDrawn } from './support/openApp';

type Core = typeof import('@kovraCore');

declare global {
  var heard: string[];
  /** Minutes by which the page's clock runs ahead. */
  var aheadMinutes: number;
}

const runClockAhead = (page: Page) =>
  page.addInitScript(() => {
    // Taken out before the replacement, which would otherwise call itself without end. Only
    // Date.now is shifted; new Date() and timers keep to the real time.
    const { now } = Date;
    globalThis.aheadMinutes = 0;
    Date.now = () => now() + aheadMinutes * 60_000;
  });

test('the app comes back from the background where people expect it', async () => {
  const app = await openApp('/#?rain,50.0,14.0,5', 'phone', async (page) => {
    await installFakeHost(page, 'android');
    await runClockAhead(page);
  });
  const { page } = app;
  await waitUntilDrawn(app);

  const pause = (minutes: number) =>
    page.evaluate((minutes) => {
      const { broadcast, store } = K as unknown as Core;
      // With zero put in first, any greater value afterwards was set by the resume itself.
      store.set('timestamp', 0);
      globalThis.heard = [];
      // An opening is noted under the screen asked for, so 'startup-weather' in the list means a
      // request to open it. Each pause adds one more listener, so a name can stand there several
      // times; ask only whether it is present.
      broadcast.listenAll((name, first) => heard.push(name === 'rqstOpen' ? String(first) : name));
      fakeHost.emit('App', 'appStateChange', { isActive: false });
      globalThis.aheadMinutes += minutes;
      fakeHost.emit('App', 'appStateChange', { isActive: true });
      return { isResumed: heard.includes('onResume'), isNow: store.get('timestamp') > 0 };
    }, minutes);

  expect(await pause(55)).toEqual({ isResumed: true, isNow: false });
  // Who wants no greeting at the start gets none when the phone leads home by itself.
  expect(await pause(61)).toEqual({ isResumed: true, isNow: true });
  await expect
    .poll(() => page.evaluate(() => (K as unknown as Core).store.get('mapCoords')?.lat))
    .toBeCloseTo(46.9, 0);
  expect(await page.evaluate(() => heard)).not.toContain('startup-weather');
  // One that they have called for is renewed.
  const line = page.locator('#plugin-startup-weather.open');
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('back2home'));
  await line.waitFor();
  await page.evaluate(() => {
    globalThis.heard = [];
    (K as unknown as Core).broadcast.emit('back2home', true);
  });
  await page.waitForFunction(() => heard.includes('startup-weather'));
  await page.evaluate(() => (K as unknown as Core).startup.hideStartupElements());
  await line.waitFor({ state: 'detached' });
  await page.evaluate(() => (K as unknown as Core).store.set('showWeather', true));
  expect(await pause(61)).toEqual({ isResumed: true, isNow: true });
  await page.waitForFunction(() => heard.includes('startup-weather'));

  // After hours, too, a look at a message or at the files of the phone costs nobody what is open.
  const form = page.locator('#plugin-report-issue textarea').first();
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstOpen', 'report-issue'));
  await form.fill('The wind');
  expect(await pause(59)).toEqual({ isResumed: true, isNow: false });
  // The two absences count separately: 59 and 30 minutes make 89, yet neither alone is long enough
  // to change anything.
  expect(await pause(30)).toEqual({ isResumed: true, isNow: false });
  expect(await form.inputValue()).toBe('The wind');

  // Waiting starts before the pause, since the navigation may come while the pause is still being
  // evaluated.
  const reloaded = page.waitForEvent('framenavigated');
  // The new start may tear down the page in which this runs, so a rejection is expected here and
  // the result is not read.
  await pause(65).catch(() => {});
  await reloaded;
  // Only a fresh document reads zero: in the old one the pauses have added up to 55 + 61 + 61 + 59
  // + 30 + 65 = 331.
  await page.waitForFunction(() => globalThis.aheadMinutes === 0);
  // What was typed outlasts even the new start.
  await waitUntilDrawn(app);
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstOpen', 'report-issue'));
  await expect.poll(() => form.inputValue()).toBe('The wind');
  await app.close();
});

test('a notification or link that opens the app after hours leads to its place, not to the start', async () => {
  const app = await openApp('/#?rain,50.0,14.0,5', 'phone', async (page) => {
    await installFakeHost(page, 'android', {
      'PushNotifications.checkPermissions': { yield: { receive: 'granted' } },
    });
    await runClockAhead(page);
  });
  const { page } = app;
  await waitUntilDrawn(app);
  const openAfterHours = async (screen: string, plugin: string, event: string, payload: object) => {
    const reloaded = page.waitForEvent('load');
    await page.evaluate(
      ([plugin, event, payload]) => {
        // Each call ends in a reload that sets the lead back to zero, so the second one is 200
        // minutes ahead again, not 400.
        globalThis.aheadMinutes += 200;
        // The host tells of the tap before it tells that the app is active again.
        fakeHost.emit(plugin, event, payload);
        fakeHost.emit('App', 'appStateChange', { isActive: true });
      },
      [plugin, event, payload] as const,
    );
    await reloaded;
    await page.waitForSelector(`#plugin-${screen}.open`);
  };
  const data = { category: 'location', subcategory: 'cap', lat: 50.1, lon: 14.4 };
  await openAfterHours('cap-alerts-detail', 'PushNotifications', 'pushNotificationActionPerformed', {
    notification: { data },
  });
  await openAfterHours('airport', 'App', 'appUrlOpen', { url: '/LKPR' });
  await app.close();
});
