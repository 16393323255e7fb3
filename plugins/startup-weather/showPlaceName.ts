import { placeNames, query, reverseName, startup, store, utils, type LatLon } from '@kovraCore';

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

async function findName(place: StartPlace, isOwn: boolean, signal: AbortSignal): Promise<void> {
  const show = (name: string) => {
    place.name = name;
    if (!startup.shouldHideStartupElements()) query.set(name, searchOwner);
  };
  const given = place.title || place.name;
  if (given) show(given);
  // A home that the user has chosen keeps its own name, too.
  if (isOwn || (store.get('startUp') === 'location' && place.source !== 'gps')) return;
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

/** Writes the place's name into the search field and into the place, until the greeting is over. */
export function showPlaceName(place: StartPlace, signal: AbortSignal): void {
  const { title } = place;
  const show = (own: string | null, signal: AbortSignal) => {
    place.title = own ?? title;
    void findName(place, own !== null, signal);
  };
  placeNames.followOwn({ ...place, name: title }, show, signal);
}
