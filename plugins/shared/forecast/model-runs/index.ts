import { Calendar, lifetimes, onReturn, products, utils, type ProductIdent } from '@kovraCore';
import { computeUpdateTimes } from '../update-times/index';

/** Nobody waits for it, and the network may need time to wake up with the device. */
const patienceMs = utils.tsMinute;

/** The times of the newest run, also of one that has come since the last look; nothing while nobody can say. */
export const findCalendar = (model: ProductIdent): Promise<Calendar | undefined> =>
  products[model].getCalendar(patienceMs).catch(() => undefined);

/** What forecasts that are asked for now are made of; their first day is the present one. */
export function describeRuns(models: readonly ProductIdent[]): string {
  const period = String(Math.floor(Date.now() / lifetimes.unannouncedRun));
  const runs = models.flatMap((model) => {
    const { hasMinifest, usedMinifest } = products[model];
    return hasMinifest ? [usedMinifest?.ref, usedMinifest?.update] : [period];
  });
  return [...runs, Calendar.getMidnight().getTime()].join();
}

/** The same, once it is known whether there are newer runs. */
export async function findRuns(models: readonly ProductIdent[]): Promise<string> {
  await Promise.all(models.map(findCalendar));
  return describeRuns(models);
}

/** Whether a newer run than the known one should be out by now, and nobody can say whether it is. */
export async function isOverdue(model: ProductIdent): Promise<boolean> {
  const product = products[model];
  const { usedMinifest } = product;
  if (!usedMinifest || !computeUpdateTimes(product, usedMinifest).next.isExpired) return false;
  return product.loadMinifest().then(
    () => false,
    () => true,
  );
}

/** Looks for newer runs now and then, and at each return of the user or the line. Yields what ends that. */
export function lookForRuns(look: () => void): () => void {
  const timer = setInterval(look, lifetimes.modelRun);
  const stopListening = onReturn(look);
  return () => {
    clearInterval(timer);
    stopListening();
  };
}
