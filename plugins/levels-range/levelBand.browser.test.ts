import { levelUtils } from '@kovraCore';
import { expect, test } from 'vitest';
import { findLevel, getHeightTexts, getTopHeight } from './levelBand';

test('the slider reaches over the heights of both flight dangers', () => {
  const levels = levelUtils.getAvailableLevels('flightDangers', 'ecmwf');
  expect(getTopHeight(levels)).toBe(45_000);
  expect([20, 45, 70].map((percent) => findLevel(levels, percent))).toEqual(['700h', '500h', '300h']);
  expect([0, 100].map((percent) => findLevel(levels, percent))).toEqual([levels[0], '150h']);
});

test('half-way between two levels the first in the list counts', () => {
  expect(findLevel(['500h', '400h'], 87.5)).toBe('500h');
  expect(findLevel([], 50)).toBeUndefined();
});

test('heights are told in metres and in feet', () => {
  expect([getHeightTexts('850h'), getHeightTexts('surface'), getHeightTexts(undefined)]).toEqual([
    ['1500m', '5000ft'],
    ['', ''],
    ['', ''],
  ]);
});
