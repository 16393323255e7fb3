import { utils } from '@kovraCore';
import { readNumber, type WeatherRenderingData } from '../create-weather-rendering-data/index';

type Clock = Pick<WeatherRenderingData, 'data' | 'utcOffset'>;
type Positioned = Clock & Pick<WeatherRenderingData, 'pxWidth' | 'dataLength'>;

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

/** What the place's clock shows at a moment of the table. */
export function toTableTime(clock: Clock, time: number): utils.LocalTime {
  const column = clock.data.ts.findLastIndex((start) => start <= time);
  return utils.toLocalTime(time, getUtcOffset(clock, Math.max(column, 0)));
}

/** Where a moment lies in the table, in whole px from its left edge. */
export function timestampToTableX(rendered: Positioned, time: number): number {
  const { data, pxWidth, dataLength } = rendered;
  const { ts } = data;
  const next = ts.findIndex((start) => start > time);
  if (next < 0) return pxWidth;
  const column = Math.max(next - 1, 0);
  const start = ts[column]!;
  const span = (ts[column + 1] ?? start + utils.tsHour) - start;
  const position = column + (getTimeInColumn(rendered, column, span) + time - start) / span;
  // Rounding errors must not add a pixel.
  return Math.max(0, Math.ceil(Number(((position * pxWidth) / dataLength).toFixed(6))));
}

/** The moment at a place in the table. */
export function tableXToTimestamp(rendered: Positioned, x: number): number {
  const { data, pxWidth, dataLength } = rendered;
  const { ts } = data;
  const position = (x * dataLength) / pxWidth;
  const column = utils.clamp0X(Math.floor(position), dataLength);
  const before = Math.min(column, dataLength - 2);
  const span = dataLength > 1 ? ts[before + 1]! - ts[before]! : utils.tsHour;
  return ts[column]! + (position - column) * span - getTimeInColumn(rendered, column, span);
}

/** Index of the entry nearest to the value in an ascending list; the later one of two as near. */
export function nearestTimestampIndex(list: readonly number[], value: number): number {
  const next = list.findIndex((entry) => entry > value);
  if (next === 0 || !list.length) return 0;
  if (next < 0) return list.length - 1;
  return value - list[next - 1]! < list[next]! - value ? next - 1 : next;
}
