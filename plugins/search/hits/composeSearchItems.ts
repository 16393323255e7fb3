/*
 * Merges the storms, the menu, the device's own hits and the service's answer into the rows of the
 * list, in that order. composeSearchItems lifts an airport whose code was typed above the other
 * local hits, cuts those by the length of the text and drops service hits that repeat them. Texts,
 * icons and keys are added last, only to the rows that remain.
 */
import { trans, utils } from '@kovraCore';
import { getDistance } from '../../shared/places/get-distance/index';
import { describeHit } from './describeHit';
import { findStormHits } from './findMenuHits';
import { isDuplicateHit } from './isDuplicateHit';
import type { SearchFilter } from './searchFilters';
import { listLength, type RemoteHits, type Storm } from './searchRequests';
import { hasPlace, type ListedHit, type SearchResultRecord } from './SearchResultRecord';

interface Sources {
  local: SearchResultRecord[];
  remote: RemoteHits;
  menu: SearchResultRecord[];
  storms: readonly Storm[];
}

const boundaryTypes = ['country', 'state', 'province', 'region', 'county', 'island', 'archipelago'];

/**
 * Never starts again, so the same hit gets a new key each time a list is composed.
 */
let listKey = 0;

/** The more is typed, the less room have recents and favourites. */
const countLocalRows = ({ length }: string) => [listLength, 9, 5][length] ?? (length <= listLength ? 2 : 0);

function findRoute(text: string, [from, to]: SearchResultRecord[]): SearchResultRecord[] {
  if (!from || !to || !hasPlace(from) || !hasPlace(to)) return [];
  const words = text.toUpperCase().split(/\s+/);
  // Each end bears the short code if that was typed in its place, else the long one: "prg loww"
  // gives PRG and LOWW.
  const [start, end] = [from, to].map(({ iata, icao }, index) => (words[index] === iata ? iata : icao));
  const title = utils.template(trans.t.SEARCH_HIT_ROUTE, { from: start ?? '', to: end ?? '' });
  const distance = getDistance(from, to);
  return [{ type: 'route', title, fromTo: [from, to], distance, lat: from.lat, lon: from.lon }];
}

/** The airport whose code was typed. Of the service's hits only the best: three letters may begin a name, too. */
function findTypedAirport(text: string, local: SearchResultRecord[], hits: SearchResultRecord[]) {
  // An airport without a short code may have an empty one.
  if (!text) return undefined;
  const code = text.toUpperCase();
  return [...local, ...hits.slice(0, 1)].find(
    ({ type, icao, iata }) => /^(air|heli)port$/.test(type) && (icao === code || iata === code),
  );
}

/** One list of all sources, without what repeats. */
export function composeSearchItems(text: string, filter: SearchFilter, sources: Sources): ListedHit[] {
  const { hits, isRoute } = sources.remote;
  const typed = findTypedAirport(text, sources.local, hits);
  const others = sources.local.filter((hit) => hit !== typed);
  // The typed airport comes on top of the count: no text leaves 13 others, one letter 9, two 5,
  // three to thirteen 2.
  const local = [...(typed ? [typed] : []), ...others.slice(0, countLocalRows(text))];
  const remote = [...(isRoute ? findRoute(text, hits) : []), ...hits];
  const ofMenu = [...findStormHits(text, filter, sources.storms), ...sources.menu];
  // Compared with the local rows that are shown, so a recent that was cut off may still come from
  // the service.
  return [...ofMenu, ...local, ...remote.filter((hit) => !isDuplicateHit(hit, local))]
    .slice(0, listLength)
    .map((hit) => ({
      ...hit,
      ...describeHit(hit, filter),
      boundaryType: hit.bounds !== undefined && boundaryTypes.includes(hit.type),
      listKey: ++listKey,
    }));
}
