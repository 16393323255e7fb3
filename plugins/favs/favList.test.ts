/*
 * Tests the order and the search of favourites on small records whose title is also their id.
 * Results are compared as joined titles, which checks content and order at once.
 */
import type { userFavs } from '@kovraCore';
import { expect, test } from 'vitest';
import { filterFavs, sortFavs } from './favList';

const make = (title: string, fields = {}) =>
  ({ id: title, type: 'fav', title, lat: 0, lon: 0, ...fields }) as userFavs.FavouriteRecord;
const favs = [
  make('bay'),
  make('Zermatt (VS)'),
  make('Airfield', { type: 'airport', icao: 'LSZB' }),
  make('Alps'),
];
const titles = (list: userFavs.FavouriteRecord[]) => list.map(({ title }) => title).join();

test('the last pinned stand first, then airports, then capitals before small letters', () => {
  expect(titles(sortFavs(favs))).toBe('Airfield,Alps,Zermatt (VS),bay');
  // A pin outweighs the type: 2 stands before 1, and both before the airport.
  const pinned = [make('early', { pin2top: 1 }), make('late', { type: 'webcam', pin2top: 2 })];
  expect(titles(sortFavs([...favs, ...pinned]))).toBe('late,early,Airfield,Alps,Zermatt (VS),bay');
});

// '(v' and the lone backslash are invalid patterns, so they are searched as plain text.
test.each([
  ['lszb', [], 'Airfield'],
  ['^a', [], 'Airfield,Alps'],
  ['^a', ['fav', 'route'], 'Alps'],
  ['(v', [], 'Zermatt (VS)'],
  ['zurich ', [], 'Zürich'],
  ['\\', [], ''],
])('the search "%s" among the types %j finds "%s"', (search, types, found) => {
  expect(titles(filterFavs([...favs, make('Zürich')], search, types))).toBe(found);
});
