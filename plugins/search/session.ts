import { broadcast, errors, query, store, user, utils } from '@kovraCore';
import { derived, get } from 'svelte/store';
import { clickOutside } from '../shared/gestures/click-outside/index';
import { purgeOldRecents } from './hits/recents';
import { openSearchResult } from './openSearchResult';
import {
  activeItem,
  addLateFavourites,
  cancelSearch,
  hasFailed,
  keepBadgesFresh,
  loading,
  runSearch,
  searchItems,
  searchNow,
  searchText,
} from './runSearch';

/** Leaves a tap on the bar's own buttons time to arrive. */
const closingDelayMs = 200;

const isWaiting = derived([loading, searchText], ([isLoading, text]) => isLoading && text.length > 1);

let stops: (() => void)[] | undefined;
let closingTimer: ReturnType<typeof setTimeout> | undefined;

const close = () => broadcast.emit('rqstClose', 'search');

function closeSoon(): void {
  clearTimeout(closingTimer);
  closingTimer = setTimeout(close, closingDelayMs);
}

async function openChosen(): Promise<void> {
  const index = get(activeItem);
  // Who types a name and Enter in one go means that name, not the list that is still on the screen.
  const isOutdated = index < 0 && (get(loading) || get(hasFailed));
  const items = isOutdated ? await searchNow() : get(searchItems);
  if (!items) return;
  const hit = items[Math.max(index, 0)];
  if (hit) openSearchResult(hit);
  else if (!isOutdated) close();
}

const keyActions: Partial<Record<string, () => void>> = {
  Escape: () => (get(searchText) ? query.set('', 'search') : close()),
  ArrowDown: () => activeItem.update((index) => Math.min(index + 1, get(searchItems).length - 1)),
  ArrowUp: () => activeItem.update((index) => (index > 0 ? index - 1 : index)),
  Enter: openChosen,
  Tab: openChosen,
};

function onKey(event: KeyboardEvent): void {
  event.stopPropagation();
  const action = keyActions[event.key];
  if (!action) return;
  // Who only passes through the box has chosen nothing, and goes on to the filters.
  if (event.key === 'Tab' && (event.shiftKey || (!get(searchText) && get(activeItem) < 0))) return;
  event.preventDefault();
  action();
}

function onText(text: string): void {
  if (text.trim() !== get(searchText) || get(hasFailed)) runSearch(text.trim());
}

/** A press or the focus outside of the bar and the pane ends the search. */
function watchLeaving(): () => void {
  const container = utils.$('[data-ref="search-click-outside-container"]');
  if (!container) {
    console.error('Search plugin: Click outside container not found');
    return () => {};
  }
  const onFocusOut = ({ relatedTarget }: FocusEvent) => {
    if (!container.contains(relatedTarget as Node | null)) closeSoon();
  };
  const presses = clickOutside(container, closeSoon);
  container.addEventListener('focusout', onFocusOut);
  return () => {
    presses.destroy();
    container.removeEventListener('focusout', onFocusOut);
  };
}

/** From an empty list: what one user has saved or chosen is not for the next. */
function searchAnew(): void {
  searchItems.set([]);
  hasFailed.set(false);
  runSearch(query.get().trim());
}

/** Follows the search box until the pane closes. One tap asks for it several times. */
export function startSession(): void {
  clearTimeout(closingTimer);
  if (stops) return;
  query.claim('search');
  searchAnew();

  const textListener = store.on('searchInputValue', onText);
  const keyListener = query.emitter.on('keydown', onKey);
  const favouritesListener = broadcast.on('favChanged', addLateFavourites);
  stops = [
    () => store.off(textListener),
    () => broadcast.off(favouritesListener),
    user.onUserChange(searchAnew),
    () => query.emitter.off(keyListener),
    keepBadgesFresh(),
    isWaiting.subscribe((isShown) => (isShown ? query.showLoader() : query.hideLoader())),
    watchLeaving(),
  ];
  query.emitter.emit('requestFocus');
}

/** At the closing, not when the pane has faded: the next screen may write into the box meanwhile. */
export function endSession(): void {
  for (const stop of stops ?? []) stop();
  stops = undefined;
  clearTimeout(closingTimer);
  cancelSearch();
  activeItem.set(-1);
  query.reset('search');
  query.hideLoader();
  purgeOldRecents().catch((error: unknown) =>
    errors.logError('search', 'Unable to remove old recents', error),
  );
}
