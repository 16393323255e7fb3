/*
 * Draws radar and satellite pictures from tiles painted on the spot and compares pixels and picker
 * values with what was painted. The tile sources get replaced address functions, so a test can
 * make a tile fail, lack or hang by its place and time. A scene enters through onUpdate; once its
 * tiles have settled, a draw gives the pixels, while a prerender is enough before sampleValues or
 * a look at the picture. Tests that hold tiles back call onUpdate themselves, since the waiting
 * helper would not return before those tiles do.
 */
import { servers, store, utils } from '@kovraCore';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import type { FrameCalendar } from '../calendars/FrameCalendar';
import { createFromMinifest, type RadarCalendar } from '../calendars/RadarCalendar';
import type { SatelliteCalendar } from '../calendars/SatelliteCalendar';
import { contextKinds, createTestGpu } from '../gpu/createTestGpu';
import { calendarStates } from '../player/loadProgress';
import { layerType } from '../player/stores';
import { minuteMs } from '../player/timelineScale';
import { buildRadarLookup } from '../radar/buildRadarLookup';
import { RadarCoverageLayer } from '../radar/RadarCoverageLayer';
import { RadarRenderer } from '../radar/RadarRenderer';
import { radarSources } from '../radar/radarSources';
import { checkerboardCellPx } from '../satellite/checkerboard';
import { SatelliteRenderer } from '../satellite/SatelliteRenderer';
import { satelliteSources } from '../satellite/satelliteSources';
import { decodeTileImage } from './decodeTileImage';
import { getFlowBlur } from './FlowInterpolator';
import type { RadarPlusRenderer, Scene } from './RadarPlusRenderer';
import type { Tile } from './tileGeometry';

/** The view lies on the equator and across the date line; at zoom 5 a pixel of the tiles is one of the canvas. */
const side = 256;
/**
 * The width of the whole world at zoom 5: 32 tiles of 256, or 8192 pixels. A distance in world
 * units times this is a distance on the canvas.
 */
const worldPx = 256 * 2 ** 5;
/**
 * The right edge exceeds 1, so that the view runs on past the date line. Columns 0 to 127 come
 * from tile column 31 and columns 128 to 255 from tile column 0; the equator divides the rows at
 * 128 in the same way. Tests that spoil the tiles with x 0 therefore spoil the right half of the
 * picture.
 */
const view = {
  left: 1 - 128 / worldPx,
  right: 1 + 128 / worldPx,
  top: 0.5 - 128 / worldPx,
  bottom: 0.5 + 128 / worldPx,
  zoomEngine: 5,
};
/**
 * The remainder brings places past the date line back to the start of the world: column 200 lies
 * at 1 + 72 / 8192 and becomes 72 / 8192, about 0.0088.
 */
const toWorld = (x: number, y: number) => [(view.left + x / worldPx) % 1, view.top + y / worldPx] as const;
const hooks = { repaint() {}, onProgress() {} };
/**
 * This cannot be decoded as an image, so a tile with this address counts as failed and its weather
 * as unknown.
 */
const broken = 'data:image/png,nothing';
/**
 * The server has no such file. The tests expect that to be an answer, not a failure: there is no
 * data at this place.
 */
const missing = `${servers.radar}/nothing.webp`;

const now = Date.now();
const minifest = {
  update: now,
  optical_flows: [],
  nowcasts: [],
  zoom: 6,
  tiles: [],
  nowcast_quant_factor: 32,
};
/**
 * Latitude, longitude and reach in kilometres of one radar. A pixel is about 4.9 km on the
 * equator, so 3000 km are some 613 pixels around the centre of the view, and the grey beyond the
 * radars stays out of the other tests.
 */
const radarCalendar = { ...createFromMinifest(minifest, null, now), coverage: [0, 180, 3000] };
const { refTimeTs } = radarCalendar;
const stepMs = 5 * minuteMs;

type Paint = (x: number, y: number) => number[] | number;

/** A picture from the bytes red, green and blue of each pixel, or from its grey. */
function toUrl(width: number, height: number, paint: Paint): string {
  const pixels = new ImageData(width, height);
  for (let i = 0; i < width * height; i++) {
    const colour = paint(i % width, Math.floor(i / width));
    // Alpha stays at 255 because a 2D canvas stores its colours multiplied by alpha; with a lower
    // one the bytes read back could differ from those painted.
    pixels.data.set(typeof colour === 'number' ? [colour, colour, colour, 255] : [...colour, 255], 4 * i);
  }
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  canvas.getContext('2d', { willReadFrequently: true })!.putImageData(pixels, 0, 0);
  return canvas.toDataURL();
}

/** From a pixel of a tile to one of the view. */
const toView = ({ z, x, y }: Tile, column: number, row: number) =>
  [
    (((x * 256 + column) * 2 ** (5 - z) + 128 + worldPx / 2) % worldPx) - worldPx / 2,
    (y * 256 + row) * 2 ** (5 - z) - worldPx / 2 + 128,
  ] as const;

/** An F of 60 by 100 pixels with strokes of 20, whose upper left corner is at 0, 0. */
const isInF = (x: number, y: number) =>
  x >= 0 && y >= 0 && ((x < 20 && y < 100) || (x < 60 && y < 20) || (x < 45 && y >= 40 && y < 60));

