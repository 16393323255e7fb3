/*
 * Finds storms, overlays and layers of points by name. Nothing is found for texts under two
 * characters or with a filter other than "all". Storms are searched apart from the menu, because
 * composeSearchItems runs again when they arrive late, while the menu hits are reused.
 */
import { rootScope, trans, type TextKey } from '@kovraCore';
import { matchWordStart, searchOverlays } from '../../shared/map/overlay-list/index';
import type { SearchFilter } from './searchFilters';
import type { Storm } from './searchRequests';
import type { SearchResultRecord } from './SearchResultRecord';

const inMenu = { doNotSave: true, addShakyClass: true };
/**
 * The mark makes hasPlace refuse these hits, as a layer has no point to open.
 */
const layer = { ...inMenu, noValidLocation: true };
/** Shorter texts begin a word of almost every description. */
const shortestDescribed = 4;

const isMenuSearched = (text: string, filter: SearchFilter) => text.length > 1 && filter === 'all';

/** A storm of this name. */
export function findStormHits(
  text: string,
  filter: SearchFilter,
  storms: readonly Storm[],
): SearchResultRecord[] {
  if (!isMenuSearched(text, filter)) return [];
  const matches = matchWordStart(text);
  return storms
    .filter(({ name }) => matches(name))
    .slice(0, 1)
    .map(({ id, name, lat, lon }) => ({ ...inMenu, type: 'hurricane', stormId: id, title: name, lat, lon }));
}

/** What the main menu has of this name: two overlays and a layer of points at most. */
export function findMenuHits(text: string, filter: SearchFilter): SearchResultRecord[] {
  if (!isMenuSearched(text, filter)) return [];
  const matches = matchWordStart(text);
  // Three letters search the names alone, four the descriptions too.
  const overlayHits = searchOverlays(text, text.length >= shortestDescribed).map(
    ({ ident, name, thumbnail }) => ({
      ...layer,
      type: 'kovra-overlay',
      ident,
      title: name,
      thumbnailUrl: thumbnail,
    }),
  );
  // The title in the table is a text key, so it is translated before it is matched.
  const poiHits = Object.entries(rootScope.pois)
    .map(([ident, { title, icon }]) => ({
      ...layer,
      type: 'kovra-poi',
      ident,
      title: trans.t[title as TextKey],
      poiIcon: icon,
    }))
    .filter(({ title }) => matches(title));
  return [...overlayHits.slice(0, 2), ...poiHits.slice(0, 1)];
}
