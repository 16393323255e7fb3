import { errors, http, utils } from '@kovraCore';
import { onDestroy, untrack } from 'svelte';
import { fromStore } from 'svelte/store';
import { LatestLoad } from '../shared/state/latest-load/index';
import { mayUseCache, refreshCount } from './airportStores';

/** Lets the test of the connection end, on which the text of a failure depends. */
const failurePauseMs = 1000;

/** The answer's body; null where the server says that it has nothing of the kind. */
export async function getSectionData<Data>(
  url: string,
  shape: http.Shape<Data>,
  options?: http.HttpOptions<Data>,
): Promise<Data | null> {
  try {
    return (await http.get(url, { ...options, shape, cache: mayUseCache() })).data;
  } catch (error) {
    const status = errors.getHttpErrStatus(error);
    if (status === 404 || status === 204) return null;
    await utils.wait(failurePauseMs);
    throw error;
  }
}

/**
 * Loads a section of one airport each time its tab is chosen, quietly from the second on, and anew at a refresh. While
 * the tab stays open, the section is kept up to date.
 */
export function loadSection<Value>(isActive: () => boolean, load: () => Promise<Value>): LatestLoad<Value> {
  const section = new LatestLoad<Value>();
  const refreshes = fromStore(refreshCount);
  let loadedFor: number | undefined;

  $effect(() => {
    if (!isActive()) return;
    const { current } = refreshes;
    untrack(() => void section.run(load, { keep: loadedFor === current && section.status === 'loaded' }));
    loadedFor = current;
  });
  $effect(() => (isActive() ? section.keepFresh() : undefined));
  onDestroy(section.cancel);
  return section;
}

/** For what loads by itself, and is only to be told of a refresh. */
export function onRefresh(reload: () => unknown): void {
  let isFirst = true;
  onDestroy(refreshCount.subscribe(() => (isFirst ? (isFirst = false) : reload())));
}
