/*
 * Checks the path of a station's record from the raw answer to the screen: the shape that cleans
 * the columns, the stitching of polls, the sums, extremes and means taken from them, and the rows
 * laid out in the end. Most cases are small tables with one expected result, built on `makeRecord`
 * so that a test names just the columns it is about. Times are mostly hours counted from the
 * epoch, while the test of daily sums counts back from the present because the code under test
 * reads the clock. Units are set on the shared `metrics`, so a test that depends on one sets it
 * first.
 */
import { metrics, utils } from '@kovraCore';
import * as v from 'valibot';
import { describe, expect, test } from 'vitest';
import { clockChanges } from '../../../tests/support/clockChanges';
import { createTableOffsetReader } from '../../shared/time/zone-offset/index';
import { readOwnerLink } from '../about/readOwnerLink';
import { findBest, modelErrors } from '../compare/modelErrors';
import { parseStationId } from '../loadStation';
import { plateauExtreme, pressureHighsAndLows } from './extremes';
import { formatObsTime } from './formatObsTime';
import { observationShape, type ObsData } from './ObservationResponse';
import {
  dailyPrecipSums,
  findPrecipReport,
  findPrecipSum,
  isPrecipKnown,
  precipReportingClass,
  precipSumBetween,
  writePrecipSum,
} from './precipitation';
import { abbrev2icon, describePresentWeather, metarPrecipClasses } from './presentWeather';
import { resampleSeries } from './series';
import { enhanceMetarWithSynop, mergePolledObservation } from './stitching';
import { makeRecord } from './testRecord';
import { buildStationViewModel } from './viewModel';

/**
 * Counted from the epoch, so that `hours(6)` is also 6:00 UTC and can be checked against a written
 * clock time.
 */
const hours = (...values: number[]) => values.map((hour) => hour * utils.tsHour);
const spans = (...pairs: number[][]) => pairs.map(([start, end]) => ({ start: start!, end: end! }));

// Only the first hyphen parts kind from id, so `f-12` keeps its own. Without a prefix the id
// itself decides: letters give `ad`, digits `wmo`.
test.each([
  ['pws-f-12', 'pws', 'f-12'],
  ['LSZH', 'ad', 'LSZH'],
  ['11518', 'wmo', '11518'],
])('%s is the station of the kind %s with the id %s', (text, type, id) => {
  expect(parseStationId(text)).toEqual({ type, id });
});

test('an answer’s broken reports and values cost only themselves', () => {
  const read = (data: unknown) => v.safeParse(observationShape, { ...makeRecord({ ts: [1] }), data });
  // The column of temperatures is one short and holds a text, and both places become null. Text
  // columns are checked the other way round, so the 5 goes and `RA` stays.
  expect(read({ ts: [1, 2, 3], temp: [280, 'x'], weathercode: [5, 'RA'], wind: 3 }).output).toMatchObject({
    data: { temp: [280, null, null], weathercode: [null, 'RA', null] },
  });
  // Time 3 comes twice and its later row wins, hence 282 and not 281. The row without a time is
  // dropped with its 283, and 2 moves ahead of 3 together with its 284.
  expect(read({ ts: [1, 3, 3, null, 2], temp: [280, 281, 282, 283, 284] }).output).toMatchObject({
    data: { ts: [1, 2, 3], temp: [280, 284, 282] },
  });
  // Times are the one column that cannot be done without: lacking them the whole answer fails.
  expect(read({ temp: [280] }).success).toBe(false);
});

