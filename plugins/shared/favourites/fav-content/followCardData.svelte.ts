import { broadcast, errors } from '@kovraCore';
import { onMount, untrack } from 'svelte';
import { LatestLoad } from '../../state/latest-load/index';
import type { ReportCard } from './cardProps';

/**
 * Loads what a card shows when it is mounted, past the cache whenever all cards are to be renewed, and quietly once it
 * has grown old.
 */
export function followCardData<Data>(
  moduleTag: string,
  load: (options: { cache: boolean }) => Promise<Data>,
  report: ReportCard,
): LatestLoad<Data> {
  const data = new LatestLoad<Data>();
  /** Somebody has asked for a newer value than the one that shows. */
  let isAwaited = false;

  function run(cache: boolean) {
    isAwaited = true;
    report('loading');
    const loadOrLog = () =>
      load({ cache }).catch((error: unknown) => {
        errors.logError(moduleTag, 'Error rendering item', error);
        throw error;
      });
    void data.run(loadOrLog, { keep: true });
  }

  onMount(() => {
    run(true);
    const listener = broadcast.on('reloadFavs', () => run(false));
    const stopRenewing = data.keepFresh();
    return () => {
      broadcast.off(listener);
      stopRenewing();
      data.cancel();
    };
  });
  function tell() {
    isAwaited &&= data.isOutdated;
    // One renewal that fails quietly makes nothing old.
    const hasFailed = data.status === 'failed' || (data.isOutdated && (isAwaited || data.isOld));
    report(hasFailed ? 'error' : 'ok', data);
  }
  $effect(() => {
    if (!data.isAsking) untrack(tell);
  });
  return data;
}
