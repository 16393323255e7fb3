import { utils } from '@kovraCore';
import { createTableOffsetReader } from '../../time/zone-offset/index';
import { readNumber, type WeatherRenderingData } from '../create-weather-rendering-data/index';

type Clock = Pick<WeatherRenderingData, 'data' | 'utcOffset'>;
type Positioned = Clock & Pick<WeatherRenderingData, 'pxWidth' | 'dataLength' | 'highResolution1hData'>;

/** Hours from UTC to the place's clock at a column: its hour tells when the clocks have changed by then. */
function getUtcOffset({ data: { ts, hour }, utcOffset }: Clock, column: number): number {
  const { h } = utils.toLocalTime(ts[column]!, utcOffset);
  const change = (readNumber(hour, column) ?? h) - h;
  return utcOffset + ((change + 36) % 24) - 12;
}

/** Columns start at round hours of the local clock: how far into its span a column's time lies, in ms. */
function getTimeInColumn(clock: Clock, column: number, span: number): number {
  const local = clock.data.ts[column]! + getUtcOffset(clock, column) * utils.tsHour;
  return ((local % span) + span) % span;
}

/** When a column begins, and how long it lasts. */
function getColumnTime(clock: Clock, column: number): { start: number; span: number } {
  const { ts } = clock.data;
  const time = ts[column]!;
  const before = column > 0 ? time - ts[column - 1]! : Infinity;
  const after = column + 1 < ts.length ? ts[column + 1]! - time : before;
  let span = Number.isFinite(after) ? after : utils.tsHour;
  // It can't begin before the former column's time: only the next one is longer.
  if (getTimeInColumn(clock, column, span) >= before) span = before;
  return { start: time - getTimeInColumn(clock, column, span), span };
}

/** What the place's clock shows at a moment of the table. */
export const toTableTime = (
  { data, celestial }: Pick<WeatherRenderingData, 'data' | 'celestial'>,
  time: number,
): utils.LocalTime => utils.toLocalTime(time, createTableOffsetReader(celestial, data)(time));

/** The columns that tell most exactly where a time lies: charts are drawn by the hour. */
const findFinest = (rendered: Positioned): Positioned => rendered.highResolution1hData ?? rendered;

/** Where a moment lies in the table, in whole px from its left edge. */
export function timestampToTableX(rendered: Positioned, time: number): number {
  const columns = findFinest(rendered);
  const { data, pxWidth, dataLength } = columns;
  const { ts } = data;
  const next = ts.findIndex((start) => start > time);
  let column = next < 0 ? ts.length - 1 : Math.max(next - 1, 0);
  let { start, span } = getColumnTime(columns, column);
  // Joined columns have the time of their last one.
  if (time > start + span && next > column) ({ start, span } = getColumnTime(columns, (column = next)));
  const position = column + (time - start) / span;
  // Rounding errors must not add a pixel.
  const x = Math.ceil(Number(((position * pxWidth) / dataLength).toFixed(6)));
  return utils.clamp(x, 0, pxWidth);
}

/** The moment at a place in the table. */
export function tableXToTimestamp(rendered: Positioned, x: number): number {
  const columns = findFinest(rendered);
  const position = (x * columns.dataLength) / columns.pxWidth;
  const column = utils.clamp0X(Math.floor(position), columns.dataLength);
  const { start, span } = getColumnTime(columns, column);
  return Math.round(start + (position - column) * span);
}

/** Index of the entry nearest to the value in an ascending list; the later one of two as near. */
export function nearestTimestampIndex(list: readonly number[], value: number): number {
  const next = list.findIndex((entry) => entry > value);
  if (next === 0 || !list.length) return 0;
  if (next < 0) return list.length - 1;
  return value - list[next - 1]! < list[next]! - value ? next - 1 : next;
}

/** The same; none for a value that is more than a step before the first entry or after the last. */
export function coveringTimestampIndex(list: readonly number[], value: number): number | undefined {
  const lowest = 2 * list[0]! - list[1]!;
  const highest = 2 * list.at(-1)! - list.at(-2)!;
  return value >= lowest && value <= highest ? nearestTimestampIndex(list, value) : undefined;
}
