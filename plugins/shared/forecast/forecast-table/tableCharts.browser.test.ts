/*
 * Checks the forecast charts by drawing them on real canvases in a browser. `createMaker` supplies
 * a small canvas, and the tests then read single pixels back or record the texts and path calls
 * that a chart makes. Units are global settings in `metrics`, so tests that compare written
 * amounts choose their unit first.
 */
import { metrics } from '@kovraCore';
import { expect, test, vi } from 'vitest';
import type { ForecastColumns } from '../create-weather-rendering-data/index';
import { ImageMaker } from '../image-renderers/index';
import { AirgramRenderer } from './AirgramRenderer';
import { CloudsRenderer } from './CloudsRenderer';
import { drawWindBarb } from './drawWindBarb';
import { PrecipBarsRenderer } from './PrecipBarsRenderer';
import { PressureCurveRenderer } from './PressureCurveRenderer';
import { TableRainRenderer } from './TableRainRenderer';

/**
 * With the default width, column 1 of three reaches from 30 to 60 px, so x = 45 is its middle.
 */
const createMaker = (columns: number, tdWidth = 30, height = 100) =>
  new ImageMaker(document.createElement('canvas'), columns, tdWidth, height);

/**
 * `getImageData` ignores the context's transform and counts canvas pixels, so positions in CSS px
 * are scaled here first.
 */
const readPixel = ({ ctx, canvasRatio }: ImageMaker, x: number, y: number) =>
  [...ctx.getImageData(Math.round(x * canvasRatio), Math.round(y * canvasRatio), 1, 1).data] as [
    number,
    number,
    number,
    number,
  ];

/** The texts that a chart writes, and where. */
function spyOnTexts({ ctx }: ImageMaker, places: number[] = []): string[] {
  const texts: string[] = [];
  // Bound before the spy takes its place. The spy can then still write the text without calling
  // itself.
  const write = ctx.fillText.bind(ctx);
  vi.spyOn(ctx, 'fillText').mockImplementation((text, x, y) => {
    texts.push(text);
    places.push(x);
    write(text, x, y);
  });
  return texts;
}

test.each([
  { largest: 4, share: 0.3 },
  { largest: 6, share: 0.5 },
])('the largest bar of $largest mm takes $share of the height', ({ largest, share }) => {
  const maker = createMaker(3);
  new PrecipBarsRenderer(maker).render({ precipAmount: [0, largest, 0] }, true);
  // On a canvas 100 px high, 4 mm should reach up to y = 70. The pixel at 72 is then inside the
  // bar and the one at 50 above it. For 6 mm the top is at 50, and the pixels are at 52 and 30.
  const top = 100 * (1 - share);
  expect(readPixel(maker, 45, top + 2)).toEqual([0, 64, 255, 255]);
  expect(readPixel(maker, 45, top - 20)[3]).toBe(0);
});

test('snow lies on rain, the greater part names the peak, and ice is marked even as a trace', () => {
  metrics.snow.setMetric('cm');
  const maker = createMaker(3);
  const texts = spyOnTexts(maker);
  // Column 0 has no amount but a precipitation type of 2, which alone must bring the "!". In
  // column 1 snow makes up 1.5 of 2, so the peak is given as snow.
  new PrecipBarsRenderer(maker).render(
    { precipAmount: [0, 2, 0], precipSnowAmount: [0, 1.5, null], precipType: [2, 0, 0] },
    true,
  );
  // Near the ground the bar has the colour of rain, and further up that of snow.
  expect(readPixel(maker, 45, 98)).toEqual([0, 64, 255, 255]);
  expect(readPixel(maker, 45, 72)).toEqual([0, 163, 212, 255]);
  expect(texts).toEqual(['!', '1.5cm']);
});

