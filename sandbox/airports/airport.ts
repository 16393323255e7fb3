import { getPlaces } from '../maps/places';
import { findSite, type Site } from '../stations/sites';

/** Names, codes and places are real; what an airport has and reports is made up. */
export interface Airport extends Site {
  icao: string;
  iata: string;
  town: string;
  isLarge: boolean;
  isHeliport: boolean;
  hasMetar: boolean;
  hasTaf: boolean;
  hasNotams: boolean;
  /** A whole number of its own, for what is dealt by chance. */
  seed: number;
}

let rows: Map<string, ReturnType<typeof getPlaces>['airports'][number]> | undefined;

/** The airport of a site of the kind `ad`. */
export function toAirport(site: Site): Airport {
  rows ??= new Map(getPlaces().airports.map((row) => [`ad-${row[0]}`, row]));
  const [icao, name, , , , , large, iata, town] = rows.get(site.id)!;
  const { chance } = site;
  const isLarge = large === 1;
  const isMinor = !isLarge && !name.includes('International');
  const isHeliport = isMinor && chance > 0.9 && chance <= 0.96;
  const hasMetar = !isMinor || chance <= 0.9 || (chance > 0.95 && chance <= 0.97);
  return {
    ...site,
    icao,
    iata,
    town,
    isLarge,
    isHeliport,
    hasMetar,
    hasTaf: !isMinor || chance <= 0.8,
    hasNotams: !isMinor || chance > 0.15,
    seed: Math.floor(chance * 2 ** 31),
  };
}

export function findAirport(icao: string): Airport | undefined {
  const site = findSite('stations', `ad-${icao.toUpperCase()}`);
  return site && toAirport(site);
}
