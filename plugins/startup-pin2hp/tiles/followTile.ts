import { askPatiently, type DataKind } from '@kovraCore';
import { onMount } from 'svelte';
import { LatestLoad } from '../../shared/state/latest-load/index';

/** What a tile shows, for as long as it is there: asked for until it comes, and again when it is old. */
export function followTile<Value>(kind: DataKind, load: () => Promise<Value>): LatestLoad<Value> {
  const latest = new LatestLoad<Value>(kind);
  const report = (error: unknown) => {
    console.error('startup-pin2hp: a pinned favourite could not be loaded', error);
    throw error;
  };
  onMount(() => {
    void latest.run((signal) => askPatiently(load, signal).catch(report));
    const stopRenewing = latest.keepFresh();
    return () => {
      stopRenewing();
      latest.cancel();
    };
  });
  return latest;
}
