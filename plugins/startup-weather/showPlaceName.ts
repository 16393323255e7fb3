import { query, reverseName, startup, store, utils, type LatLon } from '@kovraCore';

export interface StartPlace extends LatLon {
  name?: string;
  title?: string;
  source?: string;
}

export const searchOwner = 'startup-weather';

const streetZoom = 14;
const regionZoom = 6;

function recall(place: StartPlace): string | undefined {
  const known = store.get('startupReverseName');
  const isOfPlace = known?.lang === store.get('usedLang') && utils.isNear(place, known);
  return isOfPlace ? known.name : undefined;
}

/** Writes the place's name into the search field and into the place, until the greeting is over. */
export async function showPlaceName(place: StartPlace, signal: AbortSignal): Promise<void> {
  const given = place.title || place.name;
  if (given) query.set(given, searchOwner);
  // A home that the user has chosen keeps its own name.
  if (store.get('startUp') === 'location' && place.source !== 'gps') return;
  const show = (name: string) => {
    place.name = name;
    if (!startup.shouldHideStartupElements()) query.set(name, searchOwner);
  };
  const known = recall(place);
  if (known) return show(known);
  await reverseName.follow(
    place,
    (found) => {
      if (found.nameValid) store.set('startupReverseName', { ...found });
      // Coordinates tell less than the name that shows.
      if (found.nameValid || !given) show(found.name);
    },
    signal,
    place.source === 'gps' ? streetZoom : regionZoom,
  );
}
