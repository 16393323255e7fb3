/*
 * Writes a timestamp as the station's own clock shows it, by an offset in hours that the caller
 * has found for that very time.
 */
import { format, utils } from '@kovraCore';
import { followClock } from '../../shared/state/live-metric/index';
import { writeDay } from '../../shared/time/write-day/index';

/** The time at the station, such as `14:30` or `14:30 - Mon 3`. */
export function formatObsTime(ts: number, offsetHours: number, withDay = false): string {
  followClock();
  const local = utils.toLocalTime(ts, offsetHours);
  const time = format.getHoursFunction()(local.h, local.m);
  return withDay ? `${time} - ${writeDay(local)}` : time;
}
