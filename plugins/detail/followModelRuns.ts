import { Calendar, fetch, onReturn, products, utils, type PointProductIdent } from '@kovraCore';
import { toStore } from 'svelte/store';
import { pointForecastShape } from '../shared/forecast/create-weather-rendering-data/index';
import type { DetailState } from './DetailState.svelte';

const intervalMs = 30 * utils.tsMinute;
/** Nobody waits for it, and the network may need time to wake up with the device. */
const patienceMs = utils.tsMinute;

/** What a forecast that is asked for now is made of; its first day is the present one. */
function describeRun(model: PointProductIdent): string {
  const { ref, update } = products[model].usedMinifest ?? {};
  return [ref, update, Calendar.getMidnight().getTime()].join();
}

/** Renews a forecast that stays open when there is a newer one, as the map does. Yields what ends that. */
export function followModelRuns(detail: DetailState): () => void {
  let shownRun = '';

  async function look() {
    const shown = detail.renderedDetailParams;
    if (!shown) return;
    await products[shown.model].getCalendar(patienceMs).catch(() => undefined);
    if (describeRun(shown.model) === shownRun) return;
    // Asked ahead, so that a server that fails takes nothing away.
    const isThere = await fetch.getDetailPointForecastData(shown, { shape: pointForecastShape }).then(
      () => true,
      () => false,
    );
    if (isThere && detail.renderedDetailParams === shown) detail.ask({ ...shown, isRenewal: true });
  }

  const stop = toStore(() => detail.renderedDetailParams).subscribe((shown) => {
    if (shown) shownRun = describeRun(shown.model);
  });
  const timer = setInterval(look, intervalMs);
  const stopListening = onReturn(() => void look());
  return () => {
    stop();
    clearInterval(timer);
    stopListening();
  };
}
