/*
 * Checks the way from a server's answer to a storm record, and from a record to the texts shown.
 * Answers pass through the valibot shapes first and then through the functions that build storms,
 * as they do in the store. The cone radii and models are shared by the tests, and the language
 * file must be loaded first because titles and labels come from it. Tests that move the clock or
 * the time zone put it back when they finish.
 */
import { http, store, trans, utils, type StormTrackPoint } from '@kovraCore';
import * as v from 'valibot';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { clockChanges } from '../../tests/support/clockChanges';
import { stormKindText, stormLabelText } from '../shared/hazards/storm-model/index';
import { ConeRadiusTable } from './ConeRadiusTable';
import { stormDetailShape, stormFromDetail, stormFromListEntry, stormListShape } from './stormAnswers';

const defaultCircles = { 12: 50, 24: 90 };
const radii = new ConeRadiusTable(defaultCircles);
const models = { a: { shortName: 'A' }, b: { shortName: 'B' } };
/**
 * Months count from 0, so this is a day in September.
 */
const at = (hour: number) => Date.UTC(2026, 8, 1, hour);
// Without milliseconds, as a server may write it.
const record = (hour: number) => ({
  time: new Date(at(hour)).toISOString().replace('.000', ''),
  lat: 15,
  lon: 140,
});

beforeAll(() => trans.loadLangFile('hurricanes'));

test('the cone widens steeply at first, then as the table says, then evenly', () => {
  // Hour 6 gives 37.5, where a straight line from 0 to 50 would give 25. After 24 the last slope,
  // 40 in 12 hours, goes on: hour 30 gives 90 + 20.
  expect([-2, 0, 6, 12, 13, 24, 30].map((hour) => radii.get(hour))).toEqual([0, 0, 37.5, 50, 53, 90, 110]);
});

test('a broken storm costs only itself, and is missed; a list without radii is no list', () => {
  const storms = [
    { id: 'a', name: 'N/a', lat: 1, lon: 2, windSpeed: 18 },
    { id: 'b', name: 'Broken', lat: null, lon: 2 },
    { id: 7, name: 'Alika', lat: 1, lon: 2, windSpeed: 'strong' },
  ];
  // The null latitude drops the second storm, while a wind speed that is no number only becomes
  // null. The numeric id 7 turns into text.
  const list = v.parse(stormListShape, { storms, models, defaultCircles }).storms;
  expect(list.isWhole).toBe(false);
  // The list tells no time for a position, hence `ts` 0, which the map's labels leave out.
  expect(list.items.map(stormFromListEntry)).toMatchObject([
    { id: 'a', title: 'Unnamed storm', history: [{ ts: 0, type: 1 }] },
    { id: '7', title: 'Alika', lastObservation: { speed: null, type: null } },
  ]);
  expect(v.is(stormListShape, { storms, models, defaultCircles: {} })).toBe(false);
});

test('a detail keeps what is past as history and what is to come as forecast, with radii from the last observation', () => {
  const reftime = record(6).time;
  const detail = v.parse(stormDetailShape, {
    id: 'a',
    name: '',
    history: [record(3), record(20), record(0), { ...record(1), time: 'then' }],
    forecast: [
      { modelIdentifier: 'b', reftime, records: [record(6)] },
      { modelIdentifier: 'a', reftime, records: [record(6), record(15), record(12)] },
    ],
  });
  const storm = stormFromDetail(detail, models, radii, at(12));
  expect(storm.title).toBe('Unnamed storm');
  // Now is hour 12, so the observation at 20 is dropped, as is the one with an unreadable time.
  expect(storm.history.map(({ ts }) => ts)).toEqual([at(3), at(0)]);
  expect(storm.availableModels.map(({ title }) => title)).toEqual(['B', 'A']);
  // Model b has only a record at 6, which is past. It has no forecast left but stays among the
  // available models.
  expect(Object.keys(storm.forecast)).toEqual(['a']);
  // Hours count from the last observation, at 3: the record at 15 gets the radius of hour 12,
  // which is 50, and the one at 12 that of hour 9. They keep the order of the answer.
  expect(storm.forecast.a!.map(({ radius }) => radius)).toEqual([50, radii.get(9)]);
  expect(() => stormFromDetail(detail, {}, radii, at(12))).toThrow('unknown model');
  // By hour 99 the forecasts are past too, so neither list holds a position.
  expect(() => stormFromDetail({ ...detail, history: [] }, models, radii, at(99))).toThrow('no position');
});

