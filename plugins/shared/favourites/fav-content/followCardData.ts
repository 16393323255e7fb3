import { broadcast, errors } from '@kovraCore';
import { onMount } from 'svelte';
import { LatestLoad, type Retryable } from '../../state/latest-load/index';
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

  const card: Retryable = {
    get isOutdated() {
      return data.isOutdated;
    },
    get isAsking() {
      return data.isAsking;
    },
    retry: async () => {
      if (await data.retry()) tell();
    },
  };
  const tell = () => report(data.status === 'failed' || data.isOutdated ? 'error' : 'ok', card);

  async function run(cache: boolean) {
    report('loading');
    const loadOrLog = () =>
      load({ cache }).catch((error: unknown) => {
        errors.logError(moduleTag, 'Error rendering item', error);
        throw error;
      });
    if (await data.run(loadOrLog, { keep: true })) tell();
  }

  onMount(() => {
    void run(true);
    const listener = broadcast.on('reloadFavs', () => void run(false));
    const stopRenewing = data.keepFresh();
    return () => {
      broadcast.off(listener);
      stopRenewing();
      data.cancel();
    };
  });
  return data;
}
