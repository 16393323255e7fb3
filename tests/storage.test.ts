import { expect, test } from 'vitest';
import { openApp, waitUntilDrawn, type OpenedApp } from './support/openApp';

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

test.each([
  [
    'forbidden',
    () =>
      Object.defineProperty(window, 'localStorage', {
        get: () => {
          throw new Error('denied');
        },
      }),
  ],
  [
    'full',
    () => {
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
