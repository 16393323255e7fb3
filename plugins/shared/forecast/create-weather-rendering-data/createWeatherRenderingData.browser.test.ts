/*
 * Loads forecasts from a sandbox server and checks the prepared tables by comparing coarse columns
 * with finer ones, then tries the helpers for merging, cloud bases and chart heights on small
 * hand-made columns. The loaded forecasts rest on a fixed moment that is given to the browser and
 * the server before the first test.
 */
import { utils } from '@kovraCore';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createWeatherRenderingData } from './createWeatherRenderingData';
import { computeCloudBase, fillMissingGeopotential } from './levelHeights';
import { mergeForecastData } from './mergeForecastData';
import type { ForecastColumns, PointForecastResponse } from './PointForecastResponse';
import { chartPercentToHeight, heightToChartPercent, sortedPressureLevels } from './pressureLevels';

const { tsHour } = utils;

/** The clock of the sample back end. */
const setClock = (clock: string | null) =>
  fetch('/sandbox/control', { method: 'POST', body: JSON.stringify({ clock }) });

beforeAll(async () => {
  // Near a change of the clocks, some day would not have 24 hours.
  const now = '2026-06-10T09:00Z';
  // Browser and server need the same moment, because the tests below expect fixed dates.
  vi.setSystemTime(now);
  await setClock(now);
});
afterAll(() => setClock(null));

async function load(model: string, query: string): Promise<PointForecastResponse> {
  const include = 'header,celestial,summary,meteogram,airgram';
  const path = `/sandbox/data-node/forecast/point/${model}/v3.0/50.080/14.440`;
  const answer = await fetch(`${path}?include=${include}&${query}`);
  return answer.json();
}

const sum = (values: (number | null)[]) => values.reduce<number>((total, value) => total + (value ?? 0), 0);

test('a table of 3-hour columns adds up what the hours say', async () => {
  const response = await load('default', 'days=8&step=1');
  // The response is passed on without a copy, so this snapshot shows whether the preparation wrote
  // into it.
  const before = structuredClone(response);
  const { data, dataLength, pxWidth, summary, start, highResolution1hData } = createWeatherRenderingData(
    response,
    'meteogram',
    { display: 'meteogram', step: 3, days: 5, tdWidth: 34 },
  );
  expect(response).toEqual(before);
  expect(summary).toHaveLength(5);
  expect(summary[0]!.timestamp).toBe(Date.parse('2026-06-10T00:00+02:00'));
  // 5 days of 8 columns make 40, and 40 columns of 34 px make 1360 px.
  expect([dataLength, pxWidth]).toEqual([40, 1360]);
  // Local midnight is 22:00 UTC, while the first 3-hour column stands at 00:00 UTC, two hours
  // later.
  expect(start - summary[0]!.timestamp).toBe(2 * tsHour);
  for (const column of Object.values(data)) expect(column).toHaveLength(40);

  // Three hourly columns share the 34 px of one table column, so 120 of them fill the same width,
  // but they begin at midnight itself.
  expect(highResolution1hData).toMatchObject({
    dataLength: 120,
    pxWidth: 1360,
    start: summary[0]!.timestamp,
  });
  expect(sum(data.precipAmount!)).toBeCloseTo(sum(highResolution1hData!.data.precipAmount!), 5);
  // The first 8 columns are the first day. Rain is the total less the snow, and up to 0.5 it
  // counts as none.
  const rainOfFirstDay = sum(data.precipAmount!.slice(0, 8)) - sum(data.precipSnowAmount!.slice(0, 8));
  expect(summary[0]!.rainAccu).toBeCloseTo(rainOfFirstDay > 0.5 ? rainOfFirstDay : 0, 5);
});

test('15 days have 8 columns a day for a week, then 4', async () => {
  const response = await load('default', 'days=15&step=3');
  const options = { display: 'table', step: 3, days: 15, tdWidth: 34, compressAfterDays: 7 } as const;
  const { summary, data } = createWeatherRenderingData(response, 'forecast', options);
  const segments = summary.map((day) => day.segments);
  expect(segments.slice(0, 7)).toEqual(Array(7).fill(8));
  // The last day stays out of this check, as it may have fewer columns.
  expect(new Set(segments.slice(7, -1))).toEqual(new Set([4]));
  expect(sum(segments)).toBe(data.ts.length);
});

