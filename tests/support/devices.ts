import type { BrowserContextOptions, Page } from 'playwright';

export const screens = {
  phone: {
    viewport: { width: 390, height: 844 },
    screen: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    deviceScaleFactor: 2,
  },
  tablet: {
    viewport: { width: 1024, height: 768 },
    screen: { width: 1024, height: 768 },
    hasTouch: true,
    isMobile: true,
  },
  desktop: { viewport: { width: 1440, height: 900 }, screen: { width: 1440, height: 900 } },
} satisfies Record<string, BrowserContextOptions>;

export interface DeviceState {
  /** Moving wind keeps a software GPU busy all the time, so it stands still unless a test is about it. */
  particles?: boolean;
}

/** What the device has stored before the app's first start on it. */
export async function prepareStorage(page: Page, { particles = false }: DeviceState = {}): Promise<void> {
  const stored = { ...(!particles && { settings_particlesAnim: 'off' }) };
  await page.addInitScript((stored) => {
    try {
      for (const [key, value] of Object.entries(stored)) {
        if (localStorage.getItem(key) === null) localStorage.setItem(key, JSON.stringify(value));
      }
    } catch {
      // Some tests forbid the storage.
    }
  }, stored);
}
