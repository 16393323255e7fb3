import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { broadcast } from '../foundation/events/broadcast';
import { store } from '../foundation/settings/store';
import { tsHour } from '../foundation/utils';
import { getForecastTime } from '../render/control/fitting';
import { takeRun } from './runRecord';

const noon = new Date(2026, 0, 20, 12).getTime();
const screen = { ident: 'station', params: { id: 'ad-LSZH' }, scrolled: [] };
const step = {
  ...screen,
  userId: 0,
  path: '/station/ad-LSZH',
  map: { timestamp: noon, product: 'ecmwf' },
  isMapLent: false,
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

test.each([
  ['of another address', { ...record, address: '#/station/ad-KJFK' }],
  ['of another user', { ...record, userId: 7 }],
  ['that breaks off', JSON.stringify(record).slice(0, 200)],
  ['without a view', { ...record, view: null }],
  ['of nothing', 'null'],
])('a record %s is none', (_, stored) => {
  expect(load(stored)).toBeUndefined();
  expect(store.get('acRange')).toBe(12);
});

test('what can not be read of a record costs nothing else', () => {
  const screens = [{ ident: 'menu', params: 'text' }, null, screen];
  const steps = [{ ...step, map: { timestamp: noon, product: 'no product' } }, screen, step];
  expect(load({ ...record, screens, steps })).toMatchObject({ screens: [screen], steps: [step] });
});

test.each([
  ['an hour to come', 3, 1, 3],
  ['one that has passed meanwhile', 3, 5, 5],
  ['one that had passed before', -3, 5, -3],
  ['one that had passed before, a day later', -3, 24, 24],
  ['the present, some minutes later', 0, 0.5, 0],
])('the hour that a page finds: %s', (_, chosen, returned, shown) => {
  vi.setSystemTime(noon + returned * tsHour);
  load({ ...record, time: noon + chosen * tsHour });
  expect((store.get('timestamp') - noon) / tsHour).toBe(shown);
});

test.each([
  ['today', 1, 'tomm'],
  ['yesterday', 24, 'all'],
])('warnings for tomorrow, chosen %s', (_, returned, shown) => {
  vi.setSystemTime(noon + returned * tsHour);
  load({ ...record, choices: { capDisplay: 'tomm' } });
  expect(store.get('capDisplay')).toBe(shown);
});

test.each([
  ['comes back', 1, {}, noon - 2 * tsHour],
  ['gives way to the newest on the next day', 22, {}, undefined],
  ['stays away once the user has left the layer', 1, { isLeft: true }, undefined],
  ['of the archive comes back on any day', 22, { archiveOn: true }, noon - 2 * tsHour],
])('a former picture of the radar %s', (_, returned, options, shown) => {
  const { isLeft = false, archiveOn = false }: { isLeft?: boolean; archiveOn?: boolean } = options;
  vi.setSystemTime(noon + returned * tsHour);
  store.set('overlay', 'radar');
  load({ ...record, layerTime: noon - 2 * tsHour, choices: { archiveOn } });
  const present = store.get('timestamp');
  broadcast.emit('paramsChanged', { product: 'radar' } as never);
  if (isLeft) store.set('overlay', 'wind');
  store.set('radarCalendar', {});
  expect([store.get('timestamp'), getForecastTime()]).toEqual([shown ?? present, present]);
  store.set('radarCalendar', null);
});
