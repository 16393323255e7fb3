import { expect, test } from 'vitest';
import { openApp, waitUntilDrawn } from './support/openApp';

test('a line tells that a screen is on its way; one whose code did not arrive opens when it is asked for again', async () => {
  const app = await openApp();
  const { page } = app;
  await waitUntilDrawn(app);
  const ask = () =>
    page.evaluate(() => {
      (K as unknown as typeof import('@kovraCore')).broadcast.emit('rqstOpen', 'delete-info');
    });
  let giveUp = () => {};
  const givenUp = new Promise<void>((done) => (giveUp = done));
  await page.route('**/plugins/delete-info-*.js', (route) => givenUp.then(() => route.abort()));
  await ask();
  await page.locator('.busy-line').waitFor();
  giveUp();
  await page.locator('.busy-line').waitFor({ state: 'detached' });
  await expect.poll(() => app.complaints.join()).toContain('Failed to load plugin: delete-info');
  expect(await page.locator('#plugin-delete-info').count()).toBe(0);
  await page.unroute('**/plugins/delete-info-*.js');
  await ask();
  await page.locator('#plugin-delete-info.open').waitFor();
  await app.close();
});
