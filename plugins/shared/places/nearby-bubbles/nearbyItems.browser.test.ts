/*
 * Checks how observations become display cells, and how many stations and sensors share the round.
 * Expected colours and icons come from the same helpers that the code uses, not from fixed values.
 */
import { colors } from '@kovraCore';
import { expect, test } from 'vitest';
import type { Observation } from '../observation/index';
import { createSensorItems, createStationItems, joinItems } from './nearbyItems';

/**
 * Lets a test give just the fields that matter to it.
 */
const observe = (values: Partial<Observation>) => values as Observation;
const missing = { isValid: false, value: '---', color: 'rgb(221, 221, 221)' };

test('a station with only wind has an empty temperature', () => {
  const [item] = createStationItems([observe({ wind: 5 })]);
  expect(item!.temp).toEqual(missing);
  expect(item!.wind).toMatchObject({ isValid: true, color: colors.wind.colorDark(5, -80) });
  expect(item!.wind.value).toMatch(/^\d+ ?\D+$/);
});

test('an air quality index is rounded down before its band is sought', () => {
  // 100.9 must get the icon of 57, so it may not slip into the band above 100; the null reading
  // yields no item.
  const items = createSensorItems([observe({ aqi: 100.9 }), observe({ aqi: null })]);
  expect(items.map(({ aqi }) => [aqi.value, aqi.icon])).toEqual([
    ['100', createSensorItems([observe({ aqi: 57 })])[0]!.aqi.icon],
  ]);
});

// With eight stations, four sensors replace the last three; three stations keep their places and
// gain three sensors.
test.each([
  [8, 5, 'sssssaaaa'],
  [3, 5, 'sssaaa'],
  [8, 0, 'ssssssss'],
  [0, 5, 'aaaa'],
])('of %d stations and %d sensors %s are shown', (stationCount, sensorCount, expected) => {
  const stations = createStationItems(Array.from({ length: stationCount }, () => observe({ temp: 1 })));
  const sensors = createSensorItems(Array.from({ length: sensorCount }, () => observe({ aqi: 1 })));
  const shown = joinItems(stations, sensors).map(({ type }) => (type === 'station' ? 's' : 'a'));
  expect(shown.join('')).toBe(expected);
});
