import { authParams, fetch as requests, http, products, store, utils } from '@kovraCore';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { setFaults } from '../../tests/support/sandboxUser';
import {
  detailAvailProducts,
  detailDisplay,
  detailParams,
  detailProduct,
  renderedDetailParams,
  type DetailParams,
} from '../shared/forecast/detail-state/index';
import { dropForecast, setDetailLocation } from './detailRequest';
import { followModelRuns } from './followModelRuns';
import { openDetail } from './openDetail';

test('a place that is counted on beyond the 180th meridian is shown as what it is, with its regional models', () => {
  setDetailLocation({ lat: 50.1, lon: 374.4, externalOpen: true });
  expect(store.get('detailLocation')).toMatchObject({ lat: 50.1, lon: 14.4 });
  expect(get(detailAvailProducts)).toContain('iconD2');
  dropForecast();
});

test.each([{ source: 'url', display: 'waves' } as const, { source: 'alerts-page' }])(
  'the model of waves that $source names shows, and no other one',
  (asked) => {
    openDetail({ lat: 48.65, lon: -2, product: 'gfsWaves', ...asked }, false);
    expect([get(detailDisplay), get(detailProduct)]).toEqual(['waves', 'gfsWaves']);
    dropForecast();
  },
);

test('a forecast that stays open is renewed with a newer run, as soon as the servers give it', async () => {
  authParams.init();
  http.init();
  requests.init(products);
  const { ecmwf } = products;
  await ecmwf.getCalendar();
  const view = { display: 'table', model: 'ecmwf', rows: [], days: 7, step: 3, extended: false } as const;
  const shown: DetailParams = { ...view, rows: [], lat: 50.1, lon: 14.4, syncCounter: 0 };
  renderedDetailParams.set(shown);
  const renewals: DetailParams[] = [];
  const stopNoting = detailParams.subscribe((params) => {
    if (!params) return;
    renewals.push(params);
    // As a load does.
    renderedDetailParams.set(null);
  });
  const stop = followModelRuns();
  const network = vi.spyOn(window, 'fetch');
  const countRequests = () => network.mock.calls.filter(([url]) => String(url).includes('/point/')).length;
  const comeBack = () => store.set('visibility', true, { forceChange: true });

  const newer = {
    ...ecmwf.usedMinifest!,
    ref: new Date(ecmwf.calendar!.refTimeTs + 6 * utils.tsHour).toISOString(),
  };
  const load = vi.spyOn(ecmwf, 'loadMinifest').mockResolvedValue(newer);
  ecmwf.minifestExpirationTime = undefined;
  await setFaults({ fault: 500, path: '/forecast/point/', times: 1 });
  network.mockResolvedValueOnce(Response.json({}));
  comeBack();
  await vi.waitUntil(() => countRequests() === 1);
  await vi.waitFor(() => {
    comeBack();
    expect(renewals).toHaveLength(1);
  });
  expect(renewals).toMatchObject([{ lat: 50.1, lon: 14.4, isRenewal: true }]);
  expect(countRequests()).toBeGreaterThan(2);
  stop();
  stopNoting();
  load.mockRestore();
  network.mockRestore();
});
