import { expect, test } from 'vitest';
import { openApp, waitUntilDrawn } from './support/openApp';

/** The same numbers for the same seed, so that a failure can be repeated. */
function createRandom(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (state * 48_271) % 2_147_483_647;
    return Math.floor((state / 2_147_483_647) * below);
  };
}

const links = [
  '/#/50.1/14.4/gfs/wind',
  '/#/settings?rain,40.0,10.0,5',
  '/#/menu?radar',
  '/#/station/%2E%2E%2Fx?launchedBy:test',
  '/#/plugin/none',
  '/#/nothing?%%%,,,m:9,i:,p:zzz,99.0,999.0,99',
  '/#?hurricanes,50.0,14.0,6,m:e2vagyv',
];

test.each([
  ['phone', 1],
  ['phone', 2],
  ['tablet', 3],
  ['desktop', 4],
] as const)('on a %s nothing breaks under random use (seed %i)', async (screen, seed) => {
  const random = createRandom(seed);
  const app = await openApp(links[random(links.length)], screen);
  const { page } = app;
  await waitUntilDrawn(app);
  for (let round = 0; round < 4; round += 1) {
    const steps = Array.from({ length: 40 }, () => [random(100), random(1000), random(80)] as const);
    await page.evaluate(async (steps) => {
      const { broadcast, mobileUtils, plugins } = K as unknown as typeof import('@kovraCore');
      const idents = Object.keys(plugins) as (keyof typeof plugins)[];
      for (const [action, choice, pauseMs] of steps) {
        const ident = idents[choice % idents.length]!;
        if (action < 60) broadcast.emit('rqstOpen', ident, { lat: 50, lon: 14, id: '1' });
        else if (action < 90) broadcast.emit('rqstClose', ident);
        else mobileUtils.onAndroidBackButton();
        await new Promise((done) => setTimeout(done, pauseMs));
      }
    }, steps);
    const { width, height } = page.viewportSize()!;
    await page.mouse.click(random(width), random(height));
    await page.keyboard.press(['Escape', 'Enter', 'Tab', 'a'][random(4)]!);

    // Panes settle, and each holds one plugin at most.
    await expect
      .poll(() =>
        page.evaluate(() => {
          const { plugins } = K as unknown as typeof import('@kovraCore');
          const panes = Object.values(plugins).flatMap(({ isOpen, pane }) => (isOpen && pane ? [pane] : []));
          return panes.filter((pane, index) => panes.indexOf(pane) !== index);
        }),
      )
      .toEqual([]);
  }
  // Some screens lie in others and miss their place when they are asked for alone; the servers know no such id.
  const isExpected = (text: string) =>
    text.includes('target element does not exist') || text.startsWith('Failed to load resource');
  expect(app.complaints.filter((text) => !isExpected(text))).toEqual([]);
  await app.close();
});
