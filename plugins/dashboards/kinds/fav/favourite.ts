/*
 * Decides which shared favourites can be shown, and turns one into the props of its card. Fields
 * are checked one by one first, and then together, since `favType` settles which of them are
 * needed.
 */
import * as v from 'valibot';
import type { FavContentProps } from '../../../shared/favourites/fav-content/index';
import { hasSubject } from '../../../shared/favourites/favourite-kinds/index';
import { idText, lenient } from '../../../shared/state/answer-shapes/index';
import { placeFields } from '../fieldShapes';

/**
 * A place needs both coordinates, compared with undefined because 0 is a real latitude. The other
 * types are left to `hasSubject`: an airport with nothing but coordinates is refused.
 */
export const favouriteShape = v.pipe(
  v.object({
    favType: v.picklist(['fav', 'airport', 'station', 'webcam', 'route']),
    lat: lenient(placeFields.lat),
    lon: lenient(placeFields.lon),
    icao: lenient(v.string()),
    stationId: lenient(idText),
    webcamId: lenient(v.union([v.number(), v.string()])),
    route: lenient(v.string()),
    cc: lenient(v.string()),
  }),
  v.check(({ favType: type, lat, lon, ...subject }) =>
    type === 'fav' ? lat !== undefined && lon !== undefined : hasSubject({ type, ...subject }),
  ),
);

export type Favourite = v.InferOutput<typeof favouriteShape>;

/** The user's own alerts have no place on what a group shares. */
export function toCardProps(favourite: Favourite & { title: string }): FavContentProps {
  // Picked by name, so `cc` and the item's own fields, such as its id, don't reach the card.
  const { favType, lat, lon, title, icao, stationId, webcamId, route } = favourite;
  return { favType, lat, lon, title, icao, stationId, webcamId, route, hideAlerts: true };
}
