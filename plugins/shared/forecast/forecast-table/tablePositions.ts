import { utils } from '@kovraCore';
import type { WeatherRenderingData } from '../create-weather-rendering-data/index';

type Positioned = Pick<WeatherRenderingData, 'data' | 'pxWidth' | 'dataLength' | 'utcOffset'>;

/** Where a moment lies in the table, in whole px from its left edge. */
export function timestampToTableX(
  { data, pxWidth, dataLength, utcOffset }: Positioned,
  time: number,
): number {
  const { ts } = data;
  const next = ts.findIndex((start) => start > time);
  if (next === 0) return 0;
  if (next < 0) return pxWidth;
  const span = ts[next]! - ts[next - 1]!;
  const spanHours = span / utils.tsHour;
  // Columns of several hours start at round hours of the local clock.
  const shift = ((utcOffset % spanHours) + spanHours) % spanHours;
  const column = next - 1 + (time - ts[next - 1]!) / span + shift / spanHours;
  // Rounding errors must not add a pixel.
  return Math.ceil(Number(((column * pxWidth) / dataLength).toFixed(6)));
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
  const shift = (((utcOffset * utils.tsHour) % span) + span) % span;
  return ts[column]! + (position - column) * span - shift;
}

/** Index of the entry nearest to the value in an ascending list; the later one of two as near. */
export function nearestTimestampIndex(list: readonly number[], value: number): number {
  const next = list.findIndex((entry) => entry > value);
  if (next === 0 || !list.length) return 0;
  if (next < 0) return list.length - 1;
  return value - list[next - 1]! < list[next]! - value ? next - 1 : next;
}
