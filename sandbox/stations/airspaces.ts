/*
 * Derives round airspaces from the list of airports and answers two questions: which of them lie
 * over a point, and which reach into a map tile. Both go through getAirspaces, which builds the
 * list on its first call and hands out the same objects from then on, so callers must not change
 * them. Outlines are not stored but worked out anew for each tile.
 */
import { getPlaces } from '../maps/places';
import { measureDistanceKm, projectPlace } from '../maps/projection';

interface Limit {
  value: number;
  unit: 1 | 6;
  referenceDatum: 0 | 1 | 2;
}

export interface Airspace {
  id: string;
  name: string;
  icaoClass: number;
  type: number;
  lowerLimit: Limit;
  upperLimit: Limit;
  lat: number;
  lon: number;
  radiusKm: number;
  firstZoom: number;
}

const feet = (value: number, referenceDatum: 0 | 1): Limit => ({ value, unit: 1, referenceDatum });
const flightLevel = (value: number): Limit => ({ value, unit: 6, referenceDatum: 2 });

const controlZone = 4;
const terminalArea = 7;
const classC = 2;
const classD = 3;

let airspaces: Airspace[] | undefined;

/** Round airspaces about the airports: a control zone from the ground and, at great ones, an area above it. */
function getAirspaces(): Airspace[] {
  airspaces ??= getPlaces().airports.flatMap(([icao, name, , lat, lon, , isLarge]) => {
    // Cuts the name from the word for the airfield onwards: "Zurich International Airport" becomes
    // "Zurich".
    const town = name.replace(/ (International |Regional )?Air(port|field|base).*/i, '');
    const zone: Airspace = {
      id: `${icao}-ctr`,
      name: `${town} CTR`,
      icaoClass: classD,
      type: controlZone,
      lowerLimit: feet(0, 0),
      upperLimit: feet(isLarge ? 3500 : 2500, 1),
      lat,
      lon,
      radiusKm: isLarge ? 14 : 9,
      firstZoom: isLarge ? 5 : 7,
    };
    if (!isLarge) return zone;
    // The spread keeps the centre of the zone; whatever differs has to come after it.
    const area: Airspace = {
      ...zone,
      id: `${icao}-tma`,
      name: `${town} TMA`,
      icaoClass: classC,
      type: terminalArea,
      lowerLimit: feet(2500, 1),
      upperLimit: flightLevel(195),
      radiusKm: 46,
      firstZoom: 3,
    };
    return [zone, area];
  });
  return airspaces;
}

/**
 * The test of latitude is a cheap first sieve. One degree is about 111 km, more than the largest
 * radius of 46 km, so it drops nothing that the distance would let through.
 */
export const findAirspacesAt = (lat: number, lon: number): Airspace[] =>
  getAirspaces().filter(
    (airspace) =>
      Math.abs(airspace.lat - lat) < 1 &&
      measureDistanceKm(lat, lon, airspace.lat, airspace.lon) < airspace.radiusKm,
  );

export const airspaceExtent = 4096;
const corners = 48;

/** The outline as latitudes and longitudes. */
export function outlineAirspace({ lat, lon, radiusKm }: Airspace): [lon: number, lat: number][] {
  const degrees = radiusKm / 111.2;
  // One point more than there are corners: the last falls on the first and closes the ring.
  return Array.from({ length: corners + 1 }, (_, i) => {
    const angle = (i / corners) * 2 * Math.PI;
    const north = lat + Math.cos(angle) * degrees;
    // Degrees of longitude shrink towards the poles, so the offset is widened by the cosine: at
    // 60° north it doubles.
    return [lon + (Math.sin(angle) * degrees) / Math.cos((lat * Math.PI) / 180), north];
  });
}

/** The airspaces that reach into a tile, with their outlines in units of the tile. */
export function findAirspacesInTile(z: number, x: number, y: number) {
  return getAirspaces().flatMap((airspace) => {
    if (airspace.firstZoom > z) return [];
    const [middleX, middleY] = projectPlace(airspace.lat, airspace.lon);
    // The radius as a share of the world's width, stretched as Mercator does at that latitude. 46
    // km at 60° give about 0.0023, which is 0.29 of a tile at zoom 7.
    const reach = airspace.radiusKm / 40_075 / Math.cos((airspace.lat * Math.PI) / 180);
    const count = 2 ** z;
    const isNear =
      (middleX + reach) * count >= x &&
      (middleX - reach) * count < x + 1 &&
      (middleY + reach) * count >= y &&
      (middleY - reach) * count < y + 1;
    if (!isNear) return [];
    // The ring is not cut at the tile's edges, so coordinates may be negative or exceed the
    // extent.
    const ring = outlineAirspace(airspace).map(([lon, lat]) => {
      const [pointX, pointY] = projectPlace(lat, lon);
      return [
        Math.round((pointX * count - x) * airspaceExtent),
        Math.round((pointY * count - y) * airspaceExtent),
      ];
    });
    return { airspace, ring };
  });
}
