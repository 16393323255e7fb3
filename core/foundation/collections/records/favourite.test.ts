/*
 * Checks how a user's change is merged into a favourite that the account holds in a newer state.
 * Each row lays its own fields over a shared place and a shared change, and names only the fields
 * of the result that matter to it.
 */
import { expect, test } from 'vitest';
import type { Change } from '../changes';
import { mergeFavourite, readParts, type FavouriteRecord } from './favourite';

const place = { id: 'a', type: 'fav', title: 'Hut', lat: 50, lon: 14, updated: 1000 } as const;
/**
 * Earlier than the place's `updated` of 1000, so no row wins by being later: a field is taken over
 * only where the account still has a value known from `before` or `told`.
 */
const change = { userId: 1, place: 'favs', key: 'a', time: 900 };
const former = readParts({ view: 'boat', coords: '50,14;51,14' });

// In the fourth row `before` has "50.5,14" as point 0 but "50,14" in `coords`, so the points are
// not chosen singly and the whole `coords` is taken. In the last, point 0 is still the former
// "50,14" and becomes "50.5,14", while point 1 has no noted change and stays "51.2,14".
test.each<[string, there: Partial<FavouriteRecord>, Partial<Change<object>>, expected: object]>([
  [
    'an earlier change of what nobody else has changed counts',
    { pin2top: 5 },
    { value: { title: 'Cabin' }, before: { title: 'Hut' } },
    { title: 'Cabin', pin2top: 5 },
  ],
  [
    'a first pin counts, though another device has changed the name since',
    { title: 'Cabin' },
    { value: { pin2top: 5 }, before: { pin2top: null } },
    { title: 'Cabin', pin2top: 5 },
  ],
  [
    'a later unpinning stays, though the account may have heard of another change',
    { pin2top: null },
    { value: { title: 'Hut', pin2top: 6 }, before: { title: 'Home', pin2top: 5 }, told: { title: 'Hut' } },
    { pin2top: null },
  ],
  [
    'a point that was noted without its number stays moved when another one is moved',
    { type: 'route', route: 'boat/50,14;51,14' } as never,
    {
      value: { coords: '50.5,14;51.5,14', 1: '51.5,14' },
      before: { 0: '50.5,14', 1: '51,14', view: 'boat', coords: '50,14;51,14' },
    },
    { route: 'boat/50.5,14;51.5,14', lat: 50.5 },
  ],
  [
    'of a route each point counts apart, also one that was moved again after another device’s move',
    { type: 'route', route: 'boat/50,14;51.2,14' } as never,
    {
      value: { coords: '50.5,14;51.1,14', 0: '50.5,14' },
      before: former,
      told: { coords: '50.4,14;51,14', 0: '50.4,14' },
    },
    { route: 'boat/50.5,14;51.2,14' },
  ],
])('%s', (_, there, own, expected) => {
  const newest = { ...place, ...there } as FavouriteRecord;
  expect(mergeFavourite(newest, { ...change, value: {}, ...own })).toMatchObject(expected);
});
