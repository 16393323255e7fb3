/*
 * Checks how moments and horizontal places in a forecast table are turned into each other. Small
 * hand-made tables cover zone offsets, joined columns, the table's edges and nights when the
 * clocks change. The last test builds whole meteograms from generated answers and follows every
 * hour to its place and back.
 */
import { utils } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import { clockChanges } from '../../../../tests/support/clockChanges';
import {
  createWeatherRenderingData,
  type ForecastColumns,
  type PointForecastResponse,
  type WeatherRenderingData,
} from '../create-weather-rendering-data/index';
import {
  coveringTimestampIndex,
  nearestTimestampIndex,
  tableXToTimestamp,
  timestampToTableX,
  toTableTime,
} from './tablePositions';

const { tsHour } = utils;

/** Columns of 3 hours, the first one at this hour of UTC. */
const createData = (first: number) =>
  ({
    ts: [first, first + 3, first + 6].map((hour) => hour * tsHour),
    hour: [],
  }) as unknown as ForecastColumns;

// Columns are 102 / 3 = 34 px wide. At UTC+1 the column of 3:00 UTC begins at 3:00 local time,
// which is 2:00 UTC. So 4:00 UTC lies two thirds into column 1, at 1.667 * 34 = 56.7, rounded up
// to 57. Times outside the table end up at 0 or 102.
test.each([
  { hours: 4, first: 0, utcOffset: 1, x: 57 },
  { hours: 3, first: 0, utcOffset: 0, x: 34 },
  { hours: -5, first: 0, utcOffset: 0, x: 0 },
  { hours: 7, first: 0, utcOffset: 0, x: 80 },
  { hours: 9, first: 0, utcOffset: 0, x: 102 },
  { hours: 20, first: 0, utcOffset: 0, x: 102 },
  // Joined hours have the time of their last one.
  { hours: 3, first: 2, utcOffset: 0, x: 34 },
  { hours: 1.5, first: 2, utcOffset: 0, x: 17 },
])(
  '$hours h in a table from $first h on at UTC+$utcOffset lie at $x px',
  ({ hours, first, utcOffset, x }) => {
    const data = createData(first);
    expect(timestampToTableX({ data, pxWidth: 102, dataLength: 3, utcOffset }, hours * tsHour)).toBe(x);
  },
);

// Columns are 30 px wide here. At UTC+2, x = 30 is the start of column 1, 3:00 local time or 1:00
// UTC. The right edge, x = 90, still counts as part of the last column and gives its end, 9 h.
test.each([
  { x: 30, first: 0, utcOffset: 2, hours: 1 },
  { x: 40, first: 0, utcOffset: 2, hours: 2 },
  { x: 30, first: 0, utcOffset: 0, hours: 3 },
  { x: 90, first: 0, utcOffset: 0, hours: 9 },
  { x: 30, first: 2, utcOffset: 0, hours: 3 },
])(
  '$x px in a table from $first h on at UTC+$utcOffset stand for $hours h',
  ({ x, first, utcOffset, hours }) => {
    const data = createData(first);
    expect(tableXToTimestamp({ data, pxWidth: 90, dataLength: 3, utcOffset }, x)).toBe(hours * tsHour);
  },
);

test.each([
  // Two columns of 3 hours that were joined have the time of the second.
  ['joined', [15, 18, 21, 27, 33]],
  ['sent as they are', [15, 18, 21, 24, 30]],
])('columns of 6 hours, %s, follow on those of 3 without a step', (_, hours) => {
  // In the joined table, 27 h stands for the column from 24 to 30 h, which is why 27 h is at its
  // middle, x = 105. Both tables must give the same places.
  const data = { ts: hours.map((hour) => hour * tsHour), hour: [] } as unknown as ForecastColumns;
  const table = { data, pxWidth: 150, dataLength: 5, utcOffset: 0 };
  for (const [hour, x] of [
    [19.5, 45],
    [21, 60],
    [22.5, 75],
    [24, 90],
    [27, 105],
  ] as const) {
    // The hour is compared along with its place so that a failure shows which one it was.
    expect([hour, timestampToTableX(table, hour * tsHour)]).toEqual([hour, x]);
    expect(tableXToTimestamp(table, x)).toBe(hour * tsHour);
  }
});

