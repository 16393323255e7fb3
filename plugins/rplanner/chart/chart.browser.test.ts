/*
 * Checks the chart's geometry, flight profile, hazards, temperature labels and winds, partly by
 * returned values and partly by the pixels of a painted canvas. `sampleChart` turns a few numbers
 * into a forecast and an elevation record and passes them to `createChart`; `paint` draws that
 * chart and hands back a reader of its pixels. Expected x values follow from the 600 px of room:
 * ten columns are 60 px wide, with centres at 30, 90 and so on. The unit of `metrics.temp` is
 * shared by the tests, so one that changes it has to set it back.
 */
import { metrics } from '@kovraCore';
import { describe, expect, onTestFinished, test } from 'vitest';
import { processElevation } from '../model/elevationRecord';
import { placeRows } from './chartRows';
import { createChart, getLevelY, levelAltitudes, listTicks, type Chart } from './createChart';
import { formatFlightLevel, getFlightProfile } from './flightProfile';
import { listHazards, readFreezingAltitudes } from './hazards';
import { listIsaLabels } from './isaDifference';
import { paintChart } from './paint/paintChart';
import { listHeadwinds, orientSymbol } from './winds';

interface Sample {
  columns?: number;
  /**
   * Metres.
   */
  totalDistance?: number;
  /** A number stands for all columns. */
  data?: Record<string, number | (number | null)[]>;
  /**
   * Metres above the sea, spread evenly from start to end whatever the number of columns; it takes
   * two values or more.
   */
  terrain?: number[];
  /**
   * An explicit null reaches `createChart`, since the default of 90 replaces undefined only.
   */
  dirCorrection?: number | null;
}

/** A trip to the east in 600 px. */
function sampleChart(view: Chart['view'], sample: Sample = {}): Chart {
  const { columns = 10, totalDistance = 300_000, data = {}, terrain = [0, 0], dirCorrection = 90 } = sample;
  // Runs from 0 to the full distance, so ten columns over 300 km lie 33,333 m apart. A count of 1
  // would give NaN, from 0 / 0.
  const spread = (count: number) =>
    Array.from({ length: count }, (_, i) => (i * totalDistance) / (count - 1));
  const distances = spread(columns);
  const fields = Object.entries(data).map(([name, value]) => [
    name,
    typeof value === 'number' ? distances.map(() => value) : value,
  ]);
  // With a bearing of 90 at each column, wind from 90° is a head wind and wind from 270° a tail
  // wind.
  const forecast = {
    distances,
    bearings: distances.map(() => 90),
    timestamps: distances,
    data: Object.fromEntries(fields),
  };
  const [min, max] = [Math.min(...terrain), Math.max(...terrain)];
  const elevation = processElevation({
    distances: spread(terrain.length),
    elevations: terrain,
    min,
    max,
    gain: 0,
    loss: 0,
  });
  const trip = { view, route: { points: [], totalDistance }, startTs: 0 };
  // The elevation view gets no forecast and takes its columns from the width instead: 600 / 30 =
  // 20, whatever the sample says.
  return createChart({ ...trip, elevation, ...(view !== 'elevation' && { forecast }) }, 600, dirCorrection);
}

/**
 * The reader takes CSS pixels of the chart and returns red, green, blue and alpha. The image is
 * copied once, so later drawing would not show in it.
 */
function paint(chart: Chart) {
  const canvas = document.createElement('canvas');
  paintChart(canvas, chart);
  const ratio = canvas.width / chart.w;
  const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
  return (x: number, y: number) => {
    // Four bytes a pixel, row after row. At a ratio of 2 and a canvas 1200 wide, the point (300,
    // 60) is column 600 of row 120.
    const at = 4 * (Math.floor(y * ratio) * canvas.width + Math.floor(x * ratio));
    return [...data.slice(at, at + 4)] as [number, number, number, number];
  };
}

