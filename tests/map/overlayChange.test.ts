/*
 * Checks that the later of two overlapping overlay changes wins, even when the metadata for the
 * earlier one arrives last.
 */
import { expect, test } from 'vitest';
import { openApp, waitUntilDrawn } from '../support/openApp';

test.each(['wind', 'rain'] as const)(
  '%s stays when a slower overlay was asked for before it',
  async (last) => {
    const app = await openApp();
    const { page } = app;
    await waitUntilDrawn(app);
    // Metadata addresses without ecmwf-hres after the word wait 500 ms, so waves is still loading
    // when the next choice is made after 100 ms.
    await page.route(/metadata(?!.*ecmwf-hres)/, async (route) => {
      await new Promise((done) => setTimeout(done, 500));
      await route.continue();
    });
    const view = await page.evaluate(async (last) => {
      const { store } = K as unknown as typeof import('@kovraCore');
      const slow = store.set('overlay', 'waves');
      await new Promise((done) => setTimeout(done, 100));
      await store.set('overlay', last);
      // Waiting for the slow change as well gives its late effects time to show before the store
      // is read.
      await slow;
      const [overlay, product] = [store.get('overlay'), store.get('product')];
      const isOffered = store.get('availProducts').includes(product);
      return { overlay, product, isOffered, calendar: store.get('calendar')?.productIdent };
    }, last);
    expect(view).toEqual({ overlay: last, product: 'ecmwf', isOffered: true, calendar: 'ecmwf' });
    await app.close();
  },
);
