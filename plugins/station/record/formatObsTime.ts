import { format, trans, utils } from '@kovraCore';
import { followClock } from '../../shared/state/live-metric/index';

const weekdays = ['SUN2', 'MON2', 'TUE2', 'WED2', 'THU2', 'FRI2', 'SAT2'] as const;

/** The time at the station, such as `14:30` or `14:30 - Mon 3`. */
export function formatObsTime(ts: number, offsetHours: number, withDay = false): string {
  followClock();
  const { h, m, day, weekDay } = utils.toLocalTime(ts, offsetHours);
  const time = format.getHoursFunction()(h, m);
  return withDay ? `${time} - ${trans.t[weekdays[weekDay]!]} ${day}` : time;
}
