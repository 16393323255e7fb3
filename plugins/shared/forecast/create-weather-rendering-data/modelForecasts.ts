import { utils, type PointProductIdent } from '@kovraCore';
import { readNumber } from './ForecastRow';
import type {
  BlockColumns,
  Column,
  ForecastColumns,
  ForecastDay,
  PointForecastResponse,
} from './PointForecastResponse';

export interface ModelForecast {
  model: PointProductIdent;
  fcst: PointForecastResponse;
}

/** Columns that name the model which takes over hold nothing to be filled or joined. */
const isModelName = (name: string) => name.includes(':mergedModelName');

const mapColumns = <Columns extends BlockColumns>(
  data: Columns,
  change: (values: Column, name: string) => Column,
) =>
  Object.fromEntries(
    Object.entries(data).map(([name, values]) => [
      name,
      Array.isArray(values) ? change(values, name) : values,
    ]),
  ) as Columns;

const findFrom = (ts: readonly number[], start: number) => {
  const index = ts.findIndex((time) => time >= start);
  return index < 0 ? ts.length : index;
};

const cutBefore = <Columns extends BlockColumns>(block: Columns, start: number): Columns => {
  const dropped = findFrom(block.ts, start);
  return mapColumns(block, (values) => values.slice(dropped));
};

/** The days of columns that no longer begin where their summary does. */
function findDays({ ts, hour }: ForecastColumns, summary: readonly ForecastDay[]): ForecastDay[] {
  const isStart = (i: number) => i === 0 || (readNumber(hour, i) ?? 24) < (readNumber(hour, i - 1) ?? 0);
  const starts = ts.map((_, i) => i).filter(isStart);
  return starts.flatMap((index, i) => {
    const day = summary.findLast(
      ({ timestamp }) => timestamp <= ts[index]! && ts[index]! < timestamp + utils.tsDay,
    );
    return day ? { ...day, index, segments: (starts[i + 1] ?? ts.length) - index } : [];
  });
}

/** Lets all forecasts begin when the last of them does, so that their tables can stand below one another. */
export function alignForecastStarts(forecasts: readonly ModelForecast[]): ModelForecast[] {
  const start = Math.max(...forecasts.map(({ fcst }) => fcst.data.ts[0] ?? -Infinity));
  return forecasts.map(({ model, fcst }) => {
    const data = cutBefore(fcst.data, start);
    const dropped = fcst.data.ts.length - data.ts.length;
    // What has a time axis of its own must still lie on that of the data.
    const { meteogram, airgram } = fcst;
    const blocks = {
      ...(meteogram && { meteogram: cutBefore(meteogram, start) }),
      ...(airgram && { airgram: cutBefore(airgram, start) }),
    };
    const { merged } = fcst.header;
    const header = merged
      ? {
          ...fcst.header,
          merged: {
            ...merged,
            mergedModelStartIndex: Math.max(merged.mergedModelStartIndex - dropped, 0),
          },
        }
      : fcst.header;
    return { model, fcst: { ...fcst, ...blocks, header, data, summary: findDays(data, fcst.summary) } };
  });
}

export interface WindComparison {
  forecasts: ModelForecast[];
  /** The days of all of them. */
  summary: ForecastDay[];
}

/** The values at exactly these times; a gap between two values holds the former. */
function readAt(values: Column, positions: ReadonlyMap<number, number>, axis: readonly number[]): Column {
  const found = axis.map((time) => values[positions.get(time) ?? -1] ?? null);
  const last = found.findLastIndex((value) => value !== null);
  let former: number | null = null;
  return found.map((value, i) => (i > last ? null : (former = value ?? former)));
}

/** The global forecast of this family goes on where the regional one ends. */
function joinIcon(forecasts: readonly ModelForecast[], length: number): ModelForecast[] {
  const global = forecasts.find(({ model }) => model === 'icon');
  const regional = forecasts.find(({ model }) => model === 'iconEu' || model === 'iconD2');
  if (!global || !regional) return [...forecasts];
  const { data } = regional.fcst;
  const first = Object.keys(data).find(
    (name) => !['ts', 'hour', 'day'].includes(name) && !name.includes(':') && Array.isArray(data[name]),
  );
  const end = (data[first ?? '']?.findLastIndex((value) => value !== null) ?? -1) + 1;
  if (!end || end >= length) return [...forecasts];

  const nameColumn = `modelAndWind/${regional.model}:mergedModelName`;
  const joined = mapColumns(data, (values, name) => {
    const others = global.fcst.data[name];
    return others && !isModelName(name) ? [...values.slice(0, end), ...others.slice(end)] : values;
  });
  const names: unknown[] = [...(joined[nameColumn] ?? Array<null>(length).fill(null))];
  names[end] = 'ICON';
  joined[nameColumn] = names as Column;
  return forecasts
    .filter((entry) => entry !== global)
    .map((entry) => (entry === regional ? { ...regional, fcst: { ...regional.fcst, data: joined } } : entry));
}

/** Puts the winds of several models on the time axis of the first, the main one. */
export function mergeWindComparison(
  main: ForecastColumns,
  forecasts: readonly ModelForecast[],
  mainSummary: readonly ForecastDay[],
): WindComparison {
  const ecmwfStart = forecasts.find(({ model }) => model === 'ecmwf')?.fcst.data.ts[0] ?? -Infinity;
  const from = findFrom(main.ts, ecmwfStart);
  const summary = mainSummary
    .map((day) => {
      const index = Math.max(day.index - from, 0);
      return { ...day, index, segments: Math.max(day.index + day.segments - from, 0) - index };
    })
    .filter(({ segments }) => segments > 0);
  const lastDay = summary.at(-1);
  const end = from + (lastDay ? lastDay.index + lastDay.segments : 0);
  const ts = main.ts.slice(from, end);
  const hour = main.hour.slice(from, end);

  const aligned = forecasts.map(({ model, fcst }) => {
    const { merged } = fcst.header;
    // That model has a row of its own.
    const until = merged?.mergedModel.includes('ecmwf') ? merged.mergedModelStartIndex : undefined;
    const positions = new Map(fcst.data.ts.map((time, i) => [time, i]));
    const data = mapColumns(fcst.data, (values) => readAt(values.slice(0, until), positions, ts));
    if (merged && until === undefined) {
      const start = findFrom(ts, fcst.data.ts[merged.mergedModelStartIndex] ?? Infinity);
      const names = ts.map((_, i) => (i === start ? merged.mergedModelName : null));
      data[`modelAndWind/${model}:mergedModelName`] = names as unknown as Column;
    }
    return { model, fcst: { ...fcst, data: { ...data, ts: [...ts], hour: [...hour] } } };
  });
  return { forecasts: joinIcon(aligned, ts.length), summary };
}
