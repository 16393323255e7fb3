import { Calendar, trans, type utils } from '@kovraCore';

/** Weekday and day of the month, such as "Mon 21" or, `long`, "Monday 21". */
export function writeDay({ weekDay, day }: Pick<utils.LocalTime, 'weekDay' | 'day'>, long = false): string {
  const name = Calendar.weekdays[weekDay]!;
  return `${long ? trans.t[name] : trans.t[`${name}2`]} ${day}`;
}

/** How wide a letter is on average, as a part of the text's size. */
const letterWidth = 0.56;

/** The short name of a weekday, or its initial where columns have no room for each of the short names. */
export function fitWeekday(
  name: (typeof Calendar.weekdays)[number],
  columnPx: number,
  textPx: number,
): string {
  const letters = Math.max(...Calendar.weekdays.map((weekday) => trans.t[`${weekday}2`].length));
  return letters * letterWidth * textPx > columnPx ? trans.t[`${name}3`] : trans.t[`${name}2`];
}
