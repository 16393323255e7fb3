/*
 * Gathers the names a map tile shows. Countries and waters are picked by zoom and cities by the
 * tile's area; each becomes a row with an estimated width, and a last filter keeps the rows whose
 * projected point lies in the tile. Rows carry longitude before latitude, while the place tables
 * and projectPlace put latitude first.
 */
import { findCitiesIn, type City } from './cities';
import { countryZooms, getPlaces, translateCity, translateCountry } from './places';
import { findTileArea, projectPlace } from './projection';

/** Identifier, text, classes, longitude, latitude, width in pixels. */
export type LabelRow = [string, string, string, number, number, number];

const labelZooms = { first: 3, last: 11 };

/**
 * An estimate without any font: four Latin letters at 7 give 28 + 12 = 40. Characters beyond
 * U+2E80, such as Chinese or Japanese ones, count 1.8 times as wide.
 */
function measureWidth(text: string, perCharacter: number): number {
  let width = 0;
  for (const character of text) width += character > '\u2e80' ? perCharacter * 1.8 : perCharacter;
  return Math.round(width) + 12;
}

/**
 * The limits are exclusive, so exactly 200,000 people still give city-3; a capital gets city-1 at
 * any size.
 */
function findClass(population: number, isCapital: boolean): string {
  if (isCapital || population > 1e6) return 'city-1';
  if (population > 2e5) return 'city-2';
  return population > 3e4 ? 'city-3' : 'city-4';
}

function describeCity(city: City, language: string): LabelRow {
  const { lat, lon } = city;
  const name = translateCity(city.name, language);
  const kind = findClass(city.population, city.isCapital);
  return [`${lat}/${lon}`, name, kind, lon, lat, measureWidth(name, 7)];
}

/** Names of countries and waters at a zoom. */
function listLands(language: string, zoom: number): LabelRow[] {
  const { countries, waters } = getPlaces();
  const shownCountries = countries.flatMap(([code, rank, lat, lon]): LabelRow[] => {
    const firstZoom = countryZooms[rank]!;
    // A country shows for three zooms: rank 1 from 3 to 5, rank 3 from 6 to 8.
    if (zoom < firstZoom || zoom > firstZoom + 2) return [];
    const name = translateCountry(code, language);
    return [[code, name, `country-${rank}`, lon, lat, measureWidth(name, 9)]];
  });
  const shownWaters = waters.flatMap(([kind, firstZoom, lastZoom, lat, lon, names], i): LabelRow[] => {
    if (zoom < firstZoom || zoom > lastZoom) return [];
    const name = names[language] ?? names.en!;
    const classes = kind === 'ocean' ? 'ocean seawater' : kind === 'sea' ? 'sea seawater' : kind;
    // The index counts all waters, hidden ones too, so an identifier stays the same from zoom to
    // zoom.
    return [[`water-${i}`, name, classes, lon, lat, measureWidth(name, 8)]];
  });
  return [...shownCountries, ...shownWaters];
}

/** The names that a tile shows. */
export function findLabels(language: string, z: number, x: number, y: number): LabelRow[] {
  if (z < labelZooms.first || z > labelZooms.last) return [];
  const tile = { z, x, y };
  const cities = findCitiesIn(findTileArea(tile), z).sort(
    (first, second) => second.population - first.population,
  );
  const rows = [...listLands(language, z), ...cities.map((city) => describeCity(city, language))];
  // A name on the border of two tiles belongs to one of them.
  return rows.filter(([, , , lon, lat]) => {
    const [worldX, worldY] = projectPlace(lat, lon);
    // Rounding down gives a border to the tile after it: at zoom 3, longitude 0 projects to 0.5
    // and falls in column 4, not 3.
    return Math.floor(worldX * 2 ** z) === x && Math.floor(worldY * 2 ** z) === y;
  });
}
