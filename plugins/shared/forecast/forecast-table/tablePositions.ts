import { utils } from '@kovraCore';
import type { WeatherRenderingData } from '../create-weather-rendering-data/index';

type Positioned = Pick<WeatherRenderingData, 'data' | 'pxWidth' | 'dataLength' | 'utcOffset'>;

/** Columns start at round hours of the local clock: how far into its column a time lies, in ms. */
function getTimeInColumn(ts: number, span: number, utcOffset: number): number {
  const local = ts + utcOffset * utils.tsHour;
  return ((local % span) + span) % span;
}

/** Where a moment lies in the table, in whole px from its left edge. */
export function timestampToTableX(
  { data: { ts }, pxWidth, dataLength, utcOffset }: Positioned,
  time: number,
): number {
  const next = ts.findIndex((start) => start > time);
  if (next < 0) return pxWidth;
  const column = Math.max(next - 1, 0);
  const start = ts[column]!;
  const span = (ts[column + 1] ?? start + utils.tsHour) - start;
  const position = column + (getTimeInColumn(start, span, utcOffset) + time - start) / span;
  // Rounding errors must not add a pixel.
  return Math.max(0, Math.ceil(Number(((position * pxWidth) / dataLength).toFixed(6))));
}

/** The moment at a place in the table. */
export function tableXToTimestamp(
  { data: { ts }, pxWidth, dataLength, utcOffset }: Positioned,
  x: number,
): number {
  const position = (x * dataLength) / pxWidth;
  const column = utils.clamp0X(Math.floor(position), dataLength);
  const before = Math.min(column, dataLength - 2);
  const span = dataLength > 1 ? ts[before + 1]! - ts[before]! : utils.tsHour;
  const start = ts[column]!;
  return start + (position - column) * span - getTimeInColumn(start, span, utcOffset);
}

/** Index of the entry nearest to the value in an ascending list; the later one of two as near. */
export function nearestTimestampIndex(list: readonly number[], value: number): number {
  const next = list.findIndex((entry) => entry > value);
  if (next === 0 || !list.length) return 0;
  if (next < 0) return list.length - 1;
  return value - list[next - 1]! < list[next]! - value ? next - 1 : next;
}
