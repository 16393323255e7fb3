/*
 * Browser tests that run the overlay renderer, the base map layer, the pattern translator and the
 * switchable tile cache against a real map. openMap puts a new map into the shared variable and
 * registers it with setMap, so it has to run before anything that reads the map. The rendering
 * tests give tiles known colours, wait for a frame and compare pixels read back from the canvas.
 * The cache tests pass in handles whose loading they control, either by finishing them by hand or
 * by moving fake timers on.
 */
import { getGpuContext, runOnGpu, TileCache, type TesseraMap } from '@tessera';
import type { CustomRenderMethodInput } from 'maplibre-gl';
import { expect, onTestFinished, test, vi } from 'vitest';
import { readPixels, showReadyMap, waitForFrame } from '../../../tessera/testMap';
import { servers } from '../../foundation/network/servers';
import { store } from '../../foundation/settings/store';
import { wait } from '../../foundation/utils';
import { BaseMapLayer } from '../base-map/BaseMapLayer';
import type { FullRenderingParams } from '../control/FullRenderingParams';
import { simpleTileSource } from '../data-tiles/tileLayerSource';
import { GlTexture } from '../gl/glUtils';
import { setMap } from '../map/mapInstance';
import { getCellSize, OverlayTileRenderer } from './OverlayTileRenderer';
import { PatternTranslator } from './PatternTranslator';
import { SwitchableTileCache } from './SwitchableTileCache';
import type { DisplayTile, TileCacheHandle } from './tileHelpers';
import type { TileCoords } from './TilePreprocessor';

let map: TesseraMap;
const red = [255, 0, 0, 255];
const green = [0, 255, 0, 255];

async function openMap(options?: { webGL1?: boolean }): Promise<void> {
  map = await showReadyMap(options);
  setMap(map);
}

/**
 * A single texel is enough for a tile of one colour. Only valid and tex are filled in and the cast
 * hides the rest, so this tile serves only code that reads these two.
 */
function createTile(color: number[]): DisplayTile {
  const gl = getGpuContext(map.engineMap);
  const tex = runOnGpu(map.engineMap, () => {
    const texture = new GlTexture(gl);
    texture.updateContent(gl, [new Uint8Array(color), { x: 1, y: 1 }]);
    return texture;
  });
  return { valid: true, tex } as DisplayTile;
}

test.each([false, true])(
  'of coarse and fine tiles the fine one colours a pixel (WebGL 1: %s)',
  async (webGL1) => {
    await openMap({ webGL1 });
    const tiles: { coords: TileCoords; tile: DisplayTile }[] = [
      { coords: { x: 0, y: 0, z: 0 }, tile: createTile(red) },
      { coords: { x: 1, y: 0, z: 1 }, tile: createTile(green) },
    ];
    // Stands in for the cache with just the two methods the renderer needs here. getTile compares
    // by identity, so it finds a tile only for the very objects that getRenderableCoords returned.
    const cache = {
      getRenderableCoords: () => tiles.map(({ coords }) => coords),
      getTile: (coords: TileCoords) => tiles.find((tile) => tile.coords === coords)!.tile,
    } as unknown as SwitchableTileCache<DisplayTile>;
    let renderer: OverlayTileRenderer;
    map.engineMap.addLayer({
      id: 'test',
      type: 'custom',
      onAdd: (_, gl) => (renderer = new OverlayTileRenderer(gl, 'DEFAULT')),
      render: (gl, renderArguments: CustomRenderMethodInput) =>
        renderer.renderTiles(gl, renderArguments, map.engineMap, cache, null, null),
    });
    map.setView([0, 0], 2);
    await waitForFrame(map);
    const { x: width, y: height } = map.getSize();
    // The view is centred on 0/0, where the four tiles of zoom 1 meet. Tile 1/0 covers the
    // north-east, so only the point to the upper right is green, and the other two fall back to
    // the red world tile.
    const [northWest, northEast, southEast] = await readPixels(map, [
      [width / 2 - 30, height / 2 - 30],
      [width / 2 + 30, height / 2 - 30],
      [width / 2 + 30, height / 2 + 30],
    ]);
    expect([northWest, northEast, southEast]).toEqual([red, green, red]);
    map.engineMap.removeLayer('test');
  },
);

