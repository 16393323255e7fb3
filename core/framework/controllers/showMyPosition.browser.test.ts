import { expect, test } from 'vitest';
import { rulerPx } from './showMyPosition';

test('the ruler reaches as far as the device gets in ten minutes', () => {
  expect(rulerPx(10, 60, 10)).toBe(78);
});
