import { authParams, fetch as requests, http, products, showLayerTime, store, utils } from '@kovraCore';
import { toStore } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { setFaults } from '../../tests/support/sandboxUser';
import type { DetailParams } from './DetailParams';
import { setDetailLocation } from './detailRequest';
import { DetailState } from './DetailState.svelte';
import { followModelRuns } from './followModelRuns';
import { describeForecast, openDetail } from './openDetail';

test('a place that is counted on beyond the 180th meridian is shown as what it is, with its regional models', () => {
  const detail = new DetailState();
  setDetailLocation(detail, { lat: 50.1, lon: 374.4, externalOpen: true });
  expect(store.get('detailLocation')).toMatchObject({ lat: 50.1, lon: 14.4 });
  expect(detail.detailAvailProducts).toContain('iconD2');
  store.set('detailLocation', null);
});

test.each([{ source: 'url', display: 'waves' } as const, { source: 'alerts-page' }])(
  'the model of waves that $source names shows, and no other one',
  (asked) => {
    const detail = new DetailState();
    openDetail(detail, { lat: 48.65, lon: -2, product: 'gfsWaves', ...asked }, false);
    expect([detail.detailDisplay, detail.detailProduct]).toEqual(['waves', 'gfsWaves']);
    store.set('detailLocation', null);
  },
);

test('whoever taps a tide station beside an open forecast sees its tides', () => {
  const detail = new DetailState();
  openDetail(detail, { lat: 50.1, lon: 14.4 }, false);
  expect(detail.detailDisplay).toBe('table');
  openDetail(detail, { lat: 48.65, lon: -2, id: 'tide-7', poiType: 'tide', source: 'picker-mobile' }, true);
  expect(detail.detailDisplay).toBe('waves');
  expect(store.get('detailLocation')).toMatchObject({ tideStationId: 'tide-7' });
  store.set('detailLocation', null);
});

test('a forecast that comes back over the radar stands at the newest picture, as the map does', async () => {
  await store.set('product', 'radar');
  showLayerTime(Date.now() - 5 * utils.tsHour);
  const detail = new DetailState();
  openDetail(detail, { lat: 50.1, lon: 14.4 }, false);
  const left = describeForecast(detail)!;
  showLayerTime(Date.now());
  openDetail(detail, left, false);
  expect(detail.detailTimestamp).toBe(store.get('timestamp'));
  store.set('detailLocation', null);
  await store.set('product', 'ecmwf');
});

test('a forecast that stays open is renewed with a newer run, as soon as the servers give it', async () => {
  authParams.init();
  http.init();
  requests.init(products);
  const { ecmwf } = products;
  await ecmwf.getCalendar();
  const { ref: refTime, update } = ecmwf.usedMinifest!;
  const header = { refTime, update, askedAt: Date.now() };
  const view = { display: 'table', model: 'ecmwf', rows: [], days: 7, step: 3, extended: false } as const;
  const shown: DetailParams = { ...view, rows: [], lat: 50.1, lon: 14.4, syncCounter: 0 };
  const detail = new DetailState();
  detail.detailParams = shown;
  detail.shown = { params: shown, data: { header } as never };
  const renewals: DetailParams[] = [];
  const stopNoting = toStore(() => detail.detailParams).subscribe((params) => {
    if (params?.isRenewal) renewals.push(params);
  });
  const stop = followModelRuns(detail);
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
  await vi.waitUntil(() => countRequests() > 0);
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
