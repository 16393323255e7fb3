/*
 * Compares how fast frames follow each other when a facade map and a bare MapLibre map pan over
 * the same tiles. Both load from a made-up protocol that answers each request with one generated
 * picture after a fixed delay, so no network takes part. The page size is set first, then the two
 * kinds of map are built, panned and removed by turns, and the best median of each goes into the
 * ratio that is checked.
 */
import { addProtocol, Map as BareMap, type MapLibreMap } from 'maplibre-gl';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { showReadyMap } from '../testMap';
import { TileLayer } from '../layers/TileLayer';

const tileDelayMs = 60;
const frames = 30;
const stepPixels = 16;
const url = 'panning://{z}/{x}/{y}';
let loadedTiles = 0;

beforeAll(async () => {
  const canvas = new OffscreenCanvas(256, 256);
  const context = canvas.getContext('2d')!;
  for (let y = 0; y < 256; y += 32) {
    for (let x = 0; x < 256; x += 32) {
      context.fillStyle = `hsl(${x + y} 60% 50%)`;
      context.fillRect(x, y, 31, 31);
    }
  }
  const picture = await (await canvas.convertToBlob()).arrayBuffer();
  addProtocol('panning', async () => {
    await new Promise((resolve) => setTimeout(resolve, tileDelayMs));
    loadedTiles++;
    // Each tile gets its own copy, because a buffer that is transferred to another thread is
    // emptied for everyone else.
    return { data: picture.slice(0) };
  });
});

afterAll(() => page.viewport(390, 844));

/** Median time between frames in milliseconds, while every step brings new tiles into view. */
async function measurePan(engineMap: MapLibreMap, pan: () => void): Promise<number> {
  const times: number[] = [];
  // Starts from a settled map, so that the first load isn't timed.
  await new Promise((resolve) => engineMap.once('idle', resolve));
  await new Promise<void>((resolve) => {
    const onRender = () => {
      times.push(performance.now());
      // Each render asks for the next step, so 31 times are taken and give 30 gaps.
      if (times.length <= frames) return void requestAnimationFrame(pan);
      engineMap.off('render', onRender);
      resolve();
    };
    engineMap.on('render', onRender);
    pan();
  });
  const gaps = times.slice(1).map((time, index) => time - times[index]!);
  // With 30 gaps this is index 15, the upper of the two middle ones.
  return gaps.sort((a, b) => a - b)[gaps.length >> 1]!;
}

async function panFacade(width: number, height: number): Promise<number> {
  const map = await showReadyMap({ width, height, zoom: 7 });
  new TileLayer(url).addTo(map);
  const time = await measurePan(map.engineMap, () => map.panBy([stepPixels, 0]));
  map.remove();
  return time;
}

async function panBareEngine(width: number, height: number): Promise<number> {
  const container = document.body.appendChild(document.createElement('div'));
  container.style.cssText = `position: absolute; top: 0; left: 0; width: ${width}px; height: ${height}px`;
  const source = { type: 'raster' as const, tiles: [url], tileSize: 256 };
  const layers = [{ id: 'tiles', type: 'raster', source: 'tiles' } as const];
  // MapLibre counts zooms in 512-pixel tiles, so zoom 6 asks for these 256-pixel tiles at level 7.
  const map = new BareMap({
    container,
    style: { version: 8, sources: { tiles: source }, layers },
    center: [15, 50],
    zoom: 6,
    attributionControl: false,
  });
  const time = await measurePan(map, () => map.panBy([stepPixels, 0], { duration: 0 }));
  map.remove();
  container.remove();
  return time;
}

test.each([
  ['a phone', 390, 844],
  ['a desktop', 1440, 900],
])(
  'on %s, panning while tiles load keeps the pace of the bare engine',
  { timeout: 120_000, retry: 2 },
  async (screen, width, height) => {
    await page.viewport(width, height);
    loadedTiles = 0;
    const facade: number[] = [];
    const bare: number[] = [];
    // The least of several runs in turn: whatever else the machine does only adds to it.
    for (let run = 0; run < 2; run++) {
      // The order within a run is mirrored, so neither kind always goes first.
      bare.push(await panBareEngine(width, height));
      facade.push(await panFacade(width, height));
      facade.push(await panFacade(width, height));
      bare.push(await panBareEngine(width, height));
    }
    const [facadeMs, bareMs] = [Math.min(...facade), Math.min(...bare)];
    console.info(`${screen}: ${facadeMs.toFixed(1)} ms a frame, bare engine ${bareMs.toFixed(1)} ms`);
    // Shows that the pans did load tiles: 390 by 844 needs more than 30.1 of them over the eight
    // pans.
    expect(loadedTiles).toBeGreaterThan((6 * width * height) / 256 ** 2);
    expect(facadeMs / bareMs).toBeLessThan(1.3);
  },
);