describe('a poll', () => {
  const loaded = {
    ...makeRecord({ ts: [0, 10, 20, 30], temp: [1, 2, 3, 4], precip: [1, 1, 1, 1], gust: [9, 9, 9, 9] }),
    segments: spans([0, 10], [20, 30]),
  };
  const poll = (data: ObsData, segments?: typeof loaded.segments) =>
    mergePolledObservation(loaded, { summary: loaded.summary, data, segments });

  test('replaces what it repeats, and keeps the columns that it lacks', () => {
    // The report at 30 is replaced, 4 by 5, and 40 is added. The poll has neither precipitation
    // nor gusts: the first is filled with 0, the second with null. `uv` is left out, as the loaded
    // record has no such column.
    expect(poll({ ts: [30, 40], temp: [5, 6], uv: [1, 1] })?.data).toEqual({
      ts: [0, 10, 20, 30, 40],
      temp: [1, 2, 3, 5, 6],
      precip: [1, 1, 1, 0, 0],
      gust: [9, 9, 9, null, null],
    });
    // 35 lies after the last loaded time, so nothing is replaced and the 4 at 30 stays.
    expect(poll({ ts: [35], temp: [5] })?.data.temp).toEqual([1, 2, 3, 4, 5]);
  });

  // A polled segment that overlaps the last loaded one extends it: 20 to 30 and 25 to 40 become 20
  // to 40. One that begins later, at 35, stays apart, and a poll without segments changes none.
  test.each([
    [spans([25, 40], [45, 50]), spans([0, 10], [20, 40], [45, 50])],
    [spans([35, 40]), spans([0, 10], [20, 30], [35, 40])],
    [undefined, loaded.segments],
  ])('joins the segments %j', (polled, joined) => {
    expect(poll({ ts: [40] }, polled)?.segments).toEqual(joined);
  });

  test('of another day is refused', () => {
    // The day's values are taken from the loaded record under a new key, so it is the key that has
    // to cause the refusal.
    const summary = { tomorrow: Object.values(loaded.summary)[0]! };
    expect(mergePolledObservation(loaded, { summary, data: { ts: [40] } })).toBeNull();
  });
});

test('an airport takes its neighbour’s temperatures, on a line between that one’s reports', () => {
  const ts = hours(0, 0.5, 1, 1.5, 2, 2.5, 3, 3.5, 4);
  const metar = { ts, temp: ts.map(() => 0), dewPoint: ts.map(() => 0) };
  // From 10 at 0:30 to 16 at 3:30 the line rises by 1 each half hour. The samples at 0:00 and 4:00
  // lie outside the neighbour's reports and keep their own 0.
  const enhanced = enhanceMetarWithSynop({ ts: hours(0.5, 3.5), temp: [10, 16], dewPoint: [6, 6] }, metar);
  expect(enhanced?.temp).toEqual([0, 10, 11, 12, 13, 14, 15, 16, 0].map((value) => expect.closeTo(value)));
  // The merge has to return new columns: the airport's own must still hold what it reported.
  expect(metar.temp).toEqual(ts.map(() => 0));
  // The neighbour's single report, at 0:40, meets neither of the two samples, so there is nothing
  // to take over and the result is null.
  const sparse = { ts: hours(0, 2), temp: [0, 0], dewPoint: [0, 0] };
  expect(enhanceMetarWithSynop({ ts: hours(2 / 3), temp: [1], dewPoint: [1] }, sparse)).toBeNull();
});

test('reports from before a change of the clocks are told by the clock of that time', () => {
  // The table shows 22 at 21:00 UTC and 1 at 0:00, an hour ahead, then 5 at 3:00, two hours ahead.
  // The time nine hours before the epoch precedes the table and is read with its first offset,
  // 15:00 UTC as 16:00.
  const calendar = { ts: hours(-3, 0, 3), hour: [22, 1, 5] };
  const readOffset = createTableOffsetReader({ TZoffset: 2 }, calendar);
  const times = hours(-1, 0.5, 3.5, -9).map((ts) => formatObsTime(ts, readOffset(ts)));
  expect(times).toEqual(['0:00', '1:30', '5:30', '16:00']);
});

