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

test('the forecast follows the text size of the system when one comes back from its settings', async () => {
  const { page, close } = await openApp('/#/46.948/7.447');
  const readHeights = async () => {
    await page.locator('.forecast-table tr').nth(1).waitFor();
    return page.evaluate(() =>
      ['.forecast-table tr:nth-child(2)', '.mobile-bottom-icon .text'].map(
        (selector) => document.querySelector(selector)!.getBoundingClientRect().height,
      ),
    );
  };
  const usual = await readHeights();
  const system = await page.context().newCDPSession(page);
  await system.send('Page.setFontSizes', { fontSizes: { standard: 20 } });
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  const large = usual.map((height) => expect.closeTo(height * 1.25, -0.4));
  await expect.poll(() => readHeights().catch(() => [])).toEqual(large);
  await close();
});
