import { countryZooms, getPlaces, projectPlace, translateCity, translateCountry, type City } from './places';

/** Identifier, text, classes, longitude, latitude, width in pixels. */
export type LabelRow = [string, string, string, number, number, number];

export const labelZooms = { first: 3, last: 11 };

function measureWidth(text: string, perCharacter: number): number {
  let width = 0;
  for (const character of text) width += character > '\u2e80' ? perCharacter * 1.8 : perCharacter;
  return Math.round(width) + 12;
}

function findClass(population: number, isCapital: boolean): string {
  if (isCapital || population > 1e6) return 'city-1';
  if (population > 2e5) return 'city-2';
  return population > 3e4 ? 'city-3' : 'city-4';
}

interface Label {
  x: number;
  y: number;
  firstZoom: number;
  lastZoom: number;
  describe: (language: string) => LabelRow;
}

function describeCity(city: City, language: string): LabelRow {
  const { lat, lon } = city;
  const name = translateCity(city.name, language);
  const kind = findClass(city.population, city.isCapital);
  return [`${lat}/${lon}`, name, kind, lon, lat, measureWidth(name, 7)];
}

let labelsByTile: Map<string, Label[]> | undefined;

/** All labels by the tile of the first zoom they lie in. */
function getLabels(): Map<string, Label[]> {
  if (labelsByTile) return labelsByTile;
  const labels = (labelsByTile = new Map<string, Label[]>());
  const add = (
    [lat, lon]: [number, number],
    [firstZoom, lastZoom]: [number, number],
    describe: Label['describe'],
  ) => {
    const [x, y] = projectPlace(lat, lon);
    const count = 2 ** labelZooms.first;
    const key = `${Math.floor(x * count)}/${Math.floor(y * count)}`;
    const label = { x, y, firstZoom, lastZoom, describe };
    if (labels.has(key)) labels.get(key)!.push(label);
    else labels.set(key, [label]);
  };
  const { cities, countries, waters } = getPlaces();
  for (const [code, rank, lat, lon] of countries) {
    add([lat, lon], [countryZooms[rank]!, countryZooms[rank]! + 2], (language) => {
      const name = translateCountry(code, language);
      return [code, name, `country-${rank}`, lon, lat, measureWidth(name, 9)];
    });
  }
  waters.forEach(([kind, firstZoom, lastZoom, lat, lon, names], i) => {
    const classes = kind === 'ocean' ? 'ocean seawater' : kind === 'sea' ? 'sea seawater' : kind;
    add([lat, lon], [firstZoom, lastZoom], (language) => {
      const name = names[language] ?? names.en!;
      return [`water-${i}`, name, classes, lon, lat, measureWidth(name, 8)];
    });
  });
  for (const city of cities) {
    if (!city.labelZoom) continue;
    add([city.lat, city.lon], [city.labelZoom, Infinity], (language) => describeCity(city, language));
  }
  return labels;
}

/** The names that a tile shows. */
export function findLabels(language: string, z: number, x: number, y: number): LabelRow[] {
  if (z < labelZooms.first || z > labelZooms.last) return [];
  const count = 2 ** z;
  const shift = z - labelZooms.first;
  const group = getLabels().get(`${x >> shift}/${y >> shift}`) ?? [];
  return group
    .filter(
      (label) =>
        z >= label.firstZoom &&
        z <= label.lastZoom &&
        Math.floor(label.x * count) === x &&
        Math.floor(label.y * count) === y,
    )
    .map(({ describe }) => describe(language));
}
