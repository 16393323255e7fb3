import { lifetimes, whenOld, type LatLon } from '@kovraCore';
import { untrack } from 'svelte';
import { NewestRun } from '../../state/latest-load/index';
import type { NearbyParams } from './nearby';

/** For this long an old reading may wait for the one that takes its place. */
const patienceMs = 3000;

/**
 * Loads what is near the place of the caller's params, and again when it has grown old or when that has failed: what
 * shows stays until the new is there. What has come before `validSince` must not pass for the present any more.
 * `forget` runs when the place is left.
 */
export function followPlace(
  getParams: () => NearbyParams | null | undefined,
  load: (place: LatLon, abortSignal: AbortSignal) => Promise<void>,
  forget: () => void,
): { readonly current: LatLon | undefined; readonly validSince: number } {
  const lat = $derived(getParams()?.lat);
  const lon = $derived(getParams()?.lon);
  const place = $derived(lat === undefined || lon === undefined ? undefined : { lat, lon });
  const loads = new NewestRun();
  /** 0 for what is missing. */
  let askedAt = 0;
  let validSince = $state(0);
  const dropOld = () => (validSince = Date.now() - 2 * lifetimes.observation);

  async function ask() {
    if (!place) return;
    askedAt = Date.now();
    const params = getParams();
    const signal = loads.start();
    const timer = setTimeout(dropOld, patienceMs);
    try {
      await load(place, signal);
    } catch {
      if (signal.aborted) return;
      askedAt = 0;
      dropOld();
      // The user has tried again meanwhile.
      if (getParams() !== params) void ask();
    } finally {
      clearTimeout(timer);
    }
  }

  $effect(() => {
    if (!place) return;
    return () => {
      loads.cancel();
      askedAt = 0;
      forget();
    };
  });
  // The same place comes again when the user has tried again.
  $effect(() => {
    if (getParams() && !askedAt) untrack(() => void ask());
  });
  $effect(() =>
    whenOld(
      'observation',
      () => askedAt,
      () => void ask(),
    ),
  );
  return {
    get current() {
      return place;
    },
    get validSince() {
      return validSince;
    },
  };
}
