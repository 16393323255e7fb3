/*
 * Leaves two pages of a phone open over the same three times: the greeting, and the report under
 * the dot.
 */
import { test } from 'vitest';
// @ts-expect-error plain JavaScript, which the benchmarks share
import { storeSettings } from '../../../tools/storedSettings.mjs';
import { leaveOpen } from './leaveOpen';

/**
 * The steps are two hours and then eight, which is why the signs for these visits that name an age
 * say 8h.
 */
const times = ['2026-01-20T11:50Z', '2026-01-20T13:50Z', '2026-01-20T21:50Z'] as const;

test('the greeting, left open for hours, is that of a fresh page or says that it is old', () =>
  leaveOpen('greeting', { times, device: 'phone', path: '/', greeting: true }));

test('the report under the dot of a phone, left open for hours, is the present one or says that it is old', () =>
  leaveOpen('picker', {
    times,
    device: 'phone',
    path: '/#?temp,50.101,14.260,9,p:metars',
    prepare: (page) => storeSettings(page, { pickerMobileTimeout: 'always' }),
  }));
