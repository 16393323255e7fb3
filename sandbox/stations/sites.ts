/*
 * Makes up the sites of the sample world group by group and answers lookups by id, by map tile and
 * by distance. A group is built on first use from airports, towns or a grid over the sea, gets its
 * zooms from `spreadSites` and stays in `groups` from then on. Nothing is random: places, kinds
 * and zooms follow from hashes of texts and the order of the lists, so changing either can move or
 * rename sites. Twins of large airports are kept apart, reachable by id but absent from lists and
 * tiles.
 */
import { listGreatCities, type City } from '../maps/cities';
import { getPlaces, translateCity } from '../maps/places';
import { measureDistanceKm, projectPlace } from '../maps/projection';
import { elevationAt, landShareAt } from '../world/terrain';

export type StationKind = 'ad' | 'wmo' | 'madis' | 'pws' | 'buoy' | 'ship';
export type SiteKind =
  StationKind | 'airq' | 'tide' | 'kitespots' | 'surfspots' | 'pgspots' | 'radiosonde' | 'cams';

export interface Site {
  /** What the app's screens are opened with: kind, hyphen and the site's own number; spots have a plain number. */
  id: string;
  kind: SiteKind;
  name: string;
  countryCode: string;
  lat: number;
  lon: number;
  elevation: number;
  /** The tile zoom from which it shows on the map. */
  firstZoom: number;
  /** A fixed number from 0 to 1, to tell sites of a kind apart. */
  chance: number;
}

const lowestZoom = 4;
const highestZoom = 11;

/** A fixed number from 0 to 1 for each text. */
function pickChance(text: string): number {
  let hash = 2166136261;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 16777619);
  hash = Math.imul(hash ^ (hash >>> 15), 2246822507);
  // `>>> 0` makes the signed result unsigned, so the quotient is at least 0 and below 1.
  return ((hash ^ (hash >>> 13)) >>> 0) / 2 ** 32;
}

type NewSite = Omit<Site, 'firstZoom' | 'chance'>;

/** Gives each site the zoom from which it stands clear of those before it in the list. */
function spreadSites(sites: NewSite[], spacing: number): Site[] {
  const taken = new Set<number>();
  return sites.map((site) => {
    const [x, y] = projectPlace(site.lat, site.lon);
    const findCell = (zoom: number) => {
      // The world is 256 * 2 ** zoom pixels wide, so a cell is about `spacing` pixels: 4096 / 44
      // gives 94 cells a side at zoom 4. The factor 16 leaves room for the zoom, at most 11, so
      // keys of two zooms never meet.
      const cells = Math.ceil((256 * 2 ** zoom) / spacing);
      return (Math.floor(x * cells) * cells + Math.floor(y * cells)) * 16 + zoom;
    };
    let firstZoom = lowestZoom;
    // A site whose cells are taken at the lower zooms still appears at the highest, which is
    // neither checked nor recorded.
    while (firstZoom < highestZoom && taken.has(findCell(firstZoom))) firstZoom++;
    for (let zoom = firstZoom; zoom < highestZoom; zoom++) taken.add(findCell(zoom));
    return { ...site, firstZoom, chance: pickChance(site.id) };
  });
}

const around = [0, 45, 90, 135, 180, 225, 270, 315].map((degrees) => [
  Math.cos((degrees * Math.PI) / 180),
  Math.sin((degrees * Math.PI) / 180),
]);

/** A point some km off the town that lies at sea; nothing for towns inland. */
function findSea({ lat, lon }: City): [lat: number, lon: number] | undefined {
  // The first direction with sea wins, from north clockwise. Dividing by the cosine keeps the
  // eastward distance equal to 0.12° of latitude: at 60° north it takes 0.24° of longitude.
  for (const [north, east] of around) {
    const point: [number, number] = [
      lat + north! * 0.12,
      lon + (east! * 0.12) / Math.cos((lat * Math.PI) / 180),
    ];
    if (landShareAt(...point) < 0.2) return point;
  }
  return undefined;
}

const isMountainous = ({ lat, lon }: City) =>
  around.some(
    ([north, east]) => elevationAt(lat + north! * 0.2, lon + east! * 0.3) > elevationAt(lat, lon) + 350,
  );

/**
 * The order decides who shows first on the map: airports claim cells before towns, and towns
 * before buoys and ships.
 */