test('the model that goes on after a short run is named where it starts, or left out', async () => {
  const response = await load('iconD2', 'days=5&step=1');
  const { mergedModelStartIndex, mergedModelName } = response.header.merged!;
  // The start index counts the columns of the response, not those of the 3-hour table, so the two
  // are compared by time.
  const mergedTs = response.data.ts[mergedModelStartIndex]!;
  const options = { display: 'table', step: 3, days: 5, tdWidth: 34 } as const;
  const { data } = createWeatherRenderingData(response, 'forecast', options);
  const names = data['hour:mergedModelName'] as unknown as (string | null)[];
  const column = names.indexOf(mergedModelName);
  expect(data.ts[column - 1]).toBeLessThan(mergedTs);
  expect(data.ts[column]).toBeGreaterThanOrEqual(mergedTs);

  const cut = createWeatherRenderingData(response, 'forecast', {
    ...options,
    cutoffAtMergedModelStart: true,
  });
  // The cut table ends right before the named column, so its length equals that column's index.
  expect(cut.dataLength).toBe(column);
  expect(sum(cut.summary.map(({ segments }) => segments))).toBe(column);
});

test('columns of charts that end early leave gaps', () => {
  const data = { ts: [1, 2, 3], hour: [1, 2, 3], temperature: [7, 8, 9] };
  // This block has no entry for time 2, where the merged column must hold null.
  const merged = mergeForecastData(
    data,
    { ts: [1, 3], clouds: [10, 30] },
    { ts: [1, 2, 3], wind: [4, 5, 6] },
  );
  expect(merged).toEqual({ ...data, clouds: [10, null, 30], wind: [4, 5, 6] });
});

test('clouds begin where they cover half of the sky', () => {
  const levels = ['950h', '900h', '850h'];
  // Clear below, hardly any clouds, fog on the ground, and a cloud that thins out upwards.
  const columns = {
    ts: [1, 2, 3, 4],
    hour: [1, 2, 3, 4],
    'cloud-950h': [0, 0, 100, 100],
    'cloud-900h': [100, 20, 0, 80],
    'cloud-850h': [100, 40, 0, 0],
    'gh-950h': [500, 500, 500, 500],
    'gh-850h': [1500, 1500, 1500, 1500],
  } as ForecastColumns;
  fillMissingGeopotential(columns, levels, 200);
  // The height follows the logarithm of the pressure: ln(950/900) / ln(950/850) is 0.486, which
  // gives 500 + 0.486 × 1000 = 986 and not the 1000 of a plain mean.
  expect(columns['gh-900h']).toEqual([986, 986, 986, 986]);
  // In the first column the cover reaches half midway between 500 and 986 m, at 743 m, which is
  // 543 m above ground at 200 m. The second gets no further than 40, so it has no base.
  expect(computeCloudBase(columns, levels, 200)).toEqual([543, null, 150, 150]);
  // On a mountain above the lowest level, what lies below the ground is no cloud.
  expect(computeCloudBase(columns, levels, 700)).toEqual([43, null, null, 0]);
});

test('charts stretch the lowest air', () => {
  const percents = [200, 500, 5700, 13_200, 20_000].map((height) => heightToChartPercent(height, 200));
  // Above the ground, 300 m fill the lowest 10 percent and 5500 m reach 70; from 13,000 m on the
  // result stays at 100.
  expect(percents).toEqual([0, 10, 70, 100, 100]);
  expect([5, 40, 85].map((percent) => heightToChartPercent(chartPercentToHeight(percent), 0))).toEqual([
    5, 40, 85,
  ]);
  expect(sortedPressureLevels(['500h', 'surface', '925h', '100m'])).toEqual(['925h', '500h']);
});
