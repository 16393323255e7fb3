import { utils } from '@kovraCore';

const getDay = (ts: number) => Math.floor(ts / utils.tsDay);

/** The steps of a daily forecast from today on; its days are those of UTC. */
export const getComingSteps = (timestamps: readonly number[]): number[] =>
  timestamps.filter((ts) => getDay(ts) >= getDay(Date.now()));

export function createDayFormatter(lang: string): (ts: number) => string {
  // The day's number as all other forecasts have it, also in Persian.
  const options = { calendar: 'gregory', weekday: 'short', day: 'numeric', timeZone: 'UTC' } as const;
  let formatter: Intl.DateTimeFormat;
  try {
    formatter = new Intl.DateTimeFormat(lang, options);
  } catch {
    formatter = new Intl.DateTimeFormat(undefined, options);
  }
  return (ts) => formatter.format(ts);
}
