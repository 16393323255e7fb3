/*
 * Checks how a raw sounding answer becomes a profile, and the short texts that describe an ascent.
 * The answers go through `ascentShape` before `readAscent`, so the handling of nulls and bad
 * fields is tested along with the calculation.
 */
import { store } from '@kovraCore';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { describeStation, formatFlightTime, utcDateAndTime } from './ascentTexts';
import { ascentShape, readAscent } from './RadiosondeProfile';

/**
 * The station lies just west of the antimeridian, so that the balloon can drift across it. The
 * download address is one that the shape must turn into undefined without rejecting the answer.
 */
const info = {
  id: 7,
  lat: -17,
  lon: 179.9,
  timestamp: '2024-01-05T12:00:00Z',
  download: 'javascript:alert(1)',
};
const read = (data: object, trajectory: unknown[] = []) =>
  readAscent(v.parse(ascentShape, { info, data, trajectory }));

test('winds are filled in between measured ones only, and nothing above 150 hPa is shown', () => {
  // Measured at 1000 m and 4000 m only. The sample at 2000 m is a third of the way, so it gets 2 +
  // 6 / 3 = 4; those outside the two stay without wind.
  const winds = [null, 2, null, 8, null, null];
  const ascent = read(
    {
      pressure: [1000, 900, 800, 700, 500, 100],
      gh: [100, 1000, 2000, 4000, 5600, 16_000],
      temp: [290, null, 280, 270, 255, 210],
      dewpoint: [285, 280, null, 260, 240, 190],
      wind_u: winds,
      wind_v: winds,
    },
    [[179.9, -17, 100, 0], null, [-179.9, -17, 2000, 1]],
  );
  expect(ascent.data.map(({ wind_u }) => wind_u)).toEqual([undefined, 2, 4, 8, undefined]);
  expect(ascent.windData).toHaveLength(2);
  expect(ascent).toMatchObject({
    minTemp: 240,
    maxTemp: 290,
    isCropped: false,
    info: { download: undefined },
  });
  expect(ascent.tcon).toBeGreaterThan(290);
  // A longitude of -179.9 is written as 180.1, next to the station's 179.9, both in the track and
  // in the samples.
  expect([ascent.track[1]!.lon, ascent.data[2]!.lon]).toEqual([expect.closeTo(180.1), expect.closeTo(180.1)]);
});

// The second ascent has samples, but both lie above the 150 hPa limit, so it ends up as empty as
// the first.
test.each([{ pressure: [] }, { pressure: [100, 50], gh: [16_000, 20_000], temp: [210, 215] }])(
  'an ascent of %j has nothing to draw',
  (data) => expect(read(data)).toMatchObject({ data: [], ccl: null }),
);

// 5,405,000 ms are 5405 s: one hour, 30 minutes and 5 seconds.
test.each([
  [formatFlightTime(45_000), '45s'],
  [formatFlightTime(5_405_000), '1h 30m 5s'],
  [describeStation({ name: 'Lyon', stationId: '07481' }), 'Lyon (07481)'],
  [describeStation({ name: '07481', stationId: '07481' }), '07481'],
  [describeStation({ name: 'Lyon' }), 'Lyon'],
])('%s reads %s', (text, expected) => expect(text).toBe(expected));

// The default calendar for Thai is the Buddhist one, in which 2026 is 2569.
test('in Thai too an ascent is dated by the calendar that forecasts are in', () => {
  store.set('usedLang', 'th');
  expect(utcDateAndTime(Date.UTC(2026, 0, 2, 11, 30), true)).toMatch(/^2 .* 2026 11:30Z$/);
});
