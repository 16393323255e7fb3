import { fetch, whenDue } from '@kovraCore';
import { pointForecastShape } from '../shared/forecast/create-weather-rendering-data/index';
import {
  dateForecast,
  describeRun,
  isFormerRun,
  isOverdue,
  lookForRuns,
} from '../shared/forecast/model-runs/index';
import type { DetailState } from './DetailState.svelte';

/** Renews a forecast that stays open when there is a newer one, as the map does. Yields what ends that. */
export function followModelRuns(detail: DetailState): () => void {
  async function look() {
    const { renderedDetailParams: shown, weatherTableRenderingData: data } = detail;
    if (!shown || !data) return;
    const { model } = shown;
    if (!(await isFormerRun(model, data.header))) {
      if (detail.detailParams === shown) detail.isOutdated = isOverdue(model);
      return;
    }
    // Asked ahead, so that a server that fails takes nothing away.
    const answer = await fetch
      .getDetailPointForecastData(shown, { shape: pointForecastShape })
      .then(dateForecast, () => undefined);
    if (detail.detailParams !== shown) return;
    detail.isOutdated = !answer;
    // The servers may announce a run before they forecast with it.
    const isNewer = answer && describeRun(model, answer.header) !== describeRun(model, data.header);
    if (isNewer) detail.ask({ ...shown, isRenewal: true });
  }

  const stopLooking = lookForRuns(() => void look());
  const stopInsisting = whenDue(
    () => detail.isOutdated,
    () => void look(),
  );
  return () => {
    stopInsisting();
    stopLooking();
  };
}