function* listStations(): Generator<NewSite> {
  for (const [icao, name, countryCode, lat, lon, elevation] of getPlaces().airports) {
    yield { id: `ad-${icao}`, kind: 'ad', name, countryCode, lat, lon, elevation };
  }
  for (const city of listGreatCities(15_000)) {
    // This number picks only the kind and the place; the site's own `chance` is drawn from its id
    // and is a different one.
    const chance = pickChance(city.region + city.name);
    const kind =
      chance < 0.35 || city.isCapital ? 'wmo' : city.countryCode === 'US' && chance < 0.7 ? 'madis' : 'pws';
    const [lat, lon] = [city.lat + (chance - 0.5) * 0.06, city.lon + (chance - 0.5) * 0.05];
    yield {
      id: `${kind}-${kind === 'wmo' ? 10_000 + city.index : `${city.countryCode}${city.index}`}`,
      kind,
      name: translateCity(city.name, 'en'),
      countryCode: city.countryCode,
      lat: Math.round(lat * 1000) / 1000,
      lon: Math.round(lon * 1000) / 1000,
      elevation: Math.round(elevationAt(lat, lon)),
    };
  }
  for (let row = -58; row < 72; row += 5) {
    for (let column = -180; column < 180; column += 7) {
      const chance = pickChance(`${row}/${column}`);
      // Offsets stay below 4.5° and 6.5° in a grid of 5° by 7°, so sites of neighbouring cells
      // keep some distance. The second offset comes from later digits of the same number.
      const [lat, lon] = [row + chance * 4.5, column + ((chance * 97) % 1) * 6.5];
      if (landShareAt(lat, lon) > 0.02) continue;
      const kind = chance > 0.6 ? 'ship' : 'buoy';
      // Rows are 5 apart, which leaves 360 numbers for the 52 columns of each, so none repeats:
      // row -53 and column -173 give 41361.
      const number = 41_000 + (row + 58) * 72 + Math.round((column + 180) / 7);
      yield {
        id: `${kind}-${number}`,
        kind,
        name: kind === 'ship' ? `Ship ${number}` : `Buoy ${number}`,
        countryCode: '',
        lat: Math.round(lat * 1000) / 1000,
        lon: Math.round(lon * 1000) / 1000,
        elevation: 0,
      };
    }
  }
}

/** Sites that stand at towns: which ones, their number and where exactly. */
function listTownSites(
  kind: SiteKind,
  share: number,
  leastPopulation: number,
  place: (city: City) => [lat: number, lon: number] | undefined,
): NewSite[] {
  return listGreatCities(leastPopulation).flatMap((city) => {
    // The kind is part of the text, so each kind draws its own selection of towns.
    if (pickChance(`${kind}${city.region}${city.name}`) > share) return [];
    const point = place(city);
    if (!point) return [];
    const [lat, lon] = point.map((value) => Math.round(value * 1000) / 1000) as [number, number];
    // Plain numbers are unique only within their group: a town can have the same one as a kite
    // spot and as a surf spot.
    return {
      id: kind.endsWith('spots') || kind === 'cams' ? String(city.index + 1) : `${kind}-${city.index + 1}`,
      kind,
      name: translateCity(city.name, 'en'),
      countryCode: city.countryCode,
      lat,
      lon,
      elevation: Math.round(elevationAt(lat, lon)),
    };
  });
}

const makers: Record<string, () => Site[]> = {
  stations: () => spreadSites([...listStations()], 44),
  airq: () =>
    spreadSites(
      listTownSites('airq', 0.6, 20_000, ({ lat, lon }) => [lat + 0.01, lon + 0.01]),
      40,
    ),
  tide: () => spreadSites(listTownSites('tide', 0.9, 4000, findSea), 36),
  cams: () =>
    spreadSites(
      listTownSites('cams', 0.5, 9000, ({ lat, lon }) => [lat + 0.005, lon - 0.006]),
      100,
    ),
  kitespots: () => spreadSites(listTownSites('kitespots', 0.5, 4000, findSea), 34),
  surfspots: () => spreadSites(listTownSites('surfspots', 0.35, 4000, findSea), 34),
  pgspots: () =>
    spreadSites(
      listTownSites('pgspots', 0.7, 4000, (city) =>
        isMountainous(city) ? [city.lat + 0.03, city.lon + 0.02] : undefined,
      ),
      34,
    ),
  radiosonde: () =>
    spreadSites(
      listTownSites('radiosonde', 0.5, 400_000, ({ lat, lon }) => [lat - 0.05, lon]),
      90,
    ),
};

