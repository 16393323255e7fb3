/*
 * Samples the storm list through a simulated year, then holds one storm's track and forecasts
 * against the weather field they are measured from. Both tests use fixed clocks, so they depend on
 * the generated world alone.
 */
import { expect, test } from 'vitest';
import { hourMs } from '../world/atmosphere/systems';
import { weatherAt } from '../world/weatherAt';
import { describeStorm, listStorms } from './storms';

const start = Date.UTC(2026, 0, 1);

test('over a year a named storm is always active, every type occurs and names last', () => {
  const strengths = new Set<number>();
  const known = new Map<string, { name: string; lon: number }>();
  let [crossings, unnamed] = [0, 0];
  for (let hour = 0; hour < 365 * 24; hour += 18) {
    const { storms } = listStorms(start + hour * hourMs);
    expect(storms.some(({ name }) => name)).toBe(true);
    for (const storm of storms) {
      // A first sighting is compared with itself and so passes.
      const before = known.get(storm.id) ?? storm;
      if (before.name) expect(storm.name).toBe(before.name);
      if (!storm.name) unnamed++;
      // A jump of more than 180 degrees means that the storm crossed the date line.
      if (Math.abs(storm.lon - before.lon) > 180) crossings++;
      strengths.add(storm.strength);
      known.set(storm.id, storm);
    }
  }
  expect([...strengths].sort()).toEqual([0, 1, 2, 3, 4, 5, 6]);
  expect(Math.min(crossings, unnamed)).toBeGreaterThan(10);
});

test('a track follows the eye of the weather that its model shows, and the models part', () => {
  const now = start + 40.5 * hourMs;
  const { id, lat, lon, windSpeed } = listStorms(now).storms[0]!;
  const { history, forecast } = describeStorm(id, now)!;
  expect(history.at(-1)).toMatchObject({ lat, lon, windSpeed });

  const [ecmwf, gfs, experimental] = forecast;
  // The GFS track has to be read from its own run, named by its reference time.
  const gfsRun = { directory: 'forecast/gfs', refTs: Date.parse(gfs!.reftime) };
  for (const [record, model] of [
    [history.at(-1)!],
    [ecmwf!.records[6]!],
    [gfs!.records[6]!, gfsRun],
  ] as const) {
    const read = (north: number, east: number) =>
      weatherAt({ lat: record.lat + north, lon: record.lon + east, ts: Date.parse(record.time), model });
    expect(Math.abs(read(0, 0).pressure - record.pressure)).toBeLessThan(100);
    // The eye must be a pressure minimum, with the strongest wind near 0.9 degrees from it.
    const wall = [read(0.9, 0), read(-0.9, 0), read(0, 0.9), read(0, -0.9)];
    expect(Math.min(...wall.map(({ pressure }) => pressure))).toBeGreaterThan(record.pressure);
    expect(Math.abs(Math.max(...wall.map((weather) => weather.windSpeed)) - record.windSpeed)).toBeLessThan(
      3,
    );
  }
  // Drift is 0.45 * days ** 1.2: about 0.20 degrees at step 2 (half a day) and 1.03 at step 8 (two
  // days).
  const apart = (step: number) => Math.abs(experimental!.records[step]!.lat - ecmwf!.records[step]!.lat);
  expect(apart(8)).toBeGreaterThan(apart(2) + 0.5);
  expect(describeStorm('0-1', now)).toBeUndefined();
});
