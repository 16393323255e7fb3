import type { Page } from 'playwright';

declare const K: typeof import('@kovraCore');

const show = (page: Page, isSeen: boolean) =>
  page.evaluate((isSeen) => void K.store.set('visibility', isSeen), isSeen);

/** The user is away, and the device sleeps with every timer, until a time when the user looks again. */
export async function sleepUntil(page: Page, time: number): Promise<void> {
  await show(page, false);
  await page.clock.setFixedTime(time);
  await show(page, true);
}