async function show<Calendar extends FrameCalendar>(
  renderer: RadarPlusRenderer<Calendar>,
  scene: Partial<Scene<Calendar>> & { calendar: Calendar },
) {
  // The scene is spread last, so what a test gives replaces these defaults.
  renderer.onUpdate({ view, ts: refTimeTs, playedRange: null, preloads: false, hasFlow: true, ...scene });
  // A tile that hangs would keep this from reaching 0. Failed and lacking tiles do count as
  // settled, so tests with those can wait here.
  await expect.poll(() => renderer.progress.total - renderer.progress.settled).toBe(0);
  // Also for the list of radars.
  await Promise.resolve();
}

interface RadarTiles {
  /**
   * The step counts frames from the newest, which is 0; earlier ones are negative. Green holds
   * twice the dBZ: 80 is read as 40.
   */
  echo: (x: number, y: number, step: number) => number[];
  type?: Paint;
  /** The address of all tiles of types, in place of that. */
  types?: string;
  /** The bytes towards east and south. */
  flow?: [number, number];
  /** The address of the nowcast's tiles, in place of that flow. */
  nowcast?: string;
  /** Only the tiles of this column have that address. */
  nowcastX?: number;
  /** Another address for some tiles. */
  replace?: (tile: Tile, ts: number) => string | false;
}

function createRadar(
  kind: (typeof contextKinds)[number],
  { echo, type = () => 128, types, flow = [0, 0], nowcast, nowcastX, replace }: RadarTiles,
) {
  const { gpu, draw } = createTestGpu(kind, side);
  // Tiles are painted by their place in the view, not by their own columns and rows. A shape thus
  // runs on across the borders of tiles and the date line, and keeps its size whatever zoom the
  // tiles have.
  const paintTile = (tile: Tile, paint: Paint) => toUrl(256, 256, (x, y) => paint(...toView(tile, x, y)));
  // The upper two rows hold the byte towards east and the lower two that towards south, since y >>
  // 1 is 0, 0, 1, 1.
  const flowUrl = toUrl(2, 4, (_, y) => flow[y >> 1]!);
  const renderer = new RadarRenderer(
    gpu,
    {
      data: {
        ...radarSources.data,
        // A replacement of false or undefined falls through to the painted tile. The time is
        // turned into steps here, so the painters need not know the clock.
        getUrl: (_, ts, tile) =>
          replace?.(tile, ts) || paintTile(tile, (x, y) => echo(x, y, (ts - refTimeTs) / stepMs)),
      },
      ptype: { ...radarSources.ptype, getUrl: (_, __, tile) => types ?? paintTile(tile, type) },
      flow: { ...radarSources.flow, getUrl: () => flowUrl },
      nowcast: {
        ...radarSources.nowcast,
        // Without nowcastX the column is compared with itself, so the nowcast's address holds for
        // the whole map. Without that address the ordinary flow is used.
        getUrl: (_, __, { x }) => (x === (nowcastX ?? x) && nowcast) || flowUrl,
      },
    },
    hooks,
  );
  onTestFinished(() => renderer.destroy());
  // This waits until the tiles have settled and then draws. The draw that is returned beside it
  // does not wait, which suits tests of what is seen in the meantime.
  const look = async (scene: Partial<Scene<RadarCalendar>> = {}) => {
    await show(renderer, { ...scene, calendar: scene.calendar ?? radarCalendar });
    return draw(renderer);
  };
  return { renderer, look, draw: () => draw(renderer) };
}

type Reader = ReturnType<ReturnType<typeof createTestGpu>['draw']>;

/** The pixels that disagree with an F at this corner, but for those on its edges. */
function findMisplaced(isEcho: (x: number, y: number) => boolean, left: number, top: number) {
  const misplaced: string[] = [];
  for (let i = 0; i < side * side; i++) {
    const [x, y] = [i % side, Math.floor(i / side)];
    // The four diagonal neighbours tell whether a pixel lies clear of an edge. If some are in the
    // F and some are not, smoothing may have changed the pixel and it is not judged.
    const around = [-1, 1].flatMap((dx) => [-1, 1].map((dy) => isInF(x - left + dx, y - top + dy)));
    if (new Set(around).size === 1 && isEcho(x, y) !== around[0]) misplaced.push(`${x} ${y}`);
  }
  // Five places are enough to tell where a picture went wrong and keep the message of a failed
  // test short.
  return misplaced.slice(0, 5);
}

/** How many colours a square of 64 pixels has: 1 where there is no pattern. */
const countColours = (read: Reader, left: number, top: number) =>
  new Set(Array.from({ length: 64 * 64 }, (_, i) => read(left + (i % 64), top + (i >> 6)).join())).size;

