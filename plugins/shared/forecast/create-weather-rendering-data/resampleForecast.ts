import { utils } from '@kovraCore';
import { findClockChange, type TimeZone } from '../../time/zone-offset/index';
import type { BlockColumns, Column, ForecastDay, PointForecastResponse } from './PointForecastResponse';
import type { WeatherRenderingData } from './WeatherRenderingData';

const { tsHour } = utils;

/** How a quantity fills the hours between two columns. */
export type ResamplingRule = 'linear' | 'angular' | 'hold' | 'holdIntervalEnd' | 'distribute';

const amounts = ['precipAmount', 'precipSnowAmount', 'precipConvectiveAmount'];

function getResamplingRule(name: string): ResamplingRule {
  if (amounts.includes(name)) return 'distribute';
  if (name === 'icon' || name === 'precipType') return 'holdIntervalEnd';
  if (name === 'moonPhase') return 'hold';
  return name.startsWith('windDir-') || name.endsWith('Dir') ? 'angular' : 'linear';
}

/** Whole hours from each entry to the next one, at least 1. */
const countHours = (ts: readonly number[]) =>
  ts.slice(1).map((time, i) => Math.max(Math.round((time - ts[i]!) / tsHour), 1));

/** Puts `fill` of each pair of neighbours one after the other; the last value follows them. */
function expandPairs(
  values: Column,
  ts: readonly number[],
  fill: (from: number, to: number | null, hours: number, hour: number, start: number) => number | null,
): Column {
  const result = countHours(ts).flatMap((hours, i) => {
    const [from, to] = [values[i] ?? null, values[i + 1] ?? null];
    return Array.from({ length: hours }, (_, hour) => {
      if (!hour || from === null) return from;
      return fill(from, to, hours, hour, ts[i]!);
    });
  });
  return [...result, values[ts.length - 1] ?? null];
}

const expandAxis = (ts: number[]) =>
  expandPairs(ts, ts, (from, _to, _hours, hour) => from + hour * tsHour) as number[];

const wrapDegrees = (degrees: number) => ((degrees % 360) + 360) % 360;

const fills = {
  hold: (from: number) => from,
  linear: (from: number, to: number | null, hours: number, hour: number) =>
    to === null ? null : from + ((to - from) * hour) / hours,
  angular(from: number, to: number | null, hours: number, hour: number) {
    if (to === null) return null;
    // The short way round.
    const turn = to - from > 180 ? to - from - 360 : to - from < -180 ? to - from + 360 : to - from;
    return wrapDegrees(from + (turn * hour) / hours);
  },
};

/** One column on an hourly axis. */
export function resampleSeries(values: Column, ts: readonly number[], rule: ResamplingRule): Column {
  if (values.length <= 1) return [...values];
  if (rule !== 'distribute' && rule !== 'holdIntervalEnd') return expandPairs(values, ts, fills[rule]);
  // The value stands for the hours that end at its column.
  const later = countHours(ts).flatMap((hours, i) => {
    const value = values[i + 1] ?? null;
    return Array<number | null>(hours).fill(value !== null && rule === 'distribute' ? value / hours : value);
  });
  return [values[0]!, ...later];
}

export type TimeAxisKind = 'allHourly' | 'mixedHourly' | 'notHourly';

export function classifyTimeAxis({ data: { ts } }: Pick<PointForecastResponse, 'data'>): TimeAxisKind {
  const isHourly = ts.slice(1).map((time, i) => time > ts[i]! && time - ts[i]! <= tsHour);
  if (!isHourly.includes(true)) return 'notHourly';
  return isHourly.includes(false) ? 'mixedHourly' : 'allHourly';
}

function mapColumns<Block extends BlockColumns>(
  block: Block,
  change: (values: Column, name: string) => Column,
): Block {
  const entries = Object.entries(block).map(([name, values]) => [
    name,
    Array.isArray(values) ? change(values, name) : values,
  ]);
  return Object.fromEntries(entries) as Block;
}

/** What the place's clock shows at each hour. */
const expandClock = (values: Column, ts: readonly number[], zone: TimeZone) =>
  expandPairs(values, ts, (from, to, hours, hour, start) => {
    const isChanged = to !== null && to !== (from + hours) % 24;
    const change = isChanged ? findClockChange(zone, start, start + hour * tsHour) : 0;
    return (from + hour + change + 24) % 24;
  });

function expandBlock<Block extends BlockColumns>(block: Block, zone: TimeZone): Block {
  const { ts } = block;
  const axis = expandAxis(ts);
  if (axis.length === ts.length) return mapColumns(block, (values) => [...values]);
  return mapColumns(block, (values, name) => {
    if (name === 'ts') return axis;
    if (name === 'hour') return expandClock(values, ts, zone);
    return resampleSeries(values, ts, getResamplingRule(name));
  });
}

function expandProfile(block: BlockColumns | undefined, zone: TimeZone): BlockColumns | undefined {
  if (!block) return undefined;
  const expanded = expandBlock(block, zone);
  delete expanded.isDay;
  return expanded;
}

