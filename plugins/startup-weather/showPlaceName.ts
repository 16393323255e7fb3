import { query, reverseName, store, utils, type LatLon } from '@kovraCore';

export interface StartPlace extends LatLon {
  name?: string;
  title?: string;
  source?: string;
}

export const searchOwner = 'startup-weather';

const streetZoom = 14;
const regionZoom = 6;

async function findName(place: StartPlace): Promise<string> {
  const known = store.get('startupReverseName');
  if (known?.name && known.lang === store.get('usedLang') && utils.isNear(place, known)) return known.name;
  const found = await reverseName.get(place, place.source === 'gps' ? streetZoom : regionZoom);
  if (found.nameValid) store.set('startupReverseName', { ...found });
  return found.name;
}

/** Writes the place's name into the search field and into the place, unless the greeting is over by then. */
export async function showPlaceName(place: StartPlace, isWanted: () => boolean): Promise<void> {
  const given = place.title || place.name;
  if (given) query.set(given, searchOwner);
  // A home that the user has chosen keeps its own name.
  if (store.get('startUp') === 'location' && place.source !== 'gps') return;
  place.name = await findName(place);
  if (isWanted()) query.set(place.name, searchOwner);
}