describe.each(contextKinds)('on %s', (kind) => {
  // 2 pixels a step towards east and 4 towards north.
  const moving: RadarTiles = {
    // The corner lies at 100, 80 in the newest frame and at 96, 88 two steps before, which is the
    // motion that the flow bytes below describe. The two must agree, or the F would be seen twice
    // between frames.
    echo: (x, y, step) => [0, isInF(x - 100 - 2 * step, y - 80 + 4 * step) ? 80 : 0, 0],
    flow: [191, 0],
  };

  // The expected corner is 100 + 2 * steps, 80 - 4 * steps: 2.5 steps back it is 95, 90. Without
  // flow the time goes to the nearest whole step first, so 5.6 gives the corner of step 6 and -2.6
  // that of step -3.
  test.each([
    ['the newest frame', 0, {}, 100, 80],
    ['half-way between two frames', -2.5, {}, 95, 90],
    ['between frames a quarter of an hour apart', -37.5, {}, 25, 230],
    ['a picture that plays', -2.5, { playedRange: 'short' as const, preloads: true }, 95, 90],
    ['the nowcast', 6, {}, 112, 56],
    ['the nowcast in whole steps', 5.6, { hasFlow: false }, 112, 56],
    ['the nearest frame without flow', -2.6, { hasFlow: false }, 94, 92],
  ])('an F stands upright, once and without a seam in %s', async (_, steps, scene, left, top) => {
    const { renderer, look } = createRadar(kind, moving);
    const read = await look({ ts: refTimeTs + steps * stepMs, ...scene });
    // Besides full alpha the red must be strong, so that an F half faded between two frames does
    // not pass.
    expect(findMisplaced((x, y) => read(x, y)[3] === 255 && read(x, y)[0] > 230, left, top)).toEqual([]);
    // This point is 3 pixels inside the right end of the upper stroke, which is 60 wide; the next
    // reading is 3 pixels outside. Together they show that the picker follows the moved picture to
    // within a few pixels.
    expect(await renderer.sampleValues(...toWorld(left + 57, top + 3))).toEqual({
      reflectivity: 40,
      pType: 128,
    });
    expect(await renderer.sampleValues(...toWorld(left + 63, top + 3))).toMatchObject({ reflectivity: 0 });
  });

  test('the picker reads what is drawn after the picture has become smaller', async () => {
    const { renderer, look } = createRadar(kind, moving);
    const ts = refTimeTs - 2.5 * stepMs;
    // The view reaches 0.05 of the world further left and up, about 410 pixels each way. The
    // smaller picture that follows must not be read with the measures of this one.
    await look({ ts, view: { ...view, left: view.left - 0.05, top: view.top - 0.05 } });
    await look({ ts });
    // At -2.5 steps the corner is at 95, 90, so this point is 57, 3 within the F, close to the end
    // of its upper stroke.
    expect(await renderer.sampleValues(...toWorld(152, 93))).toMatchObject({ reflectivity: 40 });
  });

  test('motion that is not known moves nothing', async () => {
    // Two zero bytes stand for unknown motion, although the single 0 in [191, 0] is a real value
    // that moves the F 4 pixels up a step. Six steps ahead the F is thus still at 100, 80.
    const read = await createRadar(kind, { ...moving, flow: [0, 0] }).look({ ts: refTimeTs + 6 * stepMs });
    expect(findMisplaced((x, y) => read(x, y)[3] === 255, 100, 80)).toEqual([]);
  });

  test('weak echoes are left out; snow, hail, old and missing data have patterns', async () => {
    // Types 57 and 58 lie on either side of a limit: the same echo has a pattern with the former
    // and none with the latter.
    const cases = [
      { echo: [0, 6, 0], type: 128, isDrawn: false, hasPattern: false },
      { echo: [0, 10, 16], type: 128, isDrawn: false, hasPattern: false },
      { echo: [0, 80, 0], type: 58, isDrawn: true, hasPattern: false },
      { echo: [0, 80, 0], type: 57, isDrawn: true, hasPattern: true },
      { echo: [0, 80, 0], type: 224, isDrawn: true, hasPattern: true },
      { echo: [0, 92, 128], type: 128, isDrawn: true, hasPattern: true },
      { echo: [0, 0, 255], type: 128, isDrawn: true, hasPattern: true },
    ];
    // The cases fill a grid of squares of 80 pixels, three to a row. Places without a case, such
    // as the last two squares, get the first one, which draws nothing.
    const findCase = (x: number, y: number) =>
      cases[Math.floor(x / 80) + 3 * Math.floor(y / 80)] ?? cases[0]!;
    const read = await createRadar(kind, {
      echo: (x, y) => findCase(x, y).echo,
      type: (x, y) => findCase(x, y).type,
    }).look();
    const seen = cases.map((one, index) => {
      // The square of 64 pixels that is examined starts 8 pixels inside its case and ends 8 before
      // the next, which keeps blurred borders from being taken for a pattern.
      const [left, top] = [8 + 80 * (index % 3), 8 + 80 * Math.floor(index / 3)];
      const hasPattern = countColours(read, left, top) > 1;
      // A pattern may have a gap at the very pixel that is read, so its presence alone proves that
      // something is drawn.
      return { ...one, hasPattern, isDrawn: hasPattern || read(left, top)[3] > 0 };
    });
    expect(seen).toEqual(cases);
  });

  test('beyond its radars the map is grey, on both sides of the date line', async () => {
    const { look } = createRadar(kind, { echo: () => [0, 0, 0] });
    // 64 pixels.
    const read = await look({ calendar: { ...radarCalendar, coverage: [0, -179.999, 313] } });
    // The radar stands a hair east of the date line, at column 128, so its rim crosses the row at
    // about 64 and 192. Columns 60 and 196 lie outside it, 70 and 186 inside, one pair on either
    // side of the date line.
    expect([60, 70, 186, 196].map((x) => read(x, 128)[3])).toEqual([255, 0, 0, 255]);
    expect(Math.abs(read(60, 128)[0] - 127.5)).toBeLessThan(1);
  });

  test('satellite clouds stand upright, glide with the flow and take the look of each mode', async () => {
    onTestFinished(() => layerType.set('radar'));
    layerType.set('satellite');
    // Set anew for each kind of context, because the end of this test leaves another mode in the
    // shared store.
    store.set('satelliteMode', 'BLUE');
    const { gpu, draw } = createTestGpu(kind, side);
    const paintTile = (tile: Tile, ts: number) =>
      toUrl(256, 512, (column, row) => {
        const [x, y] = toView(tile, column, row % 256);
        const step = (ts - refTimeTs) / stepMs;
        // The upper half of the image is 0 throughout and the lower half carries the clouds: 204
        // in the F and 1 around it.
        const value = row < 256 ? 0 : isInF(x - 100 - 2 * step, y - 80 + 4 * step) ? 204 : 1;
        const cell = Math.floor(column / checkerboardCellPx) + Math.floor((row % 256) / checkerboardCellPx);
        // In every other cell of a checkerboard the value is stored inverted, and the two halves
        // start with opposite cells. A cloud of 204 is therefore 51 in the odd cells of the lower
        // half and 204 in the even ones.
        return cell % 2 === row >> 8 ? 255 - value : value;
      });
    // The two bytes lie side by side here, not one above the other as for the radar. The motion
    // that results is the same, 2 pixels right and 4 up a step.
    const flow = { ...satelliteSources.flow, getUrl: () => toUrl(2, 2, (x) => (x ? 191 : 0)) };
    const data = {
      ...satelliteSources.data,
      // Six steps back, tile column 31 has no data, which is the left half of the view.
      getUrl: (_: unknown, ts: number, tile: Tile) =>
        ts === refTimeTs - 6 * stepMs && tile.x === 31 ? missing : paintTile(tile, ts),
    };
    const renderer = new SatelliteRenderer(gpu, { data, flow, nowcast: flow }, hooks);
    onTestFinished(() => renderer.destroy());
    const ofSatellite = { flowZooms: [5], maxDataZoom: 5, dirtyTiles: new Map() };
    const calendar = { ...radarCalendar, ...ofSatellite } as unknown as SatelliteCalendar;

    // Between frames the corner is at 95, 90 as for the radar; ten steps ahead it has gone 20
    // right and 40 up, to 120, 40.
    for (const [steps, left, top] of [
      [-2.5, 95, 90],
      [10, 120, 40],
    ] as const) {
      await show(renderer, { calendar, ts: refTimeTs + steps * stepMs });
      const read = draw(renderer);
      expect(findMisplaced((x, y) => read(x, y)[3] > 128, left, top)).toEqual([]);
      expect(read(5, 5)[3]).toBe(0);
      expect(await renderer.sampleValues(...toWorld(left + 10, top + 10))).toBe(204);
    }

    // The nearer of two frames tells where there is a gap; the other's weather does not fade into it.
    const readF = async (steps: number) => {
      await show(renderer, { calendar, ts: refTimeTs + steps * stepMs });
      renderer.prerender();
      // The point moves along with the F and stays 10, 10 inside its corner. A change of the
      // reading is then due to the gap and not to the motion.
      return renderer.sampleValues(...toWorld(110 + 2 * steps, 90 - 4 * steps));
    };
    // At -6.75 the nearer frame is -7, which has the tile, so the full 204 is read. At -6.25 it is
    // -6, whose tile is lacking there, so the answer is null.
    expect([await readF(-6.75), await readF(-6.25)]).toEqual([204, null]);
    // Back to ten steps ahead, where the pixel at 130, 50 read below lies in the upright stroke of
    // the F.
    await show(renderer, { calendar, ts: refTimeTs + 10 * stepMs });

    const readCloud = (satelliteMode: 'BLUE' | 'VISIR' | 'IRBT', isUnderRadar = false) => {
      store.set('satelliteMode', satelliteMode);
      store.set('satelliteRadarEnabled', isUnderRadar);
      // No onUpdate comes between the change of the store and the draw: the mode must take effect
      // on the picture that is already there.
      return draw(renderer)(130, 50);
    };
    // A value within 4 of the expected one is replaced by it before comparing, so a failure shows
    // just the channels that are really off.
    const isNear = (colour: number[], expected: number[]) =>
      expect(colour.map((value, i) => (Math.abs(value - expected[i]!) <= 4 ? expected[i] : value))).toEqual(
        expected,
      );
    isNear(readCloud('IRBT'), [251, 128, 34, 255]);
    // Under the radar the clouds lose their colours, and the grey equals the byte of the tile,
    // 204.
    isNear(readCloud('IRBT', true), [204, 204, 204, 255]);
    isNear(readCloud('VISIR'), [105, 135, 233, 255]);
  });
});

