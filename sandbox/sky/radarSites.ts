import { listGreatCities } from '../maps/cities';
import { toMercatorY } from '../world/mercator';
import type { Tile } from './tileGrid';

export interface RadarSite {
  lat: number;
  lon: number;
  rangeKm: number;
  /** `old` and `silent` for good; a `late` one is missing from each frame until that is revised. */
  trouble?: 'old' | 'silent' | 'late';
  /** Its disc on the square world map, whose side is 1. */
  x: number;
  y: number;
  radius: number;
}

const radians = Math.PI / 180;
const equatorKm = 40_075;
const leastApartKm = 215;

const createSite = (
  lat: number,
  lon: number,
  rangeKm: number,
  trouble?: RadarSite['trouble'],
): RadarSite => ({
  lat,
  lon,
  rangeKm,
  trouble,
  x: lon / 360 + 0.5,
  y: toMercatorY(lat),
  radius: rangeKm / equatorKm / Math.cos(lat * radians),
});

/** On islands, where no neighbour fills in for them. */
const islandSites = [
  createSite(64.1, -21.9, 300, 'old'),
  createSite(32.7, -16.9, 250, 'silent'),
  createSite(62, -6.8, 200, 'late'),
  createSite(-16.4, 179.4, 300),
];

let sites: RadarSite[] | undefined;

/** Radars stand by the greatest cities that have none near yet. */
export function getRadarSites(): RadarSite[] {
  if (sites) return sites;
  sites = [...islandSites];
  for (const { lat, lon, population } of listGreatCities(45_000)) {
    const cosLat = Math.cos(lat * radians);
    const isNear = (site: RadarSite) =>
      (site.lat - lat) ** 2 + ((site.lon - lon) * cosLat) ** 2 < (leastApartKm / 111.2) ** 2;
    if (sites.some(isNear)) continue;
    sites.push(createSite(+lat.toFixed(2), +lon.toFixed(2), population > 300_000 ? 300 : 250));
  }
  return sites;
}

/** The sites that reach into a tile, those beyond the date line moved beside it. */
export function findSitesOfTile({ z, x, y }: Tile): RadarSite[] {
  const half = 0.5 / 2 ** z;
  const [middleX, middleY] = [(2 * x + 1) * half, (2 * y + 1) * half];
  return getRadarSites().flatMap((site) => {
    const nearX = site.x + Math.round(middleX - site.x);
    const isNear = Math.max(Math.abs(nearX - middleX), Math.abs(site.y - middleY)) < half + site.radius;
    return isNear ? [{ ...site, x: nearX }] : [];
  });
}
