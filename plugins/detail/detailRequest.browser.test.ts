import { store } from '@kovraCore';
import { get } from 'svelte/store';
import { expect, test } from 'vitest';
import { detailAvailProducts, detailDisplay, detailProduct } from '../shared/forecast/detail-state/index';
import { dropForecast, setDetailLocation } from './detailRequest';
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