test('the newest observation shows also where the device is slow', async () => {
  const time = new Date(Date.now() - utils.tsMinute).toISOString();
  // The real clock has to be back before the time is learnt again, or the correction made for the
  // slow one would reach later tests.
  onTestFinished(async () => {
    vi.useRealTimers();
    await learnTime();
  });
  const learnTime = () => http.get('/metadata/v1.0/forecast/ecmwf-hres/minifest.json', { cache: 'no-store' });
  // The device runs 10 minutes late, so an observation made a minute ago seems to lie 9 minutes
  // ahead and would not count as past by its clock alone.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 10 * utils.tsMinute });
  await learnTime();
  const detail = v.parse(stormDetailShape, { id: 'a', history: [{ ...record(0), time }], forecast: [] });
  expect(stormFromDetail(detail, models, radii).lastObservation!.ts).toBe(Date.parse(time));
});

// The name depends on the place: 185 is the same meridian as -175 and lies in the hurricanes'
// part, 179 in the typhoons'. The category is the type less one, so 0 and 1 have names of their
// own, and null gives the bare word.
test.each([
  [25, -70, 4, 'Hurricane category 3'],
  [15, 185, 2, 'Hurricane category 1'],
  [15, 179, 6, 'Typhoon category 5'],
  [15, 88, 2, 'Cyclone category 1'],
  [-15, -170, 3, 'Cyclone category 2'],
  [15, 140, 1, 'Tropical storm'],
  [15, 140, 0, 'Tropical depression'],
  [15, -70, null, 'Cyclone'],
])('at %i, %i a storm of type %s is a %s', (lat, lon, type, text) => {
  expect(stormKindText({ lat, lon, type } as StormTrackPoint)).toBe(text);
});

test.each(clockChanges)('$zone: labels tell the clock that changes at $at', async (change) => {
  const setZone = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });
  await setZone(change.zone);
  onTestFinished(async () => {
    vi.useRealTimers();
    await setZone('');
  });
  store.set('hourFormat', '24h');
  const { midnights, readClock } = change;
  // Five hours after the midnight at index 2, which makes that day today.
  vi.setSystemTime(midnights[2]! + 5 * utils.tsHour);
  for (const ts of [-20, -2, -0.5, 0, 2, 20].map((hours) => change.change + hours * utils.tsHour)) {
    // Index 1 is the midnight that begins yesterday, hence the step of one. Comparing with real
    // midnights holds also for days of 23 or 25 hours.
    const day = ['Yesterday', 'Today', 'Tomorrow'][midnights.findLastIndex((start) => start <= ts) - 1];
    // `readClock` gives a date whose UTC fields show the local clock; the label drops a leading
    // zero, so 00:30 reads 0:30.
    const hour = readClock(ts).toISOString().slice(11, 16).replace(/^0/, '');
    expect(stormLabelText({ ts, speed: null, pressure: null } as StormTrackPoint)).toBe(`${day} - ${hour}\n`);
  }
});

test('a label tells the day, the figures and the category', () => {
  // Half an hour before midnight, so days must go by the calendar: 0:00 on the day before is 47.5
  // hours back and still yesterday.
  vi.setSystemTime(new Date(2026, 8, 1, 23, 30));
  onTestFinished(() => void vi.useRealTimers());
  store.set('hourFormat', '24h');
  const describe = (ts: number, speed: number | null = null, pressure: number | null = null) =>
    stormLabelText({ ts, speed, pressure } as StormTrackPoint);
  // 51.44 metres per second are 100 knots, and 95,000 pascals are 950 hectopascals.
  expect(describe(new Date(2026, 8, 2, 18).getTime(), 51.44, 95_000)).toMatch(
    /^Tomorrow - 18:00\n100 ?kt \| 950 ?hPa\nSSHWS category 3$/,
  );
  expect(describe(new Date(2026, 7, 31, 0).getTime())).toBe('Yesterday - 0:00\n');
  store.set('zuluMode', true);
  // Beyond tomorrow the label names the weekday and date, and Zulu time keeps its leading zero.
  expect(describe(Date.UTC(2026, 8, 7, 9))).toBe('Monday 7 - 09:00Z\n');
});
