import type { Page } from 'playwright';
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

  test.each([
    ['pt-BR', 'auto', 'pt'],
    ['zh-TW', 'auto', 'zh-TW'],
    ['de-CH', 'ta', 'ta'],
    ['de-CH', 'en', 'en'],
    ['eo', 'auto', 'en'],
  ])('in a browser for %s with the setting %s asks once for the texts of %s', async (locale, lang, used) => {
    const asked: string[] = [];
    const prepare = async (page: Page) => {
      page.on('request', (request) => asked.push(/\/lang\/([\w-]+)\.js/.exec(request.url())?.[1] ?? ''));
      await page.addInitScript(`localStorage.setItem('settings_lang', '"${lang}"')`);
    };
    const { page, close } = await openApp('/', 'phone', prepare, { context: { locale } });
    await page.waitForFunction((used) => document.documentElement.lang === used && 'store' in K, used);
    expect(asked.filter(Boolean)).toEqual(used === 'en' ? [] : [used]);
    await close();
  });
});
