/**
 * Opens the app, shows one overlay after the other over the same region and puts them all into one picture,
 * `.cache/overlays/overlays.png`, each one beside the colours that its data tiles hold by the catalogue's scale:
 * `node tools/drawOverlays.mjs [OVERLAY,OVERLAY… | all] [LAT,LON,ZOOM]`
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { chromiumFlags, requireChromium } from './chromium.mjs';
import { returningUser, storeSettings } from './storedSettings.mjs';

/**
 * By default all overlays are shown around 47° north, 9° east at zoom 5.
 */
const [wanted = 'all', place = '47,9,5'] = process.argv.slice(2);
const [lat, lon, zoom] = place.split(',').map(Number);
const size = 360;
const labelHeight = 24;
const columns = 4;
/** A colour counts as different from here on, as the sum of all channels. */
const tolerance = 40;

const vite = await createServer({ logLevel: 'error', server: { port: 0, strictPort: false, ws: false } });
await vite.listen();
const url = vite.resolvedUrls.local[0];
const browser = await chromium.launch({ executablePath: requireChromium(), args: chromiumFlags });
const page = await browser.newPage({ viewport: { width: size, height: size } });
// Comes before `goto`, so that the settings are in place when the app starts.
await storeSettings(page, returningUser());
page.on('pageerror', (error) => console.log(`The page failed: ${error.message}`));
await page.goto(url);

/**
 * Prepares the page once for all overlays and brings back the idents of those that can be shown.
 */
const idents = await page.evaluate(
  async ([lat, lon, zoom]) => {
    const { map, models, overlays, store, rootScope } = await import('@kovraCore');
    await new Promise((done) => map.whenMapInitialized(done));
    map.centerMap({ lat, lon, zoom });
    // Only the weather and the base map: no labels, buttons or moving particles.
    const style = document.createElement('style');
    style.textContent =
      'body > *:not(#map-container), .tessera-container, #picker-dot { display: none !important }';
    document.head.append(style);
    store.set('timestamp', Date.now());
    // Keeps overlays that have layers and at least one product; the set drops repeated idents but
    // keeps their order.
    const drawn = rootScope.overlays.filter(
      (ident) => overlays[ident].layers?.length && models.overlay2product[ident].length,
    );
    return [...new Set(drawn)];
  },
  [lat, lon, zoom],
);
/**
 * Idents given by hand skip that filter, so each must be an overlay of the catalogue with a list
 * of layers.
 */
const chosen = wanted === 'all' ? idents : wanted.split(',');

/** Shows an overlay until all its tiles are there and keeps what it was drawn from. */
const showOverlay = (ident) =>
  page.evaluate(async (ident) => {
    const { broadcast, layers, overlays, store } = await import('@kovraCore');
    const wait = (ms) => new Promise((done) => setTimeout(done, ms));
    // Forgets the overlay before, so that `isDone` waits for the parameters of this one.
    // `paintWorld` later reads them from here.
    globalThis.shown = null;
    // Listens before the overlay is set, or the event could pass unheard.
    const listener = broadcast.on('tileLayerParamsChanged', (full) => (globalThis.shown = full));
    // Without such a layer there are no colours to work out from tiles, and the loop below does
    // not wait for `isDone`.
    const hasTiles = overlays[ident].layers.some(
      (layer) => layers[layer].c && layers[layer].renderer !== 'radarPlus',
    );
    const isDone = () => globalThis.shown?.overlay === ident && !store.get('tileLayerLoaderPresent');
    await store.set('overlay', ident, { forceChange: true });
    // A control that opens along may change the parameters once more.
    let calm = 0;
    // Done means ten good looks in a row, about a second; one bad look starts the count again.
    // After 600 rounds, about a minute, it gives up and `isComplete` tells the state.
    for (let i = 0; i < 600 && calm < 10; i++) {
      await wait(100);
      calm = !hasTiles || isDone() ? calm + 1 : 0;
    }
    broadcast.off(listener);
    return { hasTiles, product: store.get('product'), isComplete: isDone() };
  }, ident);

