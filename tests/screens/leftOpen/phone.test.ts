import { test } from 'vitest';
import { leaveOpen } from './leaveOpen';

test('the screens of a phone, left open for hours, are those of a fresh page or say that they are old', () =>
  leaveOpen('phone', {
    // Between the first two, the map's model has a new run.
    times: ['2026-01-20T11:50Z', '2026-01-20T13:50Z', '2026-01-20T21:50Z'],
    device: 'phone',
  }));
