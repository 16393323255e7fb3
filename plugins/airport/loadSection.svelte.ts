import { http, utils, type DataKind } from '@kovraCore';
import { onDestroy, untrack } from 'svelte';
import { fromStore } from 'svelte/store';
import { LatestLoad } from '../shared/state/latest-load/index';
import { mayUseCache, refreshCount } from './airportStores';

/** Lets the test of the connection end, on which the text of a failure depends. */
const failurePauseMs = 1000;

/** An answer without a body, status 204 among them, says that there is nothing of the kind. */
const orNothing = <Data>(shape: http.Shape<Data>): http.Shape<Data | null> => ({
  '~standard': {
    validate: (value) => (value === '' ? { value: null } : shape['~standard'].validate(value)),
  },
});

/** An answer whose data are null where the server says that it has nothing of the kind. */
export async function getSectionAnswer<Data>(
  url: string,
  shape: http.Shape<Data>,
): Promise<http.HttpAnswer<Data | null>> {
  try {
    return await http.get(url, { shape: orNothing(shape), cache: mayUseCache() });
  } catch (error) {
    await utils.wait(failurePauseMs);
    throw error;
  }
}

export const getSectionData = async <Data>(url: string, shape: http.Shape<Data>): Promise<Data | null> =>
  (await getSectionAnswer(url, shape)).data;

/**
 * Loads a section of one airport each time its tab is chosen and at each refresh; what shows stays until there is
 * something newer. While the tab stays open, the section is kept up to date.
 */
export function loadSection<Value>(
  kind: DataKind,
  isActive: () => boolean,
  load: () => Promise<Value>,
): LatestLoad<Value> {
  const section = new LatestLoad<Value>(kind);
  const refreshes = fromStore(refreshCount);

  $effect(() => {
    if (!isActive()) return;
    void refreshes.current;
    untrack(() => void section.run(load, { keep: true }));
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
