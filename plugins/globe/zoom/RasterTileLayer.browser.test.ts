/*
 * Draws one half-transparent tile that covers the world and reads a pixel back. The steps run as
 * load, wait, render, because the layer has nothing to draw until the tree holds the texture.
 */
import { expect, onTestFinished, test } from 'vitest';
import { createTestRenderer, readPixel } from '../engine/testRenderer';
import { RasterTileLayer } from './RasterTileLayer';
import { TileGridMeshCache } from './TileGridMeshCache';

test('the base map has the colours of its tiles, as strong as these are', async () => {
  const picture = new OffscreenCanvas(256, 256);
  const context = picture.getContext('2d')!;
  context.fillStyle = 'rgb(200 80 0 / 0.5)';
  context.fillRect(0, 0, 256, 256);
  const url = URL.createObjectURL(await picture.convertToBlob());
  onTestFinished(() => URL.revokeObjectURL(url));

  const { renderer, lookAt, draw } = createTestRenderer();
  // What is added to the address must not change which file it names.
  const layer = new RasterTileLayer(renderer, new TileGridMeshCache(renderer), `${url}#`);
  const world = { z: 0, x: 0, y: 0 };
  layer.tree.setView([world]);
  layer.tree.loadDueTiles();
  await expect.poll(() => layer.tree.getValue(world)).toBeDefined();
  lookAt(0, 0, 400);
  const pixels = draw(() => layer.render('darkmap', 1));
  // Premultiplied by 0.5, the bytes 200, 80 and 0 become 100, 40 and 0. A precision of -0.7 allows
  // a difference below 10 ** 0.7 / 2, about 2.5.
  expect(readPixel(pixels, 100, 100)).toEqual([100, 40, 0].map((byte) => expect.closeTo(byte, -0.7)));
});
