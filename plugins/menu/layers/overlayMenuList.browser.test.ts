import { store, type OverlayIdent } from '@kovraCore';
import { expect, test } from 'vitest';
import { overlayFilterGroups } from '../../shared/map/overlay-list/index';
import { getMenuItems } from './overlayMenuList';

const pins: OverlayIdent[] = [
  ...(['ccl', 'cbase', 'fog', 'rh', 'sst', 'pressure', 'no2'] as const),
  ...(['go3', 'cosc', 'aqi', 'waves', 'wind', 'rain'] as const),
];

test.each([
  [0, 3, 9],
  [4, 3, 9],
  [9, 3, 9],
  [10, 3, 12],
  [13, 4, 16],
])('with %i pinned layers the folded grid of %i columns shows %i tiles', (pinned, columns, shown) => {
  store.set('favOverlaysMobile', pins.slice(0, pinned));
  expect(getMenuItems('all', 3 * columns, columns)).toHaveLength(shown);
});

test('a category holds its layers only, pinned ones first', () => {
  store.set('favOverlaysMobile', ['pressure', 'rain']);
  const idents = getMenuItems('wind').map(({ ident }) => ident);
  expect(idents[0]).toBe('pressure');
  expect(idents).toContain('gust');
  expect(overlayFilterGroups.wind).toEqual(expect.arrayContaining(idents));
});
