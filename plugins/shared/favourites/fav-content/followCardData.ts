import { broadcast, errors } from '@kovraCore';
import { onMount } from 'svelte';
import { LatestLoad } from '../../state/latest-load/index';
import type { CardStatus } from './cardProps';

/**
 * Loads what a card shows when it is mounted, past the cache whenever all cards are to be renewed, and quietly once it
 * has grown old.
 */
export function followCardData<Data>(
  moduleTag: string,
  load: (options: { cache: boolean }) => Promise<Data>,
  report: (status: CardStatus) => void,
): LatestLoad<Data> {
  const data = new LatestLoad<Data>();

  async function run(cache: boolean) {
    report('loading');
    const loadOrLog = () =>
      load({ cache }).catch((error: unknown) => {
        errors.logError(moduleTag, 'Error rendering item', error);
        throw error;
      });
    if (await data.run(loadOrLog, { keep: true })) report(data.status === 'failed' || data.isOutdated ? 'error' : 'ok');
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
