/*
 * Tells for each filter what the service is asked for and which local hits pass. requestHits sends
 * the types as they stand, and findLocalHits compares the local ones with a hit's type; "all" sets
 * neither, so nothing is held back.
 */
import type { TextKey } from '@kovraCore';
import { glyphs } from '../../shared/ui/glyph/index';

interface Filter {
  label: TextKey;
  icon: string;
  /** What the service is asked for; everything without it. */
  types?: string;
  /** The recents and favourites that pass. */
  localTypes?: string[];
}

export type SearchFilter = 'all' | 'airport' | 'station' | 'webcam' | 'kiteAndSurf' | 'pg';

/**
 * Favourites of the plain type "fav" pass only under "all", as no other entry names them.
 */
export const searchFilters: Record<SearchFilter, Filter> = {
  all: { label: 'SEARCH_FILTER_ALL', icon: glyphs.compass },
  airport: {
    label: 'SEARCH_FILTER_AIRPORTS',
    icon: glyphs.airplane,
    types: 'airport',
    localTypes: ['airport'],
  },
  station: {
    label: 'SEARCH_FILTER_WX_STATIONS',
    icon: glyphs.windsock,
    types: 'station,radiosonde',
    localTypes: ['station'],
  },
  webcam: { label: 'SEARCH_FILTER_WEBCAMS', icon: glyphs.webcam, types: 'webcam', localTypes: ['webcam'] },
  kiteAndSurf: {
    label: 'SEARCH_FILTER_KITE_SURF_WS',
    icon: glyphs.kitesurf,
    types: 'kite,surf',
    localTypes: ['kite', 'surf'],
  },
  pg: { label: 'SEARCH_FILTER_PARAGLIDING', icon: glyphs.paraglider, types: 'pg', localTypes: ['pg'] },
};
