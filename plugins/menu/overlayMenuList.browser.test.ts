import { store, type OverlayIdent } from '@kovraCore';
import { expect, test } from 'vitest';
import { overlayFilterGroups } from '../shared/overlay-list/index';
import { foldedTileCount, getMenuItems } from './overlayMenuList';

const pins: OverlayIdent[] = ['ccl', 'cbase', 'fog', 'rh', 'sst', 'pressure', 'no2', 'go3', 'cosc', 'aqi'];

test.each([
  [0, 9],
  [4, 9],
  [9, 9],
  [10, 12],
])('with %i pinned layers the folded grid of a phone shows %i tiles', (pinned, shown) => {
  store.set('favOverlaysMobile', pins.slice(0, pinned));
  expect(getMenuItems('all', foldedTileCount)).toHaveLength(shown);
});

test('a category holds its layers only, pinned ones first', () => {
  store.set('favOverlaysMobile', ['pressure', 'rain']);
  const idents = getMenuItems('wind').map(({ ident }) => ident);
  expect(idents[0]).toBe('pressure');
  expect(idents).toContain('gust');
  expect(overlayFilterGroups.wind).toEqual(expect.arrayContaining(idents));
});
