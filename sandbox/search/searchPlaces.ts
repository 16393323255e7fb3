import MiniSearch from 'minisearch';
import { translateCountry, translateRegion } from '../maps/places';
import { measureDistanceKm } from '../maps/projection';
import { getTitle, listEntries, type Entry } from './listEntries';

export interface Query {
  text: string;
  /** Where the user is. */
  near: { lat: number; lon: number };
  language: string;
  /** Every type without it. */
  types?: string[];
  size: number;
}

/** Letters that are no plain one with an accent. */
const plainLetters: Record<string, string> = { ß: 'ss', ø: 'o', ł: 'l', đ: 'd', æ: 'ae', œ: 'oe', ı: 'i' };

/** The words of a text, without case and accents. */
const splitWords = (text: string): string[] =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f'’‘]/g, '')
    .replace(/[ßøłđæœı]/g, (letter) => plainLetters[letter]!)
    .match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];

const toPlain = (name: string) => splitWords(name).join(' ');

/**
 * The entries that have a word with one beginning. An index of the whole world would take many seconds to build
 * and much memory; a shelf's is built in a moment, when it is first asked for.
 */
interface Shelf {
  entries: Entry[];
}

const shelfLetters = 2;

let shelves: Map<string, Shelf> | undefined;

function fillShelves(): Map<string, Shelf> {
  const filled = new Map<string, Shelf>();
  for (const entry of listEntries()) {
    for (const word of splitWords([...entry.names, ...(entry.codes ?? [])].join(' '))) {
      const label = word.slice(0, shelfLetters);
      const shelf = filled.get(label);
      if (!shelf) filled.set(label, { entries: [entry] });
      else if (shelf.entries.at(-1) !== entry) shelf.entries.push(entry);
    }
  }
  return filled;
}

/** Takes some seconds, which else the first search has to wait. */
export const prepareSearch = () => (shelves ??= fillShelves());

function findShelf(words: string[]): Shelf | undefined {
  const word = words.find(({ length }) => length >= shelfLetters) ?? words[0] ?? '';
  return prepareSearch().get(word.slice(0, shelfLetters));
}

function buildIndex(entries: Entry[]): MiniSearch {
  const index = new MiniSearch({ fields: ['names', 'where'], tokenize: splitWords });
  index.addAll(
    entries.map(({ names, codes = [], countryCode, regionCode }, id) => ({
      id,
      names: [...names, ...codes].join(' '),
      where: [
        countryCode && translateCountry(countryCode, 'en'),
        regionCode && translateRegion(regionCode, 'en'),
      ].join(' '),
    })),
  );
  return index;
}

const indexes = new Map<Shelf, MiniSearch>();
const keptIndexes = 8;

function getIndex(shelf: Shelf): MiniSearch {
  const index = indexes.get(shelf) ?? buildIndex(shelf.entries);
  indexes.delete(shelf);
  indexes.set(shelf, index);
  if (indexes.size > keptIndexes) indexes.delete(indexes.keys().next().value!);
  return index;
}

/** A code or a whole name counts most, then a name's beginning, then a word inside it; other languages' least. */
function rateMatch(entry: Entry, { text, language }: Query, wanted: string): number {
  const { names, codes } = entry;
  // Three small letters are the beginning of a name more often than an airport's code.
  if (codes?.includes(text.toUpperCase())) return /^[a-z]{3}$/i.test(text) && /[a-z]/.test(text) ? 2.5 : 5;
  const common = [getTitle(entry, language), ...names.slice(0, 2)].map(toPlain);
  if (common.includes(wanted)) return 2.5;
  // The rest of the text says where it lies.
  if (common.some((name) => wanted.startsWith(`${name} `))) return 2;
  if (common.some((name) => name.startsWith(wanted))) return 1;
  if (common.some((name) => name.includes(` ${wanted}`))) return 0;
  return names.some((name) => toPlain(name) === wanted) ? 2 : -3;
}

/** A region that is named after one of the towns found would look like that town once more. */
function dropNamesakes(entries: Entry[], language: string): Entry[] {
  const toKey = (entry: Entry) => `${entry.countryCode} ${toPlain(getTitle(entry, language))}`;
  const towns = new Set(entries.filter(({ type }) => type === 'city').map(toKey));
  return entries.filter((entry) => entry.type !== 'state' || !towns.has(toKey(entry)));
}

/** The share of a word's letters that may be others. Another sign of Chinese writing makes another name. */
const toleratedShare = (word: string): number | false => !/\p{Script=Han}/u.test(word) && 0.2;

/** What is named like the text, the best first: by how well it matches, its size and its nearness. */
export function searchPlaces(query: Query): Entry[] {
  const { text, near, language, types, size } = query;
  const words = splitWords(text);
  const shelf = findShelf(words);
  if (!shelf) return [];
  const index = getIndex(shelf);
  const search = (fuzzy: typeof toleratedShare | false) =>
    index
      .search(text, { prefix: true, combineWith: 'AND', fuzzy })
      .filter(({ match }) => Object.values(match).flat().includes('names'))
      .map(({ id }) => shelf.entries[id as number]!)
      .filter(({ type, isSecondary }) => (types ? types.includes(type) : !isSecondary));

  const exact = search(false);
  const wanted = words.join(' ');
  const best = (exact.length ? exact : search(toleratedShare))
    .map((entry) => {
      const km = measureDistanceKm(near.lat, near.lon, entry.lat, entry.lon);
      return { entry, score: rateMatch(entry, query, wanted) + entry.weight - 0.7 * Math.log10(km + 30) };
    })
    .sort((first, second) => second.score - first.score)
    .slice(0, 2 * size)
    .map(({ entry }) => entry);
  return dropNamesakes(best, language).slice(0, size);
}

/** The airport or heliport with an ICAO or IATA code. */
export const findAirport = (code: string): Entry | undefined =>
  findShelf(splitWords(code))?.entries.find(
    ({ type, codes }) => type !== 'station' && codes?.includes(code.toUpperCase()),
  );
