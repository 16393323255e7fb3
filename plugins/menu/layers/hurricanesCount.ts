import { fetch, lifetimes, utils, whenOld } from '@kovraCore';
import { writable } from 'svelte/store';

/** How many tropical storms are active, while that is known; kept for a while after the menu has closed. */
export const hurricanesCount = writable<number | undefined>();
let askedAt = 0;
let countedAt = 0;

export async function updateHurricanesCount(): Promise<void> {
  askedAt = Date.now();
  try {
    const { data } = await fetch.getHurricanesCount<{ activeStormCount?: number }>();
    if (!utils.isValidNumber(data.activeStormCount)) throw new Error('menu: expected a number of storms');
    hurricanesCount.set(data.activeStormCount);
    countedAt = Date.now();
  } catch {
    // The last known number stays for a while.
    if (Date.now() - countedAt > 2 * lifetimes.storms) hurricanesCount.set(undefined);
  }
}

/** Counts again while the menu stays open. Yields what ends that. */
export const followHurricanesCount = (): (() => void) =>
  whenOld(
    'storms',
    () => askedAt,
    () => void updateHurricanesCount(),
  );
