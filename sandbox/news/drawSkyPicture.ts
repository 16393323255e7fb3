/*
 * Makes a JPEG of the radar or satellite view around a place by decoding the layers' own tiles and
 * recolouring them. For each tile that drawView asks for, the ground is painted first from the
 * land mask, then echoes or clouds are blended over it. That order matters, because thin echoes
 * and clouds let the ground show through.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { checkerboardCellPx } from '../../plugins/radar-plus/satellite/checkerboard';
import { drawLandMask } from '../maps/drawBaseMap';
import { drawClouds } from '../sky/drawClouds';
import { drawEchoes } from '../sky/drawEchoes';
import { findSitesOfTile } from '../sky/radarSites';
import { tilePx, type Tile } from '../sky/tileGrid';
import { drawView, paint, type Ramp } from './drawView';

export interface SkyOrder {
  kind: 'radar' | 'satellite';
  lat: number;
  lon: number;
  ts: number;
  width: number;
  height: number;
}

// prettier-ignore
const ramps = {
  ground: [[0, 34, 58, 96], [255, 92, 102, 112]],
  dbz: [[8, 40, 16, 158], [14, 0, 101, 154], [26, 0, 179, 125], [36, 220, 220, 30], [44, 245, 168, 24], [52, 205, 75, 75], [64, 125, 0, 108]],
  infrared: [[80, 150, 165, 190], [200, 255, 255, 255]],
} satisfies Record<string, Ramp>;

/**
 * Clamped to 0 to 1: from 3 to 22, a value of 12.5 gives 0.5.
 */
const toShare = (value: number, from: number, to: number) =>
  Math.min(Math.max((value - from) / (to - from), 0), 1);

/**
 * Gives four bytes per pixel, in the picture's own size, which may differ from that of a tile.
 */
async function readPixels(png: Buffer) {
  const picture = await loadImage(png);
  const context = createCanvas(picture.width, picture.height).getContext('2d');
  context.drawImage(picture, 0, 0);
  return context.getImageData(0, 0, picture.width, picture.height).data;
}

async function paintEchoes(ts: number, tile: Tile, pixels: Uint8ClampedArray) {
  const echoes = await readPixels((await drawEchoes(ts, tile, findSitesOfTile(tile), true)).reflectivity);
  for (let pixel = 0; pixel < tilePx ** 2; pixel++) {
    // Green holds twice the reflectivity, so a byte of 60 means 30 dBZ. Zero leaves the ground
    // untouched.
    const dbz = echoes[4 * pixel + 1]! / 2;
    if (dbz) paint(pixels, pixel, ramps.dbz, dbz, toShare(dbz, 3, 22));
  }
}

async function paintClouds(ts: number, tile: Tile, pixels: Uint8ClampedArray) {
  const bands = await readPixels(await drawClouds(ts, tile, []));
  const toCell = (px: number) => Math.floor(px / checkerboardCellPx);
  for (let pixel = 0; pixel < tilePx ** 2; pixel++) {
    // Skips a full tile of pixels to read red from the part below it, so the picture has to be one
    // tile wide and at least two high.
    const byte = bands[4 * (tilePx ** 2 + pixel)]!;
    // Every other cell of the checkerboard is stored inverted: there, a byte of 55 means 200.
    const coldness = (toCell(pixel / tilePx) + toCell(pixel % tilePx)) % 2 ? 255 - byte : byte;
    // Tests the stored byte, since an empty pixel in an inverted cell would otherwise turn into
    // 255, the coldest cloud.
    if (byte) paint(pixels, pixel, ramps.infrared, coldness, toShare(coldness, 55, 170));
  }
}

/** A small picture of what the radar or satellite layer shows around a place, made of that layer's own tiles. */
export async function drawSkyPicture({ kind, ts, ...place }: SkyOrder): Promise<Buffer> {
  const view = { ...place, zoom: kind === 'radar' ? 7 : 5, tileSize: tilePx };
  const canvas = await drawView(view, async (tile, pixels) => {
    // The mask's alpha picks the ground colour: 0 takes the first stop of the ramp, 255 the last.
    const land = await readPixels(await drawLandMask({ ...tile, size: tilePx }));
    for (let pixel = 0; pixel < tilePx ** 2; pixel++)
      paint(pixels, pixel, ramps.ground, land[4 * pixel + 3]!);
    await (kind === 'radar' ? paintEchoes : paintClouds)(ts, tile, pixels);
  });
  return canvas.encode('jpeg', 85);
}
