import {
  Calendar,
  lifetimes,
  onReturn,
  products,
  utils,
  whenDue,
  type fetch,
  type ProductIdent,
} from '@kovraCore';
import type { ForecastHeader, PointForecastResponse } from '../create-weather-rendering-data/index';
import { computeUpdateTimes } from '../update-times/index';

/** Nobody waits for it, and the network may need time to wake up with the device. */
const patienceMs = utils.tsMinute;

/** The times of the newest run, also of one that has come since the last look; nothing while nobody can say. */
export const findCalendar = (model: ProductIdent): Promise<Calendar | undefined> =>
  products[model].getCalendar(patienceMs).catch(() => undefined);

const toHour = (refTime: string | null | undefined) => refTime?.slice(0, 'YYYY-MM-DDTHH'.length);

/**
 * The forecast of an answer, whose header tells of which run it is. Servers may give another run than that which was asked
 * for; where they say nothing of it, it is that one.
 */
export function dateForecast(answer: fetch.ForecastAnswer<PointForecastResponse>): PointForecastResponse {
  const { data, run, receivedAt } = answer;
  const { refTime, update } = data.header;
  const isOfRun = run && (!refTime || toHour(refTime) === toHour(run.ref));
  const dates = isOfRun ? { refTime: run.ref, update: run.update ?? update } : { refTime, update };
  return { ...data, header: { ...data.header, ...dates, askedAt: receivedAt } };
}

type Dates = Pick<ForecastHeader, 'refTime' | 'askedAt'> & { update?: string };

/** What a forecast is made of: another text means another forecast. Its first day is that on which it was asked for. */
export function describeRun(model: ProductIdent, { refTime, update, askedAt }: Dates): string {
  const run = products[model].hasMinifest
    ? [toHour(refTime), update]
    : [Math.floor(askedAt / lifetimes.unannouncedRun)];
  return [model, ...run, Calendar.getMidnight(askedAt).getTime()].join();
}

/** Whether a forecast that is asked for now may be another one, once it is known whether there is a newer run. */
export async function isFormerRun(model: ProductIdent, shown: Dates): Promise<boolean> {
  await findCalendar(model);
  const { ref: refTime = shown.refTime, update = shown.update } = products[model].usedMinifest ?? {};
  return describeRun(model, shown) !== describeRun(model, { refTime, update, askedAt: Date.now() });
}

/** Whether a newer run than the known one should be out by now, and at the last look nobody could say whether it is. */
export function isOverdue(model: ProductIdent): boolean {
  const product = products[model];
  const { usedMinifest, isServerSilent } = product;
  return isServerSilent && !!usedMinifest && computeUpdateTimes(product, usedMinifest).next.isExpired;
}

/** Looks for newer runs now and then, and at each return of the user or the line. Yields what ends that. */
export function lookForRuns(look: () => void): () => void {
  let lookedAt = Date.now();
  const lookNow = () => {
    lookedAt = Date.now();
    look();
  };
  const stops = [onReturn(lookNow), whenDue(() => Date.now() - lookedAt >= lifetimes.modelRun, lookNow)];
  return () => stops.forEach((stop) => stop());
}
