/*
 * Checks how forecast columns move between time steps: filled up to hourly, joined to 3 or 6
 * hours, or padded to the end of a table. A small factory builds responses from hours after a
 * fixed UTC midnight, with day summaries that match. Tests then compare times, clock hours, values
 * and day segments after each change, because these have to stay consistent with one another. Days
 * on which the clocks change get cases of their own, since local hours then no longer follow from
 * elapsed time.
 */
import { expect, test } from 'vitest';
import { clockChanges } from '../../../../tests/support/clockChanges';
import type { Column, ForecastDay, PointForecastResponse } from './PointForecastResponse';
import {
  aggregateTo3Hours,
  classifyTimeAxis,
  expandToHourly,
  halveResolutionAfterDay,
  padRenderingData,
  resampleSeries,
} from './resampleForecast';
import type { WeatherRenderingData } from './WeatherRenderingData';

const hourMs = 3_600_000;
const start = Date.UTC(2026, 2, 1);

/** A forecast with columns at these hours after midnight. */
function createResponse(hours: number[], columns: Record<string, Column> = {}) {
  const ts = hours.map((hour) => start + hour * hourMs);
  // The last hour counts as a column of its own day: 47 gives two days, 48 gives a third one with
  // a single column.
  const dayCount = Math.ceil((hours.at(-1)! + 1) / 24);
  const summary = Array.from({ length: dayCount }, (_, day) => {
    const inDay = hours.filter((hour) => Math.floor(hour / 24) === day);
    return {
      timestamp: start + day * 24 * hourMs,
      index: hours.indexOf(inDay[0]!),
      segments: inDay.length,
    } as ForecastDay;
  });
  const data = { ts, hour: hours.map((hour) => hour % 24), ...columns };
  return { data, summary } as unknown as PointForecastResponse;
}

/**
 * The end is left out, so a range up to 49 in steps of 3 from 24 still includes 48.
 */
const range = (from: number, to: number, step = 1) =>
  Array.from({ length: Math.ceil((to - from) / step) }, (_, i) => from + i * step);

// Interval rules look back from a column: distribute splits the 3 at hour 3 into 1, 1, 1 for the
// hours that lead up to it, and holdIntervalEnd repeats it there. Angles take the shorter way
// round: 350 to 10 passes through 0 in steps of 6.67, and 10 to 200 goes down by 170 instead of up
// by 190.
test.each([
  { rule: 'distribute', values: [0, 3, 6], expected: [0, 1, 1, 1, 2, 2, 2] },
  { rule: 'holdIntervalEnd', values: [1, 2, null], expected: [1, 2, 2, 2, null, null, null] },
  { rule: 'hold', values: [1, 2, 3], expected: [1, 1, 1, 2, 2, 2, 3] },
  { rule: 'linear', values: [0, 3, null], expected: [0, 1, 2, 3, null, null, null] },
  { rule: 'angular', values: [350, 10, 200], expected: [350, 356.67, 3.33, 10, 313.33, 256.67, 200] },
  { rule: 'angular', values: [0, 90, null], expected: [0, 30, 60, 90, null, null, null] },
] as const)('$rule fills the hours between 3-hour columns', ({ rule, values, expected }) => {
  const { ts } = createResponse([0, 3, 6]).data;
  const hourly = resampleSeries([...values], ts, rule);
  // Without the check for a value, rounding would turn a null into 0 and hide a gap.
  expect(hourly.map((value) => value && Math.round(value * 100) / 100)).toEqual(expected);
});

// Mixed means hourly at first and coarser later. A single column has no step to measure and counts
// as not hourly.
test.each([
  { hours: range(0, 48), kind: 'allHourly' },
  { hours: [...range(0, 24), ...range(24, 48, 3)], kind: 'mixedHourly' },
  { hours: range(0, 48, 3), kind: 'notHourly' },
  { hours: [0], kind: 'notHourly' },
])('an axis of $hours.length columns is $kind', ({ hours, kind }) => {
  expect(classifyTimeAxis(createResponse(hours))).toBe(kind);
});

test('a forecast that gets coarser becomes hourly, with sunrise at its hour on every day', () => {
  const hours = [...range(0, 24), ...range(24, 49, 3)];
  const isDay = hours.map((hour) => (hour % 24 === 6 ? 0.4 : hour % 24 > 6 && hour % 24 < 18 ? 1 : 0));
  const precipAmount = hours.map(() => 3);
  const { data, summary } = expandToHourly(createResponse(hours, { isDay, precipAmount }));
  expect(data.ts).toEqual(range(0, 49).map((hour) => start + hour * hourMs));
  expect(data.hour.slice(22, 28)).toEqual([22, 23, 0, 1, 2, 3]);
  // Hours 29 to 31 lie on the coarse second day. Plain interpolation between 0 at hour 27 and 0.4
  // at hour 30 would give about 0.27 at hour 29, yet the pattern of the first day is expected.
  expect(data.isDay!.slice(29, 32)).toEqual([0, 0.4, 1]);
  // Hour 24 is still one hour after its predecessor and keeps its 3; the 3 of hour 27 covers three
  // hours, so 1 falls in each.
  expect(data.precipAmount!.slice(23, 27)).toEqual([3, 3, 1, 1]);
  expect(summary.map(({ index, segments }) => [index, segments])).toEqual([
    [0, 24],
    [24, 24],
    [48, 1],
  ]);
});

