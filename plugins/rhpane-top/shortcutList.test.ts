/*
 * Tests the order after a drop and the sizes that items get for a given height.
 */
import { expect, test } from 'vitest';
import { arrangeItems, dropOnItem, findIconSize } from './shortcutList';

// The target's index is taken before the dropped item is removed: "temp" goes to index 2 of the
// remaining two, behind "wind". An unknown target changes nothing.
test.each([
  ['wind', 'rain', 'temp wind rain'],
  ['temp', 'wind', 'rain wind temp'],
  ['rain', 'rain', 'temp rain wind'],
  ['clouds', 'temp', 'clouds temp rain wind'],
  ['wind', 'clouds', 'temp rain wind'],
])('dropping %s on %s gives %s', (dropped, target, order) => {
  expect(dropOnItem(['temp', 'rain', 'wind'], dropped, target).join(' ')).toBe(order);
});

// For nine items, (430 - 30) / 10 / 5 is exactly 8, and one pixel less rounds down to 7.
test.each([
  [430, 8],
  [429, 7],
  [300, 5],
  [0, 0],
])('nine items in %i pixels have the size %i', (heightPx, size) => {
  expect(findIconSize(heightPx, 9)).toBe(size);
});

// Size 7 needs 11 rows of 10 px times 3.1, or 341 px. It therefore survives a loss of 65 px that
// leaves 352, but not one that leaves 300, where the size is worked out anew as 4.
test.each([
  [417, 0, 7],
  [352, 65, 7],
  [352, 0, 5],
  [300, 117, 4],
])('ten items in %i pixels, %i less than usual, have the size %i', (heightPx, unfoldedPx, size) => {
  expect(arrangeItems(heightPx, 10, unfoldedPx).iconSize).toBe(size);
});
