import { authParams, fetch, products } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { setFaults } from '../../tests/support/sandboxUser';
import ModelComparison from './ModelComparison.svelte';

test('models whose forecast could not be loaded come when the user tries again', async () => {
  authParams.init();
  fetch.init(products);
  await setFaults({ fault: 503, path: '/forecast/point/' });
  onTestFinished(() => setFaults());
  const comparison = mount(ModelComparison, { target: document.body });
  onTestFinished(() => unmount(comparison));
  comparison.onopen({ lat: 50.08, lon: 14.42, name: 'Prague' });
  const retry = page.getByRole('button', { name: 'Retry' });
  await expect.element(retry.first()).toBeVisible();
  expect(document.querySelector('table')).toBeNull();
  await setFaults();
  await retry.first().click();
  await expect.element(page.getByRole('table').first()).toBeVisible();
  expect(retry.all()).toEqual([]);
});
