/*
 * Checks what a place is called when one of the user's favourites is at or near it. Each test
 * starts with an empty store of favourites and a newly registered user, adds the favourite `hut`
 * and looks at the names that `get` or `follow` hands over.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { registerUser } from '../../../tests/support/sandboxUser';
import { userFavsIdb } from '../collections/idbInstances';
import * as authParams from '../network/authParams';
import * as http from '../network/http';
import * as placeNames from './placeNames';
import * as userFavs from './userFavs';

const hut = { type: 'fav', title: 'Hut behind the barn', lat: 46.948, lon: 7.447 } as const;

beforeAll(() => {
  localStorage.clear();
  authParams.init();
  http.init();
});

beforeEach(async () => {
  await userFavsIdb.removeAll();
  await registerUser();
});

// Longitude 367.447 wraps to 7.447, so that point is the favourite's own and `Hut` gives way to
// its title. At 0.005 degrees beside it a nameless point still takes the title, but one opened as
// `Launch` keeps its name. At 0.015 degrees the favourite has no say.
test.each([
  ['a favourite, opened by its former name,', hut.title, { lat: 46.948, lon: 7.447, name: 'Hut' }],
  ['one beyond the 180th meridian', hut.title, { lat: 46.948, lon: 367.447, name: 'Hut' }],
  ['a point beside it', hut.title, { lat: 46.953, lon: 7.447 }],
  ['a spot beside it', 'Launch', { lat: 46.953, lon: 7.447, name: 'Launch' }],
  ['a point further off', 'Bern', { lat: 46.962, lon: 7.447 }],
])('%s is called "%s"', async (_, name, place) => {
  await userFavs.add(hut);
  expect(await placeNames.get(place, 14)).toContain(name);
});

// A title of mere coordinates counts as unnamed, so the name comes from `reverseName` instead.
test('a favourite that nobody could name says nothing of the places around it', async () => {
  await userFavs.add({ ...hut, title: '46.95, 7.45' });
  expect(await placeNames.get({ lat: 46.953, lon: 7.447 }, 14)).toContain('Bern');
});

test('a name that shows follows the favourite that comes, gets another name and goes, until the end', async () => {
  const shown: string[] = [];
  const showing = new AbortController();
  const { lat, lon } = hut;
  placeNames.follow({ lat, lon }, ({ name }) => shown.push(name), showing.signal, 14);
  const expectName = (name: string) => expect.poll(() => shown.at(-1)).toContain(name);
  await expectName('Bern');
  const id = (await userFavs.add(hut))!;
  await expectName(hut.title);
  await userFavs.update(id, { title: 'Cabin' });
  await expectName('Cabin');
  await userFavs.remove(id);
  await expectName('Bern');

  showing.abort();
  shown.length = 0;
  await userFavs.add(hut);
  // Gives an update that wrongly still runs the time to show up before the check.
  await placeNames.get({ lat, lon });
  expect(shown).toEqual([]);
});
