import { expect, test } from 'vitest';
import { openApp } from './support/openApp';
import { holdStart } from './support/openCore';

declare global {
  var steps: string[];
}

test.each([
  ['phone', ['mobile-ui', 'search-input'], 'picker-mobile'],
  ['desktop', ['rhpane-top', 'rhbottom', 'search-input'], 'picker'],
] as const)('on a %s the start goes in its order', async (screen, baseUi, picker) => {
  const { page, close } = await openApp('/#/favs?50.1,14.4,7,p:metars,m:e2vagyv', screen, holdStart);
  await page.evaluate(`import('@kovraCore').then(({ broadcast }) => {
    globalThis.steps = [];
    broadcast.listenAll((name, first) => steps.push(name === 'rqstOpen' ? first : name));
    // Subscribed before all others, so it hears the event last.
    broadcast.on('dependenciesResolved', () => steps.push('store' in K ? 'published too early' : 'started'));
    return import(document.querySelector('script[src*="page.js"]').src);
  })`);
  await page.waitForFunction((ident) => steps.includes(ident), picker);
  const shown = [
    ...baseUi,
    'started',
    'dependenciesResolved',
    'favs',
    'tessera-paramsChanged',
    'poi-libs',
    picker,
  ];
  expect((await page.evaluate(() => steps)).filter((step) => (shown as string[]).includes(step))).toEqual(
    shown,
  );
  expect(await page.evaluate(() => 'store' in K)).toBe(true);
  await close();
});
