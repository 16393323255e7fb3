/*
 * Holds the astronomy functions against almanac times, an eclipse and dated moon phases, then
 * against days on which an event is missing, brief or close to midnight. The zone's offset is
 * passed by hand in each case, since the functions know no zones.
 */
import { expect, test } from 'vitest';
import { celestialEvents, dayMs, findPosition, getPhaseName, localDayStart, moonPhase } from './astronomy';

const london = { lat: 51.507, lon: -0.128 };

// Almanac times.
test.each([
  ['London', london, '2024-06-21', '+01:00', 1, '04:43', '21:21'],
  ['New York', { lat: 40.713, lon: -74.006 }, '2024-12-21', '-05:00', -5, '07:16', '16:32'],
  ['Tokyo', { lat: 35.68, lon: 139.76 }, '2024-01-01', '+09:00', 9, '06:51', '16:38'],
  ['Auckland', { lat: -36.85, lon: 174.76 }, '2024-01-01', '+13:00', 13, '06:05', '20:43'],
])('the sun rises and sets on time in %s', (_, place, date, zone, offset, rise, set) => {
  const at = (clock: string) => Date.parse(`${date}T${clock}${zone}`);
  // One minute into the local day tests the choice of the day as well: in Auckland 00:01 is still
  // 11:01 UTC of the day before.
  const { sunrise, sunset } = celestialEvents(at('00:01'), place, offset);
  expect(Math.abs(sunrise!.time - at(rise))).toBeLessThan(90_000);
  expect(Math.abs(sunset!.time - at(set))).toBeLessThan(90_000);
  // Rise and set mirror each other about the north-south line, so their azimuths add up to 360;
  // the sun's slow drift within the day takes less than the one degree allowed.
  expect(Math.abs(sunrise!.azimuth + sunset!.azimuth - 360)).toBeLessThan(1);
  expect(sunrise!.azimuth).toBeLessThan(180);
});

test.each([
  ['the midnight sun', 70, 19, 1, '2024-06-21', []],
  ['the polar night', 78, 15, 1, '2024-12-21', []],
  ['a day of half an hour', 67.35, 7.5, 1, '2024-12-21', ['sunrise', 'sunset']],
  ['a zone a day ahead of its sun', 1.87, -157.43, 14, '2024-01-15', ['sunrise', 'sunset']],
])('%s has its events', (_, lat, lon, offset, date, stages) => {
  // A bare date parses as midnight UTC, which at offset 14 is 14:00 of the same local date. The
  // keys stand in the order in which the events were found, so rise before set is checked too.
  const events = celestialEvents(Date.parse(date), { lat, lon }, offset);
  expect(Object.keys(events).filter((stage) => stage.startsWith('sun'))).toEqual(stages);
});

test('sun and moon stand together over Dallas at the eclipse of 2024', () => {
  const ts = Date.parse('2024-04-08T18:42:40Z');
  for (const body of ['sun', 'moon'] as const) {
    const { altitude, azimuth } = findPosition(body, ts, { lat: 32.78, lon: -96.8 });
    // The moon is seen from the Earth's centre.
    expect(Math.abs(altitude - 64.6) + Math.abs(azimuth - 188)).toBeLessThan(1.2);
  }
  expect(moonPhase(ts).fraction).toBeLessThan(0.001);
});

test("a moonrise belongs to the day of the place's own clock", () => {
  const { time } = celestialEvents(Date.parse('2024-03-03T12:00Z'), london, 0).moonrise!;
  // Picks the offset that puts a local midnight at the given moment: 18:15 UTC gives -18.25 hours.
  // A day without a moonrise yields 0, which is far from `time` and so passes the second check
  // below.
  const findWithMidnightAt = (midnight: number, ts: number) =>
    celestialEvents(ts, london, -(midnight % dayMs) / 3_600_000).moonrise?.time ?? 0;
  expect(Math.abs(findWithMidnightAt(time - 20 * 60_000, time) - time)).toBeLessThan(2000);
  expect(Math.abs(findWithMidnightAt(time + 30 * 60_000, time + dayMs / 2) - time)).toBeGreaterThan(
    dayMs / 2,
  );
  // At 12:00 UTC the clock shows 17:45, so the day began 17 hours 45 minutes earlier.
  expect(localDayStart(Date.parse('2024-03-03T12:00Z'), 5.75)).toBe(Date.parse('2024-03-02T18:15Z'));
});

test.each([
  ['2024-01-11T11:57Z', 'NEW', 0],
  ['2024-01-18T03:53Z', 'FIRST_QUARTER', 0.5],
  ['2024-01-25T17:54Z', 'FULL', 1],
  ['2024-02-02T23:18Z', 'LAST_QUARTER', 0.5],
  // The worked example of Meeus.
  ['1992-04-12T00:00Z', 'WAXING_GIBBOUS', 0.68],
])('the moon of %s is %s', (date, name, lit) => {
  // The phase counts mean months, so it may miss the true moment by hours; the day that
  // `getPhaseName` allows on either side absorbs that.
  const { phase, fraction } = moonPhase(Date.parse(date));
  expect([getPhaseName(phase), fraction]).toEqual([name, expect.closeTo(lit, 2)]);
});