/** Paints the same view without the GPU: each pixel from the nearest point of its data tile. */
const paintWorld = (step) =>
  page.evaluate(async (step) => {
    const {
      colors,
      imageFetch,
      layers,
      map,
      renderUtils,
      tileHelpers,
      TileLayerUtils,
      tileLayerSource,
      utils,
    } = await import('@kovraCore');
    const params = globalThis.shown;
    const layer = layers[params.layer];
    const defines = params.shaderDefines ?? [];
    const zoom = Math.round(map.map.getZoom());
    const dataZoom = renderUtils.getDataZoom(params, zoom);
    // Holds promises by address, so that the many pixels of one tile share a single download and
    // decoding.
    const tiles = new Map();
    const readTile = (x, y) => {
      const url = tileHelpers.applyUrlTemplate(params.fullPath, { x, y, z: dataZoom });
      if (!tiles.has(url)) {
        tiles.set(
          url,
          (async () => {
            const { blob } = await tileLayerSource.fetchImageBlob(url);
            // A tile without data leaves its pixels grey.
            if (!blob) return null;
            const image = await imageFetch.rawDataToCanvasImageSource(blob);
            const pixels = await imageFetch.getImageData(image);
            const header = TileLayerUtils.processHeader(TileLayerUtils.decodeHeader(pixels, image.width));
            return { header, grid: TileLayerUtils.decodeImageBytesCompact(pixels) };
          })(),
        );
      }
      return tiles.get(url);
    };
    const { x: width, y: height } = map.map.getSize();
    // One pixel stands for a square of `step` screen pixels: a view of 360 with step 6 gives 60 ×
    // 60.
    const picture = new ImageData(width / step, height / step);
    for (let i = 0; i < picture.data.length / 4; i++) {
      // The middle of the square: with step 6, pixel 0 looks at (3, 3), and pixel 61, the second
      // of the second row, at (9, 9).
      const at = [((i % picture.width) + 0.5) * step, (Math.floor(i / picture.width) + 0.5) * step];
      const { lat, lng } = map.map.containerPointToLatLng(at);
      // The whole part of `x` and `y` names the tile, the fraction the place within it.
      const x = utils.lonDegToXUnit(lng) * 2 ** dataZoom;
      const y = utils.latDegToYUnit(lat) * 2 ** dataZoom;
      const tile = await readTile(Math.floor(x), Math.floor(y));
      const grey = params.layer === 'cloudtop' ? 111 : 128;
      let color = [grey, grey, grey, 255];
      if (tile) {
        const { header, grid } = tile;
        // Rows hold 257 points, one more than the 256 steps of a tile, so a fraction that rounds
        // up to 256 still finds its point. Fractions of 0.5 down and 0.999 across give (128 × 257
        // + 256) × 4 = 132608.
        const texel = (Math.round((y % 1) * 256) * 257 + Math.round((x % 1) * 256)) * 4;
        // A byte becomes a value by step and minimum: with step 0.2 and minimum -10, byte 100
        // means 10.
        const red = grid[texel] * header.decoderRstep + header.decoderRmin;
        const green = grid[texel + 1] * header.decoderGstep + header.decoderGmin;
        const blue = grid[texel + 2] * header.decoderBstep + header.decoderBmin;
        let value = defines.includes('USE_BLUE_CHANNEL') ? blue : red;
        if (layer.transformR) value = layer.transformR(value);
        // The length of the vector comes from the untransformed channels and replaces what was
        // worked out above.
        if (defines.includes('VECTOR_SIZE')) value = Math.hypot(red, green);
        const scale = layer.ident === 'ptype' ? colors.ptype : layer.c;
        // This scale is looked up by the whole number in green, and by 0 where red is 0.1 or less.
        if (layer.ident === 'ptype') value = value > 0.1 ? Math.round(green) : 0;
        // Points without data are marked in alpha for PNG tiles, else by a high blue.
        const isEmpty = defines.includes('PNG') ? grid[texel + 3] < 128 : grid[texel + 2] > 85;
        if (!isEmpty && scale) color = scale.RGBA(value);
      }
      picture.data.set(color, i * 4);
    }
    const canvas = new OffscreenCanvas(picture.width, picture.height);
    canvas.getContext('2d').putImageData(picture, 0, 0);
    const blob = await canvas.convertToBlob();
    // Bytes leave the page as a plain array, which `evaluate` can pass on; the caller makes a
    // buffer of them again.
    return [...new Uint8Array(await blob.arrayBuffer())];
  }, step);

