/*
 * Runs the app's core in a phone's page against a fake host, and checks what the two hand each
 * other: settings, backups, notifications, links and problems. A test gives the host its answers
 * by plugin and method before the page opens, acts through the global core, and then reads the
 * calls that the host has recorded. Answers can be replaced and events emitted while a test runs.
 * Where a test empties the record, what it reads afterwards stems from the later steps alone.
 */
import type { Page } from 'playwright';
import { describe, expect, test } from 'vitest';
import { installFakeHost, type HostAnswer } from './support/fakeHost';
import { holdRequests } from './support/holdRequests';
import { openCore, startCore } from './support/openCore';
import { createUser, signedInAs } from './support/signIn';

const openOnHost = (platform: 'android' | 'ios', answers: Record<string, HostAnswer> = {}) =>
  openCore('phone', (page) => installFakeHost(page, platform, answers));

/**
 * Creates an account over HTTP and passes the answer to the core's login handler, so the page ends
 * up signed in without any form. The random name keeps accounts of repeated runs from colliding.
 */
const register = (page: Page) =>
  page.evaluate(async () => {
    const username = `user${crypto.randomUUID()}`;
    const data = {
      username,
      email: `${username}@example.com`,
      password: 'Password1',
      passwordConfirm: 'Password1',
    };
    const answer = await core.http.post(`${core.servers.account}/api/register`, { data });
    await core.user.handleLoginResponse(answer as never, 'email');
  });

/**
 * Yields the options of the matching calls in the order in which they were made. The two names go
 * in as an argument, because a function that runs in the page can't see the variables of the test.
 */
const readCalls = (page: Page, plugin: string, method: string) =>
  page.evaluate(
    ([plugin, method]) =>
      fakeHost.calls
        .filter((call) => call.plugin === plugin && call.method === method)
        .map((call) => call.options),
    [plugin, method] as const,
  );

