/*
 * Checks that settings outlive a reload, an unusable storage and a change of user. The first tests
 * open the whole app, the last one only the core, where it signs users in and out against the
 * account server. Each reads `hourFormat` back from the store as a sample setting, with "24h" as
 * its default and "12h" as the changed value.
 */
import { expect, test } from 'vitest';
import { openApp, waitUntilDrawn, type OpenedApp } from './support/openApp';
import { openCore, startCore } from './support/openCore';

const readHourFormat = ({ page }: OpenedApp) =>
  page.evaluate(() => (K as unknown as typeof import('@kovraCore')).store.get('hourFormat'));

test('settings survive a reload', async () => {
  const app = await openApp();
  await waitUntilDrawn(app);
  await app.page.evaluate(() => (K as unknown as typeof import('@kovraCore')).store.set('hourFormat', '12h'));
  await app.page.reload();
  await waitUntilDrawn(app);
  expect(await readHourFormat(app)).toBe('12h');
  expect(app.complaints).toEqual([]);
  await app.close();
});

// These functions are sent to the browser as text and run there before the page's scripts, so they
// can't use anything defined outside themselves.
test.each([
  [
    'forbidden',
    () =>
      Object.defineProperty(window, 'localStorage', {
        // The mere access to `localStorage` throws, even before a method is called.
        get: () => {
          throw new Error('denied');
        },
      }),
  ],
  [
    'full',
    () => {
      // Only writing fails; reading still works.
      Storage.prototype.setItem = () => {
        throw new DOMException('full', 'QuotaExceededError');
      };
    },
  ],
  [
    'holding rubbish',
    () => {
      for (const key of [
        'hourFormat',
        'user',
        'particles',
        'overlay',
        'startUpLastPosition',
        'lang',
        'consent',
      ]) {
        // The value is cut-off JSON, so parsing it throws. `hourFormat` is among the spoilt keys
        // and must fall back to its default.
        localStorage.setItem(`settings_${key}`, '{"half');
      }
    },
  ],
] as const)('storage %s does not stop the start', async (_, spoil) => {
  const app = await openApp('/', 'phone', (page) => page.addInitScript(spoil));
  await waitUntilDrawn(app);
  expect(await readHourFormat(app)).toBe('24h');
  await app.close();
});

test('settings that a sign-out could not send come back with their user, and reach nobody else', async () => {
  const { page, close } = await openCore();
  // Serves for both registering and signing in, and returns the hour format that holds once the
  // user is in.
  const enter = (path: string, username: string) =>
    page.evaluate(
      async ([path, username]) => {
        const email = `${username}@example.com`;
        const data = { username, email, password: 'Password1', passwordConfirm: 'Password1' };
        const answer = await core.http.post(core.servers.account + path, { data });
        await core.user.handleLoginResponse(answer as never, 'email');
        return core.store.get('hourFormat');
      },
      [path, username] as const,
    );
  // Signs out on whatever line there is, and only then goes online, since the reload needs the
  // server. The reload removes the core, so it has to be started again.
  const leave = async () => {
    await page.evaluate(() => core.user.logout());
    await page.context().setOffline(false);
    await page.reload();
    await startCore(page);
  };
  // Random names keep the accounts of repeated runs apart.
  const [ada, bob] = [`ada${crypto.randomUUID()}`, `bob${crypto.randomUUID()}`];
  await enter('/api/register', ada);
  // Going offline before the change keeps it from reaching the server, so at the sign-out it is
  // still unsent.
  await page.context().setOffline(true);
  await page.evaluate(() => core.store.set('hourFormat', '12h'));
  await leave();

  expect(await enter('/api/register', bob)).toBe('24h');
  await leave();
  expect(await enter('/api/login', ada)).toBe('12h');
  // Asks the server itself, bypassing the cache: the store could show "12h" although the account
  // had never received it.
  const readAccount = () =>
    page.evaluate(async () => {
      const { data } = await core.http.get<{ data?: object }>('/users/settings?storeTs=0', { cache: false });
      return data.data;
    });
  await expect.poll(readAccount).toMatchObject({ settings_hourFormat: '12h' });
  await close();
});
