/*
 * Hands takeRun a stored record and checks what it returns and what it puts into the store. The
 * tests vary one sound record, with a fixed clock and a stubbed address that agree with it, so
 * that a refusal comes from the part that was changed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { store } from '../foundation/settings/store';
import { tsHour } from '../foundation/utils';
import { getChosenTime } from '../render/control/fitting';
import { takeRun } from './runRecord';

const noon = new Date(2026, 0, 20, 12).getTime();
const screen = { ident: 'station', params: { id: 'ad-LSZH' }, scrolled: [] };
const step = {
  ...screen,
  userId: 0,
  path: '/station/ad-LSZH',
  beside: [],
};
const record = {
  address: '#/station/ad-LSZH',
  userId: 0,
  leftAt: noon,
  time: noon + 3 * tsHour,
  layerTime: noon + 3 * tsHour,
  view: { lat: 47, lon: 8, zoom: 7 },
  choices: { acRange: 72, map: 'no map' },
  screens: [screen],
  steps: [step],
  turns: 0,
};

/**
 * Text goes in as it is, which allows for broken JSON. The stub answers every key alike.
 */
function load(stored: object | string) {
  const text = typeof stored === 'string' ? stored : JSON.stringify(stored);
  vi.stubGlobal('sessionStorage', { getItem: () => text });
  return takeRun();
}

beforeEach(() => {
  vi.useFakeTimers({ now: noon + 60_000 });
  vi.stubGlobal('location', { hash: record.address });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
  // The store outlives a test, and the refused records must find the default of 12.
  store.remove('acRange');
});

test('a page that is loaded again has its hour and choices; what is no choice changes nothing', () => {
  expect(load(record)).toMatchObject({ screens: [screen], steps: [step] });
  expect([store.get('timestamp'), store.get('acRange'), store.get('map')]).toEqual([
    record.time,
    72,
    'vavudi',
  ]);
});

// The long absence is 66 minutes before noon plus one after, 67 in all; the last test's 30 minutes
// are accepted.
test.each([
  ['of another address', { ...record, address: '#/station/ad-KJFK' }],
  ['of another user', { ...record, userId: 7 }],
  ['that breaks off', JSON.stringify(record).slice(0, 200)],
  ['without a view', { ...record, view: null }],
  ['of a user who was away for long', { ...record, leftAt: noon - 1.1 * tsHour }],
  ['of nothing', 'null'],
])('a record %s is none', (_, stored) => {
  expect(load(stored)).toBeUndefined();
  expect(store.get('acRange')).toBe(12);
});

test('what can not be read of a record costs nothing else', () => {
  const screens = [{ ident: 'menu', params: 'text' }, null, screen];
  // The first has a number as ident; the second lacks userId, path and beside.
  const steps = [{ ...step, ident: 7 }, screen, step];
  expect(load({ ...record, screens, steps })).toMatchObject({ screens: [screen], steps: [step] });
});

// A chosen 9:00 stays the choice while the map shows 15:00; with null, the clock's 12:30 is shown
// instead of the layer's 15:00.
test.each([
  ['one that was chosen, beside which the map may stand', noon - 3 * tsHour, record.layerTime],
  ['the present, which has moved on', null, noon + 0.5 * tsHour],
])('the hour that a page finds: %s', (_, time, shown) => {
  vi.setSystemTime(noon + 0.5 * tsHour);
  load({ ...record, time });
  expect([store.get('timestamp'), getChosenTime()]).toEqual([shown, time]);
});
