/*
 * Checks both orders with five stations, one of which must drop out.
 */
import { expect, test } from 'vitest';
import type { Observation } from '../shared/places/observation/index';
import { sortStations } from './sortStations';

const create = (id: string, type: string, dist: number, values: Partial<Observation> = { temp: 3 }) =>
  ({ id, type, dist, ...values }) as Observation;

const stations = [
  create('a', 'pws', 1),
  create('b', 'wmo', 2),
  create('c', 'pws', 0.5),
  create('d', 'ad', 9, { wind: 0 }),
  create('e', 'ad', 0.1, { temp: null }),
];

// The nearest station has no valid reading and is left out, while a wind of 0 counts. Equal ranks
// keep their given order, so a precedes c.
test.each([
  ['profi', 'dbac'],
  ['distance', 'cabd'],
] as const)('by %s stations stand in the order %s', (order, ids) => {
  expect(
    sortStations(order, stations)
      .map(({ id }) => id)
      .join(''),
  ).toBe(ids);
});
