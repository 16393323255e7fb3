import { getDefaultPointProduct } from '../catalogue/models';
import * as fetch from '../foundation/network/fetch';
import * as http from '../foundation/network/http';
import { detailDefaults, type ProductIdent } from '../foundation/page/rootScope';
import { store } from '../foundation/settings/store';
import { $ } from '../foundation/utils';
import type { Plugin } from './plugin-classes/Plugin';
import type { OpenParams } from './pluginModules';

/** Whoever asks again takes the answer from the cache, and hears of a failure then. */
const ignoreFailure = (request: Promise<unknown>) => void request.catch(() => {});

export function prefetchRadar(params?: OpenParams): OpenParams | undefined {
  for (const request of [fetch.getRadarInfo, fetch.getSatelliteCompositeInfo]) ignoreFailure(request());
  // The archive is opened later, if at all.
  for (const request of [fetch.getRadarArchiveInfo, fetch.getSatelliteArchiveRangeInfo]) {
    ignoreFailure(request({ priority: 'low' }));
  }
  return params;
}

/** Asks for the forecast while the screen still loads, unless the user's own view may need another one. */
export function preloadForecast(params?: OpenParams): OpenParams | undefined {
  if (!params || store.get('detailDefaultEnabled') || store.get('detailRememberLast')) return params;
  const request = {
    lat: params.lat as number,
    lon: params.lon as number,
    display: (params.display as string | undefined) ?? detailDefaults.pointFcstDisplay,
    model: (params.product as ProductIdent | undefined) ?? getDefaultPointProduct(),
    step: 3,
    days: 7,
  };
  const promise = fetch.getDetailPointForecastData(request);
  ignoreFailure(promise);
  // The screen asks for them again and finds them in the cache.
  if (request.display === 'table') ignoreFailure(fetch.getCapAlertsSummary(request, 'detail'));
  return { ...params, preloadedData: { ...request, promise } };
}

/** Once its code is there, the screen asks itself. */
export function prefetchStormCount(this: Plugin, params?: OpenParams): OpenParams | undefined {
  if (!this.isLoaded) ignoreFailure(fetch.getHurricanesCount());
  return params;
}

/** Once its code is there, the screen asks itself. */
export function prefetchWebcam(this: Plugin, params?: OpenParams): OpenParams | undefined {
  const id = params?.id as string | undefined;
  if (id && !this.isLoaded && !this.isPending)
    ignoreFailure(http.get(fetch.getWebcamDetailUrl(id, fetch.largeImageSize())));
  return params;
}

/** Phones show their keyboard only for a focus that the tap itself sets. */
export function focusSearchBox(params?: OpenParams): OpenParams | undefined {
  $('[data-ref="mainSearchInput"]')?.focus();
  return params;
}

/** Whoever waits for the answer of a popup gets a refusal if the popup never comes up. */
export function refuseUnlessShown(this: Plugin, params?: OpenParams): OpenParams | undefined {
  const resolve = params?.resolve as ((answer: boolean) => void) | undefined;
  const check = () => setTimeout(() => this.isOpen || resolve?.(false));
  this.load().then(check, check);
  return params;
}
