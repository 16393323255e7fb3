/*
 * Answers a typed text by trying its meanings in turn: a point, a route between two airports, then
 * names of places. The first that fits decides the type in the header, and the entries are
 * described in the language of the request. Nothing is kept between requests.
 */
import { readLanguage, readPlace, RequestError, type Role } from '../../../server/routes';
import { describeEntry, type Entry } from '../../../search/listEntries';
import { readCoordinates } from '../../../search/readCoordinates';
import { findAirport, searchPlaces } from '../../../search/searchPlaces';

const usualSize = 13;
const largestSize = 50;
const longestText = 200;

/** Finds places and sites by name, airports by code, and reads typed coordinates. */
export const search: Role = () => ({
  'GET /search/v4.1/:lat/:lon/:text': (request) => {
    const { params, query } = request;
    const near = readPlace(request);
    const text = params.text!.trim();
    if (text.length > longestText) throw new RequestError(400, `Expected at most ${longestText} characters`);
    const language = readLanguage(query.get('lang'));
    const types = query.get('types')?.split(',');
    // A missing, zero or unreadable size becomes 13; -5 becomes 1 and 500 becomes 50.
    const size = Math.min(Math.max(Number(query.get('size')) || usualSize, 1), largestSize);

    const answer = (type: string, data: unknown[]) => ({ body: { header: { type }, data } });
    const describe = (entry: Entry) => describeEntry(entry, language);

    // Whoever names types wants sites, so coordinates are not tried then.
    const point = !types && readCoordinates(text);
    if (point) return answer('coordinates', [{ type: 'coordinates', ...point }]);

    const found = searchPlaces({ text, near, language, types, size });
    const codes = /^([a-z]{3,4})\s+([a-z]{3,4})$/i.exec(text)?.slice(1) ?? [];
    // A code without an airport drops out, which leaves fewer than two ends and so no route.
    const ends = codes.flatMap((code) => findAirport(code) ?? []);
    // "San Jos" is two codes too; capitals tell what is meant.
    const isRoute =
      ends.length === 2 && ends[0] !== ends[1] && (!found.length || text === text.toUpperCase());
    // With types that leave out airports, even "LAX JFK" stays a search for places.
    if (isRoute && (!types || types.includes('airport'))) return answer('2airports', ends.map(describe));
    return answer('places', found.map(describe));
  },
});