test.each(clockChanges)('$zone: the sun does not follow the clocks that change at $at', (change) => {
  const { zone, before, midnights, readClock } = change;
  const first = Math.ceil(midnights[0]! / hourMs);
  const ts = [...range(0, 24), ...range(24, 97, 3)].map((hour) => (first + hour) * hourMs);
  // The sun is up in the second half of each 24 elapsed hours, whatever the local clock shows.
  const isUp = (time: number) => Number((time / hourMs - first) % 24 >= 12);
  const data = { ts, hour: ts.map((time) => readClock(time).getUTCHours()), isDay: ts.map(isUp) };
  const summary = [{ timestamp: midnights[0], index: 0, segments: 24 }];
  const response = { data, summary, celestial: { TZname: zone, TZoffset: before } };
  const hourly = expandToHourly(response as unknown as PointForecastResponse).data;
  expect(hourly.isDay).toEqual(hourly.ts.map(isUp));
});

test.each([
  // At 1:00 UTC the clocks go from 2 to 3, and back from 3 to 2.
  { day: Date.UTC(2026, 2, 29), hour: [0, 1, 5], expected: [0, 1, 3, 4, 5] },
  { day: Date.UTC(2026, 9, 25), hour: [1, 2, 4], expected: [1, 2, 2, 3, 4] },
])('hours between two columns follow the clocks that change from $hour', ({ day, hour, expected }) => {
  const ts = [-1, 0, 3].map((hours) => day + hours * hourMs);
  // With a fixed offset of 1 the spring hours would read 0, 1, 2, 3, 4, so the expected jump from
  // 1 to 3 depends on more than TZoffset.
  const response = { data: { ts, hour }, summary: [], celestial: { TZname: 'Europe/Paris', TZoffset: 1 } };
  expect(expandToHourly(response as unknown as PointForecastResponse).data.hour).toEqual(expected);
});

test('3-hour columns sum up what fell and take the rest from their last hour', () => {
  const hours = range(0, 48);
  const original = createResponse(hours, { precipAmount: hours.map(() => 0.5), icon: hours });
  const { data, summary } = aggregateTo3Hours(original);
  // A joined column carries the time of its last hour: hours 0 to 2 become the column of hour 2.
  expect(data.hour.slice(0, 3)).toEqual([2, 5, 8]);
  expect(data.ts[1]).toBe(start + 5 * hourMs);
  expect(data.precipAmount![0]).toBe(1.5);
  expect(data.icon![1]).toBe(5);
  expect(summary.map(({ index, segments }) => [index, segments])).toEqual([
    [0, 8],
    [8, 8],
  ]);
  // Joining must not shorten the response it was given.
  expect(original.data.ts).toHaveLength(48);
});

test('a joined column is day and night for as long as its hours are', () => {
  // The fractions mark the hours in which day begins and ends; the one at the end is negative.
  const isDay = range(0, 24).map((hour) => ({ 7: 0.25, 17: -0.5 })[hour] ?? Number(hour > 7 && hour < 17));
  const { data } = aggregateTo3Hours(createResponse(range(0, 24), { isDay }));
  // Hours 6 to 8 give (0 + 0.25 + 1) / 3 = 5/12. Hours 15 to 17 give (1 + 1 + 0.5) / 3 = 5/6: the
  // minus does not reduce the sum but carries over to the result.
  expect(data.isDay).toEqual([0, 0, expect.closeTo(5 / 12), 1, 1, expect.closeTo(-5 / 6), 0, 0]);
});

test('days of 23 hours or a start within a day never claim more columns than there are', () => {
  // The first day has only 10 hours, and the 58 in total do not divide by 3 either.
  const { data, summary } = aggregateTo3Hours(createResponse(range(14, 72)));
  expect(summary.reduce((sum, { segments }) => sum + segments, 0)).toBe(data.ts.length);
});

// Seven days keep their 8 columns and the last three drop to 4. Columns that already last 6 hours
// must not be halved again.
test.each([
  { step: 3, expected: [8, 8, 8, 8, 8, 8, 8, 4, 4, 4] },
  { step: 6, expected: Array(10).fill(4) },
])('after a week, columns of $step hours last 6 hours', ({ step, expected }) => {
  const { data, summary } = halveResolutionAfterDay(createResponse(range(0, 240, step)), 7);
  expect(summary.map(({ segments }) => segments)).toEqual(expected);
  expect(data.ts).toHaveLength(expected.reduce((sum, count) => sum + count, 0));
});

test('fine data go on to the end of the table', () => {
  const { data } = createResponse([22, 23], { wind: [3, 4] });
  const rendered = { data, dataLength: 2, pxWidth: 20 } as unknown as WeatherRenderingData;
  // The table is changed in place: the last wind is repeated, while times and hours count on, past
  // midnight from 23 to 0.
  padRenderingData(rendered, 4, 40);
  expect(rendered).toMatchObject({ dataLength: 4, pxWidth: 40 });
  expect(rendered.data).toMatchObject({ hour: [22, 23, 0, 1], wind: [3, 4, 4, 4] });
  expect(rendered.data.ts.at(-1)).toBe(start + 25 * hourMs);
});