/** The day's number of columns reaches up to the next day. */
function spanDays(days: ForecastDay[], count: number): ForecastDay[] {
  return days.map((day, i) => ({ ...day, segments: Math.max((days[i + 1]?.index ?? count) - day.index, 0) }));
}

/** The response with a column for every hour. */
export function expandToHourly<Response extends PointForecastResponse>(response: Response): Response {
  const { celestial } = response;
  const data = expandBlock(response.data, celestial);
  const { isDay } = response.data;
  const fullDay = response.summary.find(({ segments }) => segments === 24);
  if (isDay) {
    if (fullDay) {
      // Sunrise and sunset fall inside a column, which no mean of two columns could tell. They do not follow the clocks.
      const byTime = new Map(
        response.data.ts
          .slice(fullDay.index, fullDay.index + 24)
          .map((ts, i) => [ts % utils.tsDay, isDay[fullDay.index + i]!]),
      );
      data.isDay = data.ts.map((ts) => byTime.get(ts % utils.tsDay) ?? null);
    } else {
      data.isDay = resampleSeries(isDay, response.data.ts, 'hold');
    }
  }
  const days = response.summary.map((day) => {
    const index = data.ts.findIndex((ts) => ts >= day.timestamp);
    return { ...day, index: index < 0 ? data.ts.length : index };
  });
  return {
    ...response,
    data,
    summary: spanDays(days, data.ts.length),
    meteogram: expandProfile(response.meteogram, celestial),
    airgram: expandProfile(response.airgram, celestial),
  };
}

/** The share of night before sunrise, or, below 0, of day before sunset; 1 is all day and 0 all night. */
function joinDaylight(group: Column): number | null {
  const known = group.filter((value) => value != null);
  if (!known.length) return null;
  const isAllDayOrNight = (value: number) => value === 0 || value === 1;
  const dayShare =
    known.reduce((sum, value) => sum + (isAllDayOrNight(value) ? value : value < 0 ? -value : 1 - value), 0) /
    known.length;
  if (isAllDayOrNight(dayShare)) return dayShare;
  return known[0]! < 0 || known[0] === 1 ? -dayShare : 1 - dayShare;
}

function joinEntries(group: Column, name: string): number | null {
  if (name === 'isDay') return joinDaylight(group);
  if (name.includes(':mergedModelName')) return group.find((value) => value != null) ?? null;
  if (!amounts.includes(name)) return group.at(-1) ?? null;
  const known = group.filter((value) => value != null);
  return known.length ? known.reduce((sum, value) => sum + value, 0) : null;
}

/** Joins the columns from `start` on in groups; each takes the time of its last column. */
function joinColumns<Block extends BlockColumns | undefined>(
  block: Block,
  start: number,
  size: number,
): Block {
  return (
    block &&
    mapColumns(block, (values, name) => {
      const joined = values.slice(0, start);
      for (let i = start; i < values.length; i += size)
        joined.push(joinEntries(values.slice(i, i + size), name));
      return joined;
    })
  );
}

function joinAll<Response extends PointForecastResponse>(
  response: Response,
  start: number,
  size: number,
): Response {
  const data = joinColumns(response.data, start, size);
  const days = response.summary.map((day) => ({
    ...day,
    index: day.index <= start ? day.index : start + Math.floor((day.index - start) / size),
  }));
  return {
    ...response,
    data,
    summary: spanDays(days, data.ts.length),
    meteogram: joinColumns(response.meteogram, start, size),
    airgram: joinColumns(response.airgram, start, size),
  };
}

/** The response, which must be hourly, with a column for every 3 hours. */
export function aggregateTo3Hours<Response extends PointForecastResponse>(response: Response): Response {
  return joinAll(response, 0, 3);
}

/** Joins two columns into one after so many days, unless they are 6 hours apart already. */
export function halveResolutionAfterDay<Response extends PointForecastResponse>(
  response: Response,
  days: number,
): Response {
  const { ts } = response.data;
  const start = response.summary[days]?.index ?? ts.length;
  if (start >= ts.length || ts[start + 1]! - ts[start]! >= 6 * tsHour) return response;
  return joinAll(response, start, 2);
}

/** Goes on with the last values until there are `count` columns. Changes the data given. */
export function padRenderingData(rendered: WeatherRenderingData, count: number, pxWidth: number): void {
  const missing = count - rendered.dataLength;
  if (missing <= 0) return;
  const { ts, hour } = rendered.data;
  const step = ts.length < 2 ? tsHour : ts.at(-1)! - ts.at(-2)!;
  for (const [name, values] of Object.entries(rendered.data)) {
    if (!Array.isArray(values) || name === 'ts' || name === 'hour') continue;
    values.push(...Array<number | null>(missing).fill(values.at(-1) ?? null));
  }
  for (let i = 0; i < missing; i++) {
    ts.push(ts.at(-1)! + step);
    hour.push(((hour.at(-1) ?? 0) + Math.round(step / tsHour)) % 24);
  }
  rendered.dataLength = count;
  rendered.pxWidth = pxWidth;
}
