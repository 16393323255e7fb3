/*
 * Makes the text, the second line and the icon of a row from a hit. The icon is first looked up by
 * type; what describeKind returns is then laid over it, so a kind without an icon of its own keeps
 * the one from the map. Coordinates serve as the second line where a kind has no better place to
 * tell.
 */
import { trans } from '@kovraCore';
import { glyphs } from '../../shared/ui/glyph/index';
import type { SearchFilter } from './searchFilters';
import { hasPlace, type ListedHit, type SearchResultRecord } from './SearchResultRecord';

type Description = Pick<ListedHit, 'text' | 'subtext' | 'icon'>;

const metresPerNauticalMile = 1852;
/** Networks whose stations are known by their numbers. */
const numberedNetworks = ['ad', 'wmo', 'buoy', 'dbuoy', 'ship'];

const icons = new Map<string, string>(
  Object.entries({
    fav: glyphs.star,
    airport: glyphs.airplane,
    heliport: glyphs.helicopter,
    peak: glyphs.peak,
    hotel: glyphs.bed,
    guest_house: glyphs.bed,
    railway: glyphs.train,
    bus_stop: glyphs.bus,
    restaurant: glyphs.restaurant,
    station: glyphs.windsock,
    kite: glyphs.kitesurf,
    surf: glyphs.surf,
    pg: glyphs.paraglider,
    webcam: glyphs.webcam,
    tide: glyphs.anchor,
    waterway: glyphs.anchor,
    coordinates: glyphs.place,
    route: glyphs.compass,
    hurricane: glyphs.cyclone,
    radiosonde: glyphs.weatherBalloon,
  }),
);

/**
 * Yields undefined, not an empty string, when no part is left, so that a caller can fall back with
 * ??.
 */
const join = (...parts: (string | false | undefined)[]) => parts.filter(Boolean).join(', ') || undefined;

function formatAngle(degrees: number, signs: string): string {
  // A typed minute must not come out as the one before it.
  const minutes = Math.floor(Math.abs(degrees) * 60 + 1e-3);
  // The first sign is for zero and above: -14.5 with "EW" is 870 minutes and gives W14°30'.
  return `${signs[degrees < 0 ? 1 : 0]}${Math.floor(minutes / 60)}°${minutes % 60}'`;
}

const formatDegreesMinutes = (hit: SearchResultRecord) =>
  hasPlace(hit) ? `${formatAngle(hit.lat, 'NS')}, ${formatAngle(hit.lon, 'EW')}` : undefined;

/**
 * An id is a network and a code: "wmo-11518" without a title is named 11518. The code goes into
 * the second line only for the networks listed above.
 */
function describeStation({ stationId = '', title, country }: SearchResultRecord, filter: SearchFilter) {
  const [network = '', ...rest] = stationId.split('-');
  // The code may hold dashes of its own, so all after the first one is put together again.
  const code = rest.join('-');
  const name = title || code;
  const subtext = join(numberedNetworks.includes(network) && code.toUpperCase(), country);
  const { t } = trans;
  if (stationId.startsWith('airq'))
    return { text: `${trans.writeLabel(t.AIR_QUALITY)}${name}`, subtext, icon: glyphs.molecule };
  // The station filter drops the label; air quality stations, handled before, keep theirs. No icon
  // is returned here, so the one for the type stays.
  return { text: filter === 'station' ? name : `${trans.writeLabel(t.SEARCH_HIT_STATION)}${name}`, subtext };
}

function describeKind(hit: SearchResultRecord, filter: SearchFilter): Description {
  const { t } = trans;
  const { title = '', icao, region, country } = hit;
  switch (hit.type) {
    case 'hurricane':
      return { text: `${t.MENU} > ${t.HURR_TRACKER} > ${title}`, subtext: formatDegreesMinutes(hit) };
    case 'route': {
      // Rounded down: 100,000 m are 53.99 miles and show as 53 Nm. A missing distance counts as 0.
      const miles = Math.floor((hit.distance ?? 0) / metresPerNauticalMile);
      return { text: title, subtext: `${miles.toLocaleString('en-US')} Nm` };
    }
    case 'coordinates':
      return { text: `${trans.writeLabel(t.SEARCH_HIT_COORDINATES)}${formatDegreesMinutes(hit)}` };
    case 'kovra-overlay':
      return { text: `${t.MENU} > ${title}` };
    case 'kovra-poi':
      return { text: `${t.MENU} > ${t.SHOW_ON_MAP} > ${title}`, icon: hit.poiIcon };
    case 'airport':
      return {
        text: title || `${trans.writeLabel(t.SEARCH_HIT_AIRPORT)}${icao}`,
        subtext: join(icao, hit.iata, country),
      };
    case 'heliport':
      return {
        text: title || `${trans.writeLabel(t.SEARCH_HIT_HELIPORT)}${icao}`,
        subtext: join(icao, hit.iata, country),
      };
    case 'radiosonde':
      return {
        text: `${trans.writeLabel(t.SEARCH_HIT_RADIOSONDE)}${title || hit.id}`,
        subtext: join(region, country) ?? formatDegreesMinutes(hit),
      };
    case 'station':
      return describeStation(hit, filter);
    case 'fav':
      return { text: title };
    default: {
      // A region that only repeats the title is left out beside a country: Wien in Wien, Austria
      // shows just Austria. Without a country the region stands even then.
      const where = country ? join(region !== title && region, country) : region;
      // Coordinates appear only when region, country and country code are all missing.
      return { text: title, subtext: where || (hit.cc ? undefined : formatDegreesMinutes(hit)) };
    }
  }
}

/** The two lines and the icon of a hit's row. */
export const describeHit = (hit: SearchResultRecord, filter: SearchFilter): Description => ({
  subtext: undefined,
  icon: icons.get(hit.type),
  ...describeKind(hit, filter),
});
