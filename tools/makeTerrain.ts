/**
 * Makes `sandbox/world/terrain.br` from a height map of the Earth (grey 0 to 255, 25 m a step, equirectangular)
 * and the coastlines of `world-atlas`: `npx tsx tools/makeTerrain.ts HEIGHTS.png`
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { brotliCompressSync, constants } from 'node:zlib';
import { createCanvas, loadImage, type Canvas } from '@napi-rs/canvas';
import { geoEquirectangular, geoPath, type GeoContext } from 'd3-geo';
import { feature } from 'topojson-client';
import type { Topology } from 'topojson-specification';
import { coastSize, continentSize, heightsSize, landSize, type WorldRaster } from '../sandbox/world/terrain';

const [, , heightsPath = ''] = process.argv;
const require = createRequire(import.meta.url);

/**
 * Keeps the first of the four bytes of each pixel, so the result has one byte a cell, row by row
 * from the top. For a grey picture the red byte is the grey value itself.
 */
function readRed(canvas: Canvas): Uint8Array {
  const { data } = canvas.getContext('2d').getImageData(0, 0, canvas.width, canvas.height);
  return Uint8Array.from({ length: data.length / 4 }, (_, i) => data[i * 4]!);
}

const heights = createCanvas(heightsSize.width, heightsSize.height);
// Drawing scales the picture to `heightsSize`, so it may come in another size.
heights
  .getContext('2d')
  .drawImage(await loadImage(readFileSync(heightsPath)), 0, 0, heightsSize.width, heightsSize.height);

const land = createCanvas(landSize.width, landSize.height);
const context = land.getContext('2d');
// A context fills with black until told otherwise: sea reads as 0 and land, drawn in white, as
// 255, with values between them along the smoothed coast.
context.fillRect(0, 0, land.width, land.height);
context.fillStyle = 'white';
const atlas = JSON.parse(readFileSync(require.resolve('world-atlas/land-50m.json'), 'utf8')) as Topology;
/**
 * With this scale 360 degrees fill the width exactly, so longitude -180 falls on the left edge and
 * 180 on the right. A precision of 0 turns off the adding of points along curves.
 */
const projection = geoEquirectangular()
  .translate([land.width / 2, land.height / 2])
  .scale(land.width / (2 * Math.PI))
  .precision(0);
context.beginPath();
geoPath(projection, context as unknown as GeoContext)(feature(atlas, atlas.objects.land!));
context.fill();

/** Joins `shrink` by `shrink` cells into one. */
function shrinkRaster(source: WorldRaster, shrink: number, gain: number): WorldRaster {
  const width = source.width / shrink;
  const height = source.height / shrink;
  const values = new Float32Array(width * height);
  // Each source cell adds its part of the mean, times `gain`. With `shrink` 4 and `gain` 1/255,
  // sixteen cells of 255 add up to 1.
  const scale = gain / shrink ** 2;
  for (let y = 0; y < source.height; y++) {
    const row = Math.floor(y / shrink) * width;
    // `x` runs on through the inner loop across the whole row, so the width has to be a multiple
    // of `shrink`.
    for (let x = 0, column = 0; column < width; column++) {
      let sum = 0;
      for (let i = 0; i < shrink; i++) sum += source.values[y * source.width + x++]!;
      values[row + column]! += sum * scale;
    }
  }
  return { width, height, values };
}

/** Spreads each cell over `reach` cells around, some times over; turns a coastline into how far inland a place lies. */
function blurRaster({ width, height, values }: WorldRaster, reach: number, passes: number): WorldRaster {
  for (let pass = 0; pass < passes; pass++) {
    const across = new Float32Array(width * height);
    for (let y = 0; y < height; y++) {
      const lat = 90 - ((y + 0.5) / height) * 180;
      // Cells grow narrower on the ground towards the poles, so the window widens: a reach of 2
      // becomes 4 at latitude 60, where the cosine is 0.5. The floor of 0.1 keeps it at ten times
      // the reach at most.
      const span = Math.min(Math.round(reach / Math.max(Math.cos((lat * Math.PI) / 180), 0.1)), width / 4);
      let sum = 0;
      for (let x = -span; x <= span; x++) sum += values[y * width + ((x + width) % width)]!;
      for (let x = 0; x < width; x++) {
        across[y * width + x] = sum / (2 * span + 1);
        // The window slides by one cell: the one that enters on the right is added and the one
        // that leaves on the left taken off, both wrapping round the date line.
        sum +=
          values[y * width + ((x + span + 1) % width)]! - values[y * width + ((x - span + width) % width)]!;
      }
    }
    const down = new Float32Array(width * height);
    for (let y = 0; y < height; y++) {
      for (let step = -reach; step <= reach; step++) {
        // Rows beyond a pole repeat the outermost row, which keeps the number of summed rows equal
        // to the divisor.
        const from = Math.min(Math.max(y + step, 0), height - 1) * width;
        for (let x = 0; x < width; x++) down[y * width + x]! += across[from + x]! / (2 * reach + 1);
      }
    }
    // Only the local name moves on to the new array. The caller's raster stays as it was, which
    // matters because `shares` is used again for `continent`.
    values = down;
  }
  return { width, height, values };
}

const toBytes = ({ values }: WorldRaster) => Uint8Array.from(values, (value) => Math.round(value * 255));
const landBytes = readRed(land);
const shares = shrinkRaster({ ...landSize, values: landBytes }, landSize.width / coastSize.width, 1 / 255);
const coast = blurRaster(shares, 1, 2);
const continent = blurRaster(shrinkRaster(shares, coastSize.width / continentSize.width, 1), 2, 3);
/**
 * The four rasters follow one another without any header, so a reader has to know this order and
 * the sizes.
 */
const bytes = Buffer.concat([readRed(heights), landBytes, toBytes(coast), toBytes(continent)]);
const packed = brotliCompressSync(bytes, {
  params: { [constants.BROTLI_PARAM_QUALITY]: 11, [constants.BROTLI_PARAM_LGWIN]: 24 },
});
writeFileSync(new URL('../sandbox/world/terrain.br', import.meta.url), packed);
console.log(`terrain.br: ${(packed.length / 1024).toFixed(0)} kB`);
