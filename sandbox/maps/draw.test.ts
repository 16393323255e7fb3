/*
 * Checks drawings by their pixels instead of by stored pictures. Each test draws one or more
 * files, has `readPixels` decode them, and compares a few points by alpha or colour. Places are
 * given as shares of the picture, so the same point works at each size. The tests look for what
 * holds for any good drawing, such as lines meeting at a tile border or water bluer than land, and
 * leave room for small differences in colour.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { expect, test } from 'vitest';
import { drawWebcam } from '../webcams/drawWebcam';
import { drawBaseMap, drawLandMask } from './drawBaseMap';
import { drawLandscape } from './drawLandscape';

/** The pixels of a picture at points given as shares of its width and height. */
async function readPixels(file: Buffer, points: [number, number][]): Promise<number[][]> {
  const picture = await loadImage(file);
  const canvas = createCanvas(picture.width, picture.height);
  const context = canvas.getContext('2d');
  context.drawImage(picture, 0, 0);
  // A share has to stay below 1, which would lie just past the last pixel.
  return points.map(([x, y]) => [...context.getImageData(x * picture.width, y * picture.height, 1, 1).data]);
}

test.each([
  [
    'the sea and land behind a shore',
    { z: 5, x: 15, y: 11 },
    [
      [0.2, 0.5],
      [0.9, 0.05],
    ],
    [0, 255],
  ],
  [
    'a tile without a shore',
    { z: 8, x: 138, y: 86 },
    [
      [0.1, 0.1],
      [0.9, 0.9],
    ],
    [255, 255],
  ],
  ['a lake', { z: 8, x: 65, y: 89 }, [[0.78, 0.31]], [0]],
] as [string, { z: number; x: number; y: number }, [number, number][], number[]][])(
  'the land mask shows %s',
  async (_, tile, points, alphas) => {
    const pixels = await readPixels(await drawLandMask({ ...tile, size: 256 }), points);
    expect(pixels.map(([, , , alpha]) => alpha)).toEqual(alphas);
  },
);

test('a line of the base map goes on in the next tile', async () => {
  // The coast of Kattegat and the Baltic crosses the border of these tiles several times.
  const [left, right] = await Promise.all(
    [16, 17].map((x) => drawBaseMap('darkmap', { z: 5, x, y: 9, size: 512 }, 'countries')),
  );
  const rows = Array.from({ length: 512 }, (_, y) => y / 512);
  const [leftEdge, rightEdge] = await Promise.all([
    readPixels(
      left!,
      rows.map((y) => [511 / 512, y]),
    ),
    readPixels(
      right!,
      rows.map((y) => [0, y]),
    ),
  ]);
  // A border drawn at 0.78 over its faint line of 0.1 comes to 1 - 0.9 × 0.22 = 0.80, or about
  // 204. A state line alone, at 0.42, stays near 107 and isn't counted.
  const isDark = ([, , , alpha]: number[]) => alpha! > 200;
  // With no dark pixel on the edge, the loop below would check nothing and pass.
  expect(leftEdge.filter(isDark).length).toBeGreaterThan(2);
  // A slanting line shifts between the two columns, so three rows up and down count as well.
  // `Math.max` keeps the slice from starting at a negative index, which would count from the end.
  leftEdge.forEach((pixel, y) => {
    if (isDark(pixel))
      expect(rightEdge.slice(Math.max(y - 3, 0), y + 4).some(([, , , alpha]) => alpha! > 60)).toBe(true);
  });
});

test.each(['outdoor', 'winter', 'photo'] as const)('the %s map tells land from water', async (style) => {
  const file = await drawLandscape(style, { z: 8, x: 65, y: 89, size: 256 });
  const [lake, land] = await readPixels(file, [
    [0.78, 0.31],
    [0.05, 0.95],
  ]);
  const blueness = ([red, , blue]: number[]) => blue! - red!;
  expect(blueness(lake!)).toBeGreaterThan(blueness(land!) + 20);
});

test('the ground of a great town goes on in the next tile', async () => {
  const [west, east] = await Promise.all(
    [3637, 3638].map((x) => drawLandscape('outdoor', { z: 12, x, y: 1612, size: 256 })),
  );
  const edges = await Promise.all([readPixels(west!, [[0.99, 0.4]]), readPixels(east!, [[0.01, 0.4]])]);
  const [[before], [after]] = edges;
  before!.forEach((value, i) => expect(Math.abs(value - after![i]!)).toBeLessThan(4));
});

test('a webcam is bright at noon and dark at night', async () => {
  // At 7.4° east the sun is about half an hour ahead of UTC, so 11 and 23 are close to noon and
  // midnight.
  const place = { lat: 46.9, lon: 7.4, seed: 3 };
  const [noon, night] = await Promise.all(
    [11, 23].map((hour) => drawWebcam(place, Date.UTC(2026, 5, 10, hour), 200)),
  );
  const brightness = async (file: Buffer) =>
    (await readPixels(file, [[0.5, 0.1]]))[0]!.slice(0, 3).reduce((a, b) => a + b);
  expect(await brightness(noon!)).toBeGreaterThan((await brightness(night!)) + 200);
});
