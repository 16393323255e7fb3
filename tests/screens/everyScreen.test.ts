import { expect, test } from 'vitest';
import { countLeftovers, watchLeftovers } from '../support/countLeftovers';
import { openApp, waitUntilDrawn } from '../support/openApp';

const params = { lat: 50.1, lon: 14.4, id: '1', source: 'test' };

/** These belong to a renderer, which opens them with what it draws. */
const ofRenderers = ['gl-particles', 'isolines'];

test.each(['phone', 'desktop'] as const)(
  'on a %s every screen opens and leaves nothing behind',
  async (screen) => {
    const app = await openApp('/', screen, watchLeftovers);
    const { page } = app;
    await waitUntilDrawn(app);

    const idents = await page.evaluate(() => {
      const { plugins } = K as unknown as typeof import('@kovraCore');
      return Object.values(plugins)
        .filter(({ isOpen }) => !isOpen)
        .map(({ ident }) => ident);
    });
    const openAndClose = (ident: string) =>
      page.evaluate(
        async ([ident, params]) => {
          const { plugins } = K as unknown as typeof import('@kovraCore');
          const plugin = plugins[ident as 'menu'];
          await plugin.open({ params });
          await new Promise((done) => setTimeout(done, 60));
          plugin.close({ disableClosingAnimation: true });
          await new Promise((done) => setTimeout(done, 60));
        },
        [ident, params] as const,
      );

    const isAtRest = async () => {
      const before = JSON.stringify(await countLeftovers(page));
      await page.waitForTimeout(1000);
      return before === JSON.stringify(await countLeftovers(page));
    };
    await expect.poll(isAtRest, { timeout: 60_000 }).toBe(true);
    expect((await countLeftovers(page)).pageListeners).toBeGreaterThan(0);

    const faults: Record<string, unknown> = {};
    for (const ident of idents.filter((name) => !ofRenderers.includes(name))) {
      // What stays after the first time is code and styles, loaded for good.
      await openAndClose(ident);
      const before = await countLeftovers(page);
      await openAndClose(ident);
      const after = await countLeftovers(page);
      const changed = Object.entries(after).filter(
        ([name, value]) => value !== before[name as keyof typeof before],
      );
      if (changed.length)
        faults[ident] = changed.map(([name, value]) => [name, before[name as 'windows'], value]);
    }
    expect(faults).toEqual({});
    await app.close();
  },
);
