import { fetch, whenOld } from '@kovraCore';
import { writable } from 'svelte/store';

/** How many tropical storms are active, once that is known; kept while the menu is closed. */
export const hurricanesCount = writable<number | undefined>();
let askedAt = 0;

export async function updateHurricanesCount(): Promise<void> {
  askedAt = Date.now();
  try {
    const { data } = await fetch.getHurricanesCount<{ activeStormCount?: number }>();
    hurricanesCount.set(data.activeStormCount ?? 0);
  } catch {
    // The last known number stays.
  }
}

/** Counts again while the menu stays open. Yields what ends that. */
export const followHurricanesCount = (): (() => void) =>
  whenOld(
    'storms',
    () => askedAt,
    () => void updateHurricanesCount(),
  );
