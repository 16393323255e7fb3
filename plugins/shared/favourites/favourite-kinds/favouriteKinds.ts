import { broadcast, type PluginName, type userFavs } from '@kovraCore';
import { glyphs } from '../../ui/glyph/index';

export type FavouriteType = userFavs.NewFavourite['type'];
export type FavouriteSubject = Partial<
  Pick<userFavs.FavouriteFields, 'icao' | 'stationId' | 'webcamId' | 'route'>
>;

interface FavouriteKind {
  icon: string;
  /** Tells what a favourite is of, beside its place. */
  subjectField?: keyof FavouriteSubject;
  /** The screen about the subject; without one it is the forecast of the place. */
  screen?: PluginName;
}

/** In the order of lists that are sorted by kind. */
export const favouriteKinds: Record<FavouriteType, FavouriteKind> = {
  airport: { icon: glyphs.airplane, subjectField: 'icao', screen: 'airport' },
  station: { icon: glyphs.windsock, subjectField: 'stationId', screen: 'station' },
  fav: { icon: glyphs.starOutline },
  webcam: { icon: glyphs.webcam, subjectField: 'webcamId', screen: 'webcams-detail' },
  route: { icon: glyphs.signpost, subjectField: 'route' },
};

type Typed = FavouriteSubject & { type: string };

/** An unknown kind, as of a newer version, is taken for a place. */
const findKind = (type: string) =>
  favouriteKinds[Object.hasOwn(favouriteKinds, type) ? (type as FavouriteType) : 'fav'];

export function subjectOf(favourite: Typed): FavouriteSubject {
  const { subjectField } = findKind(favourite.type);
  return subjectField ? { [subjectField]: favourite[subjectField] } : {};
}

export function hasSubject(favourite: Typed): boolean {
  const { subjectField } = findKind(favourite.type);
  return !subjectField || Boolean(favourite[subjectField]);
}

/** Opens the screen that tells all about a favourite. */
export function openFavourite(favourite: userFavs.NewFavourite, source: string): void {
  const { screen = 'detail' } = findKind(favourite.type);
  const { lat, lon, title: name } = favourite;
  const [id] = Object.values(subjectOf(favourite));
  const params = screen === 'detail' ? { lat: Number(lat), lon: Number(lon), name } : { id };
  broadcast.emit('rqstOpen', screen, { ...params, source });
}

export const stationKindGlyphs = { stations: glyphs.windsock, airq: glyphs.molecule };

export function parseFavStationId(stationId: string | undefined): {
  type: keyof typeof stationKindGlyphs;
  realId: string;
} {
  if (!stationId) throw new Error('stationId is not defined in favs component.');
  return {
    type: stationId.startsWith('airq-') ? 'airq' : 'stations',
    realId: stationId.replace(/^airq-airq-/, 'airq-'),
  };
}

export function favGlyph(type: string, stationId?: string): string {
  if (type === 'station' && stationId) return stationKindGlyphs[parseFavStationId(stationId).type];
  return findKind(type).icon;
}
