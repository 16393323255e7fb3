/*
 * Checks the geometry of the sounding diagram, in skew-T form and without the skew, and what is
 * drawn from it: curves, wind barbs and clouds. Every graph is built from one artificial profile,
 * in which a test changes single levels, so expected positions follow from simple formulas.
 */
import { zoomIdentity } from 'd3-zoom';
import { expect, test } from 'vitest';
import { findTemperatureRange, type DataPoint, type Profile } from '../profile/DataPoint';
import { createPressureToElevation } from '../profile/interpolation';
import { findCloudBands } from './cloudColumn';
import { SoundingGraph } from './SoundingGraph';
import { pickPennants, placeBarbs, printBarb } from './windBarbs';

const square = { width: 400, height: 400 };

/**
 * Temperature falls by 1 K for each 200 m, with the dewpoint 10 K below it: 500 hPa lies near 5199
 * m and has about 264 K. Whatever `change` returns replaces these defaults.
 */
function createProfile(change: (level: number) => Partial<DataPoint> = () => ({})): Profile {
  const data = [1000, 990, 850, 700, 500, 300, 150].map((level) => {
    const gh = 7500 * Math.log(1000 / level);
    return {
      level,
      gh,
      temp: 290 - gh / 200,
      dewpoint: 280 - gh / 200,
      rh: 50,
      wind: 9,
      windDir: 270,
      ...change(level),
    };
  });
  const pressureToElevation = createPressureToElevation(data);
  return {
    data,
    allData: data,
    ccl: null,
    lcl: null,
    tcon: null,
    pressureToElevation,
    ...findTemperatureRange(data),
  };
}

// Twice the width shows twice the span, so a degree keeps its width in px.
test.each([
  [400, 37],
  [800, 74],
])('a skew-T diagram %d px wide spans ±%d °C, and its isotherms lean by 45°', (width, celsius) => {
  const graph = new SoundingGraph(createProfile(), { width, height: 400 }, true);
  expect(graph.temperatureAt(0, graph.height)).toBeCloseTo(273.15 - celsius);
  expect(graph.temperatureAt(graph.width, graph.height)).toBeCloseTo(273.15 + celsius);
  // An isotherm that rises by 50 px must also move 50 px to the right.
  expect(graph.x(280, 100) - graph.x(280, 150)).toBeCloseTo(50);
  expect(graph.pressureAt(0)).toBeCloseTo(150);
});

test.each([true, false])('a zoomed point is where the scaled lines have it (skew-T: %s)', (isSkewTlogP) => {
  const zoom = zoomIdentity.translate(-300, -200).scale(3);
  const [graph, view] = [zoomIdentity, zoom].map(
    (k) => new SoundingGraph(createProfile(), square, isSkewTlogP, k),
  );
  const y = graph!.yOfPressure(600);
  // The point is found in the unzoomed graph and then moved by the zoom; the zoomed graph must
  // read the same temperature and pressure there.
  const zoomed = zoom.apply([graph!.x(260, y), y]);
  expect(view!.temperatureAt(...zoomed)).toBeCloseTo(260);
  expect(view!.pressureAt(zoomed[1])).toBeCloseTo(600);
});

test('a curve passes over a missing value', () => {
  const profile = createProfile((level) => (level === 700 ? { dewpoint: undefined } : {}));
  // Six of the seven levels remain: one move and five lines.
  expect(new SoundingGraph(profile, square, true).printProfile('dewpoint')).toMatch(
    /^M[-\d.,]+(L[-\d.,]+){5}$/,
  );
});

// Barbs count in knots: 18 m/s is about 35, three feathers of 10 and a half one of 5; 31 m/s is
// about 60, a pennant of 50 and a feather.
test.each([
  [0.5, [0, 0, 0]],
  [2.6, [0, 0, 1]],
  [18, [0, 3, 1]],
  [31, [1, 1, 0]],
])('%d m/s has %j pennants, feathers and half feathers', (speed, counts) => {
  const barb = printBarb(speed);
  // Splitting at a sign gives one part more than the sign occurs.
  expect(['z', 'l7.5,-', 'l3.75'].map((sign) => barb.split(sign).length - 1)).toEqual(counts);
  expect(pickPennants(barb).split('M').length - 1).toBe(counts[0]);
});

test('barbs keep their distance and stay in the plot', () => {
  const count = (zoom = zoomIdentity) =>
    placeBarbs(new SoundingGraph(createProfile(), square, true, zoom)).length;
  // Scaling by 2 about the top left corner pushes the lower half of the plot out of view, and its
  // barbs with it.
  expect([count(), count(zoomIdentity.scale(2))]).toEqual([6, 2]);
});

test.each([true, false])(
  "clouds lie where the air is wet, unless the model's cover says no (%s)",
  (isSkewTlogP) => {
    const find = (wet: Partial<DataPoint>) => {
      const graph = new SoundingGraph(
        createProfile((level) => (level === 700 ? wet : {})),
        square,
        isSkewTlogP,
      );
      // Without any band this is undefined, which the dry and the cloudless case expect.
      const [densest] = findCloudBands(graph).sort((a, b) => b.density - a.density);
      return densest && graph.pressureAt(densest.y + densest.height / 2);
    };
    expect(Math.abs(find({ rh: 100 })! - 700)).toBeLessThan(15);
    expect([find({}), find({ rh: 100, clouds: 0 })]).toEqual([undefined, undefined]);
  },
);
