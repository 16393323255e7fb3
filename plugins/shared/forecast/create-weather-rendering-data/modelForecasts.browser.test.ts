/*
 * Checks that forecasts of several models end up on a common time axis, with day summaries,
 * merged-model headers and gaps to match. The made-up forecasts carry the hour since midnight as
 * their wind, so an expected value tells directly which source column it came from. The first
 * tests go through alignForecastStarts, which cuts forecasts to a common start; the later ones use
 * a helper that hands its first forecast to mergeWindComparison as the main model.
 */
import { utils, type PointProductIdent } from '@kovraCore';
import { expect, test } from 'vitest';
import { clockChanges } from '../../../../tests/support/clockChanges';
import { alignForecastStarts, mergeWindComparison, type ModelForecast } from './index';
import type { Column, ForecastDay, ForecastHeader } from './PointForecastResponse';

const { tsDay, tsHour } = utils;
/** A midnight in UTC, where the place is. */
const midnight = 20_000 * tsDay;

/** Two days from an hour on; the wind is the hour since midnight. */
function createForecast(
  model: PointProductIdent,
  { from = 0, step = 3, until = 48, header = {} as Partial<ForecastHeader> } = {},
): ModelForecast {
  const hours = Array.from({ length: (48 - from) / step }, (_, i) => from + i * step);
  // The timestamp stays at midnight even when the columns begin later, while index and segments
  // count columns. From hour 6 in steps of 1, the first day has index 0 and 18 segments.
  const summary = [0, 1].map((day) => {
    const inDay = hours.filter((hour) => Math.floor(hour / 24) === day);
    return {
      timestamp: midnight + day * tsDay,
      index: hours.indexOf(inDay[0]!),
      segments: inDay.length,
    } as ForecastDay;
  });
  // From the hour `until` on, the wind is null but the times go on, as for a model that ends
  // early.
  const data = {
    ts: hours.map((hour) => midnight + hour * tsHour),
    hour: hours.map((hour) => hour % 24),
    wind: hours.map((hour) => (hour < until ? hour : null)),
  };
  return { model, fcst: { header, summary, data } as unknown as ModelForecast['fcst'] };
}

/**
 * The takeover is at column 4 here; whether the forecast is cut there or gets a name depends on
 * mergedModel.
 */
const merged = (mergedModel: string) => ({
  merged: { mergedModelStartIndex: 4, mergedModelName: 'Other', mergedModel },
});

test('forecasts begin together, and a day that has begun is shorter', () => {
  const forecasts = [createForecast('gfs', { step: 1 }), createForecast('icon', { from: 6, step: 1 })];
  forecasts[0]!.fcst.header = merged('icon') as unknown as ForecastHeader;
  const { ts, wind } = forecasts[0]!.fcst.data;
  forecasts[0]!.fcst.meteogram = { ts: ts.slice(0, 40), cloudBase: wind!.slice(0, 40) };
  const [gfs, icon] = alignForecastStarts(forecasts).map(({ fcst }) => fcst);
  expect([gfs!.data.ts[0], gfs!.data.wind![0]]).toEqual([icon!.data.ts[0], 6]);
  expect(gfs!.summary.map(({ index, segments }) => [index, segments])).toEqual([
    [0, 18],
    [18, 24],
  ]);
  expect([gfs!.meteogram!.ts[0], gfs!.meteogram!.cloudBase![0]]).toEqual([icon!.data.ts[0], 6]);
  // Six columns are dropped, and 4 - 6 is held at 0 so that the index stays within the table.
  expect(gfs!.header.merged!.mergedModelStartIndex).toBe(0);
  // The cut must leave the forecasts passed in as they were.
  expect(forecasts[0]!.fcst.data.ts).toHaveLength(48);
});

test.each(clockChanges)('$zone: each day keeps its name when clocks change at $at', (change) => {
  const { midnights, readClock } = change;
  // A local midnight may fall between two full UTC hours, so the axis begins at the next full one.
  const first = Math.ceil(midnights[0]! / tsHour) * tsHour;
  const ts = Array.from({ length: 5 * 24 }, (_, i) => first + i * tsHour);
  const data = { ts, hour: ts.map((time) => readClock(time).getUTCHours()) };
  const summary = midnights.slice(0, -1).map((timestamp) => ({ timestamp }));
  const fcst = { header: {}, summary, data } as unknown as ModelForecast['fcst'];
  const [aligned] = alignForecastStarts([{ model: 'gfs', fcst }]);
  expect(aligned!.fcst.summary.map(({ timestamp, index }) => [timestamp, index])).toEqual(
    summary.map(({ timestamp }) => [timestamp, ts.findIndex((time) => time >= timestamp)]),
  );
});

/**
 * The first forecast gives the time axis and the days; find returns undefined for a model that was
 * joined into another.
 */
const compare = (...forecasts: ModelForecast[]) => {
  const [main] = forecasts;
  const compared = mergeWindComparison(main!.fcst.data, forecasts, main!.fcst.summary);
  const find = (model: string) => compared.forecasts.find((entry) => entry.model === model)?.fcst.data;
  return { ...compared, find };
};

test('winds of other steps stand at the times of the main model, which waits for ECMWF', () => {
  const { find, summary } = compare(
    createForecast('mblue', { step: 1 }),
    createForecast('ecmwf', { from: 3 }),
    createForecast('gfs', { until: 24 }),
  );
  // ECMWF begins at hour 3, so three hourly columns go: 24 - 3 leaves 21, and the second day moves
  // to index 21.
  expect(summary.map(({ index, segments }) => [index, segments])).toEqual([
    [0, 21],
    [21, 24],
  ]);
  expect(find('mblue')!.wind!.slice(0, 3)).toEqual([3, 4, 5]);
  expect(find('ecmwf')!.wind!.slice(0, 5)).toEqual([3, 3, 3, 6, 6]);
  // Index 17 is hour 20 and still holds the 18 before it. The last value stands at hour 21, and
  // nothing is held beyond it.
  expect(find('gfs')!.wind!.slice(17, 21)).toEqual([18, 21, null, null]);
});

test('a forecast that ECMWF continues ends there, another one names who goes on', () => {
  const { find } = compare(
    createForecast('mblue'),
    createForecast('gfs', { header: merged('ecmwf-hres') }),
    createForecast('arome', { header: merged('gfs') }),
  );
  // Cutting at column 4 keeps hours 0, 3, 6 and 9.
  expect(find('gfs')!.wind!.slice(3, 5)).toEqual([9, null]);
  const names: Column = find('arome')!['modelAndWind/arome:mergedModelName']!;
  expect(names.indexOf('Other' as never)).toBe(4);
});

test('the global ICON goes on where the regional one ends', () => {
  const { find } = compare(
    createForecast('mblue'),
    createForecast('iconEu', { until: 24 }),
    createForecast('icon'),
  );
  // The global forecast loses its own row once its values continue the regional one.
  expect(find('icon')).toBeUndefined();
  const { wind, ...rest } = find('iconEu')!;
  expect(wind!.slice(7, 10)).toEqual([21, 24, 27]);
  // The regional wind ends with hour 21 in column 7, so the name stands in column 8, where hour 24
  // comes from the global model.
  expect(rest['modelAndWind/iconEu:mergedModelName']!.indexOf('ICON' as never)).toBe(8);
});
