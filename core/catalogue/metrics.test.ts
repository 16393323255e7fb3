/*
 * Checks the table of metrics as the app uses it: numbers converted there and back, texts with
 * units, names of classes, and the choice of a unit. Most cases are rows of value and expected
 * result, many of them right at the border between two classes. The metrics are shared objects
 * whose units are kept in the store, so what a test sets there has to be removed after it.
 */
import { afterEach, expect, test } from 'vitest';
import { broadcast } from '../foundation/events/broadcast';
import { store } from '../foundation/settings/store';
import { type MetricIdent, metrics } from './metrics';

afterEach(() => {
  // A unit left over from one test would change the texts that others expect, such as '0mm' for
  // rain.
  for (const { key } of Object.values(metrics)) store.remove(key);
  store.remove('satelliteCalendar');
});

test.each<[MetricIdent, number, string, number]>([
  ['temp', 273.15, '°C', 0],
  ['temp', 310.15, '°F', 99],
  ['wind', 15, 'kt', 29],
  ['wind', 15, 'bft', 7],
  ['wind', 15, 'km/h', 54],
  ['wind', 15, 'mph', 34],
  ['wind', 0.29, 'bft', 0],
  ['wind', 32.6, 'bft', 12],
  ['pressure', 101325, 'hPa', 1013],
  ['pressure', 101325, 'mmHg', 760],
  ['pressure', 101325, 'inHg', 29.92],
  ['rain', 2, 'in', 0.08],
  ['altitude', 1234, 'm', 1200],
  ['altitude', 1234, 'ft', 4000],
  ['elevation', 1524, 'ft', 5000],
  ['radar', 40, 'mm/h', 11.5],
  ['radar', 40, 'in/h', 0.45],
  ['efiWind', -0.35, '%', -35],
  ['satellite', 150, 'K', 240],
  ['satellite', 150, '°C', -33],
  ['satellite', 150, '°F', -28],
  ['gh', -2.5, 'm', -2],
])('%s: %d is in %s %d', (ident, value, unit, expected) => {
  // Without a second argument the unit's own `precision` rounds: -2 turns 1234 m into 1200, and 2
  // keeps 29.92 inHg.
  expect(metrics[ident].convertNumber(value, undefined, unit)).toBe(expected);
});

test.each<[MetricIdent, number, string, number]>([
  ['temp', 0, '°C', 273],
  ['wind', 1, 'bft', 2],
  ['elevation', 5000, 'ft', 1524],
  ['radar', 12, 'mm/h', 40.3],
  ['satellite', -33, '°C', 150],
  // There is no way back: converts forwards.
  ['waves', 2, 'ft', 7],
])('%s: reads %d %s back as %d', (ident, value, unit, expected) => {
  // The last argument asks for `backConv`. The waves have none, so 2 is taken as metres and 6.56
  // ft become 7.
  expect(metrics[ident].convertNumber(value, undefined, unit, true)).toBe(expected);
});

test('writes values with their unit', () => {
  expect(metrics.pressure.convertValue(101325)).toBe('1,013hPa');
  expect(metrics.pressure.convertValue(101325, ' <span>', '</span>')).toBe('1,013 <span>hPa</span>');
  expect(metrics.currents.convertValue(1, '')).toBe('1.9 kt');
  expect(metrics.visibility.convertValue(5000)).toBe('5km');
  // The amount rounds to zero from below, and no minus sign may remain.
  expect(metrics.rain.convertValue(-0.01)).toBe('0mm');
  for (const metric of Object.values(metrics)) {
    const texts = [undefined, null, NaN].map((missing) => metric.convertValue(missing));
    // The ident stands in both lists so that a failure names the metric.
    expect([metric.ident, ...texts]).toEqual([metric.ident, '', '', '']);
  }
  expect(metrics.temp.na()).toBe('-');
});

