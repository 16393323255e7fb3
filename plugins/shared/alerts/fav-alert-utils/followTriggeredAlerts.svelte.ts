import { trans } from '@kovraCore';
import { onMount } from 'svelte';
import { LatestLoad } from '../../state/latest-load/index';
import { countTriggeredAlerts, lacksTimes, type TriggeredCount } from './alertStatus';

/** How many of the user's alerts are triggered, for as long as the component is there that is being created. */
export function followTriggeredAlerts(isWanted = () => true) {
  const load = new LatestLoad<TriggeredCount>('answer', ({ isWhole }) => isWhole);
  onMount(() => {
    if (!isWanted()) return undefined;
    void load.run(() => countTriggeredAlerts(load.value));
    const stopRenewing = load.keepFresh();
    return () => {
      stopRenewing();
      load.cancel();
    };
  });
  return {
    /** Nothing until all have been checked. */
    get count(): number | undefined {
      return load.value?.isWhole ? load.value.count : undefined;
    },
    /**
     * What a badge says: `!` where nobody knows whether any is triggered. Whoever has none, as far as this device was told,
     * is not alarmed whenever the line is down.
     */
    get badge(): number | '!' | undefined {
      const isUnknown = load.status === 'failed' || lacksTimes(load.value);
      return load.value?.count || (isUnknown ? '!' : undefined);
    },
    /** What the `!` means. */
    get label(): string | undefined {
      return this.badge === '!' ? trans.t.ALERTS_UNCHECKED : undefined;
    },
  };
}
