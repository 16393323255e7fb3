/*
 * Lists seven days by the device's own calendar, with labels in the user's language.
 */
import { store, trans, utils } from '@kovraCore';

/** From five days ago until tomorrow, each with its local date such as 2026-01-31. */
export function listDays(now = new Date()): { value: string; label: string; offset: number }[] {
  const options = { calendar: 'gregory', weekday: 'short', day: 'numeric' } as const;
  const weekday = new Intl.DateTimeFormat(store.get('usedLang'), options);
  return [-5, -4, -3, -2, -1, 0, 1].map((offset) => {
    // Counts calendar days, not hours, and takes noon, which stays on its date when clocks shift
    // by an hour at night.
    const date = new Date(now.getFullYear(), now.getMonth(), now.getDate() + offset, 12);
    // Only offsets 0 and 1 find a word in the label's pair; a negative index yields undefined, and
    // the weekday steps in.
    return {
      value: `${date.getFullYear()}-${utils.pad(date.getMonth() + 1)}-${utils.pad(date.getDate())}`,
      label: [trans.t.TODAY, trans.t.TOMORROW][offset] ?? weekday.format(date),
      offset,
    };
  });
}
