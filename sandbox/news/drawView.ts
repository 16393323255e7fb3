/*
 * Draws a map picture around a place out of square tiles. `drawView` finds the picture's top left
 * corner in pixels of the whole map and walks the tiles that the picture touches. For each tile
 * the caller's `fill` writes raw pixels, over which the base map's lines are laid. `paint` turns
 * one value into one pixel's colour and suits such a callback.
 */
import { createCanvas, ImageData, loadImage, type Canvas } from '@napi-rs/canvas';
import { drawBaseMap } from '../maps/drawBaseMap';
import { projectPlace } from '../maps/projection';
import { tilePx, type Tile } from '../sky/tileGrid';

export interface View {
  lat: number;
  lon: number;
  zoom: number;
  width: number;
  height: number;
  /** Pixels of the picture along a tile's side. */
  tileSize: number;
}

export type Ramp = [value: number, red: number, green: number, blue: number][];

/** Writes the colour that a ramp has at a value into a pixel, as dense as `cover` over what is there. */
export function paint(pixels: Uint8ClampedArray, pixel: number, ramp: Ramp, value: number, cover = 1): void {
  let next = 1;
  // Stops ascend and number at least two. With stops at 0, 10 and 20, a value of 15 ends at `next`
  // 2, so the share is 0.5; values beyond the ends take the end colours.
  while (next < ramp.length - 1 && ramp[next]![0] < value) next++;
  const [from, to] = [ramp[next - 1]!, ramp[next]!];
  const share = Math.min(Math.max((value - from[0]) / (to[0] - from[0]), 0), 1);
  for (let channel = 0, at = 4 * pixel; channel < 3; channel++, at++) {
    const color = from[channel + 1]! + (to[channel + 1]! - from[channel + 1]!) * share;
    pixels[at] = pixels[at]! + (color - pixels[at]!) * cover;
  }
  pixels[4 * pixel + 3] = 255;
}

/** The map around a place: tiles that `fill` colours, under coasts and borders. */
export async function drawView(
  { lat, lon, zoom: z, width, height, tileSize }: View,
  fill: (tile: Tile, pixels: Uint8ClampedArray) => unknown,
): Promise<Canvas> {
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  const count = 2 ** z;
  const [middleX, middleY] = projectPlace(lat, lon);
  const left = Math.round(middleX * count * tileSize - width / 2);
  const top = Math.round(middleY * count * tileSize - height / 2);
  for (let x = Math.floor(left / tileSize); x * tileSize < left + width; x++) {
    // Columns go round the globe, rows do not: those above or below the map stay unpainted.
    for (let y = Math.max(Math.floor(top / tileSize), 0); y * tileSize < top + height && y < count; y++) {
      // At zoom 2 column -1 becomes 3 and column 4 becomes 0, while the drawing below keeps the
      // unwrapped `x`.
      const tile = { z, x: (x + count) % count, y };
      const pixels = new Uint8ClampedArray(4 * tilePx ** 2);
      // `fill` may be asynchronous, and its pixels must be complete before they are copied.
      await fill(tile, pixels);
      // `putImageData` cannot scale, so the colours take a canvas of their own that `drawImage`
      // then stretches to `tileSize`.
      const colors = createCanvas(tilePx, tilePx);
      colors.getContext('2d').putImageData(new ImageData(pixels, tilePx, tilePx), 0, 0);
      const lines = await loadImage(
        await drawBaseMap('darkmap', { ...tile, size: tileSize }, 'countries', { level: 1 }),
      );
      for (const layer of [colors, lines]) {
        context.drawImage(layer, x * tileSize - left, y * tileSize - top, tileSize, tileSize);
      }
    }
  }
  return canvas;
}