const byLevel = (getKelvin: (altitude: number) => number) =>
  Object.fromEntries(Object.entries(levelAltitudes).map(([level, m]) => [`temp-${level}h`, getKelvin(m)]));

describe('the frame', () => {
  test.each([
    [40, 30, 1200],
    [10, 60, 600],
  ])('%i samples get columns of %i px, each in the middle of its own', (columns, tdWidth, w) => {
    const chart = sampleChart('boat', { columns });
    expect(chart).toMatchObject({ tdWidth, w });
    expect(chart.rpX.get(chart.forecast!.distances[3]!)).toBeCloseTo(3.5 * tdWidth);
  });

  test('ticks are round in every unit', () => {
    // Makes 70 px of the 540 between the outer column centres span 3400 m, which round up to a
    // step of 5 units, be they kilometres or miles.
    const chart = sampleChart('boat', { totalDistance: (3400 * 540) / 70 });
    expect(listTicks(chart, 1000)).toEqual([0, 5000, 10_000, 15_000, 20_000, 25_000]);
    expect(listTicks(chart, 1609.344)[1]).toBeCloseTo(5 * 1609.344);
  });

  test('flat land is drawn, from edge to edge', () => {
    // Equal extremes of 120 m widen the range to 70 to 170 m, which puts the surface halfway up.
    // The x values 2 and 590 lie outside the outer column centres, 15 and 585.
    const getPixel = paint(sampleChart('elevation', { terrain: Array(50).fill(120) }));
    expect([2, 300, 590].map((x) => [getPixel(x, 60)[3] > 0, getPixel(x, 120)[3] > 0])).toEqual(
      Array(3).fill([false, true]),
    );
  });
});

