/*
 * Curves are checked in two ways here: sampling, thinning and the choice of label points as plain
 * numbers, and the finished layer by the pixels it leaves on a test renderer. The layer gets its
 * lines through the `globe-isolines` broadcast, so `showLines` creates it before it emits, and
 * null takes the lines away again. What `drawAt` returns are RGBA bytes of a picture 200 pixels
 * wide and high, in which the lines are pure green on black.
 */
import { broadcast, type IsolineData } from '@kovraCore';
import { vec3 } from 'gl-matrix';
import { expect, onTestFinished, test } from 'vitest';
import { createTestRenderer, getBrightest, readPixel } from '../engine/testRenderer';
import { PoiIconAtlas } from '../markers/PoiIconAtlas';
import { GlobeIsolinesRenderer } from './GlobeIsolinesRenderer';
import { createCurve, sampleCurve, selectLabelPoints, thinSamples } from './IsolineCurve';

/** So many points along a parallel. */
const along = (lat: number, from: number, to: number, count: number) =>
  Array.from({ length: count }, (_, index) => [lat, from + ((to - from) * index) / (count - 1)]).flat();

function showLines(lines: number[][], text = '1004', mayShow = () => true) {
  const stage = createTestRenderer();
  const layer = new GlobeIsolinesRenderer(stage.renderer, new PoiIconAtlas(stage.renderer));
  onTestFinished(() => layer.release());
  const isoline = lines.map((points) => ({ points, value: 1 }));
  const data = { isoline, colorFn: () => [0, 255, 0, 255], formatFn: () => text, mayShow };
  broadcast.emit('globe-isolines', data as unknown as IsolineData);
  stage.hurry();
  const drawAt = (lat: number, lon: number, globeSize: number) => {
    stage.lookAt(lat, lon, globeSize);
    return stage.draw(() => layer.render());
  };
  /** Others take their place, in frames that hardly follow one another. */
  const startFading = () => {
    drawAt(0, 0, 1500);
    stage.renderer.dts = 1;
    broadcast.emit('globe-isolines', null);
  };
  return { drawAt, startFading, buffers: stage.renderer.glo.buffers };
}

/**
 * Index 1 of each four bytes is green, the channel in which `showLines` has its lines drawn, so
 * this gives a number of pixels and not a sum of brightness.
 */
const countLit = (pixels: Uint8Array) => pixels.filter((byte, index) => index % 4 === 1 && byte > 0).length;

test.each([
  [8, 0],
  [9, 1],
  [11, 1],
  [40, 2],
])('a line of %d points has room for %d labels', (count, labels) => {
  expect(selectLabelPoints(createCurve(along(0, 0, 40, count))!)).toHaveLength(labels);
});

test('straight lines are sampled without a gap, whatever the rounding', () => {
  // The span is a hundredth of `step`, from 0.01° to 1.99°. Five points leave four gaps, and two
  // samples for each gap and one for the end make nine; a NaN among them would fail `closeTo`.
  for (let step = 1; step < 200; step++) {
    const samples = sampleCurve(createCurve(along(0, step, 1.01 * step, 5))!);
    expect(samples.map((sample) => vec3.length(sample))).toEqual(Array(9).fill(expect.closeTo(1)));
  }
});

test('a thinned line keeps its ends and its way, with few samples where it hardly bends', () => {
  const loop = Array.from({ length: 60 }, (_, i) => {
    // Dividing by 59, not 60, brings the last point back to the first, which closes the loop.
    const angle = (2 * Math.PI * i) / 59;
    return [8 * Math.sin(angle), 30 * Math.cos(angle)];
  });
  const samples = sampleCurve(createCurve(loop.flat())!);
  const thin = thinSamples(samples, 0.002);
  expect([thin[0], thin.at(-1)]).toEqual([samples[0], samples[0]]);
  expect(thin.length).toBeLessThan(samples.length / 4);
  // Of many points on the thinned line, one is near each sample.
  const way = thin
    .slice(1)
    .flatMap((to, index) =>
      Array.from({ length: 200 }, (_, step) => vec3.lerp([0, 0, 0], thin[index]!, to, step / 200)),
    );
  const strays = samples.map((sample) => Math.min(...way.map((point) => vec3.distance(point, sample))));
  // Distances go to the nearest of 200 points on each chord, not to the chord itself, so the limit
  // is a little above the 0.002 given to `thinSamples`.
  expect(Math.max(...strays)).toBeLessThan(0.0025);
});

test('a line around the Earth has no seam at 180°, a broken one costs only itself, and none outlasts its data', () => {
  const { drawAt, buffers } = showLines([
    [0, 1, NaN, 2, 3, 4],
    [1, 2],
    along(30, -180, 180, 73),
    along(-30, 0, 10, 3),
  ]);
  const pixels = drawAt(30, 180, 1500);
  const columns = Array.from({ length: 200 }, (_, x) =>
    Array.from({ length: 200 }, (_, y) => readPixel(pixels, x, y)[1]!),
  );
  // The darkest column decides: a single one without a bright pixel, as a gap at 180° would leave,
  // fails here.
  expect(Math.min(...columns.map((column) => Math.max(...column)))).toBeGreaterThan(100);
  expect(countLit(pixels)).toBeLessThan(3 * 200);
  // The first view has no line in it; the second faces the line at 30° but on a globe of size 300,
  // where none is drawn.
  expect([getBrightest(drawAt(0, 90, 1500)), getBrightest(drawAt(30, 180, 300))]).toEqual([0, 0]);

  broadcast.emit('globe-isolines', null);
  expect(getBrightest(drawAt(30, 180, 1500))).toBe(0);
  expect(buffers, 'only the unit square is left').toHaveLength(1);
});

test('lines that may no longer stand in are gone before they have faded out', () => {
  let mayShow = true;
  const { drawAt, startFading } = showLines([along(30, 0, 40, 9)], '', () => mayShow);
  startFading();
  // This shows that the old line is still fading, so the darkness after `mayShow` turns false
  // can't come from a fade that had already ended.
  expect(getBrightest(drawAt(30, 20, 1500))).toBeGreaterThan(100);
  mayShow = false;
  expect(getBrightest(drawAt(30, 20, 1500))).toBe(0);
});

test('labels come out on a large globe, also those beyond the 65,536th vertex', async () => {
  // The last of the crowd lies at -60 + 2.5 * 44 = 50°, well away from the line at 70°, whose nine
  // points are just enough for one label.
  const crowd = Array.from({ length: 45 }, (_, row) => along(-60 + 2.5 * row, -170, 170, 600));
  const { drawAt } = showLines([...crowd, along(70, 0, 0.8, 9)], '1000000000000000000000000');
  const getPlate = (globeSize: number) => countLit(drawAt(70, 0.4, globeSize));
  // A label need not be there in the first frame, so each poll draws anew. The smaller globe comes
  // after it, when a missing label can no longer be one that is merely late.
  await expect.poll(() => getPlate(2200)).toBeGreaterThan(2000);
  expect(getPlate(1600)).toBeLessThan(30);
});
