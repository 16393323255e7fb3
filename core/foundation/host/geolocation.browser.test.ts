/*
 * Runs the location module in a browser with the page's real store and broadcast, feeding it
 * chosen answers from the clock, the position service and the prepared address request. Results
 * are read from return values, store entries, broadcast events and a list of collected messages.
 * The store outlives each test, and only the two positions are cleared between them, so country,
 * units, user token and start setting carry over. The order of the address tests therefore
 * matters.
 */
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { appServices, init as initServices } from '../page/appServices';
import { broadcast } from '../events/broadcast';
import * as geolocation from './geolocation';
import * as http from '../network/http';
import { store } from '../settings/store';
import type { LocationRecord } from '../settings/StoreValues';
import { t } from '../texts/trans';

const minute = 60_000;
/**
 * Latitude 1 marks a stored fix, so a result shows whether it came from the store or from a new
 * request.
 */
const fixOf = (ageMs: number): LocationRecord => ({
  lat: 1,
  lon: 2,
  name: '',
  source: 'gps',
  ts: Date.now() - ageMs,
});

/** The browser's position service answers as told; a test's page may not ask for the real one. */
function answerPosition(answer: 'denied' | 'timeout' | { latitude: number; longitude: number }) {
  const getCurrentPosition: Geolocation['getCurrentPosition'] = (succeed, fail) => {
    if (typeof answer === 'object') succeed({ coords: answer } as GeolocationPosition);
    else
      fail?.({
        code: answer === 'denied' ? 1 : 3,
        PERMISSION_DENIED: 1,
        message: answer,
      } as GeolocationPositionError);
  };
  // A later call replaces the answer, so one test can go from success to refusal.
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation(getCurrentPosition);
}

const messages: string[] = [];

beforeAll(() => {
  localStorage.clear();
  http.init();
  initServices({ ...appServices, displayTopMessage: ({ html }) => void messages.push(html) });
});

beforeEach(() => {
  store.remove('gpsLocation');
  store.remove('ipLocation');
  messages.length = 0;
});

describe('geolocation', () => {
  // Four minutes of offset make one degree, with the sign turned: 300 gives -75, while -780 gives
  // 195, which wraps to -165.
  test.each([
    [300, -75],
    // New Zealand's summer time.
    [-780, -165],
  ])('without any position it guesses by the clock: %d minutes behind UTC mean %d°', (minutes, lon) => {
    vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValueOnce(minutes);
    expect(geolocation.getMyLatestPos()).toMatchObject({ lat: 0, lon, zoom: 3, source: 'fallback' });
  });

  test("the address tells the place, the country and the country's habits, though the first request is lost", async () => {
    const answer = await fetch('/sandbox/data-node/services/umisteni');
    const { ll, country, city } = (await answer.json()) as {
      ll: [number, number];
      country: string;
      city: string;
    };
    // The listener must be in place before init, because once hears only what is emitted
    // afterwards.
    const location = new Promise((resolve) => broadcast.once('newLocation', resolve));
    const lost = Promise.reject(new TypeError('Failed to fetch'));
    // The prepared request serves the first attempt only, so the next one has to send a request of
    // its own.
    globalThis.K = { detectedDevice: 'mobile', preparedFetchRequests: { umisteni: lost } };
    geolocation.init();
    const place = { source: 'api', lat: ll[0], lon: ll[1], name: city };
    expect(await location).toMatchObject(place);
    expect(geolocation.getMyLatestPos()).toMatchObject(place);
    // These can be read without waiting, since the country is taken over before newLocation is
    // emitted.
    const habits = [store.get('country'), store.get('hourFormat'), store.get('defaultUnits')];
    expect(habits).toEqual([country.toLowerCase(), '24h', 'metric']);
  });

  test('what shows already follows the habits of the country', async () => {
    // The country sets the units only while they are 'unset', and the test before left them at
    // 'metric'.
    store.remove('defaultUnits');
    // Another user is asked for anew.
    store.set('userToken', 'another');
    const heard: string[] = [];
    store.on('hourFormat', (hourFormat) => heard.push(hourFormat));
    broadcast.on('metricChanged', () => heard.push(store.get('defaultUnits')));
    const answer = Response.json({ ll: [40.7, -74], country: 'US', city: 'New York' });
    globalThis.K = {
      detectedDevice: 'mobile',
      preparedFetchRequests: { umisteni: Promise.resolve(answer) },
    };
    geolocation.init();
    // init returns before the answer is read, hence the polling; the clock format is announced
    // before the units.
    await expect.poll(() => heard).toEqual(['12h', 'imperial']);
  });

  test('an address whose place nobody knows is not at 0° N 0° E', async () => {
    store.set('userToken', 'a third');
    // The list is not empty, so the country still counts, but Number(null) would be 0 if the nulls
    // were not rejected first.
    const answer = Response.json({ ll: [null, null], country: 'CZ', city: '' });
    globalThis.K = {
      detectedDevice: 'mobile',
      preparedFetchRequests: { umisteni: Promise.resolve(answer) },
    };
    geolocation.init();
    // Waiting here also lets the address request finish, so the country is already stored for the
    // next check.
    expect(await geolocation.getLastHome()).toMatchObject({ source: 'fallback' });
    expect([store.get('ipLocation'), store.get('country')]).toEqual([null, 'cz']);
  });

  // Under 5 minutes a fix is returned silently, under a day with a message, and beyond that the
  // call rejects; a refusal has its own text.
  test.each([
    ['3 minutes', 3 * minute, 'timeout', true, []],
    ['3 hours', 180 * minute, 'timeout', true, ['GETTING_LOCATION_FALLBACK']],
    ['2 days', 2880 * minute, 'timeout', false, ['GETTING_LOCATION_TIMEOUT']],
    ['2 days', 2880 * minute, 'denied', false, ['GETTING_LOCATION_ERROR']],
  ] as const)(
    'a fix of %s ago stands in for a new one as long as it is of use',
    async (_, age, answer, isUsed, keys) => {
      answerPosition(answer);
      store.set('gpsLocation', fixOf(age));
      const fix = await geolocation.getGPSlocation({ getMeFallbackGps: true }).catch(() => null);
      expect([Boolean(fix), messages]).toEqual([isUsed, keys.map((key) => t[key])]);
    },
  );

  test('the start follows the setting', async () => {
    answerPosition({ latitude: 10, longitude: 20 });
    store.set('startUp', 'gps');
    // Below the limit of 15 minutes the browser is not asked, so 10 minutes yield the stored
    // latitude 1 and 20 minutes the new 10.
    store.set('gpsLocation', fixOf(10 * minute));
    expect(await geolocation.getHomeLocation()).toMatchObject({ lat: 1 });
    store.set('gpsLocation', fixOf(20 * minute));
    expect(await geolocation.getHomeLocation()).toMatchObject({ lat: 10, source: 'gps' });
    answerPosition('denied');
    // The success above overwrote the stored fix, so an old one is put back to be the fallback
    // after the refusal.
    store.set('gpsLocation', fixOf(20 * minute));
    expect(await geolocation.getHomeLocation()).toMatchObject({ lat: 1 });
    expect(messages).toEqual([]);
    store.set('startUp', 'location');
    store.set('homeLocation', { lat: 5, lon: 6 });
    expect(await geolocation.getHomeLocation()).toEqual({ lat: 5, lon: 6 });
  });
});