test.each([false, true])(
  'the engine draws as before after work on its context (WebGL 1: %s)',
  async (webGL1) => {
    await openMap({ webGL1 });
    map.engineMap.addLayer({ id: 'ground', type: 'background', paint: { 'background-color': '#0000ff' } });
    await waitForFrame(map);
    // Leaves behind a foreign framebuffer, a viewport of one pixel, a colour mask without red and
    // blue, culling and a flipped unpack setting. If the mask alone survived, the blue background
    // below could not be drawn.
    runOnGpu(map.engineMap, (gl) => {
      gl.bindFramebuffer(gl.FRAMEBUFFER, gl.createFramebuffer());
      gl.viewport(0, 0, 1, 1);
      gl.colorMask(false, true, false, true);
      gl.enable(gl.SCISSOR_TEST);
      gl.disable(gl.SCISSOR_TEST);
      gl.enable(gl.CULL_FACE);
      gl.useProgram(null);
      gl.activeTexture(gl.TEXTURE3);
      gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, true);
    });
    await waitForFrame(map);
    expect(await readPixels(map, [[10, 10]])).toEqual([[0, 0, 255, 255]]);
  },
);

test('where the base map lacks a tile, a coarser one shows', async () => {
  await openMap();
  simpleTileSource.init(map.engineMap);
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#ff0000';
  context.fillRect(0, 0, canvas.width, canvas.height);
  const noPicture = 'data:,';
  // Zoom 3 has a red picture for every tile, while the address of zoom 4 holds nothing that
  // decodes as an image. Red at zoom 4 can therefore only come from the coarser tiles.
  const tileDefs = { 3: { url: canvas.toDataURL() }, 4: { url: noPicture } };
  const layer = new BaseMapLayer('base', { url: '', tileDefs, minZoomSource: 0, maxZoomSource: 4 });
  const readMiddle = async () => {
    await waitForFrame(map);
    return readPixels(map, [[50, 50]]);
  };
  map.setView([0, 0], 3);
  map.engineMap.addLayer(layer);
  await vi.waitFor(async () => expect(await readMiddle()).toEqual([red]));
  // The spy is set after zoom 3 is on screen, so it sees only what the zoom change asks for.
  // Nothing is awaited before the check, so the request must go out within setZoom itself.
  const get = vi.spyOn(simpleTileSource, 'get');
  map.setZoom(4);
  expect(get).toHaveBeenCalledWith(noPicture, expect.anything());
  get.mockRestore();
  expect(await readMiddle()).toEqual([red]);
  map.engineMap.removeLayer('base');
});

test('what a mask does not know is greyed out', async () => {
  await openMap();
  simpleTileSource.init(map.engineMap);
  // The address holds no picture, so neither kind of mask ever learns what is land or sea, and
  // both must show the same grey.
  for (const variant of ['landMask', 'seaMask'] as const) {
    const layer = new BaseMapLayer(variant, { url: 'data:,', variant, minZoomSource: 0, maxZoomSource: 4 });
    map.engineMap.addLayer(layer);
    await vi.waitFor(async () => {
      await waitForFrame(map);
      expect(await readPixels(map, [[50, 50]])).toEqual([[128, 128, 128, 255]]);
    });
    map.engineMap.removeLayer(variant);
  }
});

test('a mask asks once for each tile while the map pans, and at a return again for what was refused', async () => {
  await openMap();
  simpleTileSource.init(map.engineMap);
  simpleTileSource['cache']!.deleteTimeoutSeconds = 0;
  const setFaults = (faults: object[]) =>
    fetch('/sandbox/control', { method: 'POST', body: JSON.stringify({ scope: 'mask', faults }) });
  // Registered before any fault is set, so that the faults are cleared even if an expectation
  // fails and later tests do not meet them.
  onTestFinished(() => void setFaults([]));
  const path = '/tiles/v11.2/grayland/';
  // The refusal comes after 300 ms, which keeps the first requests open while the map starts to
  // pan.
  await setFaults([{ path, fault: 403, delayMs: 300 }]);
  const url = `${servers.tiles}${path}{z}/{x}/{y}.png`;
  const layer = new BaseMapLayer('mask', { url, variant: 'landMask', minZoomSource: 0, maxZoomSource: 8 });
  const get = vi.spyOn(simpleTileSource, 'get');
  onTestFinished(() => get.mockRestore());
  map.setView([47, 8], 6.2);
  map.engineMap.addLayer(layer);
  await vi.waitFor(() => expect(get).toHaveBeenCalled());
  // Ten steps of 2 pixels, with a frame after each, give the layer many chances to ask again for
  // the tiles it already waits for or was refused.
  for (let step = 0; step < 10; step++) {
    map.panBy([2, 0], { animate: false });
    await waitForFrame(map);
  }
  const asked = get.mock.calls.map(([address]) => address);
  // The set drops repeated addresses, so equal lengths mean that no tile was asked for twice.
  expect(asked).toHaveLength(new Set(asked).size);

  const readMiddle = async () => {
    await waitForFrame(map);
    return readPixels(map, [[50, 50]]);
  };
  const unknown = [[128, 128, 128, 255]];
  // All refusals must be in before the faults are lifted, or a late request could succeed without
  // the return that is to be tested.
  await vi.waitFor(() => expect(layer['cache']!.pendingTilesCount).toBe(0));
  await vi.waitFor(async () => expect(await readMiddle()).toEqual(unknown));
  await setFaults([]);
  // Hiding and showing the layer is the return: with the faults gone, the refused tiles must be
  // asked for again and replace the grey.
  store.set('visibility', false);
  store.set('visibility', true);
  await vi.waitFor(async () => expect(await readMiddle()).not.toEqual(unknown));
  map.engineMap.removeLayer('mask');
});

