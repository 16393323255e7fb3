import { store } from '@kovraCore';

/** Such as "Sat, Jan 2"; by the device's clocks unless `timeZone` names others. */
export const formatDate = (ts: number, timeZone?: string): string =>
  new Date(ts).toLocaleDateString(store.get('usedLang'), {
    calendar: 'gregory',
    weekday: 'short',
    day: 'numeric',
    month: 'short',
    timeZone,
  });
