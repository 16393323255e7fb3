/*
 * Checks that the app takes on the layout that fits when its window changes size, and larger text
 * when the system's text grows. Each test opens its own app, changes the browser's state and polls
 * the page, because a read can fail while the page is being replaced.
 */
import { expect, test } from 'vitest';
import { openApp } from './support/openApp';

test('a folding device starts anew with the other layout when it is folded', async () => {
  const app = await openApp('/', 'tablet', (page) =>
    page.addInitScript(() => {
      // An init script may run before there is a root element, so the observer adds the class as
      // soon as the root is inserted.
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
  // A read that is cut off by the restart counts as an empty id, and the poll goes on.
  await expect.poll(() => readDevice().catch(() => '')).toBe('device-mobile');
  await app.close();
});

test("a desktop's window that is zoomed in to the width of a phone gets its layout, and the forecast rows", async () => {
  const { page, complaints, close } = await openApp('/#/46.948/7.447', 'desktop');
  const row = page.locator('.forecast-table tr').nth(2);
  const canBeRead = () =>
    row.evaluate((row) => {
      row.scrollIntoView({ block: 'nearest' });
      const { left, top, height } = row.getBoundingClientRect();
      // Fails for a covered row, as the topmost element at the point is then outside it. With left
      // at -40 the point is at x = 150, not 110.
      return row.contains(document.elementFromPoint(Math.max(left, 0) + 150, top + height / 2));
    });
  const expectLayout = (device: string) =>
    expect
      .poll(() => page.evaluate(() => document.documentElement.id).catch(() => ''))
      .toBe(`device-${device}`);
  await expectLayout('desktop');
  await expect.poll(canBeRead).toBe(true);
  await page.setViewportSize({ width: 320, height: 256 });
  await expectLayout('mobile');
  await expect.poll(canBeRead).toBe(true);
  await page.setViewportSize({ width: 640, height: 512 });
  await expectLayout('desktop');
  await expect.poll(canBeRead).toBe(true);
  expect(complaints).toEqual([]);
  await close();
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
  // 20 pixels instead of the usual 16 make 1.25. The precision of -0.4 allows 10^0.4 / 2, about
  // 1.26 pixels either way, so a row of 40 may become 48.8 to 51.2.
  const large = usual.map((height) => expect.closeTo(height * 1.25, -0.4));
  await expect.poll(() => readHeights().catch(() => [])).toEqual(large);
  await close();
});
