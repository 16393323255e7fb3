import { store } from '@kovraCore';
import { get } from 'svelte/store';
import { expect, test } from 'vitest';
import { detailAvailProducts } from '../shared/forecast/detail-state/index';
import { dropForecast, setDetailLocation } from './detailRequest';

test('a place that is counted on beyond the 180th meridian is shown as what it is, with its regional models', () => {
  setDetailLocation({ lat: 50.1, lon: 374.4, externalOpen: true });
  expect(store.get('detailLocation')).toMatchObject({ lat: 50.1, lon: 14.4 });
  expect(get(detailAvailProducts)).toContain('iconD2');
  dropForecast();
});
