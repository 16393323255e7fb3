import { fetch, whenOld } from '@kovraCore';
import { toStore } from 'svelte/store';
import { pointForecastShape } from '../shared/forecast/create-weather-rendering-data/index';
import { describeRuns, findRuns, isOverdue, lookForRuns } from '../shared/forecast/model-runs/index';
import type { DetailState } from './DetailState.svelte';

/** Renews a forecast that stays open when there is a newer one, as the map does. Yields what ends that. */
export function followModelRuns(detail: DetailState): () => void {
  let shownRun = '';

  async function look() {
    const shown = detail.renderedDetailParams;
    if (!shown) return;
    if ((await findRuns([shown.model])) === shownRun) {
      const isOutdated = await isOverdue(shown.model);
      if (detail.detailParams === shown) detail.isOutdated = isOutdated;
      return;
    }
    // Asked ahead, so that a server that fails takes nothing away.
    const isThere = await fetch.getDetailPointForecastData(shown, { shape: pointForecastShape }).then(
      () => true,
      () => false,
    );
    if (detail.detailParams !== shown) return;
    detail.isOutdated = !isThere;
    if (isThere) detail.ask({ ...shown, isRenewal: true });
  }

  const stopNoting = toStore(() => detail.renderedDetailParams).subscribe((shown) => {
    if (shown) shownRun = describeRuns([shown.model]);
  });
  const stopLooking = lookForRuns(() => void look());
  const stopInsisting = whenOld(
    'answer',
    () => (detail.isOutdated ? 0 : Infinity),
    () => void look(),
  );
  return () => {
    stopInsisting();
    stopNoting();
    stopLooking();
  };
}
