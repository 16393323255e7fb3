/*
 * Compares panning frames with the `perf-overlay` plugin open and closed, on one page. The two
 * take turns three times, after one unrecorded pan, so that drift falls on both.
 */
import { median, openStillApp, pan, report } from '../harness.mjs';

export const countsFrames = true;

export default async function measureOverlay() {
  const { page } = await openStillApp();
  const times = { with: [], without: [] };
  await pan(page);
  for (let i = 0; i < 3; i++) {
    times.without.push(...(await pan(page)));
    await page.evaluate(() => K.plugins['perf-overlay'].open());
    times.with.push(...(await pan(page)));
    await page.evaluate(() => K.plugins['perf-overlay'].close({ disableClosingAnimation: true }));
  }
  report('Frame while panning with the frame-time overlay', median(times.with), median(times.without), 1.1);
}