describe('precipitation', () => {
  // The 8 mm at 18:00 cover twelve hours and so include the 5 mm at 12:00, but not the 2 mm at
  // 6:00, which end just where they begin. From 0:00 the sum is therefore 10, not 15.
  const synop = { ts: hours(6, 9, 12, 18), precip: [2, null, 5, 8], precipTime: [6, null, 6, 12] };
  // For `pws` the values are rates: 6 mm/h over ten minutes is 1 mm. The first report has none
  // before it and borrows the interval to the next. For `madis` the same values are amounts and
  // add up as they are.
  const tenMinutes = { ts: hours(0, 1 / 6, 2 / 6, 3 / 6, 1.5), precip: [6, 6, 6, 6, 2] };

  test.each<[string, ObsData, number, number, number]>([
    ['wmo', synop, 7, 18, 8],
    ['wmo', synop, 0, 18, 10],
    ['wmo', synop, 6, 17, 5],
    ['wmo', synop, 0, 5, 0],
    ['wmo', { ts: hours(1, 2, 3), precip: [1, 2, 4], precipTime: [1, 1, 1] }, 1, 3, 6],
    ['pws', tenMinutes, 0, 0.5, 3],
    ['pws', tenMinutes, -1, 2, 6],
    ['madis', tenMinutes, 0, 0.5, 18],
    ['pws', { ts: hours(1), precip: [4] }, 0, 1, 4],
  ])('%s, case %#, adds up once', (type, data, start, end, sum) => {
    // Sixths of an hour do not add up exactly in floating point.
    expect(precipSumBetween(data, start * utils.tsHour, end * utils.tsHour, type)).toBeCloseTo(sum);
  });

  // A reported 0 counts as a report, so these series differ only in their silences. Without
  // `precipTime` each report tells of one hour.
  const reportAt = (...reportHours: number[]) => ({
    ts: hours(...reportHours),
    precip: reportHours.map(() => 0),
  });
  // At 22:00 there is a row without an amount. The sum of 18:00 is still the latest, and its
  // successor is not due before 24:00.
  const sums = { ...reportAt(6, 12, 18, 22), precip: [0, 0, 0, null], precipTime: [6, 12, 6, null] };

  // Half an hour of delay is allowed, so a report at 2.1 instead of 2 does no harm. At 5:00 the
  // first sum, due at 6:00, is not there yet, and nothing is known.
  test.each<[string, ObsData, number, boolean]>([
    ['told each hour', reportAt(1, 2.1, 3), 3, true],
    ['silent until now', reportAt(0, 3), 3, false],
    ['silent since', reportAt(1), 3, false],
    ['silent for two hours', reportAt(0, 0.5, 3 - 1 / 6, 3), 3, false],
    ['without a gauge that works', { ...reportAt(1, 2, 3), precip: [0, null, null] }, 3, false],
    ['about to tell its next sum', sums, 22, true],
    ['about to tell its first sum', sums, 5, false],
  ])('what has fallen at a station %s is known, or not', (_, data, end, isKnown) => {
    expect(isPrecipKnown(data, 0, end * utils.tsHour)).toBe(isKnown);
  });

  // The three sums reach back to 6:00. Counted from 0:00, six hours are untold: 14 mm become a
  // least amount, and a 0, or 0.01 that rounds to it, is not shown at all. Counted from 6:00, the
  // 0 is a finding and is written.
  test.each([
    [[2, 9, 3], 0, '≥\u00a014mm'],
    [[2, 9, 3], 6, '14mm'],
    [[0, 0, 0], 0, ''],
    [[0, 0.01, 0], 0, ''],
    [[0, 0, 0], 6, '0mm'],
  ])('of %j mm the sum since %i:00 is told as "%s"', (precip, start, text) => {
    const data = { ts: hours(12, 18, 24), precip, precipTime: [6, 6, 6] };
    const sum = findPrecipSum(data, start * utils.tsHour, 24 * utils.tsHour, 'wmo');
    expect(writePrecipSum(sum)).toBe(text);
  });

  test('a day without some of its reports tells so, and today only what lacks until now', () => {
    const now = Date.now();
    const ts = Array.from({ length: 30 }, (_, i) => now - (29 - i) * utils.tsHour);
    const day = { weekday: 'MON' as const, day: 1 };
    // The first day begins six hours before the first report, which tells of only one of them. The
    // second ends twelve hours from now, and would seem incomplete if its end were not cut to the
    // present.
    const [yesterday, today, tomorrow] = [ts[0]! - 6 * utils.tsHour, ts[17]!, ts[17]! + utils.tsDay];
    const summary = {
      a: { ...day, date: 'a', timestamp: yesterday, end: today },
      b: { ...day, date: 'b', timestamp: today, end: tomorrow },
    };
    const sums = dailyPrecipSums({ data: { ts, precip: ts.map(() => 1) }, summary }, 'pws');
    expect(sums).toEqual({ a: { amount: 18, isWhole: false }, b: { amount: 12, isWhole: true } });
  });

  test('a report counts for as long as it sums up', () => {
    expect(precipReportingClass(synop)).toBe('6/12hour');
    const data = { ts: hours(5, 6, 9, 12), precip: [null, 2, null, null], precipTime: [null, 6, null, null] };
    // The sum of 6:00 covers six hours, so it still holds at 9:00 but no longer at 12:00, when
    // exactly six have passed.
    expect(data.ts.map((_, i) => findPrecipReport(data, i))).toEqual([-1, 1, 1, -1]);
  });

  test('a sum of hours still counts after a poll that tells of no precipitation', () => {
    const loaded = makeRecord({ ts: hours(5, 6), precip: [null, 2], precipTime: [null, 6] }, 'wmo');
    const polled = { summary: loaded.summary, data: { ts: hours(9), temp: [280] } };
    const { data } = mergePolledObservation(loaded, polled)!;
    // If the polled row counted as a report of its own, the index would be 2, and two hours
    // between 6:00 and 8:00 would seem untold.
    expect([findPrecipReport(data, 2), isPrecipKnown(data, 0, data.ts[2]!)]).toEqual([1, true]);
  });
});

