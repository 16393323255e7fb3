/*
 * Mounts the embedded meteogram in a browser page and counts the hour cells in its table to tell
 * which step is shown. Authorisation and fetching are set up once before the first test, and the
 * cleanup after each one unmounts the component, then resets faults and stored defaults so that
 * they don't leak into the next.
 */
import { authParams, fetch, products, store } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { afterEach, beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { setFaults } from '../../../../tests/support/sandboxUser';
import { EmbeddedMeteogram } from './index';

beforeAll(() => {
  authParams.init();
  fetch.init(products);
});

let shown: ReturnType<typeof mount> | undefined;
afterEach(async () => {
  if (shown) await unmount(shown);
  await setFaults();
  store.remove('detailDefaultEnabled');
  store.remove('detailDefaultProduct');
});

function show(lat: number, lon: number) {
  const target = document.body;
  shown = mount(EmbeddedMeteogram, { target, props: { latLon: { lat, lon } } });
}

const product = (name: string) => page.getByRole('button', { name, exact: true });
const countColumns = () => document.querySelectorAll('.tr--hour th[scope=col]').length;

test('a place shows the meteogram of a model that reaches it, by three hours or by one', async () => {
  store.set('detailDefaultEnabled', true);
  store.set('detailDefaultProduct', 'arome');
  show(47.45, 8.56);
  // The chosen default has no meteogram.
  await expect.element(product('mblue AI')).toHaveAttribute('aria-pressed', 'true');
  // Five days of eight three-hour columns make 40; the hourly check below needs a number clearly
  // above that.
  await expect.poll(countColumns).toBe(5 * 8);
  await page.getByRole('checkbox').click();
  await expect.poll(countColumns).toBeGreaterThan(60);
  await product('ECMWF').click();
  await expect.element(page.getByText(/^ECMWF: /)).toBeVisible();
});

test('a meteogram that could not be loaded comes when the user tries again', async () => {
  // Set before mounting, so that the first load already fails.
  await setFaults({ fault: 503, path: '/forecast/' });
  show(50.08, 14.42);
  const retry = page.getByRole('button', { name: 'Retry' });
  await expect.element(retry).toBeVisible();
  await setFaults();
  await retry.click();
  await expect.poll(countColumns).toBe(5 * 8);
});
