import { test } from 'vitest';
import { leaveOpen } from './leaveOpen';

test('lists and tools, left open for hours, are those of a fresh page or say that they are old', () =>
  leaveOpen('lists', {
    // Around midnight there are new articles and ascents. The last time is after the next run of the planner's model.
    times: ['2026-01-19T23:50Z', '2026-01-20T01:50Z', '2026-01-20T09:50Z'],
  }));