test.each<[MetricIdent, (readonly [value: number, text: string])[]]>([
  [
    'ptype',
    [
      [2, 'Thunderstorms'],
      [10, 'Thunderstorms'],
      [2.5, ''],
      [12, ''],
    ],
  ],
  [
    'radarPType',
    [
      [48, 'Snow'],
      [49, 'Rain'],
      [199, 'Rain'],
      [200, 'Hail'],
    ],
  ],
  [
    'uvindex',
    [
      [0.4, 'None'],
      [0.5, 'Low'],
      [5.4, 'Moderate'],
      [10.4, 'Very high'],
      [10.5, 'Extreme'],
    ],
  ],
  [
    'drought',
    [
      [-1.2, 'No risk'],
      [-0.5, 'Minor'],
      [4.5, 'Extreme'],
      [9, 'Extreme'],
      [NaN, ''],
    ],
  ],
  [
    'fwi',
    [
      [0.2, 'Very low'],
      [7, 'Extreme'],
      [NaN, ''],
    ],
  ],
  [
    'fog',
    [
      [0.7, 'No fog'],
      [1, 'Fog'],
      [1.01, 'Fog and rime'],
    ],
  ],
  [
    'turbulence',
    [
      [14.9, '--'],
      [15, 'Light'],
      [20, 'Moderate'],
      [44, 'Severe'],
      [79, 'Extreme'],
    ],
  ],
  [
    'icing',
    [
      [24.9, '--'],
      [25, 'Trace'],
      [30, 'Light'],
      [35, 'Moderate'],
      [55, 'Severe'],
    ],
  ],
  [
    'clouds',
    [
      [24, 'SKC'],
      [25, 'FEW'],
      [50, 'SCT'],
      [70, 'BKN'],
      [100, 'OVC'],
      [-1, '-1%'],
    ],
  ],
])('%s names its classes', (ident, cases) => {
  expect(cases.map(([value]) => metrics[ident].convertValue(value))).toEqual(cases.map(([, text]) => text));
});

test('the satellite metric follows the range of the images shown', () => {
  store.set('satelliteCalendar', { tMax: 320, tMin: 180 });
  // The scale runs downwards: pixel value 0 is the warmest point of the range and 255 the coldest.
  expect(metrics.satellite.convertNumber(0, undefined, 'K')).toBe(320);
  expect(metrics.satellite.convertNumber(255, undefined, 'K')).toBe(180);
});

test('a chosen unit is announced and taken over by related quantities', () => {
  const heard: unknown[] = [];
  const id = broadcast.on('metricChanged', (...args) => heard.push(args));
  metrics.rain.setMetric('in');
  expect(metrics.snow.metric).toBe('in');
  // Without `true` the link from snow to rain would turn rain to 'mm'.
  metrics.snow.setMetric('cm', true);
  expect(metrics.rain.metric).toBe('in');
  // A unit that the metric does not know is neither taken over nor announced.
  metrics.rain.setMetric('furlongs');
  expect(metrics.rain.metric).toBe('in');
  expect(heard).toEqual([
    ['rain', 'in'],
    ['snow', 'in'],
    ['snow', 'cm'],
  ]);
  // The listener would otherwise go on hearing the changes of later tests.
  broadcast.off(id);
});

test('a tap goes through the units in the order of the legend', () => {
  const seen = Array.from({ length: 5 }, () => {
    metrics.wind.cycleMetric();
    return metrics.wind.metric;
  });
  // Five taps from the default 'kt' visit each unit of the wind legend once and end where they
  // began.
  expect(seen).toEqual(['bft', 'm/s', 'mph', 'km/h', 'kt']);
  metrics.visibility.setMetric('km');
  metrics.visibility.cycleMetric();
  expect(metrics.visibility.metric).toBe('sm');
  metrics.ptype.cycleMetric();
  // A legend of coloured classes lists no units, so a tap changes nothing.
  expect(metrics.ptype.metric).toBe('ptype');
});

test('units that nobody has chosen follow the system of units', () => {
  store.set('defaultUnits', 'imperial');
  const units = [metrics.temp, metrics.pressure, metrics.wind].map(({ metric }) => metric);
  // Wind has a single default, which therefore serves both systems.
  expect(units).toEqual(['°F', 'inHg', 'kt']);
});