test('a peak that rounds to nothing in the unit of the user has no amount', () => {
  metrics.rain.setMetric('in');
  const maker = createMaker(12);
  const texts = spyOnTexts(maker);
  // 0.12 mm are about 0.005 in and round to 0.00, while 0.2 mm are about 0.008 in and round to
  // 0.01. Just the second peak gets a text.
  const precipAmount = [0, 0.12, 0, 0, 0, 0, 0, 0, 0.2, 0, 0, 0];
  new PrecipBarsRenderer(maker).render({ precipAmount });
  // The unit is shared with the tests that follow. It is set back before the check, so that a
  // failure can't leave inches behind.
  metrics.rain.setMetric('mm');
  expect(texts).toEqual(['0.01in']);
});

test('of highs and lows that lie close together or hardly differ only one is named', () => {
  metrics.pressure.setMetric('hPa');
  // Pressures are in Pa, so the level base is 1010 hPa. The low in column 8 is only three columns
  // from the high in column 5, and the high in column 20 is just 0.5 hPa below it. The low in
  // column 30 is the deepest.
  const pressure = Array<number>(40).fill(101_000);
  pressure[5] = 103_000;
  pressure[8] = 99_000;
  pressure[20] = 102_950;
  pressure[30] = 98_000;
  const maker = createMaker(40);
  const texts = spyOnTexts(maker);
  new PressureCurveRenderer(maker).render(pressure);
  expect(texts.slice(0, 2)).toEqual(['1030hPa', '980hPa']);
  expect(texts).not.toContain('990hPa');
  expect(texts).not.toContain('1029hPa');
});

test('highs and lows at the ends of the table are named over their own columns', () => {
  metrics.pressure.setMetric('hPa');
  // A steady fall of 1 hPa per column has its extremes at the two ends: 1030 hPa in column 0 and
  // 1030 - 39 = 991 hPa in column 39.
  const pressure = Array.from({ length: 40 }, (_, column) => 103_000 - 100 * column);
  const maker = createMaker(40);
  const places: number[] = [];
  const texts = spyOnTexts(maker, places);
  new PressureCurveRenderer(maker).render(pressure);
  expect(texts).toEqual(['1030hPa', '991hPa']);
  expect(places.map((x) => Math.floor(x / 30))).toEqual([0, 39]);
});

// The steps are uneven: the first 3 mm above 0.2 add 25 px, but it takes another 7 mm for the next
// 25. From 38.2 mm on the height stays at 90 px.
test.each([
  [0.2, 0],
  [3.2, 25],
  [10.2, 50],
  [38.2, 90],
  [200, 90],
])('%d mm of rain are %d px high', (amount, height) => {
  expect(new TableRainRenderer(createMaker(1)).mm2h(amount)).toBeCloseTo(height, 5);
});

test('clouds are measured from the ground up, as far as there is room', () => {
  const chart = new CloudsRenderer(createMaker(3)).setHeight(120).setElevation(2000);
  // Flight levels count hundreds of feet: FL115 is 11,500 ft, or about 3.5 km.
  expect(chart.listAltitudes().map(({ text }) => text)).toEqual([
    '300m 1000ft AGL',
    '3.5km FL115',
    '5km FL165',
    '9km FL300',
  ]);
});

test('clouds show where they are, thick ones darker', () => {
  const column = (value: number) => [value, value, value];
  const data = {
    ts: [1, 2, 3],
    hour: [1, 2, 3],
    pressure: column(101_325),
    'cloud-900h': column(0),
    'cloud-700h': [0, 100, 20],
    'cloud-400h': column(0),
  } as ForecastColumns;
  const maker = createMaker(3);
  new CloudsRenderer(maker).setLevels(['900h', '700h', '400h']).render(data);
  // 3 km lie near the middle of the stretched scale.
  const [clear, thick, thin] = [4, 45, 80].map((x) => readPixel(maker, x, 57));
  expect(clear![3]).toBe(0);
  expect(thick![0]).toBeLessThan(120);
  expect(thin![0]).toBeGreaterThan(150);
});