describe('the flight', () => {
  // 1981 m are 6499 ft, just short of rounding up to 7,000.
  test.each([
    [1200, '4,000ft'],
    [1981, 'FL60 / 6,000ft'],
    [8534, 'FL280'],
    [15_000, 'FL490'],
  ])('%i m are %s', (altitude, label) => expect(formatFlightLevel(altitude)).toBe(label));

  test('climbs from the terrain at 3500 ft a minute, where the route leaves room for it', () => {
    const chart = sampleChart('ifr', { terrain: Array(20).fill(1000) });
    // 1066.8 m are 3500 ft, so the climb takes ten minutes; at 100 m/s that is 60 km, and the
    // descent starts as far from the end.
    const { topOfClimbX, topOfDescentX, isEdgeCondition } = getFlightProfile(chart, 1000 + 10 * 1066.8, 100);
    expect([topOfClimbX, topOfDescentX].map((x) => Math.round(chart.rpX.invert(x)))).toEqual([
      60_000, 240_000,
    ]);
    expect(isEdgeCondition).toBe(false);
    // At 400 m/s climb and descent need about 247 km each of the 300, so they cross, and a cruise
    // of 20 px is centred at x 300.
    expect(getFlightProfile(chart, 12_000, 400)).toMatchObject({
      topOfClimbX: expect.closeTo(290),
      topOfDescentX: expect.closeTo(310),
      isEdgeCondition: true,
    });
    // A level below the takeoff needs no climb.
    expect(getFlightProfile(chart, 500, 100).topOfClimbX).toBe(0);
  });

  test('saturated air is the darkest cloud, dry air none', () => {
    const chart = sampleChart('vfr', { data: { 'rh-950h': [100, 100, 100, 100, 100, 60, 60, 60, 60, 60] } });
    const [getPixel, y] = [paint(chart), getLevelY(chart, 950)];
    // 96 is 255 less the darkest step of 159, and 192 the full alpha; at 60 per cent the density
    // is 0 and the pixel stays clear.
    expect([getPixel(100, y), getPixel(500, y)]).toEqual([
      [96, 96, 96, 192],
      [0, 0, 0, 0],
    ]);
  });

  test('a cloud is as dark in the low chart as in the high one, and goes on above its highest level', () => {
    const data = Object.fromEntries([900, 800, 700].map((level) => [`rh-${level}h`, 92]));
    const [low, high] = (['vfr', 'ifr'] as const).map((view) => {
      const chart = sampleChart(view, { data });
      const getPixel = paint(chart);
      // Only the red channel is compared, as the high chart lays its clouds on at 0.7 opacity,
      // which alters alpha.
      return (altitude: number) => getPixel(300, Math.round(chart.rpY.get(altitude)))[0];
    });
    // These are the altitudes at which the three levels are drawn, so other levels of either chart
    // do not blur the result.
    expect([900, 2000, 3000].map(low!)).toEqual([900, 2000, 3000].map(high!));
    // The low chart ends at 3750 m, but its clouds thin out towards 15,000 m, so 500 m above the
    // last level the grey is still 255 - 3 * 24 = 183.
    expect([low!(3000), low!(3500)]).toEqual([183, 183]);
  });

  test('icing has one to three bars and hides turbulence', () => {
    // Values sit on the limits: 29 and 19 are just too low for a sign, 30, 35 and 55 start one,
    // two and three bars, and a null of icing lets turbulence through.
    const data = { 'icing-700h': [29, 30, 35, 55, null], 'turbulence-700h': [19, 90, 0, 0, 44] };
    const chart = sampleChart('ifr', { columns: 5, data });
    const signs = listHazards(chart, 700, true);
    // Each bar of an icing path ends in `V9`, so the pieces less one are the bars; the turbulence
    // sign has none.
    expect(signs.map(({ x, path }) => [x, path.split('V9').length - 1])).toEqual([
      [180, 1],
      [300, 2],
      [420, 3],
      [540, 0],
    ]);
    expect(signs.at(-1)!.color).toBe('rgb(172,89,0)');
    expect(listHazards(chart, 700, false)).toHaveLength(3);
  });

  test('the freezing level rises with the terrain', () => {
    // Three columns meet the first, third and fifth of the five terrain samples: 0, 2000 and 50 m.
    const chart = sampleChart('vfr', { columns: 3, data: { deg0: 500 }, terrain: [0, 100, 2000, 100, 50] });
    expect(readFreezingAltitudes(chart)).toEqual([500, 2500, 550]);
  });

  test('a cloud base is coloured by the room that it leaves over the ground', () => {
    const readColor = (cbase: number, ground: number) => {
      const chart = sampleChart('vfr', { data: { cbase }, terrain: [ground, ground] });
      const { top, height } = placeRows(chart).find(({ field }) => field === 'cbase')!;
      return paint(chart)(300, top + height / 2);
    };
    // 1200 m over ground at 1000 m leave 200 m, as 200 m over the sea do.
    expect(readColor(1200, 1000)).toEqual(readColor(200, 0));
    expect(readColor(1200, 1000)).not.toEqual(readColor(1200, 0));
  });

  test('where the freezing level is missing, no line is drawn', () => {
    // The gap covers columns 3 to 5, that is x from 180 to 360.
    const deg0 = [1000, 1000, 1000, null, null, null, 1000, 1000, 1000, 1000];
    const chart = sampleChart('vfr', { data: { deg0 } });
    const [getPixel, y] = [paint(chart), Math.round(chart.rpY.get(1000))];
    const isDrawn = (x: number) => [y - 1, y, y + 1].some((row) => getPixel(x, row)[3] > 0);
    expect([30, 150, 210, 270, 330, 390, 570].map(isDrawn)).toEqual([
      ...[true, true, false, false, false, true, true],
    ]);
    // A null read as 0 m would put the line down here.
    const ground = Math.floor(chart.rpY.get(0)) - 3;
    expect(getPixel(270, ground)[3]).toBe(0);
  });

  test.each([
    ['°C', 7, ['ISA +5°']],
    ['°F', 7, ['ISA +9°']],
    ['°C', -12, ['ISA -10°']],
    ['°C', 1, []],
  ])('in %s, air that is %i K off the standard is named %j', (unit, kelvin, texts) => {
    metrics.temp.setMetric(unit);
    // Runs after a failure too, so that later tests still find °C.
    onTestFinished(() => metrics.temp.setMetric('°C'));
    // One offset at all heights makes a single layer: 7 K round to one class of 5 K, -12 K to two,
    // 1 K to none.
    const data = byLevel((m) => Math.max(288.15 - 0.0065 * m, 216.65) + kelvin);
    // Of ten columns only column 3 is labelled, hence one text at most.
    expect(listIsaLabels(sampleChart('ifr', { data })).map(({ text }) => text)).toEqual(texts);
  });

  test('warm air near the ground is not named', () => {
    // The excess fades between the levels at 2000 and 3000 m, below the lowest labelled altitude
    // of 3048 m.
    const data = byLevel((m) => Math.max(288.15 - 0.0065 * m, 216.65) + (m < 2500 ? 10 : 0));
    expect(listIsaLabels(sampleChart('ifr', { data }))).toEqual([]);
  });
});

