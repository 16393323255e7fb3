/*
 * Checks what a link does when the app is opened with it: which overlay, product, level, time, map
 * and screen it leads to, whether the address the app then writes leads there again, and what a
 * reload or another user gets. Most tests compare by readView, polled because the app may settle
 * some time after the first drawing. The test about hours runs on a server with a fixed day, since
 * it depends on which times are past.
 */
import { describe, expect, onTestFinished, test } from 'vitest';
import { serveOnFixedDay } from './stress/serveOnFixedDay';
import { openApp, waitUntilDrawn, type OpenedApp } from './support/openApp';

/**
 * Everything is read in a single evaluation, so the values belong to one moment. The coordinates
 * are cut to two decimals, which lets 48.5 and 48.500 in a link compare as equal.
 */
const readView = ({ page }: OpenedApp) =>
  page.evaluate(() => {
    const { plugins, store } = K as unknown as typeof import('@kovraCore');
    const { lat, lon, zoom } = store.get('mapCoords')!;
    return {
      overlay: store.get('overlay'),
      product: store.get('product'),
      level: store.get('level'),
      time: new Date(store.get('timestamp')).toISOString(),
      map: [lat.toFixed(2), lon.toFixed(2), zoom],
      isOpen: plugins['delete-info'].isOpen,
      path: location.hash,
    };
  });

/**
 * Counted in UTC, like the hour in the link, and worked out once, so that link and expectation
 * cannot fall on different days around midnight. At 23:30 UTC on 30 January it is 1 February.
 */
const dayAfterTomorrow = new Date(Date.now() + 2 * 86_400_000).toISOString().slice(0, 10);

describe('a link opened cold', () => {
  test.each(['phone', 'desktop'] as const)('shows exactly its map and screen on a %s', async (screen) => {
    const link = `/#/delete-info?gfs,850h,temp,${dayAfterTomorrow}-12,48.50,12.25,7`;
    const app = await openApp(link, screen);
    await waitUntilDrawn(app);
    const view = {
      overlay: 'temp',
      product: 'gfs',
      level: '850h',
      time: `${dayAfterTomorrow}T12:00:00.000Z`,
      map: ['48.50', '12.25', 7],
      isOpen: true,
    };
    await expect.poll(() => readView(app)).toMatchObject(view);
    // The address that the app writes leads to the same view.
    const shortened = `#/delete-info?gfs,850h,temp,${dayAfterTomorrow}-12,48.500,12.250,7`;
    await expect.poll(() => readView(app).then(({ path }) => path)).toBe(shortened);
    // The reload starts from the address the app has written by now, not from the link that opened
    // it.
    await app.page.reload();
    await waitUntilDrawn(app);
    await expect.poll(() => readView(app)).toMatchObject(view);
    expect(app.complaints).toEqual([]);
    await app.close();
  });

  test('leads to the wind, but a reload back to the map that no address names', async () => {
    const app = await openApp('/#?48.500,12.200,7');
    await waitUntilDrawn(app);
    expect((await readView(app)).overlay).toBe('wind');
    await app.page.evaluate(() =>
      (K as unknown as typeof import('@kovraCore')).store.set('overlay', 'topoMap'),
    );
    // The overlay is kept in the state of the history entry, which outlives a reload. Reloading
    // before it is written there would bring back the wind.
    await app.page.waitForFunction(() => history.state?.overlay === 'topoMap');
    await app.page.reload();
    await waitUntilDrawn(app);
    await expect.poll(() => readView(app)).toMatchObject({ overlay: 'topoMap', path: '#?48.500,12.200,7' });
    await app.close();
  });

  test('leads into the app when it was shared', async () => {
    const app = await openApp('/#/delete-info?temp,48.5,12.2,7');
    await waitUntilDrawn(app);
    await app.page.locator('#plugin-delete-info.open').waitFor();
    const shared = await app.page.evaluate(() =>
      (K as unknown as typeof import('@kovraCore')).location.getURL(),
    );
    expect(shared).toMatch(/^http.*\/delete-info\?temp,48\.5/);
    // The shared address carries the screen in its path, not behind a `#`, so opening it tests a
    // different way in from the first link.
    await app.page.goto(shared);
    await waitUntilDrawn(app);
    await expect
      .poll(() => readView(app))
      .toMatchObject({ overlay: 'temp', isOpen: true, map: ['48.50', '12.20', 7] });
    await app.close();
  });

  test('shows others the hour that was chosen, also one of this morning; a day that has gone gives way to the present', async () => {
    const day = await serveOnFixedDay('2026-01-22T12:10Z');
    onTestFinished(() => day.stop());
    const context = { baseURL: day.url, timezoneId: 'UTC' };
    const open = async (link: string) => {
      // Sender and receivers alike get the stopped clock and the UTC zone, so that now is 12:10
      // for both.
      const app = await openApp(link, 'phone', day.stopClockOf, { context });
      await waitUntilDrawn(app);
      return app;
    };
    const sender = await open('/#?temp,48.500,12.200,7');
    const share = () =>
      sender.page.evaluate(() => (K as unknown as typeof import('@kovraCore')).location.getURL());
    await expect.poll(share).toMatch(/\?temp,48/);
    // One hour lies ahead of the stopped clock and one behind it, on the same day.
    for (const time of ['2026-01-22T19:00:00.000Z', '2026-01-22T07:00:00.000Z']) {
      await sender.page.evaluate((time) => {
        const { store } = K as unknown as typeof import('@kovraCore');
        store.set('timestamp', Date.parse(time));
      }, time);
      // Cuts the time to its hour and writes it as links do: 2026-01-22-19.
      await expect.poll(share).toContain(time.slice(0, 13).replace('T', '-'));
      // Everything up to the `/?` is replaced, which turns the shared address into a link with a
      // hash, relative to the base address of the context.
      const others = await open((await share()).replace(/^.*\/\?/, '/#?'));
      await expect.poll(() => readView(others)).toMatchObject({ overlay: 'temp', time });
      await others.close();
    }
    // Eight days before the fixed day, so the hour in the link is dropped and the present shown.
    const late = await open('/#?temp,2026-01-14-15,48.500,12.200,7');
    await expect.poll(() => readView(late)).toMatchObject({ time: '2026-01-22T12:10:00.000Z' });
    for (const { complaints, close } of [sender, late]) {
      expect(complaints).toEqual([]);
      await close();
    }
  });

  test('shows its points and lines, also after a reload, and leaves those that the user starts with', async () => {
    const app = await openApp('/#?48.500,12.200,7,i:gh,p:metars');
    const readChoice = () =>
      app.page.evaluate(() => {
        const { store } = K as unknown as typeof import('@kovraCore');
        return [store.get('isolinesOn'), store.get('isolinesType'), store.get('pois')];
      });
    for (const step of ['link', 'reload']) {
      if (step === 'reload') await app.page.reload();
      await waitUntilDrawn(app);
      expect(await readChoice()).toEqual([true, 'gh', 'metars']);
    }
    // The same browser goes back to the bare address, so whatever the app has stored is still
    // there. Had the link's points and lines been saved as the user's own, they would show up now.
    const start = new URL('/', app.page.url()).href;
    await app.page.goto('about:blank');
    await app.page.goto(start);
    await waitUntilDrawn(app);
    await expect.poll(readChoice).toEqual([false, 'pressure', 'empty']);
    await app.close();
  });
});
