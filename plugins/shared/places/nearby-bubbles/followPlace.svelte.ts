import { onReturn, type LatLon } from '@kovraCore';
import type { NearbyParams } from './nearby';

/** The place of the caller's params. After a failed load it comes anew with the next ones, or when the user returns. */
export function followPlace(getParams: () => NearbyParams | null | undefined) {
  let latest: LatLon | undefined;
  let hasFailed = false;
  let returns = $state(0);
  $effect(() => onReturn(() => (returns += Number(hasFailed))));
  const place = $derived.by(() => {
    void returns;
    const params = getParams();
    if (hasFailed || params?.lat !== latest?.lat || params?.lon !== latest?.lon) {
      latest = params ? { lat: params.lat, lon: params.lon } : undefined;
    }
    hasFailed = false;
    return latest;
  });
  return {
    get current() {
      return place;
    },
    fail() {
      hasFailed = true;
    },
  };
}
