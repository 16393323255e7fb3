import { store } from '@kovraCore';
import { expect, test } from 'vitest';
import { addFavourite } from './placeActions';

test('a place that somebody pins before they sign in is pinned afterwards', async () => {
  const place = { lat: 50.08, lon: 14.42, name: 'Prague' };
  await addFavourite(place, true);
  const pinned = { title: 'Prague', pin2homepage: expect.any(Number) };
  expect(store.get('loginAndFinishAction')).toMatchObject({ action: 'addFav', params: pinned });
});
