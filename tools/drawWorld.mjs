/**
 * Paints fields of the sample world as the app colours them, into `.cache/world/`:
 * `node tools/drawWorld.mjs LAYER[@LEVEL] Z X Y [COLUMNS ROWS] [HOURS FROM NOW] [PRODUCT]`
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { createServer } from 'vite';

/**
 * All arguments arrive as strings and are turned into numbers where they are used; without a
 * product, one is chosen for each layer.
 */
const [names = 'wind', z = '0', x = '0', y = '0', columns = '1', rows = '1', hours = '0', product] =
  process.argv.slice(2);

/**
 * Opens no port: Vite serves here only to load the app's TypeScript modules into Node.
 */
const vite = await createServer({
  appType: 'custom',
  logLevel: 'error',
  optimizeDeps: { noDiscovery: true },
  server: { middlewareMode: true, ws: false },
});
const { layers } = await vite.ssrLoadModule('/core/catalogue/layers.ts');
const { products } = await vite.ssrLoadModule('/core/catalogue/products.ts');
const { drawDataTile } = await vite.ssrLoadModule('/sandbox/world/data-tiles/drawDataTile.ts');

const size = 256;
/**
 * Rounds down to a full hour in UTC: at 14:40 with 2 hours it is 16:00.
 */
const ts = Math.floor(Date.now() / 3_600_000 + Number(hours)) * 3_600_000;

/**
 * Takes a tile of 257 × 265 pixels apart: eight rows of header, then a grid of 257 × 257 points.
 */
async function readTile(buffer) {
  const image = await loadImage(buffer);
  const canvas = createCanvas(257, 265);
  const context = canvas.getContext('2d');
  context.drawImage(image, 0, 0);
  const { data } = context.getImageData(0, 0, 257, 265);
  // Every fourth pixel of the fifth row carries one byte: two high bits in red, four in green, two
  // in blue. Red 128, green 80 and blue 192 give 128 + 20 + 3 = 151. The 28 bytes make seven
  // floats, beginning with minimum and maximum of each channel.
  const header = new Uint8Array(28).map((_, i) => {
    const at = (4 * 257 + 2 + 4 * i) * 4;
    return 64 * Math.round(data[at] / 64) + 4 * Math.round(data[at + 1] / 16) + Math.round(data[at + 2] / 64);
  });
  return { ranges: new Float32Array(header.buffer), grid: data.subarray(8 * 257 * 4) };
}

mkdirSync('.cache/world', { recursive: true });
for (const name of names.split(',')) {
  const [ident, level = 'surface'] = name.split('@');
  const layer = layers[ident];
  // The given product, else ECMWF if it lists the overlay, else the first that does, else ECMWF
  // all the same.
  const owner = product
    ? products[product]
    : (Object.values(products).find((one) => one.ident === 'ecmwf' && one.overlays.includes(ident)) ??
      Object.values(products).find((one) => one.overlays.includes(ident)) ??
      products.ecmwf);
  const defines = layer.renderParams?.shaderDefines ?? [];
  const gradient = layer.getColor();
  const canvas = createCanvas(size * columns, size * rows);
  const context = canvas.getContext('2d');
  let spentMs = 0;
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const start = performance.now();
      // Columns wrap around the world: at zoom 2, the column after 3 is 0. Rows do not.
      const tile = await drawDataTile({
        directory: owner.directory,
        refTs: ts,
        ts,
        file: layer.filename ?? ident,
        level,
        marks: (layer.fileSuffix ?? owner.fileSuffix) === 'png' ? 'alpha' : 'blue',
        accumulatedHours: layer.renderer === 'accumulations' ? 24 : 0,
        z: Number(z),
        x: (Number(x) + column) % 2 ** z,
        y: Number(y) + row,
      });
      spentMs += performance.now() - start;
      if (!tile) throw new Error(`No data for ${name}`);
      const { ranges, grid } = await readTile(tile);
      const picture = context.createImageData(size, size);
      for (let i = 0; i < size * size; i++) {
        // Steps over the last point of each row of 257, as the picture takes only 256 × 256.
        const at = (Math.floor(i / size) * 257 + (i % size)) * 4;
        const channel = defines.includes('USE_BLUE_CHANNEL') ? 2 : 0;
        // Byte 0 is the minimum and 255 the maximum: from -10 to 30, byte 51 means -2.
        const read = (n) => ranges[2 * n] + (grid[at + n] / 255) * (ranges[2 * n + 1] - ranges[2 * n]);
        let value = read(channel);
        if (layer.transformR) value = layer.transformR(value);
        if (defines.includes('VECTOR_SIZE')) value = Math.hypot(value, read(1));
        // A layer without a scale shows the value itself as grey.
        const color = gradient?.RGBA(value) ?? [value, value, value, 255];
        const empty = defines.includes('PNG') ? grid[at + 3] < 128 : grid[at + 2] > 128;
        picture.data.set(empty ? [60, 60, 60, 255] : color, i * 4);
      }
      context.putImageData(picture, size * column, size * row);
    }
  }
  // `wind@850h` is written to `wind-850h.png`.
  const path = `.cache/world/${name.replace('@', '-')}.png`;
  writeFileSync(path, canvas.toBuffer('image/png'));
  console.log(`${path}  ${(spentMs / (columns * rows)).toFixed(0)} ms a tile`);
}
await vite.close();
