import { expect, test } from 'vitest';
import { openApp, waitUntilDrawn } from './support/openApp';

test('a screen whose code did not arrive opens when it is asked for again', async () => {
  const app = await openApp();
  const { page } = app;
  await waitUntilDrawn(app);
  const ask = () =>
    page.evaluate(() => {
      (K as unknown as typeof import('@kovraCore')).broadcast.emit('rqstOpen', 'delete-info');
    });
  await page.route('**/plugins/delete-info-*.js', (route) => route.abort());
  await ask();
  await expect
    .poll(() => app.complaints.join(), { timeout: 15_000 })
    .toContain('Failed to load plugin: delete-info');
  expect(await page.locator('#plugin-delete-info').count()).toBe(0);
  await page.unroute('**/plugins/delete-info-*.js');
  await ask();
  await page.locator('#plugin-delete-info.open').waitFor();
  await app.close();
});