/** In dBZ; null where there is no radar, undefined where nobody knows. */
async function readReflectivity(renderer: RadarRenderer, x: number) {
  const echo = await renderer.sampleValues(...toWorld(x, 50));
  // The && lets null and undefined through as they are. Optional chaining would turn null into
  // undefined and blur the difference between no radar and not known.
  return echo && echo.reflectivity;
}

test('tiles that fail say so and never pass for dry weather; what is known of their time stays, and they are asked for again', async () => {
  let replace: RadarTiles['replace'] = ({ x }) => x === 0 && broken;
  let green = 80;
  const { renderer, look } = createRadar('webgl2', {
    echo: () => [0, green, 0],
    // The options are taken apart once, when the renderer is made. The detour through this
    // function lets a later assignment to the variable take effect.
    replace: (...tile) => replace!(...tile),
  });
  const readDbz = (x: number) => readReflectivity(renderer, x);

  const read = await look();
  expect([renderer.progress.hasFailed, await readDbz(50), await readDbz(200)]).toEqual([true, 40, undefined]);
  // The square lies in the right half, whose tiles failed: it must show a pattern and not look
  // like a place without rain.
  expect(countColours(read, 150, 20)).toBeGreaterThan(1);

  replace = () => false;
  // No new scene is given here, so the renderer has to ask again of its own accord.
  await expect.poll(() => renderer.progress.hasFailed).toBe(false);
  // Without a draw the new tile is not yet part of the picture that the picker reads.
  renderer.prerender();
  expect(await readDbz(200)).toBe(40);

  green = 60;
  // Tile 1 below the top at zoom 2 covers the quarter of the world east of the date line and just
  // north of the equator. The point at 200, 50 lies in it and is loaded again as 30, while 50, 50
  // keeps the earlier 40.
  await look({ calendar: { ...radarCalendar, dirtyDataTiles: [{ z: 2, x: 0, y: 1 }] } });
  expect([await readDbz(50), await readDbz(200)]).toEqual([40, 30]);

  replace = () => broken;
  // Another zoom asks for other tiles, which fail. The values of the same time loaded before are
  // still valid and stay.
  await look({ view: { ...view, zoomEngine: 4 } });
  expect([renderer.progress.hasFailed, await readDbz(50), await readDbz(200)]).toEqual([true, 40, 30]);
  // For another time nothing has been loaded. The picture that was there must not stand for it, so
  // the answer is unknown.
  await look({ ts: refTimeTs - 6 * stepMs });
  expect([renderer.progress.hasFailed, await readDbz(50)]).toEqual([true, undefined]);
});

