/*
 * Turns a forecast response into the columns, days and measures that a table and its charts draw.
 * The order of steps matters: the time axis is resampled first, then the range of days is found on
 * the new axis, the chart blocks are joined in, and only then is every column sliced to that
 * range. For a meteogram above aggregated columns the function calls itself once more for the
 * hourly data. Daily totals come last, from the columns as they were before aggregation.
 */
import { computeCloudBase, fillMissingGeopotential } from './levelHeights';
import { mergeForecastData } from './mergeForecastData';
import type { Column, ForecastColumns, PointForecastResponse } from './PointForecastResponse';
import {
  aggregateTo3Hours,
  classifyTimeAxis,
  expandToHourly,
  halveResolutionAfterDay,
  padRenderingData,
} from './resampleForecast';
import { trimSummaryToDays } from './trimSummaryToDays';
import type {
  ForecastDataType,
  RenderedDay,
  RenderingOptions,
  WeatherRenderingData,
} from './WeatherRenderingData';
import { utils } from '@kovraCore';

const defaultDays = 7;
/**
 * The row with the ident hour looks up its model names under this key, so the two must match.
 */
const modelNames = 'hour:mergedModelName';

/** Columns in which a gap means that nothing fell. */
const precipitationColumns = ['precipAmount', 'precipSnowAmount', 'precipConvectiveAmount', 'precipType'];

/** When the forecast's second model takes over. */
function findMergedStart({ header, data }: PointForecastResponse): number | undefined {
  // Columns that already carry model names are left alone: without a start, nothing is marked or
  // cut here.
  if (!header.merged || Object.keys(data).some((name) => name.includes(':mergedModelName'))) return undefined;
  return data.ts[header.merged.mergedModelStartIndex];
}

/** The days before the column `end`. */
const cutDays = (days: RenderedDay[], end: number) =>
  days
    .filter(({ index }) => index < end)
    .map((day) => ({ ...day, segments: Math.min(day.segments, end - day.index) }));

/** What falls on each day, from the finest columns there are. */
function addDailyPrecipTotals(
  days: RenderedDay[],
  { data, summary }: PointForecastResponse,
  endTs: number,
): void {
  for (const day of days) {
    // Resampling shifts the indices of the days, so a day finds its counterpart by timestamp.
    const source = summary.find(({ timestamp }) => timestamp === day.timestamp);
    const start = source?.index ?? 0;
    const sum = (column: Column | undefined) => {
      let total = 0;
      // A day without a counterpart adds up to 0, and the loop also stops at the end of the axis,
      // where the comparison with undefined fails.
      for (let i = start; source && i < start + source.segments && data.ts[i]! < endTs; i++) {
        total += column?.[i] ?? 0;
      }
      return total;
    };
    const snow = sum(data.precipSnowAmount);
    const rain = sum(data.precipAmount) - snow;
    day.rainAccu = rain > 0.5 ? rain : 0;
    day.snowAccu = snow > 0.3 ? snow : 0;
  }
}

/** Prepares a forecast for the table and its charts. The response stays as it is. */
export function createWeatherRenderingData(
  response: PointForecastResponse,
  dataType: ForecastDataType,
  options: RenderingOptions,
): WeatherRenderingData {
  const { step, tdWidth, days, compressAfterDays, cutoffAtMergedModelStart } = options;
  const { header, celestial } = response;
  const mergedStart = findMergedStart(response);

  const axis = classifyTimeAxis(response);
  // An axis that is only partly hourly is made hourly throughout before three hours can become one
  // column.
  const source = axis === 'mixedHourly' && step === 3 ? expandToHourly(response) : response;
  const isAggregated = axis !== 'notHourly' && step === 3;
  let shown = isAggregated ? aggregateTo3Hours(source) : source;
  if (compressAfterDays) shown = halveResolutionAfterDay(shown, compressAfterDays);

  const { minIndex, maxIndex, trimmedSummary } = trimSummaryToDays(shown, days || defaultDays);
  let end = Math.min(maxIndex, shown.data.ts.length);
  let summary: RenderedDay[] = trimmedSummary.map((day) => ({ ...day, rainAccu: 0, snowAccu: 0 }));

  const extra: Record<string, Column> = {};
  if (mergedStart !== undefined) {
    // The start may fall between two columns; the first one at or after it gets the name. With -1
    // no column is named and nothing is cut.
    const mergedIndex = shown.data.ts.findIndex((ts) => ts >= mergedStart);
    const names = shown.data.ts.map((_, i) => (i === mergedIndex ? header.merged!.mergedModelName : null));
    extra[modelNames] = names as unknown as Column;
    if (cutoffAtMergedModelStart && mergedIndex >= 0 && mergedIndex < end) {
      end = Math.max(mergedIndex, minIndex);
      // The days count their columns from the first one shown, hence the difference. With an end
      // of 10, a day that begins at 8 keeps 2 columns.
      summary = cutDays(summary, end - minIndex);
    }
  }

  const merged = mergeForecastData(shown.data, shown.meteogram, shown.airgram, extra);
  let lastReliableDataTs: number | undefined;
  if (dataType === 'meteogram' || dataType === 'airgram') {
    // The heights are completed before the cloud base is worked out from the same columns. A cloud
    // base that came with the data is kept.
    fillMissingGeopotential(merged, header.availableLevels, header.elevation);
    merged.cloudBase ??= computeCloudBase(merged, header.availableLevels, header.elevation);
    const lastTs = shown.meteogram?.ts.at(-1);
    if (lastTs !== undefined && lastTs < shown.data.ts.at(-1)!) lastReliableDataTs = lastTs;
  }

  // One range for all columns keeps them at equal length.
  const data = Object.fromEntries(
    Object.entries(merged).map(([name, values]) => [
      name,
      Array.isArray(values) ? values.slice(minIndex, end) : values,
    ]),
  ) as ForecastColumns;
  if (lastReliableDataTs !== undefined && data.dewPoint) {
    data.dewPoint = data.dewPoint.map((value, i) => (data.ts[i]! > lastReliableDataTs ? null : value));
  }
  for (const name of precipitationColumns) {
    if (data[name]) data[name] = data[name].map((value) => value ?? 0);
  }

  const dataLength = end - minIndex;
  const rendered: WeatherRenderingData = {
    data,
    dataType,
    start: data.ts[0]!,
    dataLength,
    tsWidth: dataLength * step * utils.tsHour,
    pxWidth: dataLength * tdWidth,
    tdWidth,
    utcOffset: celestial.TZoffset,
    utcOffsetMinutes: celestial.TZoffsetMin,
    summary,
    lastReliableDataTs,
    options,
    header,
    celestial,
  };
  if (options.display === 'meteogram' && isAggregated) {
    // With a step of 1 nothing is aggregated, so the inner call does not call itself again.
    const fine = createWeatherRenderingData(source, dataType, { ...options, step: 1, tdWidth: tdWidth / 3 });
    padRenderingData(fine, 3 * dataLength, rendered.pxWidth);
    rendered.highResolution1hData = fine;
  }
  // With the cutoff, the totals leave out what falls after the second model has taken over.
  const endTs = (cutoffAtMergedModelStart && mergedStart) || Infinity;
  addDailyPrecipTotals(summary, source, endTs);
  return rendered;
}