test.each([
  // Both times the clocks change at 1:00 UTC.
  { night: 'spring', day: Date.UTC(2026, 2, 29), utcOffset: 1, hour: [1, 5, 8], shown: [1, 3, 4, 5, 6] },
  { night: 'autumn', day: Date.UTC(2026, 9, 25), utcOffset: 2, hour: [2, 4, 7], shown: [2, 2, 3, 4, 5] },
])('in a night of $night the table tells the new time from the change on', (night) => {
  const { day, utcOffset, hour, shown } = night;
  const data = { ts: [0, 3, 6].map((hours) => day + hours * tsHour), hour } as unknown as ForecastColumns;
  // `TZoffset` is the offset before the change. In spring 0.8 h after midnight UTC is 1:48 local
  // time, and at 1 h the clock already shows 3. In autumn both moments show 2.
  const tellHours = (TZname: string) => {
    const clock = { data, celestial: { TZname, TZoffset: utcOffset } as WeatherRenderingData['celestial'] };
    return [0.8, 1, 2.8, 3, 4].map((hours) => toTableTime(clock, day + hours * tsHour).h);
  };
  expect(tellHours('Europe/Paris')).toEqual(shown);
  // A zone that the device does not know: the next column tells.
  expect(tellHours('Alpine time').slice(3)).toEqual(shown.slice(3));
});

test('columns lie by the new time once the clocks have changed', () => {
  // The hours 1, 5 and 8 tell that the clock has gone forward by the second column. 3:00 UTC is
  // then 5:00 local time, two thirds into a column of 30 px: 1.667 * 30 = 50.
  const data = { ...createData(0), hour: [1, 5, 8] };
  // The column from 3 to 6 o'clock.
  expect(timestampToTableX({ data, pxWidth: 90, dataLength: 3, utcOffset: 1 }, 3 * tsHour)).toBe(50);
});

// A value halfway between two entries goes to the later one, as 5 does in [0, 10]. The covered
// range extends one step beyond either end: [0, 10] reaches to 20, so 21 has none, and [3, 10]
// begins at -4, so -5 has none. An empty list gives index 0 but covers nothing.
test.each([
  [[], 5, 0, undefined],
  [[0, 10], 4, 0, 0],
  [[0, 10], 5, 1, 1],
  [[0, 10], 12, 1, 1],
  [[0, 10], 21, 1, undefined],
  [[0, 1, 4], 2.4, 1, 1],
  [[3, 10], 1, 0, 0],
  [[3, 10], -5, 0, undefined],
])('nearest in %j to %d is entry %d, and covering it %s', (list, value, nearest, covering) => {
  expect(nearestTimestampIndex(list, value)).toBe(nearest);
  expect(coveringTimestampIndex(list, value)).toBe(covering);
});

test.each(clockChanges)('$zone: the meteogram keeps to its hours when clocks change at $at', (change) => {
  const { midnights, getOffset, readClock } = change;
  // Four days of hourly times, from the first full UTC hour at or after local midnight.
  const ts = Array.from({ length: 4 * 24 }, (_, i) => Math.ceil(midnights[0]! / tsHour + i) * tsHour);
  const data = { ts, hour: ts.map((time) => readClock(time).getUTCHours()) };
  const summary = midnights.slice(0, 4).map((timestamp, i) => {
    const index = ts.findIndex((time) => time >= timestamp);
    // A day ends where the next midnight's column begins. If the data stop before that, it takes
    // all the columns that are left.
    const end = ts.findIndex((time) => time >= midnights[i + 1]!);
    return { timestamp, index, segments: (end < 0 ? ts.length : end) - index };
  });
  const celestial = { TZoffset: getOffset(midnights[0]!) };
  const response = { header: {}, celestial, summary, data } as unknown as PointForecastResponse;
  // The clock is set to the first day of the data, and real time returns when the test ends, even
  // if it fails.
  vi.setSystemTime(midnights[0]!);
  onTestFinished(() => void vi.useRealTimers());
  const table = createWeatherRenderingData(response, 'meteogram', {
    display: 'meteogram',
    step: 3,
    tdWidth: 30,
  });
  // 96 hours in steps of 3.
  expect(table.dataLength).toBe(32);
  // The charts above have a column for every hour, which begins at a round one of the local clock.
  const minutes = readClock(ts[0]!).getUTCMinutes();
  // An hour is 30 / 3 = 10 px wide, so a minute is a sixth of a pixel. Where local time is half an
  // hour off UTC, each full UTC hour lies 5 px into its column.
  const places = ts.map((_, i) => Math.ceil(10 * i + minutes / 6));
  expect(ts.map((time) => timestampToTableX(table, time))).toEqual(places);
  expect(ts.map((time, i) => tableXToTimestamp(table, 10 * i + minutes / 6) - time)).toEqual(ts.map(() => 0));
});
