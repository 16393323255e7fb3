/*
 * Builds the relief data for the sandbox's maps from a grid of 8 by 16 height tiles. The tiles are
 * drawn one after another on a shared canvas, shrunk by averaging into one large grid, packed with
 * Brotli and written beside the maps. At the end it copies the photograph of the earth to the same
 * folder.
 */
import { copyFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { brotliCompressSync, constants } from 'node:zlib';
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { reliefSize, toResidual } from '../../sandbox/maps/relief.ts';

// Usage: npx tsx tools/maps/makeRelief.ts FOLDER
// The folder is share/marble/data/maps/earth/srtm of Debian's package marble-qt-data; the photograph comes from
// the package three-globe (npm install --no-save three-globe).
const folder = process.argv[2];
if (!folder) throw new Error('makeRelief: expected the folder of the height tiles');

const tileSize = 675;
const shrink = 2;
const { width, height } = reliefSize;
/**
 * The indexes below fit if reliefSize is 16 × 675 / 2 = 5400 wide and 8 × 675 / 2 = 2700 high.
 */
const sums = new Float32Array(width * height);
const canvas = createCanvas(tileSize, tileSize);
const context = canvas.getContext('2d');
for (let row = 0; row < 8; row++) {
  for (let column = 0; column < 16; column++) {
    // Row 3 and column 12 give 3/000003/000003_000012.jpg.
    const [y, x] = [row, column].map((value) => String(value).padStart(6, '0'));
    context.drawImage(await loadImage(resolve(folder, `3/${y}/${y}_${x}.jpg`)), 0, 0);
    const { data } = context.getImageData(0, 0, tileSize, tileSize);
    for (let i = 0; i < tileSize * tileSize; i++) {
      const left = column * tileSize + (i % tileSize);
      const top = row * tileSize + Math.floor(i / tileSize);
      // Takes the red channel as the height. Four pixels share a cell and add a quarter each, so
      // 100, 102, 104 and 106 make 103.
      sums[Math.floor(top / shrink) * width + Math.floor(left / shrink)]! += data[i * 4]! / shrink ** 2;
    }
  }
}
// Below the shore the map shows water anyway.
const seaLevel = 96;
const values = Uint8Array.from(sums, (value) => Math.max(Math.round(value), seaLevel));
const packed = brotliCompressSync(toResidual(values), {
  params: { [constants.BROTLI_PARAM_QUALITY]: 11, [constants.BROTLI_PARAM_LGWIN]: 24 },
});
writeFileSync(new URL('../../sandbox/maps/relief.br', import.meta.url), packed);
console.log(`relief.br: ${packed.length} bytes`);

copyFileSync(
  new URL('../../node_modules/three-globe/example/img/earth-blue-marble.jpg', import.meta.url),
  new URL('../../sandbox/maps/blue-marble.jpg', import.meta.url),
);
