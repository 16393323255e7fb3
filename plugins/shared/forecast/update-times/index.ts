import { utils, type Minifest, type Product } from '@kovraCore';

interface Moment {
  /** NaN where the metadata tell no time of their update. */
  ts: number;
  isExpired: boolean;
}

export interface UpdateTimesRecord {
  last: Moment;
  next: Moment;
  /** In hours. */
  intervals: { current: number };
}

/** A run may be up to an hour late, so the next update is promised for the end of that hour. */
export function computeUpdateTimes(
  { interval = 0 }: Pick<Product, 'interval'>,
  { update = '' }: Pick<Minifest, 'update'>,
  now = Date.now(),
): UpdateTimesRecord {
  const hours = interval / 60;
  const updatedTs = Date.parse(update);
  const moment = (ts: number) => ({ ts, isExpired: ts < now });
  return {
    last: moment(updatedTs),
    next: moment(updatedTs + (hours + 1) * utils.tsHour),
    intervals: { current: hours },
  };
}

/** The hour of a model's run, such as 06Z. */
export const formatRefHour = (ref: string | undefined): string | undefined =>
  ref?.match(/T(\d\d)/)?.[1]?.concat('Z');