test('the freezing level is a bright line, other isotherms are dark ones', () => {
  const levels = ['1000h', '850h', '700h', '500h'];
  // In kelvin: 15, 5, -5 and about -23 °C from the lowest level up.
  const temperatures = [288.15, 278.15, 268.15, 250];
  const data = Object.fromEntries(
    levels.map((level, i) => [`temp-${level}`, Array(3).fill(temperatures[i])]),
  );
  const maker = createMaker(3, 30, 400);
  new AirgramRenderer(maker)
    .setLevels(levels)
    .render({ ts: [1, 2, 3], hour: [1, 2, 3], ...data } as ForecastColumns);
  const brightness = Array.from({ length: 400 }, (_, y) => {
    const [red, green, blue] = readPixel(maker, 40, y);
    return red + green + blue;
  });
  // 0 °C lies between 850 and 700 hPa, 10 °C between 1000 and 850 hPa.
  const between = (from: number, to: number) =>
    brightness.slice(((from - 150) / 850) * 399 + 5, ((to - 150) / 850) * 399 - 5);
  // The change from each row to the one below it. A bright line shows as a big rise, a dark one as
  // a drop.
  const steps = (values: number[]) => values.slice(1).map((value, i) => value - values[i]!);
  expect(Math.max(...steps(between(700, 850)))).toBeGreaterThan(80);
  expect(Math.max(...steps(between(850, 1000)))).toBeLessThan(80);
  expect(Math.min(...steps(between(850, 1000)))).toBeLessThan(-10);
});

// The same air is drawn with and without a gap, and the two are compared point by point.
test('hours without temperatures stay clear in an airgram, and the air beside them as it is', () => {
  const levels = ['1000h', '700h', '400h'];
  const drawPixels = (hole: number[]) => {
    // The air is 12 K warmer from column 4 on. That step lies inside the gap of columns 2 to 5, so
    // any blending across the gap would change the colours beside it.
    const column = (kelvin: number) =>
      Array.from({ length: 8 }, (_, i) => (hole.includes(i) ? null : kelvin + (i > 3 ? 12 : 0)));
    const data = { 'temp-1000h': column(288), 'temp-700h': column(268), 'temp-400h': column(240) };
    const maker = createMaker(8);
    new AirgramRenderer(maker).setLevels(levels).render(data);
    return (x: number) => [10, 40, 60, 90].map((y) => readPixel(maker, x, y));
  };
  const [whole, holed] = [drawPixels([]), drawPixels([2, 3, 4, 5])];
  // x = 135 is in column 4, in the gap. The points below are in columns 0, 1, 6 and 7.
  expect(holed(135).map(([, , , alpha]) => alpha)).toEqual([0, 0, 0, 0]);
  for (const x of [20, 48, 192, 225]) expect(holed(x)).toEqual(whole(x));
});

test.each([
  { speed: 1.2, strokes: { arc: 2 } },
  { speed: 2.6, strokes: { feathers: 1 } },
  { speed: 7.7, strokes: { feathers: 2 } },
  { speed: 25, strokes: { pennants: 1 } },
  { speed: 33.4, strokes: { pennants: 1, feathers: 2 } },
])('a wind of $speed m/s is drawn as $strokes', ({ speed, strokes }) => {
  const { ctx } = createMaker(1);
  const [arc, lines, closed] = [vi.spyOn(ctx, 'arc'), vi.spyOn(ctx, 'lineTo'), vi.spyOn(ctx, 'closePath')];
  drawWindBarb(ctx, { x: 15, y: 15, length: 20, speed, radians: 0, color: '#000', calmColor: '#999' });
  const { arc: arcs = 0, feathers = 0, pennants = 0 } = strokes as Partial<Record<string, number>>;
  expect(arc).toHaveBeenCalledTimes(arcs);
  expect(closed).toHaveBeenCalledTimes(pennants);
  // One line for the shaft, one for each feather and two for each pennant, whose third side comes
  // from `closePath`. At 33.4 m/s that makes 1 + 2 + 2 = 5. Calm is drawn with two arcs and no
  // line.
  expect(lines).toHaveBeenCalledTimes(arcs ? 0 : 1 + feathers + 2 * pennants);
});
