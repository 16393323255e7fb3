/*
 * Checks the arithmetic of dragging a row and of scrolling near an edge, without a page.
 */
import { expect, test } from 'vitest';
import { arrayMove, findScrollStep, findShift, findTargetIndex } from './reorder';

// For 1.5 rows, rounding gives 2 and the target is 3, so c and d step up.
test.each([
  [0.49, 'abcde', [0, 0, 0, 0, 0]],
  [1.5, 'acdbe', [0, 0, -1, -1, 0]],
  [-0.5, 'abcde', [0, 0, 0, 0, 0]],
  [-7, 'bacde', [1, 0, 0, 0, 0]],
  [9, 'acdeb', [0, 0, -1, -1, -1]],
])('the second row, dragged by %s rows, gives %s', (rows, expected, shifts) => {
  const target = findTargetIndex(1, rows, 5);
  expect(arrayMove([...'abcde'], 1, target).join('')).toBe(expected);
  expect(shifts.map((_, index) => findShift(index, 1, target))).toEqual(shifts);
});

// At 110 the distance is 10: 14 * (1 - 10 / 60) is about 11.7, upwards.
test.each([
  [40, -14],
  [110, -11.7],
  [160, 0],
  [470, 7],
  [900, 14],
])('a pointer at %s scrolls a box from 100 to 500 by %s px a frame', (pointerY, step) => {
  expect(findScrollStep(pointerY, { top: 100, bottom: 500 })).toBeCloseTo(step, 1);
});