test.each([
  ['can be had nothing passes for rain', broken, [true, undefined, true]],
  ['exist it is rain', missing, [false, 128, false]],
])('where no types of an echo %s', async (_, types, expected) => {
  const { renderer, look } = createRadar('webgl2', { echo: () => [0, 80, 0], types });
  const read = await look();
  const values = await renderer.sampleValues(...toWorld(50, 50));
  // A failed type leaves the kind of precipitation unknown and the place under a pattern; a
  // lacking one is read as 128, like plain rain.
  expect([renderer.progress.hasFailed, values?.pType, countColours(read, 20, 20) > 1]).toEqual(expected);
});

test.each([
  ['can be had nobody knows what comes', broken, undefined],
  ['exists the weather stays where it is', missing, { reflectivity: 40 }],
])('where no motion of the nowcast %s', async (_, nowcast, expected) => {
  const { renderer, look } = createRadar('webgl2', {
    echo: () => [0, 80, 0],
    flow: [191, 0],
    nowcast,
    nowcastX: 0,
  });
  await look({ ts: refTimeTs + 6 * stepMs });
  const [known, other] = await Promise.all([50, 200].map((x) => renderer.sampleValues(...toWorld(x, 50))));
  // The left half has its motion in both cases. Since the echo is the same everywhere, its reading
  // does not depend on how far the weather has moved.
  expect(known).toMatchObject({ reflectivity: 40 });
  if (expected) expect(other).toMatchObject(expected);
  else expect(other).toBeUndefined();
});

/** The address of a tile for which one waits in vain. */
async function holdTile(): Promise<string> {
  const setFaults = (faults: object[]) =>
    fetch('/sandbox/control', { method: 'POST', body: JSON.stringify({ scope: 'renderers', faults }) });
  // Two minutes, far longer than the tests wait. The query in the path tells these tiles from the
  // plain address, which is answered at once.
  await setFaults([{ fault: 'slow', path: 'nothing.webp?held', delayMs: 120_000 }]);
  // Awaited, or it would end the fault of the next test.
  onTestFinished(async () => void (await setFaults([])));
  return `${missing}?held`;
}

test('of a range that plays the picture of the time is there before any other is waited for', async () => {
  const held = await holdTile();
  const ts = refTimeTs - 6 * stepMs;
  const { renderer } = createRadar('webgl2', {
    echo: () => [0, 80, 0],
    // The frame of the time is left to load and the others hang, so a renderer that waited for the
    // whole range would never show a picture here.
    replace: (_, frameTs) => frameTs !== ts && held,
  });
  const scene = { calendar: radarCalendar, view, ts, hasFlow: true };
  renderer.onUpdate({ ...scene, playedRange: 'short', preloads: true });
  const readShown = () => {
    renderer.prerender();
    return renderer.picture?.shown.frameTimestamp;
  };
  await expect.poll(readShown).toBe(ts);
  // The remaining tiles are still outstanding, which proves that the picture did not wait for
  // them.
  expect(renderer.progress.settled).toBeLessThan(renderer.progress.total);
});

test('a tile that does not come costs only itself, and playing does not wait for it', async () => {
  const held = await holdTile();
  let isHeld = true;
  const { renderer, look } = createRadar('webgl2', {
    echo: () => [0, 80, 0],
    // The flag is read whenever an address is made, so clearing it affects the next request and
    // not the one that hangs.
    replace: ({ x }) => isHeld && x === 0 && held,
  });
  const readDbz = async () => {
    renderer.prerender();
    const values = await Promise.all([50, 200].map((x) => renderer.sampleValues(...toWorld(x, 50))));
    return values.map((value) => value?.reflectivity);
  };
  // The helper that waits for the tiles cannot be used: the held one would keep it from returning.
  renderer.onUpdate({
    calendar: radarCalendar,
    view,
    ts: refTimeTs,
    hasFlow: true,
    playedRange: null,
    preloads: false,
  });
  await expect.poll(readDbz).toEqual([40, undefined]);
  // The picture may come before its last tile counts as late.
  await expect
    .poll(() => {
      const { total, settled, late } = renderer.progress;
      // Nothing is awaited any longer but tiles known to be late, and that is what lets playback
      // go on.
      return late > 0 && settled + late === total;
    })
    .toBe(true);

  isHeld = false;
  // The flag is cleared first, since this makes the renderer ask again and the address must by
  // then be the good one.
  renderer.forgetFailures();
  await look();
  expect(await readDbz()).toEqual([40, 40]);
});

