import { describe, expect, test } from 'vitest';
import { openApp, screens } from './support/openApp';

const deviceOf = { phone: 'mobile', tablet: 'tablet', desktop: 'desktop' } as const;

describe('the page', () => {
  test.each(Object.keys(screens) as (keyof typeof screens)[])(
    'opens on a %s without a complaint',
    async (screen) => {
      const { page, complaints, close } = await openApp('/', screen);
      await expect.poll(() => page.title()).toMatch(/^Kovra: /);
      const device = deviceOf[screen];
      expect(await page.evaluate(() => [K.detectedDevice, document.documentElement.id])).toEqual([
        device,
        `device-${device}`,
      ]);
      await page.waitForFunction(() => document.body.classList.contains('platform-desktop'));
      expect(complaints).toEqual([]);
      await close();
    },
  );
});
