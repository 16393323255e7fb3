/*
 * Names are drawn on a test renderer and judged by the brightest pixel or by the columns that are
 * lit. They lie on the equator, so that `lookAt` with latitude 0 and their longitude brings them
 * to the middle. The textures are small, which lets a few names fill them.
 */
import { expect, test, vi } from 'vitest';
import { placeToDir } from '../engine/GlobeUtils';
import { PictureSheet } from '../engine/PictureSheet';
import { createTestRenderer, getBrightest } from '../engine/testRenderer';
import { LabelTextureManager } from './LabelTextureManager';

/**
 * `LabelTextureManager` goes by the rank and does not read the category.
 */
const createLabel = (text: string, rank: number, lon = 0) => ({
  text,
  rank,
  category: '',
  point: placeToDir({ lat: 0, lon }),
});

test('names come out by their rank while the globe grows', () => {
  const { renderer, lookAt, draw } = createTestRenderer();
  const names = new LabelTextureManager(renderer, 256);
  const context = document.createElement('canvas').getContext('2d')!;
  context.font = "10.5px 'Helvetica Neue', Arial, Helvetica, sans-serif";
  // The same measure as in the constructor of `LabelTextureManager`. Multiplying the globe size by
  // it cancels it there, so the limits below hold with any font the platform picks.
  const textScale = context.measureText('MMMMMMMMMM').width / 85;
  const getBrightness = (rank: number, globeSize: number) => {
    names.setLabels([createLabel('Hill', rank)]);
    lookAt(0, 0, globeSize * textScale);
    return getBrightest(draw(() => names.render(1)));
  };
  // `rankFade` is 8000 / size: 799 gives just over 10, at which `render` draws nothing. Ranks 2
  // and 3 begin at 1600 and 2400, the latter missed here by one.
  expect([getBrightness(1, 799), getBrightness(2, 850), getBrightness(3, 2399)]).toEqual([0, 0, 0]);
  expect(getBrightness(1, 850) / getBrightness(1, 900)).toBeCloseTo(0.59, 1);
  expect(getBrightness(3, 2700)).toBeGreaterThan(180);
});

test('a full texture keeps the first names, and makes room for those of the next view', () => {
  const { renderer, lookAt, draw } = createTestRenderer();
  const names = new LabelTextureManager(renderer, 128);
  // The second round brings new label objects, which have no place in the full texture.
  // `setLabels` has to clear it and begin again, or the number would fall below eight.
  for (const lon of [0, 90]) {
    const shown = names.setLabels(
      Array.from({ length: 100 }, (_, index) => createLabel(`Town ${index}`, 3, lon)),
    );
    // At one device pixel per layout pixel, 128 / 16 gives eight rows, and each holds at least one
    // name.
    expect(shown).toSatisfy((count: number) => count >= 8 && count < 100);
    lookAt(0, lon, 4000);
    expect(getBrightest(draw(() => names.render(1)))).toBeGreaterThan(180);
  }
});

test('on a page that is zoomed to twice its size, names and the texts of storms are twice as wide', () => {
  const { renderer, lookAt, draw } = createTestRenderer();
  const hill = createLabel('Hill', 1);
  const names = new LabelTextureManager(renderer, 256);
  names.setLabels([hill]);
  const box = (context: CanvasRenderingContext2D) => {
    context.fillStyle = '#fff';
    context.fillRect(0, 0, 20, 10);
  };
  const texts = new PictureSheet(renderer, [{ measure: () => [20, 10], draw: box }]);
  texts.place([{ point: hill.point, offset: [0, 0] }]);
  const measure = (layer: { render(alpha: number): void }) => {
    const pixels = draw(() => layer.render(1));
    const columns = Array.from({ length: 200 * 200 }, (_, index) =>
      pixels[4 * index]! > 60 ? index % 200 : -1,
    );
    const lit = columns.filter((column) => column >= 0);
    return Math.max(...lit) - Math.min(...lit) + 1;
  };
  const layers = [names, { render: (alpha: number) => texts.render(1, alpha) }];
  lookAt(0, 0, 4000);
  const [name, text] = layers.map(measure);
  // 100 layout pixels at a ratio of 2 are still 200 device pixels, so `measure` reads the same
  // picture size. No names are set again: `render` itself notices the new ratio.
  renderer.control.onCanvasChanged(100, 100, 2);
  // A precision of -1 lets the name be off by less than 5 pixels, as letters don't scale exactly;
  // the box must be exactly twice as wide.
  expect(layers.map(measure)).toEqual([expect.closeTo(2 * name!, -1), 2 * text!]);
});

test('a program that fails is reported once, and neither it nor a released mesh stops other layers', () => {
  const { renderer, lookAt, draw } = createTestRenderer();
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  const names = new LabelTextureManager(renderer, 128);
  names.setLabels([createLabel('Hill', 3)]);
  lookAt(0, 0, 4000);
  const white = renderer.texMan.textureFromPixels({
    levels: [new Uint8Array([255])],
    sx: 1,
    sy: 1,
    channels: 1,
  });
  const pixels = draw(() => {
    // The second use must give null again without a second complaint.
    for (let frame = 0; frame < 2; frame++)
      expect(renderer.use({ name: 'bad', vs: '?', fs: '?' }, 'off')).toBeNull();
    names.render(1);
    names.release();
    // Drawn last over the whole canvas, so a white first pixel shows that drawing still works
    // after the failed program and the release.
    renderer.drawRect(white, [-1, -1, 1, 1], 'off');
  });
  expect([pixels[0], complaints.mock.calls.length]).toEqual([255, 1]);
  complaints.mockRestore();
});