test('behind tiles that do not come the others count as late, too', async () => {
  const held = await holdTile();
  const controller = new AbortController();
  onTestFinished(() => controller.abort());
  let lateCount = 0;
  const request = { signal: controller.signal, onSilence: () => lateCount++ };
  // The number makes each address different, so the browser cannot answer several with one
  // request. Where it limits connections to a host, the later ones wait in its queue and must
  // still be reported. The rejections from the final abort are swallowed, or they would go
  // unhandled.
  for (let i = 0; i < 40; i++) void decodeTileImage(`${held}${i}`, request).catch(() => {});
  await expect.poll(() => lateCount).toBe(40);
});

test('a time whose tiles are all late does not pass for dry weather for long', async () => {
  const held = await holdTile();
  const { renderer, draw } = createRadar('webgl2', { echo: () => [0, 80, 0], replace: () => held });
  const scene = { calendar: radarCalendar, view, ts: refTimeTs, playedRange: null, preloads: false };
  const hasPattern = () => countColours(draw(), 20, 20) > 1;
  // The list of frames is still to come.
  renderer.onUpdate({ ...scene, calendar: null, askedAt: performance.now(), hasFlow: false });
  // A short wait shows nothing, as a pattern at once would flash at every change of time. The same
  // holds after the list has come; it appears when the tiles stay out.
  expect(hasPattern()).toBe(false);
  renderer.onUpdate({ ...scene, hasFlow: false });
  expect(hasPattern()).toBe(false);
  await expect.poll(hasPattern).toBe(true);
  // Late is not failed: the pattern appears although no request has ended and there is no picture.
  expect([renderer.progress.hasFailed, renderer.picture]).toEqual([false, undefined]);
});

test('nor does it once another time has stood in for it', async () => {
  const held = await holdTile();
  const { renderer, look, draw } = createRadar('webgl2', {
    echo: () => [0, 80, 0],
    replace: (_, ts) => ts < refTimeTs && held,
  });
  await look();
  const scene = { calendar: radarCalendar, view, playedRange: null, preloads: false, hasFlow: false };
  // The newest frame has been drawn, and an hour before it the tiles hang.
  renderer.onUpdate({ ...scene, ts: refTimeTs - 12 * stepMs });
  const readShown = () => {
    renderer.prerender();
    return renderer.picture?.shown.frameTimestamp;
  };
  // At first the picture of the newest frame is kept, so the map does not go blank while tiles
  // load. It has to give way after a while, or it would pass for the weather of the chosen time.
  expect(readShown()).toBe(refTimeTs);
  await expect.poll(readShown).toBeUndefined();
  expect(countColours(draw(), 20, 20)).toBeGreaterThan(1);
});

test('nor does another day, whose list was waited for', async () => {
  const held = await holdTile();
  const { renderer, look, draw } = createRadar('webgl2', {
    echo: () => [0, 80, 0],
    replace: (_, ts) => ts < refTimeTs && held,
  });
  await look();
  const calendar = { ...radarCalendar, isArchive: true };
  // The wait counts from the choice of the day and not from the arrival of its list. Five seconds
  // have already passed, so the former picture must be gone at the first prerender, without
  // polling.
  const askedAt = performance.now() - 5000;
  const scene = { view, ts: refTimeTs - 12 * stepMs, playedRange: null, preloads: false, hasFlow: false };
  renderer.onUpdate({ ...scene, calendar, askedAt });
  renderer.prerender();
  expect(renderer.picture).toBeUndefined();
  expect(countColours(draw(), 20, 20)).toBeGreaterThan(1);
});

test('the nowcast waits until the present is there', async () => {
  const { renderer, look } = createRadar('webgl2', { echo: () => [0, 80, 0] });
  const scene = { calendar: radarCalendar, view, ts: refTimeTs, playedRange: null, preloads: false };
  renderer.onUpdate({ ...scene, hasFlow: true });
  // Read before anything is awaited, so it counts just what the update itself has asked for. The
  // tiles added for the nowcast while waiting raise it.
  const { total } = renderer.progress;
  await look();
  expect(renderer.progress.total).toBeGreaterThan(total);
});

test('what lies beside the view waits until the picture is there', async () => {
  const { renderer, look } = createRadar('webgl2', { echo: () => [0, 80, 0] });
  // In one tile, but near to three others.
  const corner = { left: 16.1 / 32, right: 16.6 / 32, top: 16.1 / 32, bottom: 16.6 / 32, zoomEngine: 5 };
  // The view covers half a tile, from 0.1 to 0.6 of tile 16, 16. Its left and upper edges are
  // about 26 pixels from the neighbours, its right and lower ones about 102.
  const scene = { calendar: radarCalendar, view: corner, ts: refTimeTs, playedRange: null, preloads: false };
  renderer.onUpdate({ ...scene, hasFlow: true });
  // Its echoes and their types.
  expect(renderer.progress.total).toBe(2);
  await look({ view: corner });
  // Four tiles with echoes and types make 8. More may be counted, since motion can be loaded as
  // well.
  expect(renderer.progress.total).toBeGreaterThanOrEqual(2 * 4);
});

