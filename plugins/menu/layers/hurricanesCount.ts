import { fetch } from '@kovraCore';
import { writable } from 'svelte/store';

/** How many tropical storms are active, once that is known; kept while the menu is closed. */
export const hurricanesCount = writable<number | undefined>();

export async function updateHurricanesCount(): Promise<void> {
  try {
    const { data } = await fetch.getHurricanesCount<{ activeStormCount?: number }>();
    hurricanesCount.set(data.activeStormCount ?? 0);
  } catch {
    // The last known number stays.
  }
}
