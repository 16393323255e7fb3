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
import { heightsSize, landSize } from '../sandbox/world/terrain';

const [, , heightsPath = ''] = process.argv;
const require = createRequire(import.meta.url);

function readRed(canvas: Canvas): Uint8Array {
  const { data } = canvas.getContext('2d').getImageData(0, 0, canvas.width, canvas.height);
  return Uint8Array.from({ length: data.length / 4 }, (_, i) => data[i * 4]!);
}

const heights = createCanvas(heightsSize.width, heightsSize.height);
heights
  .getContext('2d')
  .drawImage(await loadImage(readFileSync(heightsPath)), 0, 0, heightsSize.width, heightsSize.height);

const land = createCanvas(landSize.width, landSize.height);
const context = land.getContext('2d');
context.fillRect(0, 0, land.width, land.height);
context.fillStyle = 'white';
const atlas = JSON.parse(readFileSync(require.resolve('world-atlas/land-50m.json'), 'utf8')) as Topology;
const projection = geoEquirectangular()
  .translate([land.width / 2, land.height / 2])
  .scale(land.width / (2 * Math.PI))
  .precision(0);
context.beginPath();
geoPath(projection, context as unknown as GeoContext)(feature(atlas, atlas.objects.land!));
context.fill();

const bytes = Buffer.concat([readRed(heights), readRed(land)]);
const packed = brotliCompressSync(bytes, {
  params: { [constants.BROTLI_PARAM_QUALITY]: 11, [constants.BROTLI_PARAM_LGWIN]: 24 },
});
writeFileSync(new URL('../sandbox/world/terrain.br', import.meta.url), packed);
console.log(`terrain.br: ${(packed.length / 1024).toFixed(0)} kB`);