describe('frames without tiles', () => {
  const create = (...emptySteps: number[]) =>
    createRadar('webgl2', {
      echo: (x, y, step) => [0, isInF(x - 100 - 2 * step, y - 80 + 4 * step) ? 80 : 0, 0],
      flow: [191, 0],
      // An empty frame lacks its tiles over the whole map, unlike the tests where one column is
      // spoilt.
      replace: (_, ts) => emptySteps.includes((ts - refTimeTs) / stepMs) && missing,
    });

  // With frame -2 empty, the picture is made from -3 and -1, two places apart in the list. The F
  // must still be where its motion puts it: at -1.5 steps, 97, 86.
  test.each([
    ['at its time', [-2], -2, 96, 88],
    ['before it', [-2], -2.5, 95, 90],
    ['after it', [-2], -1.5, 97, 86],
  ])('the weather glides across one, %s', async (_, emptySteps, steps, left, top) => {
    const read = await create(...emptySteps).look({ ts: refTimeTs + steps * stepMs });
    expect(findMisplaced((x, y) => read(x, y)[3] === 255 && read(x, y)[0] > 230, left, top)).toEqual([]);
  });

  test('but not through a longer gap, beyond the frames beside it', async () => {
    const { renderer, look } = create(-2, -3);
    const readings: unknown[] = [];
    for (const steps of [-4, -3, -2.5, -2, -1]) {
      await look({ ts: refTimeTs + steps * stepMs });
      const { shown } = renderer.picture!;
      const echo = await renderer.sampleValues(...toWorld(102 - 2 * steps, 82 - 4 * steps));
      readings.push([steps, (shown.frameTimestamp - refTimeTs) / stepMs, echo !== null]);
    }
    // Frames -4 and -1 are three places apart, so nothing glides between them. Each may stand for
    // times up to the frame beside it: -4 for -3, and -1 for -2. At -2.5 neither may, and the
    // empty frame -3 is shown with no data.
    expect(readings).toEqual([
      [-4, -4, true],
      [-3, -4, true],
      [-2.5, -3, false],
      [-2, -1, true],
      [-1, -1, true],
    ]);
  });
});

test('until the tiles of the newest frame are out the one before stands in', async () => {
  let isOut = false;
  // A single cell covers the world and says that its tiles are complete up to the frame before the
  // newest. A lacking tile after that time is still to come, so it is asked for again.
  const cells = [{ z: 0, x: 0, y: 0, updateTs: now, settledTs: refTimeTs - stepMs }];
  const { renderer, look } = createRadar('webgl2', {
    echo: () => [0, 80, 0],
    replace: (_, ts) => ts === refTimeTs && !isOut && missing,
  });
  await look({ calendar: { ...radarCalendar, cells } });
  const readShown = () => {
    renderer.prerender();
    return renderer.picture?.shown.frameTimestamp;
  };
  expect(readShown()).toBe(refTimeTs - stepMs);
  isOut = true;
  // The renderer has to find the new tiles without being given another scene.
  await expect.poll(readShown).toBe(refTimeTs);
});

test.each([
  ['fails the frame that stands still does not pass for it', broken, [true, undefined]],
  ['has no tiles nothing moves', missing, [false, 40]],
])('where the nowcast %s', async (_, nowcast, expected) => {
  const { renderer, look } = createRadar('webgl2', { echo: () => [0, 80, 0], nowcast });
  await look({ ts: refTimeTs + 6 * stepMs });
  // The echo does not move on its own. If the motion has failed, showing it unmoved would be a
  // false forecast, so nothing is known; if the server has no motion, standing still is the
  // answer.
  const values = await renderer.sampleValues(...toWorld(50, 50));
  expect([renderer.progress.hasFailed, values?.reflectivity]).toEqual(expected);
});

test('where one of two frames has a gap the weather of the other does not fade', async () => {
  const { renderer, look } = createRadar('webgl2', {
    echo: () => [0, 80, 0],
    // Some servers send a single pixel where they have nothing.
    replace: ({ x }, ts) => ts === refTimeTs && x === 0 && toUrl(1, 1, () => 0),
  });
  const readDbz = async (steps: number) => {
    await look({ ts: refTimeTs + steps * stepMs });
    return readReflectivity(renderer, 200);
  };
  // At -0.75 the frame before is nearer and has its tile: the reading is the full 40, not a part
  // of it. At -0.25 the newest frame is nearer, and its gap counts.
  expect([await readDbz(-0.75), await readDbz(-0.25)]).toEqual([40, null]);
});

test('tiles that the server lacks are no failure, show no data and are not asked for again', async () => {
  let isMissing = ({ x }: Tile) => x === 0;
  let count = 0;
  const { renderer, look } = createRadar('webgl2', {
    echo: () => [0, 80, 0],
    // The counter goes up just when a lacking tile is asked for, and it changes the address, so a
    // repeated request would be noticed.
    replace: (tile) => isMissing(tile) && `${missing}?${++count}`,
  });
  const readDbz = (x: number) => readReflectivity(renderer, x);
  await look();
  expect([renderer.progress.hasFailed, await readDbz(50), await readDbz(200)]).toEqual([false, 40, null]);
  const countBefore = count;
  renderer.forgetFailures();
  await look();
  // Forgetting failures must not touch these tiles, because a tile that the server lacks is a
  // settled answer.
  expect([countBefore > 0, count - countBefore]).toEqual([true, 0]);

  // A sea that no radar sees is a picture, too.
  isMissing = () => true;
  await look({ ts: refTimeTs - 6 * stepMs });
  expect([renderer.progress.hasFailed, renderer.picture!.shown.frameTimestamp]).toEqual([
    false,
    refTimeTs - 6 * stepMs,
  ]);
  // Not undefined: although no tile of this time exists, it is known that there is no data.
  expect(await readDbz(50)).toBeNull();
});

