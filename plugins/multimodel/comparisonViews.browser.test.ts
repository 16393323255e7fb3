/*
 * Checks which models are offered for a place and view, and how pins and hidden models arrange
 * them.
 */
import { products } from '@kovraCore';
import { expect, test } from 'vitest';
import { arrangeModels, listModels } from './comparisonViews';

test('pinned models come first in the order of their pins, hidden ones stand apart', () => {
  // A pin on arome has no effect because it is not available, and icon, both pinned and hidden,
  // counts as hidden.
  expect(arrangeModels(['mblue', 'ecmwf', 'gfs', 'icon'], ['gfs', 'arome', 'icon'], ['icon'])).toEqual({
    active: ['gfs', 'mblue', 'ecmwf'],
    blockedVisible: ['icon'],
  });
});

test('only models that reach the place and know the view are compared', () => {
  const biscay = { lat: 45, lon: -4 };
  const clouds = listModels(biscay, 'cloudsRain');
  expect(clouds.slice(0, 3)).toEqual(['mblue', 'ecmwf', 'gfs']);
  expect(clouds.every((model) => products[model].supportsMeteogram)).toBe(true);
  expect(listModels(biscay, 'table')).toContain('arome');
  expect(listModels(biscay, 'waves')).not.toContain('mblue');
});