// `RE` and `VC` groups are put in words but yield neither class nor icon, since they are not what
// happens at the station now. In `-RASN` rain and snow together choose icon 13, and a thunderstorm
// overrides the rain's icon.
test.each([
  ['-DZ', 'light drizzle', 0.25, 7],
  ['+SHRA BR', 'heavy shower rain', 3, 7],
  ['-RASN', 'light rain snow', 1, 13],
  ['TSRAGR', 'thunderstorm rain hail', 2, 14],
  ['RERA', 'recent rain', 0, undefined],
  ['VCTS', 'thunderstorm in the vicinity', 0, undefined],
  ['FG', 'fog', 0, 17],
  ['NSW', null, 0, undefined],
])('the weather %s in words, as a class and as an icon', (code, words, intensity, icon) => {
  expect(describePresentWeather(code)).toBe(words);
  expect(metarPrecipClasses({ ts: [0], weathercode: [code] })).toEqual([intensity]);
  expect(abbrev2icon(code)).toBe(icon);
});

test('means run forwards in time through every kept report, also two in one step', () => {
  const ts = [0, 1, 2, 3, 12, 13, 14, 15, 16];
  const resampled = resampleSeries(ts, [1, 9, 2, 4, 5, 6, 6, 6, 8], 4, spans([0, 3], [12, 16]), {
    keptTimes: [1, 16],
  });
  // The steps centre on 2, 6, 10 and 14. The first mean is (1 + 9 + 2 + 4) / 4 = 4, the second
  // step is empty and gives null. The reports at 0, 1, 3, 12 and 16 are set between them
  // unaveraged.
  expect(resampled.ts).toEqual([0, 1, 2, 3, 6, 10, 12, 14, 16]);
  expect(resampled.values).toEqual([1, 9, 4, 4, null, 5, 5, 6.5, 8]);
});

test('extremes: the middle of a plateau; pressure only well off the standard', () => {
  // In the second series the 3 ends the run, so the later 5 does not shift the middle away from
  // index 1.
  const findIndex = (values: number[]) => plateauExtreme(0, 5, [0, 1, 2, 3, 4], values)?.index;
  expect([findIndex([1, 5, 5, 5, 2]), findIndex([1, 5, 3, 5, 2])]).toEqual([2, 1]);
  // 101,600 is less than 300 Pa above the reference and does not count. 100,900 is low enough, but
  // comes six hours after the high of 101,725, within the twelve in which a low is dropped.
  const pressure = [101_300, 101_600, 101_300, 101_725, 100_900, 101_300, 100_800, 101_300];
  const found = pressureHighsAndLows(hours(0, 30, 60, 90, 96, 120, 150, 180), pressure, utils.tsDay, 101_325);
  expect(found.map(({ value }) => value)).toEqual([101_725, 100_800]);
});

