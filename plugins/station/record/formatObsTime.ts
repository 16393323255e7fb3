import { format, utils } from '@kovraCore';
import { followClock } from '../../shared/state/live-metric/index';
import { writeDay } from '../../shared/time/write-day/index';
import type { StationViewModel } from './viewModel';

/** Hours from UTC to the station's clock at a time: the graph's hours tell when the clocks have changed since. */
export function getUtcOffset(
  { calendarData, celestial }: Pick<StationViewModel, 'calendarData' | 'celestial'>,
  time: number,
): number {
  const { TZoffset } = celestial;
  const column = calendarData.ts.findLastIndex((start) => start <= time);
  const hour = calendarData.hour[column];
  if (hour === undefined) return TZoffset;
  const change = hour - utils.toLocalTime(calendarData.ts[column]!, TZoffset).h;
  return TZoffset + ((change + 36) % 24) - 12;
}

/** The time at the station, such as `14:30` or `14:30 - Mon 3`. */
export function formatObsTime(ts: number, offsetHours: number, withDay = false): string {
  followClock();
  const local = utils.toLocalTime(ts, offsetHours);
  const time = format.getHoursFunction()(local.h, local.m);
  return withDay ? `${time} - ${writeDay(local)}` : time;
}
