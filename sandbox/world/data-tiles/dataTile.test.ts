/*
 * Checks the tile format from outside: it encodes a grid, decodes the image with a canvas, and
 * compares ranges and bytes with what went in. A second test covers rounding and clamping in
 * `toByte`.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { expect, test } from 'vitest';
import { encodeDataTile, gridSize, toByte, type DataGrid } from './dataTile';

test('a data tile gives back its ranges and its exact bytes, also where it is transparent', async () => {
  const ranges: DataGrid['ranges'] = [
    [-10, 40.5],
    [0, 1],
    [-3.25, 1e6],
  ];
  const bytes = new Uint8Array(gridSize * gridSize * 4).map((_, i) => (i * 7) % 256);
  // Only every third point becomes transparent. Among the points checked below, 0 and 66,048, the
  // last one, are transparent, while 1 and 1000 are opaque.
  for (let i = 3; i < bytes.length; i += 4) bytes[i] = i % 3 ? 255 : 0;
  const image = await loadImage(await encodeDataTile({ bytes, transparent: true, ranges }));
  expect([image.width, image.height]).toEqual([257, 265]);

  const context = createCanvas(257, 265).getContext('2d');
  context.drawImage(image, 0, 0);
  const pixels = context.getImageData(0, 0, 257, 265).data;
  const header = new Uint8Array(28).map((_, i) => {
    const [red, green, blue] = pixels.subarray((4 * 257 + 2 + 4 * i) * 4);
    // Puts a byte together from its three coarse colours: 200 is stored as 192, 32 and 0, and
    // comes back as 192 + 8 + 0.
    return 64 * Math.round(red! / 64) + 4 * Math.round(green! / 16) + Math.round(blue! / 64);
  });
  expect([...new Float32Array(header.buffer)].slice(0, 6)).toEqual(ranges.flat());

  const grid = pixels.subarray(8 * 257 * 4);
  for (const point of [0, 1, 1000, 66_048]) {
    if (bytes[point * 4 + 3] === 0) expect(grid[point * 4 + 3]).toBe(0);
    else
      expect([...grid.subarray(point * 4, point * 4 + 4)]).toEqual([
        ...bytes.subarray(point * 4, point * 4 + 4),
      ]);
  }
});

test('values beyond a range keep to its ends', () => {
  expect([-99, -10, 15.25, 40.5, 99].map((value) => toByte(value, [-10, 40.5]))).toEqual([
    0, 0, 128, 255, 255,
  ]);
});
