/*
 * Finds the recents and favourites that fit the text and the filter. Both are read at once, and
 * recents take over the present names of their favourites before they are matched. Two recents
 * used last come first, then up to seven used most, then favourites that these do not repeat. The
 * order counts, since composeSearchItems keeps only the first few.
 */
import { userFavs } from '@kovraCore';
import { matchWordStart } from '../../shared/map/overlay-list/index';
import { isDuplicateHit } from './isDuplicateHit';
import { readRecents } from './recents';
import { searchFilters, type SearchFilter } from './searchFilters';
import type { SearchResultRecord } from './SearchResultRecord';

const lastUsedCount = 2;
const mostUsedCount = 7;
const favouritesCount = 7;

/**
 * The key ties a favourite to its recent: saveRecent stores under it, and findLocalHits looks up
 * the present name by it.
 */
function toHit(favourite: userFavs.FavouriteRecord): SearchResultRecord {
  const { id, title, cc } = favourite;
  const place = { title, cc, lat: Number(favourite.lat), lon: Number(favourite.lon) };
  const hit = { ...place, isSearchRecent: true, counter: 0, lastUsed: 0, query: '', key: `fav-${id}` };
  switch (favourite.type) {
    case 'airport':
      return { ...hit, type: 'airport', icao: favourite.icao, iata: favourite.iata };
    case 'webcam':
      return { ...hit, type: 'webcam', webcamId: favourite.webcamId };
    case 'station':
      return { ...hit, type: 'station', stationId: favourite.stationId };
    default:
      return { ...hit, type: 'fav', id };
  }
}

/**
 * Sorts a copy; a missing value counts as 0, and equal ones keep their order.
 */
const takeHighest = (hits: SearchResultRecord[], field: 'lastUsed' | 'counter', count: number) =>
  [...hits].sort((a, b) => (Number(b[field]) || 0) - (Number(a[field]) || 0)).slice(0, count);

/** What the user has chosen last, then most often, then their favourites. */
export async function findLocalHits(text: string, filter: SearchFilter): Promise<SearchResultRecord[]> {
  const isFound = matchWordStart(text);
  const { localTypes } = searchFilters[filter];
  // The query counts too, so a recent is found again by what was typed when it was first chosen.
  const matches = ({ type, title, icao, query }: SearchResultRecord) =>
    (!localTypes || localTypes.includes(type)) && [title, icao, query].some((name) => isFound(name ?? ''));

  // A storage that fails has told so; the search goes on without it.
  const [allRecents, allFavourites] = await Promise.all([
    readRecents().catch(() => []),
    userFavs.find(({ type }) => type !== 'route').catch(() => []),
  ]);

  // A favourite that was chosen here before may have got another name since.
  const names = new Map(allFavourites.map(({ id, title }) => [`fav-${id}`, title]));
  const renamed = allRecents.map((recent) => ({
    ...recent,
    title: names.get(recent.key ?? '') ?? recent.title,
  }));

  const matching = renamed.filter(matches);
  const lastUsed = takeHighest(matching, 'lastUsed', lastUsedCount);
  // Taken out by identity, so that no recent is listed both as last and as most used.
  const others = matching.filter((hit) => !lastUsed.includes(hit));
  const recents = [...lastUsed, ...takeHighest(others, 'counter', mostUsedCount)];

  // Cut to seven before duplicates go, so fewer may be left.
  const favourites = allFavourites.filter((favourite) => matches(toHit(favourite))).slice(0, favouritesCount);
  // Not awaited, so the list does not wait for the codes.
  void addCountryCodes(favourites);
  return [...recents, ...favourites.map(toHit).filter((hit) => !isDuplicateHit(hit, recents))];
}

/** Older favourites have none, and get their flag for the next time. */
async function addCountryCodes(favourites: userFavs.FavouriteRecord[]): Promise<void> {
  for (const favourite of favourites) await userFavs.enhanceWithCountryCode(favourite);
}
