import { expect, test } from 'vitest';
import { openApp } from './support/openApp';

test('a folding device starts anew with the other layout when it is folded', async () => {
  const app = await openApp('/', 'tablet', (page) =>
    page.addInitScript(() => {
      const observer = new MutationObserver(() => {
        document.documentElement.classList.add('duo');
        observer.disconnect();
      });
      observer.observe(document, { childList: true });
    }),
  );
  const { page } = app;
  const readDevice = () => page.evaluate(() => document.documentElement.id);
  await page.waitForFunction(() => document.body.classList.contains('platform-desktop'));
  expect(await readDevice()).toBe('device-tablet');
  await page.setViewportSize({ width: 480, height: 768 });
  await expect.poll(() => readDevice().catch(() => '')).toBe('device-mobile');
  await app.close();
});