interface SiteGroup {
  byId: Map<string, Site>;
  /** Sites by the tile of the lowest zoom they lie in. */
  byTile: Map<string, Site[]>;
}

const groups = new Map<string, SiteGroup>();

function getGroup(name: string): SiteGroup | undefined {
  const known = groups.get(name);
  // The own-key check lets unknown names, `toString` included, end in undefined before a maker is
  // called.
  if (known || !hasSites(name)) return known;
  const group: SiteGroup = { byId: new Map(), byTile: new Map() };
  const count = 2 ** lowestZoom;
  for (const site of makers[name]!()) {
    group.byId.set(site.id, site);
    const [x, y] = projectPlace(site.lat, site.lon);
    const key = `${Math.floor(x * count)}/${Math.floor(y * count)}`;
    const tile = group.byTile.get(key);
    if (tile) tile.push(site);
    else group.byTile.set(key, [site]);
  }
  groups.set(name, group);
  return group;
}

export const hasSites = (group: string) => Object.hasOwn(makers, group);

let twins: Map<string, Site> | undefined;

/** The synoptic stations of large airports, by their own id and by the airport's. The map shows only the airport. */
function getTwins(): Map<string, Site> {
  if (twins) return twins;
  twins = new Map();
  for (const [index, [icao, , , , , , isLarge]] of getPlaces().airports.entries()) {
    const airport = isLarge && getGroup('stations')!.byId.get(`ad-${icao}`);
    if (!airport) continue;
    // Town stations count from 10000, so the leading 0 keeps the two ranges apart: the airport at
    // index 45 gets `wmo-00045`.
    const id = `wmo-0${String(index).padStart(4, '0')}`;
    const twin: Site = { ...airport, id, kind: 'wmo', chance: pickChance(id) };
    twins.set(id, twin).set(airport.id, twin);
  }
  return twins;
}

/** The station of another network at the same place. */
export function findDuplicate(site: Site): Site | undefined {
  const twin = getTwins().get(site.id);
  // An airport gets its twin, and a site without one gets undefined. The twin itself goes on: it
  // is not in the group, so the search from its coordinates finds the airport at 0 km.
  if (twin?.id !== site.id) return twin;
  const [nearest] = findNearestSites('stations', site.lat, site.lon, 1);
  return nearest?.site;
}

export const findSite = (group: string, id: string): Site | undefined =>
  getGroup(group)?.byId.get(id) ?? (group === 'stations' ? getTwins().get(id) : undefined);

export const listSites = (group: string): Site[] => [...(getGroup(group)?.byId.values() ?? [])];

/** The sites that a tile shows, with their place in it in 1/256 of its side. */
export function findSitesInTile(
  name: string,
  z: number,
  x: number,
  y: number,
): { site: Site; tileX: number; tileY: number }[] {
  if (z < lowestZoom) return [];
  const shift = z - lowestZoom;
  // Sites are filed by tiles of zoom 4 only, so the tile is traced to its ancestor: at zoom 7, x
  // 67 becomes 8.
  const sites = getGroup(name)?.byTile.get(`${x >> shift}/${y >> shift}`) ?? [];
  return sites.flatMap((site) => {
    if (site.firstZoom > z) return [];
    const [worldX, worldY] = projectPlace(site.lat, site.lon);
    const [tileX, tileY] = [(worldX * 2 ** z - x) * 256, (worldY * 2 ** z - y) * 256];
    // Half-open bounds keep a site on the border of two tiles from showing twice. Rounding comes
    // after the test, so 255.97 is returned as 256.
    const isInside = tileX >= 0 && tileX < 256 && tileY >= 0 && tileY < 256;
    return isInside ? { site, tileX: Math.round(tileX * 10) / 10, tileY: Math.round(tileY * 10) / 10 } : [];
  });
}

/** Sites around a place, nearest first. */
export function findNearestSites(
  name: string,
  lat: number,
  lon: number,
  count: number,
): { site: Site; km: number }[] {
  const found: { site: Site; km: number }[] = [];
  for (const site of getGroup(name)?.byId.values() ?? []) {
    // Sites more than 6° of latitude away are left out, so fewer than `count` can come back.
    if (Math.abs(site.lat - lat) > 6) continue;
    found.push({ site, km: measureDistanceKm(lat, lon, site.lat, site.lon) });
  }
  return found.sort((first, second) => first.km - second.km).slice(0, count);
}
