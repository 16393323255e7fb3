/*
 * Draws strikes with the real renderers into a square of 256 pixels and reads the pixels back, so
 * place, shape, brightness and size are checked on what is drawn. `createLayer` joins a strike
 * that went through the decoder of live rows with a view around it, and updates the meshes once
 * for that view; `measure` then finds the box around the bright pixels. These tests run on each
 * kind of context. The last test needs no GPU and checks the feedback by the calls it makes.
 */
import { store, utils } from '@kovraCore';
import { describe, expect, onTestFinished, test } from 'vitest';
import type { View } from '../composites/tileGeometry';
import { contextKinds, createTestGpu } from '../gpu/createTestGpu';
import { minuteMs } from '../player/timelineScale';
import { LightningFrame } from './LightningFrame';
import { LightningTrailsRenderer } from './LightningTrailsRenderer';
import { findFlashesInView, LiveStrikesRenderer } from './LiveStrikesRenderer';
import { StrikeFeedback } from './StrikeFeedback';
import { decodeLiveStrikes } from './strikeFormats';
import { getStrikeLooks } from './strikeLooks';
import { StrikeMeshes } from './StrikeMeshes';
import { StrikesRenderer } from './StrikesRenderer';

const side = 256;
const frameTs = Date.UTC(2024, 4, 6, 12);
/**
 * A whole number of tenths of a second, 1234 after the frame's start, so the row's time unit loses
 * nothing.
 */
const timestamp = frameTs + 123_400;

/**
 * Rounding to 18 bits matters little here: a step of longitude is half a pixel at zoom 9, so a
 * strike is off by a quarter of a pixel at most.
 */
const createStrike = (lat: number, lon: number) =>
  decodeLiveStrikes([
    [timestamp / 100, Math.round(((lon + 180) / 360) * 2 ** 18), Math.round(((lat + 90) / 180) * 2 ** 18), 5],
  ])[0]!;

/** A view in which the place lies 100 pixels from the left and 150 from the top. */
function createView(lat: number, lon: number, zoom: number): View {
  const worldPx = 256 * 2 ** zoom;
  const [left, top] = [lon / 360 + 0.5 - 100 / worldPx, utils.latDegToYUnit(lat) - 150 / worldPx];
  // `zoomEngine` counts tiles of 512 pixels and `zoom` those of 256, hence one less: at zoom 9
  // both give a world of 131072 pixels.
  return { left, top, right: left + side / worldPx, bottom: top + side / worldPx, zoomEngine: zoom - 1 };
}

type Reader = (x: number, y: number) => number[];

/** The middle and the size of what is bright. */
function measure(read: Reader, least = 100) {
  // Only the third channel, blue, decides what is bright. The middle is that of the surrounding
  // box, not an average; with nothing bright it is NaN, which fails the checks of place.
  const bright = Array.from(
    { length: side * side },
    (_, i) => [i % side, Math.floor(i / side)] as const,
  ).filter(([x, y]) => read(x, y)[2]! > least);
  const [xs, ys] = [bright.map(([x]) => x), bright.map(([, y]) => y)];
  const [left, right, top, bottom] = [
    Math.min(...xs),
    Math.max(...xs) + 1,
    Math.min(...ys),
    Math.max(...ys) + 1,
  ];
  return { count: bright.length, x: (left + right) / 2, y: (top + bottom) / 2, width: right - left };
}

