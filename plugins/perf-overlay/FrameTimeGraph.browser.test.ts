/*
 * Checks the drawn pixels of the graph and the figures computed from render times.
 */
import { expect, test } from 'vitest';
import { FrameTimeGraph } from './FrameTimeGraph';
import { FrameTimes } from './FrameTimes';

test('bars stand from the right, coloured by their rate and cut at three quarters of the height', () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 60, height: 128 });
  const graph = new FrameTimeGraph(canvas);
  graph.draw([500, 64, 17.3, 16.7]);
  const gl = canvas.getContext('webgl')!;
  const readColumn = (x: number) => {
    const pixels = new Uint8Array(4 * 128);
    gl.readPixels(x, 0, 1, 128, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
    // Only bars are fully opaque; the cleared background has an alpha of 0.1, so counting alphas
    // of 255 gives the height.
    const height = pixels.filter((value, index) => index % 4 === 3 && value === 255).length;
    return [height, ...pixels.slice(0, 3)];
  };
  // Column 54 is the gap between bars. 17.3 ms gives 17.3 / 64 × 96 ≈ 26 pixels, while 64 and 500
  // ms both stop at 96.
  expect([57, 54, 51, 45, 39, 33].map(readColumn)).toEqual([
    [25, 0, 255, 0],
    [0, 0, 0, 0],
    [26, 255, 255, 0],
    [96, 255, 128, 0],
    [96, 255, 0, 255],
    [0, 0, 0, 0],
  ]);
  graph.destroy();
});

test('the readings cover the newest 60 of at most 500 samples, and "now" the last 200 ms', () => {
  const times = new FrameTimes(1000);
  expect(times.add(1300)).toMatchObject({ nowMs: 300, sampleCount: 1, smoothedNowMs: 300 });
  // Only 10 ms have passed since the last smoothing, so that value stays at 300 while the average
  // is already (300 + 10) / 2.
  expect(times.add(1310)).toMatchObject({ avgMs: 155, maxMs: 300, smoothedNowMs: 300 });
  for (let frame = 1; frame < 600; frame++) times.add(1310 + 10 * frame);
  expect(times.add(7310)).toEqual({
    avgMs: 10,
    smoothedNowMs: 10,
    nowMs: 10,
    maxMs: 10,
    sumMs: 600,
    sampleCount: 60,
  });
  expect(times.samples).toHaveLength(500);
});
