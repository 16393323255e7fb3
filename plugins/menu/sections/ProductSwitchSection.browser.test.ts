import { authParams, http, products, store, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, test, vi } from 'vitest';
import { setFaults } from '../../../tests/support/sandboxUser';
import ProductSwitchSection from './ProductSwitchSection.svelte';

const hasUpdate = () => document.body.textContent.includes('(ref ');

test('the age of the data is never that of another model', async () => {
  authParams.init();
  http.init();
  await setFaults(
    { fault: 'slow', delayMs: 500, path: 'forecast/icon-global' },
    { fault: 500, path: 'forecast/gfs' },
  );
  store.set('visibleProducts', ['ecmwf', 'gfs', 'icon']);
  store.set('availProducts', ['ecmwf', 'gfs']);
  store.set('product', 'ecmwf');
  const section = mount(ProductSwitchSection, { target: document.body });
  await vi.waitUntil(hasUpdate);
  const buttons = [...document.querySelectorAll<HTMLButtonElement>('[aria-pressed]')];
  expect(buttons.map(({ disabled }) => disabled)).toEqual([false, false, true]);

  store.set('product', 'icon');
  flushSync();
  expect(hasUpdate()).toBe(false);
  store.set('product', 'gfs');
  await new Promise((done) => setTimeout(done, 900));
  expect(hasUpdate()).toBe(false);
  store.set('product', 'icon');
  await vi.waitUntil(hasUpdate);

  void unmount(section);
  await setFaults();
});

test('the age of the data and the hour of their run come from one record', async () => {
  const control = (wish: object) => fetch('/sandbox/control', { method: 'POST', body: JSON.stringify(wish) });
  const { ecmwf } = products;
  await ecmwf.getCalendar();
  const now = Date.now() + 7 * utils.tsHour;
  vi.useFakeTimers({ toFake: ['Date'], now });
  await control({ clock: now });
  await setFaults({ fault: 'slow', delayMs: 3000, path: 'forecast/ecmwf-hres' });
  store.set('product', 'ecmwf');
  const section = mount(ProductSwitchSection, { target: document.body });
  flushSync();
  // The map asks after the menu, and soon goes on with the former run.
  const former = (await ecmwf.getCalendar())!.refTimeTs;
  await vi.waitUntil(hasUpdate);
  const { ref } = await ecmwf.loadMinifest();
  expect(Date.parse(ref)).toBeGreaterThan(former);
  expect(document.body.textContent).toContain(`(ref ${ref.slice(11, 13)}Z)`);

  void unmount(section);
  await setFaults();
  await control({ clock: null });
  vi.useRealTimers();
});
