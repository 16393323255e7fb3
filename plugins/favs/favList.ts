import { utils, type userFavs } from '@kovraCore';
import { favouriteKinds } from '../shared/favourites/favourite-kinds/index';

type Favourite = userFavs.FavouriteRecord;

const typeOrder = Object.keys(favouriteKinds);

/** The last pinned first; then by type, and by title with capitals before small letters. */
export const sortFavs = (favs: readonly Favourite[]): Favourite[] =>
  [...favs].sort(
    (a, b) =>
      (b.pin2top ?? 0) - (a.pin2top ?? 0) ||
      typeOrder.indexOf(a.type) - typeOrder.indexOf(b.type) ||
      Number(a.title > b.title) - Number(a.title < b.title),
  );

/** The text is a pattern where it can be read as one. */
function createMatcher(search: string): (text: string) => boolean {
  try {
    const pattern = new RegExp(search, 'i');
    return (text) => pattern.test(text);
  } catch {
    return (text) => text.toLowerCase().includes(search.toLowerCase());
  }
}

/** No types stand for all. Keyboards put a blank behind a word that they complete. */
export function filterFavs(
  favs: readonly Favourite[],
  search: string,
  types: readonly string[],
): Favourite[] {
  const isFound = createMatcher(utils.removeDiacritics(search.trim()));
  const matches = (text: unknown) => isFound(utils.removeDiacritics(String(text)));
  return favs.filter(
    (fav) =>
      (!types.length || types.includes(fav.type)) &&
      (matches(fav.title) || (fav.type === 'airport' && matches(fav.icao))),
  );
}
