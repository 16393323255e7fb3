import { Calendar, trans, type utils } from '@kovraCore';

/** Weekday and day of the month, such as "Mon 21" or, `long`, "Monday 21". */
export function writeDay({ weekDay, day }: Pick<utils.LocalTime, 'weekDay' | 'day'>, long = false): string {
  const name = Calendar.weekdays[weekDay]!;
  return `${long ? trans.t[name] : trans.t[`${name}2`]} ${day}`;
}
