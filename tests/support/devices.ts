import type { BrowserContextOptions, Page } from 'playwright';
// @ts-expect-error plain JavaScript, which the benchmarks share
import { returningUser, storeSettings } from '../../tools/storedSettings.mjs';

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
  /** The app has never run here, so it begins with the first steps. */
  firstRun?: boolean;
  /** The start shows the weather at home, a card and the pinned favourites. */
  greeting?: boolean;
  /** What the browser has otherwise than usual; `baseURL` names other servers than the shared ones. */
  context?: BrowserContextOptions;
}

/** What the device has stored before the test starts the app on it. */
export async function prepareStorage(
  page: Page,
  { particles = false, firstRun = false, greeting = false }: DeviceState = {},
): Promise<void> {
  await storeSettings(page, {
    ...(!particles && { particlesAnim: 'off' }),
    ...(!firstRun && returningUser({ greeting })),
  });
}