/** Hides what the data know nothing of: base map, masks and particles. */
const showWeatherOnly = (isOnly) =>
  page.evaluate(async (isOnly) => {
    const { map, renderers, TileLayer } = await import('@kovraCore');
    const { engineMap } = map.map;
    for (const id of engineMap.getLayersOrder()) {
      if (id === 'alpha_clear' || renderers[id] instanceof TileLayer) continue;
      engineMap.setLayoutProperty(id, 'visibility', isOnly ? 'none' : 'visible');
    }
    // Waits for a frame drawn after the change, or the next screenshot could still show the old
    // one.
    await new Promise((done) => engineMap.once('render', done).triggerRepaint());
  }, isOnly);

/** The share of points whose colour is another one; symbols and hatchings count too. */
function compare(app, world) {
  // Both arrays hold RGBA of the same size; alpha is left out. Channels that differ by 10, 20 and
  // 15 add up to 45, above the tolerance, so the point counts.
  let different = 0;
  for (let i = 0; i < app.length; i += 4) {
    const difference = [0, 1, 2].reduce((sum, n) => sum + Math.abs(app[i + n] - world[i + n]), 0);
    if (difference > tolerance) different++;
  }
  return different / (app.length / 4);
}

/**
 * Must divide `size` evenly, as the small pictures are `size / step` wide.
 */
const step = 6;
const rows = Math.ceil(chosen.length / columns);
/**
 * Each cell holds two views side by side and a gap, 2 × 360 + 12 = 732 wide, with the label above.
 */
const sheet = createCanvas(columns * (2 * size + 12), rows * (size + labelHeight));
const context = sheet.getContext('2d');
context.fillStyle = '#1d2733';
context.fillRect(0, 0, sheet.width, sheet.height);
context.font = '15px sans-serif';

// One after the other, since all overlays share the one page and its `shown`. Index 5 lands in the
// second column and row, at left 732 and top 384.
for (const [index, ident] of chosen.entries()) {
  const left = (index % columns) * (2 * size + 12);
  const top = Math.floor(index / columns) * (size + labelHeight);
  const { hasTiles, product, isComplete } = await showOverlay(ident);
  const picture = await loadImage(await page.screenshot());
  context.drawImage(picture, left, top + labelHeight);
  let note = hasTiles ? '' : 'drawn by a plugin';
  if (isComplete) {
    const world = await loadImage(Buffer.from(await paintWorld(step)));
    // Keeps the enlarged points as sharp squares instead of blending neighbours.
    context.imageSmoothingEnabled = false;
    context.drawImage(world, left + size, top + labelHeight, size, size);
    // Brings the app's picture down to the same 60 × 60 points. Without smoothing each takes one
    // screen pixel, not a blend that no scale holds.
    const small = createCanvas(size / step, size / step).getContext('2d');
    small.imageSmoothingEnabled = false;
    await showWeatherOnly(true);
    small.drawImage(await loadImage(await page.screenshot()), 0, 0, size / step, size / step);
    // Brings the hidden layers back before the next overlay.
    await showWeatherOnly(false);
    const app = small.getImageData(0, 0, size / step, size / step).data;
    // Paints over the app's picture, whose pixels were read out just before.
    small.drawImage(world, 0, 0);
    const share = compare(app, small.getImageData(0, 0, size / step, size / step).data);
    note = `${Math.round(100 * share)} % differ`;
  } else if (hasTiles) {
    // The tiles were not all there in time, so nothing is compared.
    note = 'INCOMPLETE';
  }
  context.fillStyle = 'white';
  context.fillText(`${ident} (${product}) ${note}`, left + 6, top + 17);
  console.log(`${ident.padEnd(20)} ${product.padEnd(16)} ${note}`);
}

mkdirSync('.cache/overlays', { recursive: true });
writeFileSync('.cache/overlays/overlays.png', sheet.toBuffer('image/png'));
console.log('.cache/overlays/overlays.png');
await browser.close();
await vite.close();
// Ends the process even if something still keeps it waiting.
process.exit(0);