describe('the view model', () => {
  const build = (keys: string, type = 'pws', options = {}) => {
    // One sample of 1 in each named column is enough, as the layout is judged by which rows are
    // not marked missing.
    const data = { ts: [0], ...Object.fromEntries(keys.split(' ').map((key) => [key, [1]])) };
    const { rows, height } = buildStationViewModel(makeRecord(data, type), options);
    return [rows.flatMap(({ key, isMissing }) => (isMissing ? [] : key)).join(' '), height];
  };

  test.each([
    ['temp precip', 'pws', {}, 'temp precip', 168],
    ['temp precip', 'pws', { zuluMode: true }, 'temp precip', 186],
    ['temp wind precip solar_radiation uv pressure', 'pws', {}, 'temp wind precip solar_radiation', 178],
    ['temp wind visibility', 'wmo', { view: 'wind' }, 'extendedWind compressedTemp visibility', 156],
    ['visibility category', 'ad', {}, 'category', 133],
    ['pm25 pm25_aqi no2', 'airq', {}, 'aqi pm25', 155],
  ])('lays out %s of a %s %j', (keys, type, options, rows, height) => {
    expect(build(keys, type, options)).toEqual([rows, height]);
  });

  test.each(clockChanges)('$zone: names each hour when clocks change at $at', (change) => {
    const { zone, midnights, after, readClock } = change;
    const ts = Array.from({ length: 32 }, (_, i) => midnights[0]! + 3 * i * utils.tsHour);
    const readHour = (time: number) => readClock(time).getUTCHours();
    // The fixed offset is the one after the change, so hours before it come out right only if they
    // are taken from the calendar table.
    const record = {
      ...makeRecord({ ts: [0] }),
      calData: { ts, hour: ts.map(readHour) },
      celestial: { TZname: zone, TZoffset: after },
    };
    const { calendarData } = buildStationViewModel(record, { oneHourDetail: true });
    expect(calendarData.hour).toEqual(calendarData.ts.map(readHour));
  });

  test('draws an airport’s rain from its weather, and leaves the record without amounts', () => {
    const record = makeRecord({ ts: [0, 1], weathercode: ['RA', null] }, 'ad');
    // The amounts are the classes of `metarPrecipClasses`, 2 for plain rain and 0 for no code.
    // They are no millimetres, which is why the record itself must not receive them.
    expect(buildStationViewModel(record).obsData.precip).toEqual([2, 0]);
    expect(record.data.precip).toBeUndefined();
  });

  test('takes the worst pollutant for the index, of equal ones the first', () => {
    const record = makeRecord({ ts: [0, 1, 2], o3_aqi: [40, 60, null], pm25_aqi: [40, 10, null] }, 'airq');
    // At the first time both stand at 40 and `pm25` wins although the record lists `o3` first, so
    // the order is not that of the columns.
    expect(buildStationViewModel(record).obsData).toMatchObject({
      aqi: [40, 60, null],
      pollutant: ['pm25', 'o3', null],
    });
  });
});

test('a model’s error is the median over the steps near a report, in the user’s unit', () => {
  const observed = { ts: hours(0, 3, 6, 9), temp: [280, 280, 280, 280], wind: [null, null, null, null] };
  const forecast = { ts: hours(0, 1.5, 4, 6, 9, 11), temperature: [281, 300, 278, null, 284, 300] };
  metrics.temp.setMetric('°C');
  // The steps at 1.5 and 11 are too far from a report, and the one at 6 has no value. Errors of 1,
  // 2 and 4 remain, with the median 2. Wind without observations gives NaN.
  expect(modelErrors(observed, forecast)).toEqual({ tempError: 2, windError: NaN });
  metrics.temp.setMetric('°F');
  expect(modelErrors(observed, forecast).tempError).toBeCloseTo(3.6);
  // NaN never wins, the first of equal errors does, and -1 means that no model can be judged.
  expect([findBest([NaN, 0, 0]), findBest([NaN])]).toEqual([1, -1]);

  metrics.wind.setMetric('bft');
  // 7 and 6.2 m/s are both force 4, like the observed 6. Compared in whole forces they would tie
  // and the first would win, so the error has to keep fractions.
  const winds = [[7], [6.2], [5.4]].map((wind) => modelErrors({ ts: [0], wind: [6] }, { ts: [0], wind }));
  expect(findBest(winds.map(({ windError }) => windError))).toBe(1);
});

test.each([
  ['example.org/me/', 'https://example.org/me/', 'example.org/me'],
  ['http://example.org', 'http://example.org/', 'example.org'],
  ['example.org:8080', 'https://example.org:8080/', 'example.org:8080'],
  ['httpd.example.org', 'https://httpd.example.org/', 'httpd.example.org'],
  [' JavaScript:alert(1)', undefined, undefined],
  ['', undefined, undefined],
])('an owner’s link "%s"', (typed, href, text) => {
  expect(readOwnerLink(typed)).toEqual(href && { href, text });
});
