/*
 * Checks which layer a new one must be drawn before, and that emptied buckets disappear.
 */
import { expect, test } from 'vitest';
import { LayerOrdering } from './LayerOrdering';

// C joins A in bucket 200, so it goes before D, the first layer of the next bucket; D has no
// number and lands in the top one.
test('layers stand by bucket, the last placed on top', () => {
  const ordering = new LayerOrdering();
  expect(ordering.addLayerAndGetBeforeId('A', 200)).toBeUndefined();
  expect(ordering.addLayerAndGetBeforeId('B', 100)).toBe('A');
  expect(ordering.addLayerAndGetBeforeId('D')).toBeUndefined();
  expect(ordering.addLayerAndGetBeforeId('C', 200)).toBe('D');
  expect(ordering._stringifyState()).toBe('100: B\n200: A, C\n2000000000: D\n');
  ordering.removeLayer('A');
  ordering.removeLayer('C');
  expect(ordering._stringifyState()).toBe('100: B\n2000000000: D\n');
  expect([ordering.has('B'), ordering.has('A')]).toEqual([true, false]);
});