test('a pattern stays on the ground while the map pans and is gone while it zooms', async () => {
  await openMap();
  const cell = { x: 20, y: 20 };
  const translator = new PatternTranslator();
  translator.init();
  // The second start lies just west of the date line, so the pan crosses it, and the translation
  // must not jump by a whole world.
  for (const start of [0, 179.9]) {
    map.setView([0, start], 4.3);
    translator.update(cell);
    const before = translator.translation.x;
    // Dividing by the pixel ratio makes this 40 device pixels on any screen. With a cell 20 pixels
    // wide, that is a shift of 2 cells.
    map.panBy([40 / map.webGLPixelRatio, 0], { animate: false });
    translator.update(cell);
    expect(translator.translation.x - before).toBeCloseTo(2, 3);
  }

  // The first update lets the translator react to the zoom, and the second reads the opacity 120
  // ms later, when the fade has to be over. The same pair follows zoomend.
  map.fire('zoomstart');
  translator.update(cell);
  await wait(120);
  translator.update(cell);
  expect(translator.opacity).toBe(0);
  map.fire('zoomend');
  translator.update(cell);
  await wait(120);
  translator.update(cell);
  expect(translator.opacity).toBe(1);
  translator.destroy();
});

// Rain shrinks to half its texels times the ratio: 64 × 3 / 2 = 96. Clouds follow the same rule
// but do not fall below their 4 texels: ratio 1 would give 2 and stays at 4, ratio 3 gives 6.
test.each([
  ['RAIN', 64, 1, 32],
  ['RAIN', 64, 3, 96],
  ['CLOUDS', 4, 1, 4],
  ['CLOUDS', 4, 2, 4],
  ['CLOUDS', 4, 3, 6],
] as const)(
  'a cell of %s with %i texels is on a screen of ratio %i %i pixels wide',
  (variant, size, ratio, pixels) => {
    expect(getCellSize(variant, { x: size, y: size }, ratio)).toEqual({ x: pixels, y: pixels });
  },
);

type Handle = TileCacheHandle<string> & { destroy: ReturnType<typeof vi.fn>; finish: () => void };

/**
 * Every tile of the handle waits for one promise, so nothing loads until finish is called, and
 * then all of it does. The promise runs its callback at once, so the finish returned below is
 * already the real one. Each tile's value is the name, which tells whose tile is shown.
 */
function createHandle(name: string): Handle {
  let finish = (): void => {};
  const isReady = new Promise<void>((done) => (finish = done));
  const cache = new TileCache<string>(async () => {
    await isReady;
    return name;
  });
  return { cache, finish, destroy: vi.fn(() => cache.dispose()) };
}

test('the next picture takes over when it is complete or forced, and only the newest one', async () => {
  await openMap();
  map.setView([0, 0], 3);
  const [first, second, third, fourth] = ['a', 'b', 'c', 'd'].map(createHandle) as [
    Handle,
    Handle,
    Handle,
    Handle,
  ];
  // The first picture may load at once; the others stay incomplete until the test finishes them.
  first.finish();
  const caches = new SwitchableTileCache<string>(first, 1, 20, 20);
  caches.onSwitch = vi.fn();
  caches.update(map);
  await vi.waitFor(() => expect(caches.getRenderableCoords().length).toBeGreaterThan(0));
  // A handle can be set neither while it is current nor, as checked below, while it is waiting to
  // become current.
  expect(() => caches.setCache(first)).toThrow('already used as the current cache');

  caches.setCache(second);
  expect(() => caches.setCache(second)).toThrow('already being set up');
  // The second picture is overtaken while it loads: it is destroyed straight away and must never
  // be switched to.
  caches.setCache(third);
  expect(second.destroy).toHaveBeenCalled();

  // The old tiles stand in for the new view, although they belong to another zoom.
  map.setView([10, 10], 5);
  caches.update(map);
  const shown = caches.getRenderableCoords();
  expect(shown.map((coords) => caches.getTile(coords))).toContain('a');

  third.finish();
  await vi.waitFor(() => expect(caches.currentCache).toBe(third));
  expect(first.destroy).toHaveBeenCalled();
  // One call, for the third picture; the overtaken second one does not count.
  expect(caches.onSwitch).toHaveBeenCalledTimes(1);

  caches.setCache(fourth);
  // Nothing of the fourth picture has loaded, yet it becomes current. Finishing it afterwards must
  // not report another switch, hence two calls in all.
  caches.forceSwitch();
  expect(caches.currentCache).toBe(fourth);
  fourth.finish();
  await wait(50);
  expect(caches.onSwitch).toHaveBeenCalledTimes(2);
  caches.dispose();
  expect(fourth.destroy).toHaveBeenCalled();
});

