/*
 * Times a tap on the menu's button and one on the settings' button until the screen's window has
 * content, and compares the medians of five rounds. Each round opens the app anew, so that both
 * taps are the first of their kind. The menu goes first, and its tap returns only when the screen
 * has had a second to settle.
 */
import { median, openStillApp, report } from '../harness.mjs';

/** From a tap until the frame in which the screen's window first has its content. */
const timeTap = (page, button, ident) =>
  page.evaluate(
    async ([button, ident]) => {
      const nextFrame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
      const start = performance.now();
      document.querySelector(button).click();
      // A button in the window stands for its content, so an empty window does not end the wait.
      // Timers look more often than frames would.
      while (!document.querySelector(`#plugin-${ident} button`))
        await new Promise((done) => setTimeout(done));
      await nextFrame();
      const time = performance.now() - start;
      // The next tap finds the screen at rest.
      await K.utils.wait(1000);
      return time;
    },
    [button, ident],
  );

export default async function measureSettings() {
  const times = { menu: [], settings: [] };
  for (let i = 0; i < 5; i++) {
    const { page, close } = await openStillApp();
    await page.locator('[data-ref="mobileHamburgerMenu"]').waitFor();
    await page.evaluate(() => K.utils.wait(1000));
    times.menu.push(await timeTap(page, '[data-ref="mobileHamburgerMenu"]', 'menu'));
    times.settings.push(await timeTap(page, '[data-testid="settings"]', 'settings'));
    await close();
  }
  report(
    'Tap until the settings are painted, against the menu',
    median(times.settings),
    median(times.menu),
    1.5,
  );
}
