/*
 * Checks the search and the order of favourites on the overlays of the core, and swaps a menu text
 * to try names in several scripts.
 */
import { store, trans } from '@kovraCore';
import { afterEach, expect, test } from 'vitest';
import { completeOverlayList, searchOverlays, sortedFavOverlays } from './index';

const texts = trans.t as Record<string, string>;
const { WIND, TEMP } = texts;
// The texts are one shared object, so a name written by one case must not stay for the next test.
afterEach(() => Object.assign(texts, { WIND, TEMP }));

const find = (query: string) => searchOverlays(query).map(({ ident }) => ident);

test('the overlay whose name fits best comes first', () => {
  expect(find('wind')[0]).toBe('wind');
  expect(find('temp')[0]).toBe('temp');
  // Keyboards of phones add a blank after the word.
  expect(find('wind ')).toEqual(find('wind'));
  expect(find('pm2.5')).toEqual(find('PM2.5'));
  // Unescaped, a lone bracket would make the pattern invalid and throw; escaped, it is a plain
  // character.
  expect(find('(')).toEqual([]);
});

test.each([
  ['Ветер', 'ветер', true],
  ['Ветер', 'етер', false],
  ['Скорость ветра', 'ветра', true],
  ['Wolken\u00adobergrenze', 'wolkenober', true],
  ['风速', '速', true],
  ['Précipitation', 'precipitation', true],
  ['Precipitacion', 'precipitación', true],
])('a name such as %s is found by %s: %s', (name, query, isFound) => {
  texts.WIND = name;
  expect(find(query).includes('wind')).toBe(isFound);
});

test('favourites come first, each overlay once', () => {
  store.set('favOverlaysMobile', ['thunder', 'wind', 'radar']);
  // Stored as thunder, wind, radar, they come out in the menu's order, which is applied on phones
  // and tablets only.
  expect(sortedFavOverlays()).toEqual(['radar', 'wind', 'thunder']);
  const list = completeOverlayList();
  expect(list.slice(0, 4)).toEqual(['radar', 'wind', 'thunder', 'satellite']);
  expect(new Set(list).size).toBe(list.length);
});
