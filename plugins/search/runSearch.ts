import { askPatiently, utils, whenOld } from '@kovraCore';
import { get, writable } from 'svelte/store';
import { composeSearchItems } from './hits/composeSearchItems';
import { findLocalHits } from './hits/findLocalHits';
import { findMenuHits } from './hits/findMenuHits';
import type { SearchFilter } from './hits/searchFilters';
import {
  listLength,
  requestHits,
  requestObservations,
  requestStorms,
  type Observation,
  type RemoteHits,
  type Storm,
} from './hits/searchRequests';
import type { ListedHit } from './hits/SearchResultRecord';

const typingPauseMs = 300;

/** What is searched for, trimmed. */
export const searchText = writable('');
/** Kept from one opening of the search to the next. */
export const searchFilter = writable<SearchFilter>('all');
export const searchItems = writable<ListedHit[]>([]);
/** Index of the highlighted hit; -1 without one. */
export const activeItem = writable(-1);
export const loading = writable(false);
/** The service gave no answer: the list holds only what the device knows. */
export const hasFailed = writable(false);
export const isRetrying = writable(false);
export const loadedMetarsAndStations = writable<Observation[]>([]);
/** How often the badges of a list that stays open were renewed. */
export const badgeRenewals = writable(0);
let badgesAskedAt = 0;

/** The active ones, as far as they are known. */
let storms: Storm[] = [];
/** Aborted by the next search, of which alone the list may tell. */
let newest = new AbortController();
let timer: ReturnType<typeof setTimeout> | undefined;

export function cancelSearch(): void {
  clearTimeout(timer);
  newest.abort();
}

function replaceNewest(): AbortSignal {
  cancelSearch();
  newest = new AbortController();
  return newest.signal;
}

function restart(): AbortSignal {
  activeItem.set(-1);
  loading.set(true);
  return replaceNewest();
}

async function askService(
  text: string,
  filter: SearchFilter,
  signal: AbortSignal,
): Promise<RemoteHits | null> {
  try {
    return text ? await requestHits(text, filter, signal) : { hits: [] };
  } catch (error) {
    if (!signal.aborted) console.error('Error loading search results:', error);
    return null;
  }
}

/**
 * Searches without waiting for more letters. Yields the list, which holds only what the device knows if the service gave
 * no answer; nothing if a newer search began.
 */
export const searchNow = (): Promise<ListedHit[] | undefined> => fillList(restart());

/** Asks the service once more. The list stays until it has answered. */
export async function retrySearch(): Promise<void> {
  if (get(isRetrying)) return;
  isRetrying.set(true);
  await fillList(replaceNewest());
  isRetrying.set(false);
}

/** In the list without a text they go below what the user may be aiming at. */
export async function addLateFavourites(): Promise<void> {
  if (!get(searchText)) await fillList(replaceNewest(), get(loading) ? [] : get(searchItems));
}

/** Goes on for as long as the list may tell of them. */
async function renewStorms(signal: AbortSignal): Promise<void> {
  storms = await askPatiently(requestStorms, signal).catch(() => storms);
}

const isSameHit = (first: ListedHit, second: ListedHit) =>
  (['type', 'text', 'subtext'] as const).every((key) => first[key] === second[key]);

/** The hits that are `kept` stay where they are, above all others. */
async function fillList(signal: AbortSignal, kept: ListedHit[] = []): Promise<ListedHit[] | undefined> {
  const [text, filter] = [get(searchText), get(searchFilter)];
  const asked = Promise.all([askService(text, filter, signal), findLocalHits(text, filter)]);
  const renewal = renewStorms(signal);
  // Meanwhile: on a phone this takes as long as a frame.
  const menu = findMenuHits(text, filter);
  const [remote, local] = await asked;
  if (signal.aborted) return undefined;

  const compose = () =>
    composeSearchItems(text, filter, { local, remote: remote ?? { hits: [] }, menu, storms });
  const others = compose().filter(({ key }) => !kept.some((hit) => hit.key === key));
  const items = [...kept, ...others].slice(0, listLength);
  const highlighted = get(searchItems)[get(activeItem)];
  activeItem.set(highlighted ? items.findIndex((hit) => isSameHit(hit, highlighted)) : -1);
  searchItems.set(items);
  // The list waits for no storm. One that comes late goes below what the user may be aiming at.
  void renewal.then(() => {
    const isStorm = ({ type }: ListedHit) => type === 'hurricane';
    if (signal.aborted || items.some(isStorm)) return;
    const storm = compose().find(isStorm);
    if (storm) searchItems.set([...items.slice(0, listLength - 1), storm]);
  });
  hasFailed.set(!remote);
  loading.set(false);
  // The rows do without their badges, and stand on the screen before anyone asks for those.
  void utils.painted().then(() => loadBadges(items, signal));
  return items;
}

/** Badges tell no age, so a former one goes when there is no newer. */
async function loadBadges(items: ListedHit[], signal: AbortSignal): Promise<void> {
  badgesAskedAt = Date.now();
  const found = await requestObservations(items, signal).catch(() => undefined);
  if (signal.aborted) return;
  if (!found) badgesAskedAt = 0;
  loadedMetarsAndStations.set(found ?? []);
}

/** Renews the badges while the list stays open. Yields what ends that. */
export function keepBadgesFresh(): () => void {
  loadedMetarsAndStations.set([]);
  return whenOld(
    'observation',
    () => badgesAskedAt,
    () => {
      badgeRenewals.update((count) => count + 1);
      void loadBadges(get(searchItems), newest.signal);
    },
  );
}

/** Searches when the typing pauses. One letter is too little: the list stays as it is, dimmed. */
export function runSearch(text = get(searchText)): void {
  searchText.set(text);
  if (!text) return void searchNow();
  restart();
  if (text.length > 1) timer = setTimeout(searchNow, typingPauseMs);
}
