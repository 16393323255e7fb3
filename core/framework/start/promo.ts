import { seenPromosIdb } from '../../foundation/collections/idbInstances';
import { logError } from '../../foundation/network/errors';
import { logPage } from '../../foundation/reports/log';
import { loadForEachUser } from '../../foundation/user/userState';

/** How often something was shown, on all devices of the account. */
export interface DisplayCounter {
  id: string;
  displayed: number;
  /** When it was counted last, in ms. */
  ts: number;
}

export interface Promo {
  id: string;
  /** The last day on which it is shown. */
  end?: string | number | Date;
  /** How often it may be shown. */
  counter: number;
  /** Pause between two displays, in ms. */
  delay?: number;
}

const neverAgain = 1000;

export async function getCounter(id: string): Promise<DisplayCounter> {
  return (await seenPromosIdb.get(id)) ?? { id, displayed: 0, ts: 0 };
}

/** Never fails: what the account does not take now counts on this device until it does. */
async function putCounter(id: string, displayed: number): Promise<void> {
  await seenPromosIdb.keep(id, { id, displayed, ts: Date.now() }).catch(() => {});
}

export async function hitCounter(id: string, log = true): Promise<void> {
  const { displayed } = await getCounter(id);
  await putCounter(id, displayed + 1);
  if (log) logPage('promo', id);
}

export function neverSee(id: string): void {
  void putCounter(id, neverAgain);
}

export async function shouldDisplayPromo({ id, end, counter, delay = 0 }: Promo): Promise<boolean> {
  if (end !== undefined && Date.now() > new Date(end).getTime()) return false;
  const { displayed, ts } = await getCounter(id);
  return displayed === 0 || (displayed < counter && Date.now() - ts > delay);
}

/**
 * The highest count stays: a device that had not heard of it may have given the account a lower one since, and what was
 * closed for good would come back.
 */
async function loadCounters(): Promise<void> {
  const own = await seenPromosIdb.getAll();
  if (!(await seenPromosIdb.loadFromCloud())) return;
  for (const counter of own) {
    const { displayed, ts } = await getCounter(counter.id);
    if (counter.displayed > displayed)
      await seenPromosIdb.keep(counter.id, { ...counter, ts: Math.max(counter.ts, ts) });
  }
}

/** Takes over what was counted on the user's other devices, and before their last sign-out. */
export function followAccount(): void {
  loadForEachUser(loadCounters, (error) => logError('promo', 'Unable to load what the user has seen', error));
}
