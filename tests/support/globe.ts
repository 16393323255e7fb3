/*
 * Opens, turns and closes the globe in a test's page, and measures the colours on the screen.
 * `openGlobe` comes first: it leaves `getGlobe` in the page, and `turnGlobeTo` needs that to reach
 * the globe's control. Pixels come from a screenshot, so whatever lies over the globe counts too.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas';
import type { Page } from 'playwright';
import type * as core from '../../core/index';
import type * as globe from '../../plugins/globe/index';

declare const K: typeof core;
declare global {
  /** The open globe, in the page. */
  var getGlobe: () => NonNullable<typeof globe.globeMain>;
}

export async function openGlobe(page: Page): Promise<void> {
  await page.evaluate(() => {
    // Looks the globe up anew at each call, so it can be set before there is one.
    globalThis.getGlobe = () => (K.plugins.globe.plugin as typeof globe).globeMain!;
    K.broadcast.emit('rqstOpen', 'globe');
  });
  await page.waitForFunction(() => K.store.get('mapLibrary') === 'globe');
}

export const closeGlobe = (page: Page) => page.evaluate(() => void K.broadcast.emit('globeClose'));

export const turnGlobeTo = (page: Page, { lat, lon }: core.LatLon, scale: number) =>
  page.evaluate((pose) => getGlobe().control.jumpTo(pose), {
    rotation: (lon * Math.PI) / 180,
    tilt: (lat * Math.PI) / 180,
    scale,
  });

/** Red, green and blue of an area's pixels, row by row, that begins so far from the middle of the screen. */
export async function readPixels(
  page: Page,
  right = 0,
  down = 0,
  width = 1,
  height = 1,
): Promise<number[][]> {
  const screen = page.viewportSize()!;
  const clip = { x: screen.width / 2 + right, y: screen.height / 2 + down, width, height };
  const context = createCanvas(width, height).getContext('2d');
  // With the scale `css` the picture has one pixel for each CSS pixel, so it fits the canvas on
  // dense screens too.
  context.drawImage(await loadImage(await page.screenshot({ clip, scale: 'css' })), 0, 0);
  const { data } = context.getImageData(0, 0, width, height);
  // Four bytes a pixel, the last being its opacity, which is dropped: pixel 2 takes bytes 8 to 10.
  return Array.from({ length: width * height }, (_, index) => [...data.subarray(4 * index, 4 * index + 3)]);
}

/** The largest difference in any channel. */
export const getColorDistance = (a: readonly number[], b: readonly number[]): number =>
  Math.max(...[0, 1, 2].map((channel) => Math.abs(a[channel]! - b[channel]!)));
