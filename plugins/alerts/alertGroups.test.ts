/*
 * Checks how alerts are grouped by place and how a drag turns into new priorities. The plans are
 * applied to the records and the records grouped again, so the tests judge the resulting order and
 * the number of writes rather than the priorities themselves.
 */
import { expect, test } from 'vitest';
import type { AlertRecord } from '../shared/alerts/alert-record/index';
import { groupAlerts, planMove } from './alertGroups';

const make = (locationName: string, lat: number, lon = 0, priority?: number): AlertRecord => ({
  id: locationName,
  type: 'forecast',
  locationName,
  lat,
  lon,
  priority,
});
const names = (alerts: AlertRecord[]) =>
  groupAlerts(alerts)
    .map(({ locationName }) => locationName)
    .join('');

test('close alerts share a group with the longer name, the higher priority and the first position', () => {
  // Both latitudes round to 50.09 and both longitudes to 14.42, hence one key.
  expect(groupAlerts([make('Town', 50.0871, 14.4213, 5), make('Old Town', 50.0862, 14.4178)])).toMatchObject([
    { key: '50.09/14.42', locationName: 'Old Town', priority: 5, lat: 50.0871 },
  ]);
  // Rounded to two decimals these longitudes are -0.00 and 0.00, which have to give the same key.
  const acrossZero = [make('Greenwich', 51.478, -0.0015), make('Park', 51.478, 0.001)];
  expect(groupAlerts(acrossZero)).toHaveLength(1);
  expect(names([make('A', 1), make('B', 2), make('C', 3)])).toBe('CBA');
});

// In the second case the groups start as DCBA, all at 0. A dropped on C finds no room between D
// and C, so A gets 10,000 and D 20,000: two writes, order DACB.
test.each([
  { priorities: [0, 0, 0, 0], from: 3, to: 0, order: 'ADCB', writes: 1 },
  { priorities: [0, 0, 0, 0], from: 3, to: 1, order: 'DACB', writes: 2 },
  { priorities: [0, 0, 0, 0], from: 0, to: 3, order: 'CBDA', writes: 3 },
  { priorities: [0, 0, 0, 90_000], from: 3, to: 2, order: 'DCAB', writes: 2 },
  { priorities: [1, 2, 3, 4], from: 0, to: 2, order: 'CDBA', writes: 1 },
  { priorities: [0, 0, 0, 0], from: 1, to: 2, order: 'DCBA', writes: 0 },
  { priorities: [0, 0, 0, 0], from: 0, to: 0, order: 'DCBA', writes: 0 },
])(
  'with priorities $priorities, a drop of $from on $to gives $order',
  ({ priorities, from, to, order, writes }) => {
    const alerts = priorities.map((priority, index) => make('ABCD'[index]!, index, 0, priority));
    const plan = planMove(groupAlerts(alerts), from, to);
    // Writing to the first record is enough, as every group here holds just one.
    for (const [group, priority] of plan) group.alerts[0]!.priority = priority;
    expect([names(alerts), plan.length]).toEqual([order, writes]);
  },
);
