/*
 * Describes what an alert on a dashboard must hold, and leads from it to the forecast of its
 * place. `followAlertForecast` keeps the short one loaded while a component lives, and
 * `openAlertForecast` asks for the detailed one by a broadcast.
 */
import { broadcast, products } from '@kovraCore';
import { untrack } from 'svelte';
import * as v from 'valibot';
import { loadForecastFragment } from '../../../shared/forecast/forecast-fragment/index';
import { lenient } from '../../../shared/state/answer-shapes/index';
import { LatestLoad } from '../../../shared/state/latest-load/index';
import { logItemEvent } from '../contract';
import { placeFields } from '../fieldShapes';

export const sharedAlertShape = v.object({
  ...placeFields,
  locationName: lenient(v.string()),
  conditions: v.array(v.looseObject({ type: v.string() })),
  /** Becomes a part of the forecast's path. */
  model: lenient(v.picklist(Object.keys(products))),
  hasCustomDescription: lenient(v.boolean()),
  suspended: lenient(v.boolean()),
});

export type SharedAlert = v.InferOutput<typeof sharedAlertShape>;

type Forecast = Awaited<ReturnType<typeof loadForecastFragment>>;

/** For the component that is being created: the short forecast of the place that the alert watches. */
export function followAlertForecast(readAlert: () => SharedAlert): LatestLoad<Forecast> {
  const forecast = new LatestLoad<Forecast>();
  // Three separate values, so a new alert object with the same place and model loads nothing
  // again.
  const { lat, lon, model } = $derived(readAlert());
  const load = () => void forecast.run(() => loadForecastFragment({ lat, lon, source: 'alerts' }, { model }));
  $effect(() => {
    void [lat, lon, model];
    // Only the values named above restart this effect, not what the load itself reads. The cleanup
    // cancels a run before the next one, and when the component goes.
    untrack(load);
    return forecast.cancel;
  });
  $effect(() => forecast.keepFresh());
  return forecast;
}

export function openAlertForecast(
  { lat, lon, locationName, model }: SharedAlert,
  timestamps: number[],
): void {
  const params = { lat, lon, name: locationName, timestamps, source: 'alerts-page' };
  // An alert without a model sends no `product` key at all.
  broadcast.emit('rqstOpen', 'detail', model ? { ...params, product: model } : params);
  logItemEvent('applied', 'alert');
}
