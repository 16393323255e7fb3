/*
 * Picks the few stations a list shows, by rank of their type or by distance; unknown types rank
 * lowest.
 */
import { rootScope, utils, type StoreValues } from '@kovraCore';
import type { Observation } from '../shared/places/observation/index';

const ranks: Record<string, number> = { ad: 4, wmo: 3, buoy: 2, ship: 1, dbuoy: 1, madis: 1, pws: 0 };
const rankOf = ({ type }: Observation) => ranks[type] ?? 0;

const shownStations = rootScope.isMobile ? 5 : 8;

/** The first stations in that order, without those that measure neither temperature nor wind. */
export function sortStations(
  order: StoreValues['stationsSort'],
  stations: readonly Observation[],
): Observation[] {
  const isProfessionalFirst = order === 'profi';
  // Filtering makes a new array, so sorting leaves the caller's untouched. Cutting comes last, or
  // better stations further back would be lost.
  return stations
    .filter(({ temp, wind }) => utils.isValidNumber(temp) || utils.isValidNumber(wind))
    .sort((a, b) => (isProfessionalFirst ? rankOf(b) - rankOf(a) : Number(a.dist ?? 0) - Number(b.dist ?? 0)))
    .slice(0, shownStations);
}
