/*
 * Samples the weather and the sea at chosen places and times and compares them with what nature
 * would show: the turning of winds, steady change, and the effect of latitude, height, season and
 * hour. The bounds are loose, since they test plausibility and not exact values.
 */
import { expect, test } from 'vitest';
import { getSky } from './atmosphere/flow';
import { hourMs, systemStride } from './atmosphere/systems';
import { wavesAt, weatherAt } from './weatherAt';

const ts = Date.UTC(2026, 0, 20, 12);
const degrees = 180 / Math.PI;

test('winds turn round lows as they do on their hemisphere', () => {
  const { packed, count } = getSky(ts).systems;
  const circulations = { north: [] as number[], south: [] as number[] };
  // Systems lie one after another in a flat array. The first three numbers of each are a unit
  // vector to its middle, from which latitude and longitude follow; the fifth must be -20 or lower
  // to count here as a low.
  for (let at = 0; at < count * systemStride; at += systemStride) {
    if (packed[at + 4]! > -20) continue;
    const lat = Math.asin(packed[at + 2]!) * degrees;
    const lon = Math.atan2(packed[at + 1]!, packed[at]!) * degrees;
    let turning = 0;
    for (let angle = 0; angle < 360; angle += 15) {
      const [east, north] = [Math.cos(angle / degrees), Math.sin(angle / degrees)];
      // Degrees of longitude shrink towards the poles, so dividing by the cosine keeps the ring
      // round.
      const place = { lat: lat + 5 * north, lon: lon + (5 * east) / Math.cos(lat / degrees), ts };
      if (Math.abs(place.lon) > 180) place.lon -= 360 * Math.sign(place.lon);
      const { windEast, windNorth } = weatherAt(place);
      // Adds the part of the wind that runs counterclockwise along the ring: at its eastern point,
      // just `windNorth`.
      turning += windNorth * east - windEast * north;
    }
    circulations[lat > 0 ? 'north' : 'south'].push(turning);
  }
  // `Math.min` of nothing is Infinity, which would pass the checks below, so both lists must hold
  // something first.
  expect(circulations.north.length).toBeGreaterThan(1);
  expect(circulations.south.length).toBeGreaterThan(1);
  expect(Math.min(...circulations.north)).toBeGreaterThan(0);
  expect(Math.max(...circulations.south)).toBeLessThan(0);
});

test('weather changes steadily in time, also when the patterns of the air are renewed', () => {
  const midnight = Date.UTC(2026, 0, 21);
  for (const [lat, lon] of [
    [50, 14],
    [-45, 60],
    [5, -30],
    [38, -60],
  ] as const) {
    const before = weatherAt({ lat, lon, ts: midnight - 60_000 });
    const after = weatherAt({ lat, lon, ts: midnight + 60_000 });
    expect(Math.abs(after.temperature - before.temperature)).toBeLessThan(0.2);
    expect(Math.abs(after.windSpeed - before.windSpeed)).toBeLessThan(0.3);
    expect(Math.abs(after.clouds - before.clouds)).toBeLessThan(0.05);
  }
});

test('the sea is as it is, whatever a model has made of it before', () => {
  const place = { lat: 0, lon: -180, ts };
  // Taken a minute later, so that the model's run is the first here to ask for exactly `ts`.
  const { height } = wavesAt({ ...place, ts: ts + 60_000 });
  const model = { directory: 'forecast/gfs-wave', refTs: ts - 120 * hourMs };
  expect(Math.abs(wavesAt({ ...place, model }).height - height)).toBeGreaterThan(0.02);
  expect(wavesAt(place).height).toBeCloseTo(height, 2);
});

test('temperature follows latitude, height, season and hour', () => {
  const mean = (lat: number, lon: number, start: number, level?: '500h') => {
    let sum = 0;
    // Twenty samples, at 0 and 12 UTC over ten days, so that passing weather and the hour weigh
    // less.
    for (let hour = 0; hour < 240; hour += 12)
      sum += weatherAt({ lat, lon, ts: start + hour * hourMs, level }).temperature;
    return sum / 20 - 273.15;
  };
  const january = Date.UTC(2026, 0, 10);
  const july = Date.UTC(2026, 6, 10);
  expect(mean(0, -25, january)).toBeGreaterThan(23);
  expect(mean(62, 130, january)).toBeLessThan(-20);
  expect(mean(62, 130, july)).toBeGreaterThan(8);
  expect(mean(-25, 133, january)).toBeGreaterThan(mean(-25, 133, july) + 8);
  expect(mean(33, 88, july)).toBeLessThan(mean(30, 100, july) + 10);
  expect(mean(50, 14, july, '500h')).toBeLessThan(-8);
  // At 15° east the sun runs an hour ahead of UTC, so this compares about 14 with 4 o'clock.
  const noon = weatherAt({ lat: 24, lon: 15, ts: Date.UTC(2026, 4, 3, 13) }).temperature;
  expect(noon - weatherAt({ lat: 24, lon: 15, ts: Date.UTC(2026, 4, 3, 3) }).temperature).toBeGreaterThan(5);
});