describe('the wind', () => {
  // Reads the first two numbers of an rgb colour; a difference of 30 or less counts as grey.
  const tint = (color: string) => {
    const [red, green] = color.match(/\d+/g)!.map(Number) as [number, number];
    return red > green + 30 ? 'red' : green > red + 30 ? 'green' : 'grey';
  };

  // The angle is the wind's less the bearing of 90 plus the correction; null leaves it as it is
  // and takes the colour away.
  test.each([
    [90, 90, 90, 'red'],
    [90, 270, 270, 'green'],
    [0, 90, 0, 'red'],
    [null, 90, 90, 'grey'],
  ])(
    'with travel shown towards %s, wind from %i° is turned by %i° and %s',
    (dirCorrection, from, angle, color) => {
      const symbol = orientSymbol(sampleChart('boat', { dirCorrection }), 0, from);
      expect([symbol.angle, tint(symbol.color)]).toEqual([angle, color]);
    },
  );

  test('only its part along the route is named', () => {
    // 15.43 m/s are 30 knots. The third column has cross wind only and the fourth lacks a
    // component, so neither is named.
    const data = { 'wind_u-700h': [-15.43, 15.43, 0, 15.43], 'wind_v-700h': [3, 0, 20, null] };
    expect(listHeadwinds(sampleChart('vfr', { columns: 4, data }), 700, 2)).toMatchObject([
      { x: 75, knots: 30, isHeadwind: true },
      { x: 225, knots: 30, isHeadwind: false },
    ]);
  });

  test('in the airgram the barb of a head wind is red and points ahead, over a light line of frost', () => {
    const chart = sampleChart('airgram', {
      data: { ...byLevel((m) => 283 - 0.0065 * m), 'wind_u-400h': -25.7, 'wind_v-400h': 0 },
    });
    const getPixel = paint(chart);
    // Pressure runs evenly from 150 hPa at the top to 1000 at the bottom, so 400 hPa lie 250 / 850
    // of the way down.
    const y = Math.round((250 / 850) * (chart.h - 1));
    const isRed = (x: number) => getPixel(x, y)[2] < getPixel(x, y)[0] - 30;
    // The barb stands at x 150, the centre of column 2; ahead is to the right.
    expect([isRed(158), isRed(142)]).toEqual([true, false]);
    // 0 °C lie at 1515 m, near 850 hPa.
    const brightest = Array.from({ length: chart.h }, (_, row) => getPixel(180, row).slice(0, 3)).flatMap(
      (rgb, row) => (Math.min(...rgb) > 250 ? [150 + (850 * row) / chart.h] : []),
    );
    // With an empty list the loop below would check nothing.
    expect(brightest.length).toBeGreaterThan(0);
    for (const hPa of brightest) expect(Math.abs(hPa - 850)).toBeLessThan(15);
  });
});
