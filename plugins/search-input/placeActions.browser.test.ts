/*
 * Checks pinning through addFavourite, first signed out, where the wish is stored for after the
 * sign-in, then with a registered user and a real request. The first test needs nobody to be
 * signed in.
 */
import { authParams, http, store, userFavs } from '@kovraCore';
import { expect, test } from 'vitest';
import { registerUser } from '../../tests/support/sandboxUser';
import { addFavourite } from './placeActions';

test('a place that somebody pins before they sign in is pinned afterwards', async () => {
  const place = { lat: 50.08, lon: 14.42, name: 'Prague' };
  await addFavourite(place, true);
  const pinned = { title: 'Prague', pin2homepage: expect.any(Number) };
  expect(store.get('loginAndFinishAction')).toMatchObject({ action: 'addFav', params: pinned });
});

test('a place that another device has made a favourite meanwhile is pinned as it is there', async () => {
  authParams.init();
  http.init();
  await registerUser();
  const place = { lat: 50.08, lon: 14.42 };
  // Posted directly, so that this device has not heard of the favourite.
  await http.post('/users/v1/data/favs', { data: { ...place, type: 'fav', title: 'Home' } });
  await addFavourite({ ...place, name: 'Prague' }, true);
  // Adding it again without a pin must neither duplicate it nor unpin it.
  await addFavourite({ ...place, name: 'Prague' });
  expect(await userFavs.getAll()).toMatchObject([{ title: 'Home', pin2homepage: expect.any(Number) }]);
});