describe.each(contextKinds)('on %s', (kind) => {
  function createLayer(lat: number, lon: number, viewLon = lon, zoom = 9) {
    const { gpu, draw } = createTestGpu(kind, side);
    const [strike, view, looks] = [
      createStrike(lat, lon),
      createView(lat, viewLon, zoom),
      getStrikeLooks(zoom),
    ];
    const frames = [new LightningFrame(frameTs)];
    frames[0]!.addStrike(strike);
    const meshes = new StrikeMeshes(gpu);
    meshes.update(view, frames);
    const getScene = (ageMs: number) => {
      const endTs = timestamp + ageMs;
      return { view, looks, frames, window: { startTs: frameTs, endTs, ageReferenceTs: endTs } };
    };
    const drawOnly = (render: () => void) => draw({ prerender() {}, render });
    return {
      drawIcon: (ageMs: number) => drawOnly(() => new StrikesRenderer(gpu, meshes).render(getScene(ageMs))),
      /** As many bolts at its place, while the map is panned by some pixels. */
      drawPanned(count: number, byPx: number) {
        // Repeats the numbers of the one strike, so all bolts lie on one spot and can be measured
        // like a single one.
        const crowd = Float32Array.from(Array.from({ length: count }, () => [...frames[0]!.strikes]).flat());
        const scene = { ...getScene(0), frames: [new LightningFrame(frameTs, crowd)] };
        const renderer = new StrikesRenderer(gpu, meshes);
        const by = byPx / 256 / 2 ** zoom;
        const moved = {
          ...view,
          left: view.left + by,
          right: view.right + by,
          top: view.top + by,
          bottom: view.bottom + by,
        };
        // The first drawing notes the bolt count, the second makes the snapshot, and the third
        // only moves it, since 30 pixels stay within its rim of 100.
        return [scene, scene, { ...scene, view: moved }].map((one) =>
          draw({ prerender: () => renderer.prerender(one, true), render: () => renderer.render(one) }),
        );
      },
      drawFlash(flashTime: number) {
        const hot = { ...strike, flashTime, hasFlashed: true, isInFrame: true };
        return drawOnly(() =>
          new LiveStrikesRenderer(gpu).render(findFlashesInView([hot], view, looks), view, looks),
        );
      },
      async readTrail(ageMs: number, x: number, y: number) {
        const renderer = new LightningTrailsRenderer(gpu, meshes);
        renderer.prerender(getScene(ageMs));
        // Rows are counted from the top here but from the bottom in the texture, so y is turned
        // over.
        return (await gpu.readPixel(renderer.trails!.texture, x / side, 1 - y / side))![3]!;
      },
    };
  }

  // The last three cases lie at the date line: 0.02 degrees are about 7 pixels at zoom 9, so the
  // view reaches across it. In the last two the strike is seen in a neighbouring copy of the
  // world.
  test.each([
    [0, 10, 10],
    [65, 25.5, 25.5],
    [-41.3, -72.9, -72.9],
    [-17, 179.98, 179.98],
    [-17, -179.98, 180.02],
    [52, 179.98, -180.02],
  ])(
    'bolt, flash and trail of a strike at %d, %d stand within a pixel at zoom 9 (seen at %d)',
    async (lat, lon, viewLon) => {
      const layer = createLayer(lat, lon, viewLon);
      for (const read of [layer.drawIcon(0), layer.drawFlash(900)]) {
        const { x, y } = measure(read);
        expect(Math.max(Math.abs(x - 100), Math.abs(y - 150))).toBeLessThanOrEqual(1);
      }
      const alphas = await Promise.all([100, 80, 120, 70, 130].map((x) => layer.readTrail(0, x, 150)));
      // Only the sign counts, as the trail's strength may vary: it must cover 20 pixels to either
      // side and end before 30.
      expect(alphas.map(Math.sign)).toEqual([1, 1, 1, 0, 0]);
    },
  );

  test('a strike shows from its time on, points down and fades away', async () => {
    const layer = createLayer(10, 10, 10, 11);
    const getBrightness = (ageMs: number) => layer.drawIcon(ageMs)(100, 150)[1];
    expect([-1, 40 * minuteMs].map(getBrightness)).toEqual([0, 0]);
    expect(getBrightness(0)).toBeGreaterThan(200);
    expect(getBrightness(20 * minuteMs)).toSatisfy((value) => value > 20 && value < 100);
    expect(await layer.readTrail(-1, 100, 150)).toBe(0);
    const read = layer.drawIcon(0);
    // The reader ignores the row that `measure` asks for and gives row y each time, so the width
    // is that of one row. Row 139 cuts the bolt above its middle at 150, row 160 below.
    const getWidth = (y: number) => measure((x) => read(x, y)).width;
    expect(getWidth(139)).toBeGreaterThan(2 * getWidth(160));
  });

  test('a crowd of bolts stays on its ground while the map is panned', () => {
    const [first, ...later] = createLayer(10, 10)
      .drawPanned(1200, 30)
      .map((read) => measure(read));
    expect(first!.count).toBeGreaterThan(20);
    // The second picture must match the first, so the change to the snapshot can't be seen. Moving
    // the view by 30 pixels to the right and down shifts the bolts by as much to the left and up.
    expect(later.map(({ x, y }) => [x - first!.x, y - first!.y])).toEqual([
      [0, 0],
      [-30, -30],
    ]);
  });

  test('after ten seconds the ring is 3.4 km from its strike', () => {
    const { x, y, width } = measure(createLayer(60, 10, 10, 11).drawFlash(8000), 20);
    // At 60 degrees a circle of latitude is half the equator, so a pixel is 20037.5 / 524288 =
    // 0.038 km and 3.4 km are about 89 pixels. The ring thus still fits around (100, 150).
    const kmPerPx = (40_075 * 0.5) / 256 / 2 ** 11;
    expect(
      [x, y, width / 2].map((value, i) => Math.abs(value - [100, 150, 3.4 / kmPerPx][i]!) < 1.5),
    ).toEqual([true, true, true]);
  });
});

test('three strikes in view thunder at once, from their side, and vibrate; the switches silence them', () => {
  const calls: unknown[] = [];
  const thunder = {
    wake() {},
    close() {},
    playStrikeSound: (x: number, y: number) => calls.push([Math.round(x), y]),
  };
  const feedback = new StrikeFeedback(thunder, (ms) => calls.push(ms));
  onTestFinished(() => feedback.destroy());
  // Reaches across the edge of the world at x = 1. Longitude -162.1 lies at 0.0497 and is met as
  // its copy at 1.0497, close to the right edge.
  const view = { left: 0.95, right: 1.05, top: 0.4, bottom: 0.6, zoomEngine: 4 };
  const announce = () => {
    feedback.announce(
      [90, 179.999, -162.1, 162.1, 170].map((lon) => createStrike(0, lon)),
      view,
    );
    return calls.splice(0);
  };
  // Longitude 90 is out of view, and 170 is in view but the fourth, beyond the limit of three. The
  // others sound from the middle, the right and the left at distance 7, and the vibration lasts 12
  // + 4 * 3 = 24.
  expect(announce()).toEqual([[-0, -7], [7, -7], [-7, -7], 24]);
  store.set('blitzSoundOn', false);
  expect(announce()).toEqual([24]);
  store.set('suspendSoundAndHaptic', true);
  expect(announce()).toEqual([]);
});