// The names of the tests below continue this one as a sentence.
describe("the phone's host", () => {
  test('keeps nothing of the account after a sign-out, though its cloud never answers', async () => {
    const { page, close } = await openOnHost('ios', { 'KovraCloudKitPlugin.delete': 'silent' });
    await register(page);
    const result = await page.evaluate(async () => {
      const deviceId = core.device.getDeviceID();
      await core.userFavs.add({ type: 'fav', title: 'Home', lat: 50, lon: 14 });
      core.store.set('startUp', 'last');
      core.store.set('hourFormat', '12h');
      let reloads = 0;
      // Without the app's own listeners the request to reload is merely counted. A real reload
      // would end this script and lose the counter.
      core.broadcast.offAll();
      core.broadcast.on('reloadMobileApp', () => reloads++);
      fakeHost.calls.length = 0;
      await core.user.logout();
      // What still comes in or is written when the page is left.
      core.store.set('hourFormat', '24h');
      document.dispatchEvent(new Event('visibilitychange'));
      // Gives delayed writes more than two seconds to turn up, so that one which slips through
      // after the sign-out is seen in the keys below.
      await core.utils.wait(2200);
      return {
        reloads,
        hasSameId: JSON.parse(localStorage.UUID) === deviceId,
        keys: Object.keys(localStorage),
        databases: (await indexedDB.databases()).map(({ name }) => name),
      };
    });
    // The arrays have to match in full, so a single further key or a database left behind fails
    // the test. The device's id is the one thing that outlives the account.
    expect(result).toMatchObject({ reloads: 1, hasSameId: true, keys: ['UUID'], databases: [] });
    const removed = (await readCalls(page, 'KovraNativeStorage', 'remove')) as { key: string }[];
    const keys = removed.map(({ key }) => key);
    expect(keys).toEqual(expect.arrayContaining(['user', 'userToken', 'authHash', 'favs', 'metric_temp']));
    expect(keys).not.toContain('UUID');
    expect(await readCalls(page, 'KovraWatchPlugin', 'sendDataToWatch')).toContainEqual({
      key: 'authHash',
      value: 'null',
    });
    const methods = await page.evaluate(() =>
      fakeHost.calls.filter(({ plugin }) => plugin === 'KovraNativeStorage').map(({ method }) => method),
    );
    // Looks at the calls from the first removal on: a later set would bring a setting back, such
    // as the 24h written after the sign-out. The keys checked above prove that there is a removal,
    // so indexOf doesn't yield -1.
    expect(methods.slice(methods.indexOf('remove'))).not.toContain('set');
    await close();
  });

  test('gets each changed setting once, and problems of its cloud concern only who has a watch', async () => {
    const { page, close } = await openCore('phone', async (page) => {
      // The cloud refuses each write from the start, but no watch is paired yet. The request for
      // the place is left without an answer, so no country can change the settings during the
      // test.
      await installFakeHost(page, 'ios', {
        'KovraCloudKitPlugin.set': { refuse: { code: '25' } },
        'KovraWatchPlugin.isPaired': { yield: { value: false } },
      });
      // A country brings its habits, whenever it is known.
      await page.route('**/services/umisteni*', () => {});
    });
    const readWrites = () => readCalls(page, 'KovraNativeStorage', 'set');
    // The first writes end with the favourites.
    await expect.poll(readWrites).toContainEqual({ key: 'favs', value: '[]' });
    await page.evaluate(() => {
      fakeHost.calls.length = 0;
      // Three changes within one task must reach the host as one write with the last value. It is
      // JSON text, hence the inner quotes in '"12h"'.
      for (const format of ['12h', '24h', '12h'] as const) core.store.set('hourFormat', format);
    });
    await expect.poll(readWrites).not.toEqual([]);
    expect(await readWrites()).toEqual([{ key: 'hourFormat', value: '"12h"' }]);
    const readProblems = () =>
      page.evaluate(() => core.store.get('unresolvedErrors').map(({ errorId }) => errorId));
    expect(await readProblems()).toEqual([]);

    // The void keeps the result of the call from being sent back to the test.
    const change = (format: '12h' | '24h') =>
      page.evaluate((format) => void core.store.set('hourFormat', format), format);
    // From here on the same refusal matters: code 25 comes back as ICLOUD_25 after the next
    // change. Once the cloud accepts a write, the problem has to vanish by itself.
    await page.evaluate(() => (fakeHost.answers['KovraWatchPlugin.isPaired'] = { yield: { value: true } }));
    await change('24h');
    await expect.poll(readProblems).toEqual(['ICLOUD_25']);
    await page.evaluate(() => (fakeHost.answers['KovraCloudKitPlugin.set'] = {}));
    await change('12h');
    await expect.poll(readProblems).toEqual([]);
    await close();
  });

  test('shows the habits of a country in its widgets, and the app knows them before it hears of the place', async () => {
    const body = JSON.stringify({ ll: [40.7, -74], country: 'US', city: 'New York' });
    const { page, close } = await openCore('phone', async (page) => {
      await installFakeHost(page, 'ios');
      await page.route('**/services/umisteni*', (route) =>
        route.fulfill({ body, contentType: 'application/json' }),
      );
    });
    const readWidgets = async () => {
      const entries = (await readCalls(page, 'KovraNativeStorage', 'set')) as {
        key: string;
        value: string;
      }[];
      return Object.fromEntries(entries.map(({ key, value }) => [key, value]));
    };
    const habits = { hourFormat: '"12h"', metric_temp: '"°F"' };
    await expect.poll(readWidgets).toMatchObject(habits);

    // The route added last is asked first, so this one hides the answer above and leaves the
    // request pending. After the reload, the habits can't come from the network.
    await page.route('**/services/umisteni*', () => {});
    await page.reload();
    await startCore(page);
    // Read once and without polling, because the format has to be there as soon as the core has
    // started.
    expect(await page.evaluate(() => core.store.get('hourFormat'))).toBe('12h');
    await expect.poll(readWidgets).toMatchObject(habits);
    await close();
  });

  test('gives a lost storage back', async () => {
    // The backup carries the counter 5 while the host reports 7, and the page starts with no
    // settings of its own.
    const backup = JSON.stringify({ settings_hourFormat: '"12h"', settings_appLocalStorageCounter: '5' });
    const { page, close } = await openOnHost('ios', {
      'KovraBackupPlugin.syncCounter': { yield: { backup, nativeCounter: 7 } },
    });
    // The host is asked to reload the app once the backup has been written, so the storage is read
    // after that call. The counter must have caught up with the host's 7, and may be higher if
    // something was stored since.
    await expect.poll(() => readCalls(page, 'KovraBackupPlugin', 'reloadApp')).toHaveLength(1);
    const stored = await page.evaluate(() => [
      localStorage.settings_hourFormat,
      Number(localStorage.settings_appLocalStorageCounter) >= 7,
    ]);
    expect(stored).toEqual(['"12h"', true]);
    await close();
  });

  test('keeps its copies of the settings while the page has no room for them', async () => {
    const settings = { settings_hourFormat: '"12h"' };
    const backup = JSON.stringify({ settings_appLocalStorageCounter: '7', ...settings });
    const { page, close } = await openCore('phone', async (page) => {
      // Both sources, the backup and the old storage, offer the same setting, and the page can
      // store it from neither.
      await installFakeHost(page, 'ios', {
        'KovraBackupPlugin.syncCounter': { yield: { backup, nativeCounter: 7 } },
        'KovraMigrationPlugin.lastMigration': { yield: { result: 0 } },
        'KovraMigrationPlugin.findOldLocalStorage': { yield: { result: true } },
        'KovraMigrationPlugin.getOldLocalStorageData': { yield: settings },
      });
      await page.addInitScript(() => {
        // Keeps the real method, so that the other keys are still stored. The replacement is a
        // plain function and not an arrow, because it needs the storage on which it was called as
        // its this.
        const { setItem } = Storage.prototype;
        Storage.prototype.setItem = function (key, text) {
          if (key === 'settings_hourFormat') throw new DOMException('full', 'QuotaExceededError');
          setItem.call(this, key, text);
        };
      });
    });
    await expect.poll(() => readCalls(page, 'KovraServicesPlugin', 'logError')).toHaveLength(1);
    // A change, which would be handed to the host as the newest copy.
    await page.evaluate(() => core.store.set('startUp', 'last'));
    // Lets work that the change has queued run before the calls are read. Otherwise a copy handed
    // over late would go unnoticed.
    await page.evaluate(() => core.utils.wait(0));
    const methods = await page.evaluate(() =>
      fakeHost.calls
        .filter(({ plugin }) => /^Kovra(Backup|Migration)Plugin$/.test(plugin))
        .map(({ method }) => method),
    );
    // These four merely ask. Any further call to the two plugins, such as one that hands over a
    // new backup, would make the list longer and fail. It is sorted because the order of the calls
    // doesn't matter here.
    expect(methods.sort()).toEqual([
      'findOldLocalStorage',
      'getOldLocalStorageData',
      'lastMigration',
      'syncCounter',
    ]);
    // By this number the host knows at the next start that its backup is the newer one.
    expect(await page.evaluate(() => Number(localStorage.settings_appLocalStorageCounter ?? 0))).toBe(0);
    await close();
  });

  test('hands each notification over once and soon, also while the server stalls', async () => {
    const { page, close } = await openOnHost('android', {
      'PushNotifications.checkPermissions': { yield: { receive: 'granted' } },
    });
    await holdRequests(page, '**/notif/v1/interactions/*');
    const tokens = await page.evaluate(async () => {
      const { registerDevice } = core.pushNotifications;
      // Two overlapping attempts share the single registration event below, and a third one made
      // afterwards has to get the token too.
      const attempts = [registerDevice(), registerDevice()];
      // Gives the attempts time to ask for the permission and to listen, before the event is
      // emitted.
      await core.utils.wait(50);
      fakeHost.emit('PushNotifications', 'registration', { value: 'push token' });
      const push = {
        body: 'In 20 minutes',
        data: { category: 'location', channelId: 'storms' },
      };
      // Those of a burst come within one millisecond.
      Date.prototype.getUTCMilliseconds = () => 999;
      // Both are emitted in one go with the clock's milliseconds fixed at 999, so an id that rests
      // on the time alone would be the same for both.
      for (const title of ['Storm', 'Rain'])
        fakeHost.emit('PushNotifications', 'pushNotificationReceived', { ...push, title });
      return [...(await Promise.all(attempts)), await registerDevice()];
    });
    expect(tokens).toEqual(['push token', 'push token', 'push token']);
    const readShownIds = async () =>
      ((await readCalls(page, 'LocalNotifications', 'schedule')) as { notifications: { id: number }[] }[])
        .flatMap(({ notifications }) => notifications)
        .map(({ id }) => id);
    await expect.poll(readShownIds).toHaveLength(2);
    // One with the same id would take the other's place.
    expect(new Set(await readShownIds()).size).toBe(2);
    expect(await page.evaluate(() => core.store.get('notifications')?.sendToMobile)).toBe(true);
    // The first token has switched sendToMobile on. When the user has switched it off, a token
    // that arrives again must not undo that choice.
    const choice = await page.evaluate(() => {
      core.store.set('notifications', { ...core.store.get('notifications'), sendToMobile: false });
      fakeHost.emit('PushNotifications', 'registration', { value: 'push token' });
      return core.store.get('notifications')?.sendToMobile;
    });
    expect(choice).toBe(false);

    const data = { category: 'alert', id: 'a1', lat: 50.1, lon: 14, hrTimestamps: '1,2' };
    // Waiting for the load starts before the tap is emitted, or a quick reload could be missed.
    // The address shows the longitude 14 as 14.0, and takes over the times and the id of the
    // alert.
    await Promise.all([
      page.waitForEvent('load'),
      page.evaluate(
        (data) =>
          fakeHost.emit('PushNotifications', 'pushNotificationActionPerformed', { notification: { data } }),
        data,
      ),
    ]);
    expect(page.url()).toContain(
      '#/50.1/14.0?hrTimestamps=1,2&alertId=a1&moveToTimestamp=true,launchedBy:notification-alert',
    );
    await close();
  });

  test('that refuses is named as a problem of the device', async () => {
    const { page, close } = await openOnHost('android', {
      'PushNotifications.checkPermissions': { yield: { receive: 'denied' } },
      'PushNotifications.requestPermissions': { yield: { receive: 'denied' } },
      'Geolocation.getCurrentPosition': { refuse: { message: 'location disabled' } },
      'KovraServicesPlugin.getBatteryUsagePermissions': { yield: { status: 'authorized' } },
      'KovraServicesPlugin.getBackgroundLocationPermission': { yield: { status: 'authorizedWhenInUse' } },
    });
    const problems = await page.evaluate(async () => {
      core.store.set('locationPermissionsGranted', true);
      const token = await core.pushNotifications.registerDevice();
      const position = await core.geolocation.getGPSlocation().catch(() => null);
      const { add, close, getUnresolvedErrors } = core.showableErrorsService;
      // A problem that has been closed must stay closed when it is reported again, which is why
      // NOTIF_1 is missing from the expected list.
      close('NOTIF_1');
      add({ errorId: 'NOTIF_1', category: 'notification' });
      return [token, position, ...getUnresolvedErrors().map(({ errorId }) => errorId)];
    });
    expect(problems).toEqual([null, null, 'BACKGROUND_LOCATION_1', 'WIDGET_NOTIFICATION_1', 'LOC_1']);

    // The user allows notifications in the system's settings, and comes back.
    await register(page);
    const isReady = await page.evaluate(async () => {
      // The new answer has to be in place before onResume, as the app asks for the permission
      // again when it comes back.
      fakeHost.answers['PushNotifications.checkPermissions'] = { yield: { receive: 'granted' } };
      core.broadcast.emit('onResume');
      // Listens before the token is emitted, since the event is awaited just once and would be
      // lost if it came earlier.
      const ready = new Promise((resolve) => core.store.once('pushNotificationsReady', resolve));
      await core.utils.wait(50);
      fakeHost.emit('PushNotifications', 'registration', { value: 'push token' });
      return ready;
    });
    expect(isReady).toBe(true);
    await close();
  });

  test('is known to the account by its token, though all that this takes fails at first', async () => {
    const user = await createUser('team.example');
    const { page, close } = await openCore('phone', async (page) => {
      await signedInAs(user)(page);
      // Else the session is asked for once more as soon as the country is known.
      await page.addInitScript(() => localStorage.setItem('settings_country', '"gb"'));
      const answers = { 'PushNotifications.checkPermissions': { yield: { receive: 'granted' } } };
      await installFakeHost(page, 'android', answers);
      // Without a number of times the route refuses for good. So the session and the device fail
      // once and then recover, while the alerts keep failing and must not hold up the
      // registration.
      const refuse = (path: string, times?: number) =>
        page.route(path, (route) => route.fulfill({ status: 503 }), { times });
      await Promise.all([refuse('**/api/info*', 1), refuse('**/v3/devices/*', 1), refuse('**/data/alerts*')]);
    });
    const returnAndReadTokens = () =>
      page.evaluate(async () => {
        core.broadcast.emit('onResume');
        // Counts how often the app has asked to be registered. The first request is answered with
        // an error, and from the second on the token is given.
        const attempts = fakeHost.calls.filter(({ method }) => method === 'register').length;
        const event = attempts > 1 ? 'registration' : 'registrationError';
        fakeHost.emit('PushNotifications', event, { value: 'push token' });
        type Devices = { registrationHash?: string }[];
        const { data } = await core.http.get<Devices>('/users/v3/devices', { cache: false });
        return data.map(({ registrationHash }) => registrationHash);
      });
    // Every round of the poll is another return to the app, which gives it a new chance to try.
    // The exact list also rules out that the device is entered twice.
    await expect.poll(returnAndReadTokens).toEqual(['push token']);
    await close();
  });

  test('opens links from outside at their place in the app', async () => {
    const { page, close } = await openOnHost('android');
    const site = await page.evaluate(() => core.servers.webSite);
    // Following a link loads the page anew, so the core has to be started again before the hash is
    // read.
    const follow = async (link: string) => {
      await Promise.all([
        page.waitForEvent('load'),
        page.evaluate((link) => core.mobileUtils.reloadAppWithURL(link), link),
      ]);
      await startCore(page);
      return page.evaluate(() => location.hash);
    };
    for (const start of ['/', '/#/'])
      expect(await follow(`${site}${start}50.1/14.4?rain,50,14,8`)).toBe('#/50.1/14.4?rain,50,14,8');
    // The second link carries the real target encoded in its af_dp parameter, and the path /LKPR
    // in it becomes #/LKPR.
    const carried = encodeURIComponent(`${site}/LKPR`);
    expect(await follow(`https://go.kovra.example/x?af_ios_url=no&af_dp=${carried}`)).toBe('#/LKPR');
    await close();
  });

  test('hears of the first start once, though the page has lost its storage', async () => {
    const { page, close } = await openOnHost('android', {
      'KovraServicesPlugin.getAppsflyerCredentials': { yield: { appId: 'app', devKey: 'key' } },
    });
    const events = await page.evaluate(async () => {
      core.appsFlyer.init();
      await core.mobileUtils.handleAppsFlyer();
      // What the first start has written to Preferences is given back as the answer to the next
      // read. With localStorage cleared, that is the remaining sign that the start was already
      // reported, and logEvent must not come twice.
      const stored = fakeHost.calls.find(
        ({ plugin, method }) => plugin === 'Preferences' && method === 'set',
      );
      fakeHost.answers['Preferences.get'] = { yield: stored?.options };
      localStorage.clear();
      await core.mobileUtils.handleAppsFlyer();
      return fakeHost.calls.filter(({ plugin }) => plugin === 'AppsFlyerPlugin').map(({ method }) => method);
    });
    expect(events).toEqual(['setOneLinkCustomDomain', 'initSDK', 'logEvent']);
    await close();
  });
});
