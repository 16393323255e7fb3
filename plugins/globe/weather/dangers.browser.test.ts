/*
 * Draws a globe covered evenly by three danger values and checks the pixels that come out.
 * `drawDangers` sets up a renderer, painter and sphere for each picture; the tests then look at
 * its commonest colour, or at its brightest pixel.
 */
import { expect, test } from 'vitest';
import { createTestRenderer, getBrightest } from '../engine/testRenderer';
import { createMercatorGlobe } from '../scene/GlobeModel';
import { SphereMesh } from '../scene/SphereMesh';
import { DangerPainter } from './DangerPainter';

const strong = 250;
const none = 3;
const unknown = 0;

/**
 * The cells stand in the painter's order: flight dangers, turbulence, icing. Each becomes a
 * texture of 2 by 2 equal pixels, so place on the globe doesn't matter.
 */
function drawDangers(cells: readonly number[], areWhole = true) {
  const { renderer, lookAt, draw } = createTestRenderer();
  const painter = new DangerPainter(renderer);
  const globe = new SphereMesh(renderer, createMercatorGlobe());
  const textures = cells.map((cell) =>
    renderer.texMan.textureFromPixels({ levels: [new Uint8Array(4).fill(cell)], sx: 2, sy: 2, channels: 1 }),
  );
  lookAt(0, 0, 400);
  return draw(() => globe.render(painter.use(textures, areWhole, 'sphere', 1)!));
}

test.each([
  ['nothing', [none, none, none], [0, 0, 0]],
  ['turbulence', [none, strong, none], [143, 36, 18]],
  ['icing over turbulence', [none, strong, strong], [61, 71, 146]],
  ['a thunderstorm before all others', [strong, strong, strong], [51, 51, 36]],
  ['danger, though another one is unknown', [none, strong, unknown], [143, 36, 18]],
  ['that nobody knows', [none, none, unknown], [58, 58, 58]],
])('the globe shows %s', (_, cells, color) => {
  const pixels = drawDangers(cells);
  // Words and symbols leave most of an area free.
  const counts = new Map<string, number>();
  for (let at = 0; at < pixels.length; at += 4) {
    // Bytes are grouped in steps of 8, so that slight shading doesn't split one colour into many:
    // 143, 36, 18 becomes `18,5,2`.
    const key = [...pixels.subarray(at, at + 3)].map((byte) => Math.round(byte / 8)).join();
    counts.set(key, (counts.get(key) ?? 0) + 1);
  }
  const [most] = [...counts].sort((a, b) => b[1] - a[1])[0]!;
  // A precision of -0.4 allows a difference of about 1.26 steps, which is some 10 of 255.
  expect(most.split(',').map(Number)).toEqual(color.map((byte) => expect.closeTo(byte / 8, -0.4)));
});

test('the globe tells of missing data only when nothing more comes', () => {
  const [awaited, missing] = [false, true].map((areWhole) =>
    getBrightest(drawDangers([none, none, unknown], areWhole)),
  );
  // The plain grey of 58 for unknown data stays below this limit, while the notice of missing data
  // must rise well above it.
  expect(awaited).toBeLessThan(70);
  expect(missing).toBeGreaterThan(120);
});
