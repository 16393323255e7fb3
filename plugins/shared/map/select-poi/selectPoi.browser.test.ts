/*
 * Checks which layer ends up in the store when a group, one of its members or another layer is
 * chosen.
 */
import { store } from '@kovraCore';
import { expect, test } from 'vitest';
import { selectPoi } from './index';

test('a group shows the member that was shown last', () => {
  const choose = (ident: string) => (selectPoi(ident), store.get('pois'));
  // Choosing tide leaves the group's memory at temp.
  expect(['stations', 'temp', 'tide', 'stations'].map(choose)).toEqual(['wind', 'temp', 'tide', 'temp']);
});

test('whoever chooses what is shown for this run only starts with it from then on', () => {
  store.set('pois', 'metars', { doNotStore: true });
  selectPoi('metars');
  expect(store.get('pois', { forceGet: true })).toBe('metars');
});
