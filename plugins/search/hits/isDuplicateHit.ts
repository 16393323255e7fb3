import { utils } from '@kovraCore';
import { hasPlace, type SearchResultRecord } from './SearchResultRecord';

const idFields = { station: 'stationId', webcam: 'webcamId', airport: 'icao' } as const;

const readEnds = ({ fromTo }: SearchResultRecord) =>
  JSON.stringify(fromTo?.map(({ lat, lon }) => [lat, lon]));

/** Whether a hit repeats one that is in the list already. */
export function isDuplicateHit(hit: SearchResultRecord, kept: readonly SearchResultRecord[]): boolean {
  if (Object.hasOwn(idFields, hit.type)) {
    const field = idFields[hit.type as keyof typeof idFields];
    return kept.some((other) => String(other[field]) === String(hit[field]));
  }
  // A route has the place of its first airport, and is none of the things there.
  const isRoute = hit.type === 'route';
  const alike = kept.filter(({ type }) => (type === 'route') === isRoute);
  if (isRoute) return alike.some((other) => readEnds(other) === readEnds(hit));
  if (!hasPlace(hit)) return false;
  return alike
    .filter(hasPlace)
    .some(
      (other) =>
        (other.lat.toFixed(3) === hit.lat.toFixed(3) && other.lon.toFixed(3) === hit.lon.toFixed(3)) ||
        (other.type === 'fav' && utils.isNear(hit, other)),
    );
}