test('the words for missing data stand where the server has none, not where a tile or the list of frames can’t be had', async () => {
  const create = (address: string) =>
    createRadar('webgl2', { echo: () => [0, 80, 0], replace: ({ x }) => x === 0 && address });
  // The words add shades to those of the pattern, so a square with both has more colours than one
  // with the pattern alone. The square lies in the right half, where the tiles are spoilt.
  const countShades = (read: Reader) => countColours(read, 160, 100);
  const withWords = countShades(await create(missing).look());
  expect(countShades(await create(broken).look())).toBeLessThan(withWords);

  const { renderer, draw } = create(missing);
  // This state is shared by the tests and must be put back, or later ones would start with a
  // failed list.
  onTestFinished(() => calendarStates.radar.set('loading'));
  calendarStates.radar.set('failed');
  const scene = { view, ts: refTimeTs, playedRange: null, preloads: false, hasFlow: false };
  renderer.onUpdate({ ...scene, calendar: null });
  const shades = countShades(draw());
  expect(shades).toBeGreaterThan(1);
  expect(shades).toBeLessThan(withWords);
});

test('nor do they blink while a range plays of which one frame lacks a tile', async () => {
  const { look } = createRadar('webgl2', {
    echo: () => [0, 80, 0],
    // Tile column 0 is lacking in all frames. Two steps back the tile left of it and south of the
    // equator fails as well, while the examined square stays within column 0.
    replace: ({ x, y }, ts) => (x === 0 ? missing : y === 16 && ts === refTimeTs - 2 * stepMs && broken),
  });
  const lookAt = (ts: number) => look({ ts, playedRange: 'short', preloads: true });
  const whole = countColours(await lookAt(refTimeTs), 160, 100);
  // The failure beside it must not take the words away for one frame, or they would blink as the
  // range plays.
  expect(countColours(await lookAt(refTimeTs - 2 * stepMs), 160, 100)).toBe(whole);
});

test('where the rims of two radars meet at half strength, the cover is three quarters', async () => {
  const { gpu } = createTestGpu('webgl2', 1);
  const layer = new RadarCoverageLayer(gpu, () => {});
  // The reach of 1113.2 km is 10 degrees on the equator. At 59/60 of it, about 9.83 degrees, the
  // date line lies within the fading rim of both radars, where each has half strength.
  const apart = (10 * 59) / 60;
  await layer.onCalendar({ start: 1, coverage: [0, 180 - apart, 1113.2, 0, apart - 180, 1113.2] });
  layer.prerender(view);
  // What both leave open is 0.5 * 0.5, so the cover is 0.75, and 0.75 * 255 is about 191. Adding
  // the halves would give 255 and taking the larger one 128.
  expect(Math.abs((await gpu.readPixel(layer.coverageTexture, 0.5, 0.5))![0]! - 191)).toBeLessThan(4);
});

const readTileError = () =>
  decodeTileImage('http://localhost:1/no/tile.png?token2=secret').catch(utils.getErrorMessage);
/**
 * The reason in brackets must follow the file name directly, so a message that kept the query
 * would not match.
 */
const tileError = /^Failed to load image: .*\/no\/tile\.png \(\w+\)$/;

test('the error of a tile holds no query', async () => expect(await readTileError()).toMatch(tileError));

test('browsers without bitmaps get the same bytes and errors', async () => {
  onTestFinished(() => void vi.unstubAllGlobals());
  // Without this function the decoder has to take another way, and its bytes must be exact there
  // too: a change of colours would alter the 40 and 128 read below.
  vi.stubGlobal('createImageBitmap', undefined);
  const { renderer, look } = createRadar('webgl2', {
    echo: (x, y) => [0, isInF(x - 100, y - 80) ? 80 : 0, 0],
  });
  const read = await look();
  expect(findMisplaced((x, y) => read(x, y)[3] === 255, 100, 80)).toEqual([]);
  expect(await renderer.sampleValues(...toWorld(110, 90))).toEqual({ reflectivity: 40, pType: 128 });
  expect(await readTileError()).toMatch(tileError);
});

test('the pool keeps 50 MiB of textures and no more', () => {
  const { gpu } = createTestGpu('webgl2', 1);
  // A texture of 512 by 1024 with two channels of a byte takes exactly 1 MiB, so 51 of them exceed
  // the limit by one.
  const textures = Array.from({ length: 51 }, () =>
    gpu.texturePool.getTexture({ width: 512, height: 1024, channels: 2 }),
  );
  for (const texture of textures) gpu.texturePool.returnTexture(texture);
  expect(textures.filter(({ handle }) => gpu.gl.isTexture(handle))).toHaveLength(50);
  // The last one kept is handed out first. The 51st was deleted when it came back, instead of
  // pushing out an older one.
  expect(gpu.texturePool.getTexture({ width: 512, height: 1024, channels: 2 })).toBe(textures[49]);
});

test('echoes fade in up to 32 dBZ and end at 101; the motion of clouds is blurred with the time ahead', () => {
  const lookup = buildRadarLookup();
  // Each entry has four bytes, the last being alpha, and stands for half a dBZ. Entry 64 is 32 dBZ
  // and opaque, 201 is half transparent and 202, or 101 dBZ, is gone.
  expect([1, 10, 64, 201, 202].map((entry) => lookup[4 * entry + 3])).toEqual([3, 52, 255, 128, 0]);
  expect(getFlowBlur(50 / 60)).toEqual({ sampleCount: 8, radiusPx: expect.closeTo(3.33) });
});