// On the slow line a picture needs 1400 ms while a new hour comes every 310 ms, so each is
// overtaken before it is complete. In the other case, tiles of odd columns never settle, so a
// picture never becomes complete.
test.each([
  ['a slow line', 1400, () => true],
  ['a tile that fails', 100, ({ x }: TileCoords) => x % 2 === 0],
])(
  'while time moves on with %s, the map keeps moving and shows nothing old',
  async (_, loadMs, isHealthy) => {
    await openMap();
    map.setView([0, 0], 3);
    // The fake clock starts only once the map is ready. The performance clock is faked along with
    // the timers, so that measured ages and timeouts move together.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
    onTestFinished(() => void vi.useRealTimers());
    const createHour = (hour: number): TileCacheHandle<number> => {
      const cache = new TileCache<number>((coords) =>
        isHealthy(coords) ? wait(loadMs).then(() => hour) : new Promise<never>(() => {}),
      );
      const params = { layer: 'temp', path: `${hour}`, fullPath: `/${hour}/temp` } as FullRenderingParams;
      return { cache, params, destroy: () => cache.dispose() };
    };
    const caches = new SwitchableTileCache<number>(createHour(0), 1, 20, 20);
    caches.update(map);
    await vi.advanceTimersByTimeAsync(loadMs);
    const stepMs = 310;
    const shown: number[] = [];
    for (let hour = 1; hour <= 40; hour++) {
      caches.setCache(createHour(hour));
      await vi.advanceTimersByTimeAsync(stepMs);
      const [coords] = caches.getRenderableCoords();
      expect(coords, `at ${hour}`).toBeDefined();
      shown.push(caches.getTile(coords!)!);
      // What is shown may lag by at most 3000 ms. At 310 ms a step, that is 9 hours behind (2790
      // ms), but not 10.
      expect((hour - shown.at(-1)!) * stepMs).toBeLessThanOrEqual(3000);
    }
    // Guards against a map that rarely changes: the 40 steps must show at least five different
    // hours.
    expect(new Set(shown).size).toBeGreaterThan(4);
    // Once no new hour comes in, the last one must take over within the same limit, even if some
    // of its tiles never arrive.
    await vi.advanceTimersByTimeAsync(3000);
    expect(caches.getTile(caches.getRenderableCoords()[0]!)).toBe(40);
    caches.dispose();
  },
);

test('on a line that brings one tile after another, the last picture stands in for as long as it may', async () => {
  await openMap();
  map.setView([0, 0], 3);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  // The count is kept per handle, so the n-th tile asked for takes n times tileMs: with 1200, they
  // arrive after 1200, 2400, 3600 ms and so on. With 0, the first picture is there at once.
  const createHandle = (hour: number, tileMs: number): TileCacheHandle<number> => {
    let count = 0;
    const cache = new TileCache<number>(() => wait(tileMs * ++count).then(() => hour));
    return { cache, destroy: () => cache.dispose() };
  };
  const caches = new SwitchableTileCache<number>(createHandle(0, 0), 1, 20, 20);
  const listShown = () => new Set(caches.getRenderableCoords().map((coords) => caches.getTile(coords)));
  caches.update(map);
  await vi.advanceTimersByTimeAsync(100);
  caches.setCache(createHandle(1, 1200));
  // At 2900 ms some tiles of the new picture have loaded, but it is incomplete and the old one
  // must still stand alone. At 3100 ms the limit of 3000 has passed, and the new one shows with
  // the tiles it has.
  await vi.advanceTimersByTimeAsync(2900);
  expect(listShown()).toEqual(new Set([0]));
  await vi.advanceTimersByTimeAsync(200);
  expect(listShown()).toEqual(new Set([1]));
  caches.dispose();
});
