/*
 * Checks the search from the typed text to the opened result, with live stores, the recents in
 * IndexedDB and a service whose faults can be set. One user with the favourite Home and the route
 * Tour is registered up front, and faults and recents are cleared before each test. Some tests
 * search directly through `searchText` and `searchNow`, some open a session and poll the stores it
 * feeds, and others hand made-up hits to the functions that find, compose, describe or open them.
 * Stores, texts and favourites outlive a test, so several tests put back what they changed when
 * they finish.
 */
import {
  authParams,
  broadcast,
  http,
  idbInstances,
  metrics,
  query,
  store,
  trans,
  user,
  userFavs,
  utils,
} from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { get } from 'svelte/store';
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { registerUser, setFaults } from '../../tests/support/sandboxUser';
import HitBadge from './HitBadge.svelte';
import { composeSearchItems } from './hits/composeSearchItems';
import { describeHit } from './hits/describeHit';
import { findLocalHits } from './hits/findLocalHits';
import { findMenuHits } from './hits/findMenuHits';
import { isDuplicateHit } from './hits/isDuplicateHit';
import { purgeOldRecents, readRecents, removeRecents, saveRecent } from './hits/recents';
import type { ListedHit, SearchResultRecord } from './hits/SearchResultRecord';
import { openSearchResult } from './openSearchResult';
import {
  hasFailed,
  loadedMetarsAndStations,
  loading,
  runSearch,
  searchItems,
  searchNow,
  searchText,
} from './runSearch';
import { endSession, startSession } from './session';

/**
 * Fills in what a composed list would add, so that a bare hit can go straight to
 * `openSearchResult` or `HitBadge`. The fixed fields come after the spread and win over the same
 * fields of the hit.
 */
const listed = (hit: SearchResultRecord): ListedHit => ({
  ...hit,
  text: '',
  boundaryType: false,
  listKey: 0,
});
const titlesOf = (hits: SearchResultRecord[]) => hits.map(({ title }) => title);
/**
 * The longitude is always 10, so two towns differ in place by their latitude alone.
 */
const town = (title: string, lat: number) => ({ type: 'city', title, lat, lon: 10 });
/**
 * Writes to the database without `saveRecent`, which lets a test choose `counter` and `lastUsed`
 * itself. The title is the key, so a second hit of the same title replaces the first.
 */
const putRecent = (hit: SearchResultRecord) =>
  idbInstances.searchRecentsIdb.put(hit.title!, { ...hit, isSearchRecent: true, key: hit.title });

/**
 * Resolves to the composed list, or to undefined when a newer search has overtaken this one.
 */
function search(text: string) {
  searchText.set(text);
  return searchNow();
}

beforeAll(async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('search');
  await registerUser();
  // The favourites belong to a user, so the registration has to be finished first. Tour is a
  // route: the lists expected below for an empty text hold Home but not Tour.
  await userFavs.add({ type: 'fav', title: 'Home', lat: 46.951, lon: 7.45, cc: 'ch' });
  await userFavs.add({ type: 'route', title: 'Tour', lat: 1, lon: 1, cc: 'xx', route: '1,1;2,2' });
});

beforeEach(async () => {
  // Favourites are not cleared here. A test that adds one has to remove it, or it turns up in the
  // lists of later tests.
  await Promise.all([setFaults(), removeRecents()]);
});

test('without a text come the two last used, the seven most used, then the favourites', async () => {
  const now = Date.now();
  // The two orders run against each other: Town 0 has the highest counter, 20, and Town 10 the
  // latest use. So 10 and 9 lead as the last used, 0 to 6 follow as the most used, and 7 and 8
  // drop out.
  for (let i = 0; i < 11; i++)
    await putRecent({ ...town(`Town ${i}`, i), counter: 20 - i, lastUsed: now + i });
  // Requests to the search path now fail, so the list for an empty text has to come about without
  // them.
  await setFaults({ fault: 500, path: '/search/' });
  expect(titlesOf((await search(''))!)).toEqual([
    ...[10, 9, 0, 1, 2, 3, 4, 5, 6].map((i) => `Town ${i}`),
    'Home',
  ]);

  // "own" is part of "Town" but does not start a word, so it finds nothing.
  expect(await findLocalHits('own', 'all')).toEqual([]);
  expect(await findLocalHits('', 'airport')).toEqual([]);
  const local = await findLocalHits('', 'all');
  // The local hits are handed over ready, so the text of # signs matters by its length. Two signs
  // leave five of them, 3 and 13 leave two, and 14 leave none, which tests both sides of each
  // step.
  const countLocal = (length: number) =>
    composeSearchItems('#'.repeat(length), 'all', { local, remote: { hits: [] }, menu: [], storms: [] })
      .length;
  expect([2, 3, 13, 14].map(countLocal)).toEqual([5, 2, 2, 0]);
});

test('favourites that come after the search has opened fill its empty list', async () => {
  const info = store.get('user');
  store.remove('user');
  startSession();
  // `startSession` returns at once while another session is open, so one left behind would keep
  // the next test from starting its own.
  onTestFinished(endSession);
  // An empty list proves something only after the first search has ended; before that it is empty
  // anyway.
  await expect.poll(() => get(loading)).toBe(false);
  expect(get(searchItems)).toEqual([]);
  store.set('user', info);
  broadcast.emit('favChanged');
  await expect.poll(() => titlesOf(get(searchItems))).toEqual(['Home']);
});

/**
 * Loading stands in front of the titles, so a poll cannot succeed on the right titles while a
 * search is still running.
 */
const readList = () => [get(loading), ...titlesOf(get(searchItems))];

test('favourites that come while the list has something go below it', async () => {
  await putRecent(town('Zurich', 47));
  startSession();
  onTestFinished(endSession);
  await expect.poll(readList).toEqual([false, 'Zurich', 'Home']);
  const id = (await userFavs.add({ type: 'fav', title: 'Hut', lat: 47.5, lon: 8, cc: 'ch' }))!;
  onTestFinished(() => userFavs.remove(id));
  // A recent one would stand above the favourites.
  await putRecent(town('Ulm', 48));
  broadcast.emit('favChanged');
  // Zurich and Home keep their rows, and both newcomers are appended, although Ulm is a recent one
  // and a newly composed list would have it higher.
  await expect.poll(readList).toEqual([false, 'Zurich', 'Home', 'Hut', 'Ulm']);
});

test.each(['', 'ho'])(
  'an open search for "%s" shows nothing of a user whose session has ended',
  async (text) => {
    // Later tests need this user and the favourites again, so both values are kept for putting
    // back.
    const [info, userToken] = [store.get('user'), store.get('userToken')];
    // The session ends before the user returns, so that its listeners no longer react to the
    // restored values.
    onTestFinished(() => {
      endSession();
      store.set('userToken', userToken);
      store.set('user', info);
    });
    await putRecent({ ...town('Hostel', 47), key: 'Hostel' });
    query.set(text, 'search');
    startSession();
    // The service may add hits of its own for "ho", so the list need only contain these entries.
    // Both titles start with "ho" and therefore fit either text.
    await expect.poll(readList).toEqual(expect.arrayContaining([false, 'Hostel', 'Home']));
    // The open session listens for a change of user with `searchAnew`, which empties the list
    // before it searches again.
    await user.checkAuth({ auth: false }, false);
    await expect.poll(() => get(loading)).toBe(false);
    // Hits of the service may remain; just the two titles that belong to the user must be gone.
    expect(titlesOf(get(searchItems)).filter((title) => /^(Hostel|Home)$/.test(title!))).toEqual([]);
  },
);

// Three ways to match: Chinese text is found in the middle of a title, plain "lodz" finds Łódź
// although Ł does not decompose into L and an accent, and a hyphen starts a new word.
test.each([
  ['朝阳', '北京市朝阳区'],
  ['lodz', 'Łódź'],
  ['prov', 'Aix-en-Provence'],
])('the recent choices for "%s" have %s', async (text, title) => {
  await putRecent(town(title, 1));
  expect(titlesOf(await findLocalHits(text, 'all'))).toEqual([title]);
});

test('choices are counted under one key, layers are not kept, and old ones go', async () => {
  const [home] = await findLocalHits('ho', 'all');
  await saveRecent(home!, 'ho');
  expect(await readRecents()).toMatchObject([{ key: `fav-${home!.id}`, counter: 1, query: '' }]);
  await saveRecent(home!, 'ho');
  // The two towns are separate objects without a key. The second save has to recognise the first
  // entry by its content and raise its counter to 2, and the query stays "ul", as it was first
  // typed.
  await saveRecent(town('Ulm', 48.4), 'ul');
  await saveRecent(town('Ulm', 48.4), 'ulm');
  await saveRecent(findMenuHits('wind', 'all')[0]!, 'wind');
  await putRecent({ ...town('Old', 1), lastUsed: Date.now() - 181 * utils.tsDay });
  await purgeOldRecents();
  // For arrays `toMatchObject` also compares the length, so neither the wind layer nor Old, last
  // used 181 days ago, may be left. Ulm has no id, and its key is made of its type and a time.
  expect(await readRecents()).toMatchObject([
    { key: expect.stringMatching(/^city-\d{4}-.*Z$/), counter: 2, query: 'ul' },
    { title: 'Home', counter: 2 },
  ]);
});

test('a favourite that was chosen before has the name that the user gave it since', async () => {
  const id = (await userFavs.add({ type: 'fav', title: 'Hut', lat: 47.5, lon: 8, cc: 'ch' }))!;
  await saveRecent((await findLocalHits('Hut', 'all'))[0]!, 'hut');
  await userFavs.update(id, { title: 'Cabin' });
  // The place is now both a recent choice and a favourite, yet it is listed once. The recent was
  // saved as "Hut", so the new title has to come from the favourite.
  expect(titlesOf(await findLocalHits('', 'all'))).toEqual(['Cabin', 'Home']);
  expect(titlesOf(await findLocalHits('cab', 'all'))).toEqual(['Cabin']);
  await userFavs.remove(id);
});

test('what the service finds again of recents and favourites is left out', () => {
  const local = [
    { type: 'fav', title: 'Home', lat: 5, lon: 10 },
    { type: 'airport', title: 'Known', icao: 'LKPR', lat: 0, lon: 0 },
  ];
  // Near is 0.009 degrees from Home and counts as the same place, while Far at 0.02 degrees does
  // not. Again lies far from Known but shares its airport code, which is enough to repeat it.
  const hits = [
    town('Near', 5.009),
    town('Far', 5.02),
    { ...town('Again', 50), type: 'airport', icao: 'LKPR' },
  ];
  // Three signs leave room for two local hits, so Home and Known both stay and the filtering of
  // the service's hits is what shows.
  const items = composeSearchItems('###', 'all', { local, remote: { hits }, menu: [], storms: [] });
  expect(titlesOf(items)).toEqual(['Home', 'Known', 'Far']);
});

// A complete code of four or three letters lifts the airport above the local route, in either case
// of letters. The incomplete "lsz" leaves the local hit first.
test.each([
  ['lszh', ['Zurich', 'Tour']],
  ['ZRH', ['Zurich', 'Tour']],
  ['lsz', ['Tour', 'Zurich']],
])('typing %s finds %j', (text, titles) => {
  const local = [{ type: 'route', title: 'Tour', query: 'lszh lkpr', fromTo: [town('A', 1), town('B', 2)] }];
  const airport = { type: 'airport', title: 'Zurich', icao: 'LSZH', iata: 'ZRH' };
  const compose = (local: SearchResultRecord[], hits: SearchResultRecord[]) =>
    titlesOf(composeSearchItems(text, 'all', { local, remote: { hits }, menu: [], storms: [] }));
  expect(compose(local as SearchResultRecord[], [airport])).toEqual(titles);
  // With the airport among the local hits as well, the order is the same and Zurich is still
  // listed once.
  expect(compose([...local, airport] as SearchResultRecord[], [airport])).toEqual(titles);
});

test('before anything is typed, an airport without a short code stands where the user has left it', () => {
  // Strip is second among the local hits and has to stay there, although a matching code lifts an
  // airport in the test above.
  const local = [town('Home', 47), { ...town('Strip', 46), type: 'airport', icao: 'LSXX', iata: '' }];
  const sources = { local, remote: { hits: [] }, menu: [], storms: [] };
  expect(titlesOf(composeSearchItems('', 'all', sources))).toEqual(['Home', 'Strip']);
});

test('a route repeats only the same route, and nothing repeats a route', () => {
  const [lax, jfk, sfo] = [town('LAX', 33.94), town('JFK', 40.64), town('SFO', 37.62)];
  // A route takes over the title and place of `lax`, so these cannot tell the two apart; the type
  // and `fromTo` have to.
  const route = (...fromTo: [SearchResultRecord, SearchResultRecord]): SearchResultRecord => ({
    ...lax,
    type: 'route',
    fromTo,
  });
  const isRepeated = (hit: SearchResultRecord, kept: SearchResultRecord) => isDuplicateHit(hit, [kept]);
  expect(isRepeated(route(lax, jfk), route(lax, jfk))).toBe(true);
  expect([
    isRepeated(route(lax, jfk), lax),
    isRepeated(route(lax, jfk), route(lax, sfo)),
    isRepeated(lax, route(lax, jfk)),
  ]).toEqual([false, false, false]);
});

test('storms and layers are found at the start of a word in any script, and only without a filter', () => {
  const { POI_CAMS } = trans.t;
  // The texts are one object shared by the whole module graph, so the original has to be put back
  // for later tests.
  onTestFinished(() => void Object.assign(trans.t, { POI_CAMS }));
  trans.t.POI_CAMS = 'Веб-камеры';
  const storms = [{ id: 'a', name: 'Élida', lat: 15.5, lon: -100 }];
  const find = (text: string, filter: 'all' | 'webcam' = 'all') => {
    const menu = findMenuHits(text, filter);
    return composeSearchItems(text, filter, { local: [], remote: { hits: [] }, menu, storms }).map(
      ({ text }) => text,
    );
  };
  // The hyphen in "Веб-камеры" starts a word, so its second half is found. The search for "eli"
  // below also passes over the accent of É.
  expect(find('камер')).toEqual(['Menu > Display on map > Веб-камеры']);
  expect(find('eli')).toEqual(['Menu > Hurricane tracker > Élida']);
  // "амер" and "lida" begin inside a word, and the last search has a filter; none of them may find
  // anything.
  expect([find('амер'), find('lida'), find('камер', 'webcam')]).toEqual([[], [], []]);
});

// Minutes are rounded: 0.08333 × 60 = 4.9998 gives 5'. Nautical miles are cut: 3,974,000 / 1852 =
// 2145.8 gives 2,145. A region that equals the title is not repeated, as in Bern.
test.each<[SearchResultRecord, string, string?]>([
  [{ type: 'coordinates', lat: 50.0875, lon: -14.4214 }, `Coordinates: N50°5', W14°25'`],
  [{ type: 'coordinates', lat: 50.08333, lon: 14.1 }, `Coordinates: N50°5', E14°6'`],
  [{ type: 'route', title: 'R', distance: 3_974_000 }, 'R', '2,145 Nm'],
  [{ type: 'heliport', icao: 'LSXB', country: 'C' }, 'Heliport: LSXB', 'LSXB, C'],
  [{ type: 'station', stationId: 'wmo-a1', country: 'C' }, 'Wx station: a1', 'A1, C'],
  [{ type: 'station', stationId: 'airq-7', title: 'T' }, 'Air quality: T'],
  [{ type: 'city', title: 'Bern', region: 'Bern', country: 'C' }, 'Bern', 'C'],
  [{ type: 'peak', title: 'P', lat: -1.5, lon: 2 }, 'P', `S1°30', E2°0'`],
])('%o is written out', (hit, text, subtext = undefined) => {
  expect(describeHit(hit, 'all')).toMatchObject({ text, subtext });
});

test('a station tells its temperature in the unit that the user chooses beside the results', () => {
  // The badge finds its reading by the station's id. 10 °C becomes 10 × 1.8 + 32 = 50 °F after the
  // switch.
  loadedMetarsAndStations.set([{ id: 'wmo-06610', temp: 10 }]);
  const hit = listed({ type: 'station', stationId: 'wmo-06610' });
  const badge = mount(HitBadge, { target: document.body, props: { hit } });
  onTestFinished(() => unmount(badge));
  const read = () => document.querySelector('.badge')?.textContent.trim();
  expect(read()).toBe('10°C');
  metrics.temp.setMetric('°F');
  // Svelte updates the page later by itself; this applies the change at once, so the next read
  // sees it.
  flushSync();
  expect(read()).toBe('50°F');
});

// One code has three letters and the other four, and the title keeps both as typed. The last digit
// of the distance is left open.
test('two airport codes give their route first, named as they were typed', async () => {
  expect((await search('lax KJFK'))?.[0]).toMatchObject({
    text: 'Route weather from LAX to KJFK',
    subtext: expect.stringMatching(/^2,14\d Nm$/),
  });
});

/**
 * Five decimals show that the coordinates reach the opened screen unrounded, as "lat,lon" pairs
 * joined by a semicolon.
 */
const fromTo: SearchResultRecord['fromTo'] = [town('A', 1.23456), town('B', 2)];
const coords = '1.23456,10;2,10';
const source = 'search';
const place = { lat: 1, lon: 2 };

// 370,400 m are exactly 200 nautical miles and still open the VFR view; one metre more opens IFR.
// The radiosonde loses the prefix of its id, and a heliport opens as an airport under its ICAO
// code.
test.each<[SearchResultRecord, string, object]>([
  [{ type: 'route', fromTo, distance: 370_400 }, 'distance', { view: 'vfr', coords }],
  [{ type: 'route', fromTo, distance: 370_401 }, 'distance', { view: 'ifr', coords }],
  [{ type: 'heliport', icao: 'LSXB' }, 'airport', { id: 'LSXB', source }],
  [{ type: 'station', stationId: 'wmo-1', ...place }, 'station', { id: 'wmo-1', ...place, source }],
  [{ type: 'webcam', webcamId: 4, ...place }, 'webcams-detail', { id: 4, ...place, source }],
  [{ type: 'radiosonde', id: 'radiosonde-9' }, 'radiosonde', { id: '9', source }],
  [{ type: 'hurricane', stormId: 'a' }, 'hurricanes', { id: 'a', source }],
  [town('Ulm', 48.4), 'detail', { lat: 48.4, lon: 10, name: 'Ulm', source }],
])('%o opens %s', (hit, ident, params) => {
  const onOpen = vi.fn();
  // The listener has to be there before the hit is opened, or the event passes unheard.
  broadcast.once('rqstOpen', onOpen);
  query.set('');
  openSearchResult(listed({ ...hit, doNotSave: true }));
  expect(onOpen.mock.calls).toEqual([[ident, params]]);
});

test('the globe turns to the middle of an area, also of one across 180°', () => {
  const onArea = vi.fn();
  broadcast.once('globe-poi', onArea);
  store.set('mapLibrary', 'globe');
  onTestFinished(() => void store.set('mapLibrary', 'tessera'));
  // The bounds are south, west, north, east. East of 180° the -178 counts as 182, so the middle is
  // (176 + 182) / 2 = 179, where a plain average would give -1.
  const fiji = { type: 'country', title: 'Fiji', bounds: '-20,176,-12,-178', doNotSave: true };
  // `boundaryType` is set after `listed`, which would otherwise turn it back to false.
  openSearchResult({ ...listed(fiji), boundaryType: true });
  expect(onArea.mock.calls).toEqual([[{ lat: -16, lon: 179, type: 'area' }]]);
});

test('only the newest text gets a list, and the list stays dimmed until then', async () => {
  await search('Oslo');
  // Not awaited on purpose: the next search has to start while this one is still under way.
  const overtaken = search('Lisbon');
  runSearch('L');
  expect(await overtaken).toBeUndefined();
  // "L" is still loading, being overtaken is no failure, and Oslo's list stays until the new one
  // is ready.
  expect([get(loading), get(hasFailed), get(searchItems)[0]?.title]).toEqual([true, false, 'Oslo']);

  // This one is in the cache, and needs only to be composed.
  const [older, newer] = await Promise.all([search('Oslo'), search('')]);
  // Even a cached text gives way to a newer one, and the store holds the very list that the newer
  // search returned.
  expect([older, get(searchItems)]).toEqual([undefined, newer]);
});

test.each([
  ['a failure', { status: 503 }],
  ['a list that nobody can read', { status: 200 }],
])('a storm that is told of only after %s joins the list and moves nothing in it', async (_, { status }) => {
  // Nothing is in the cache any more.
  await registerUser();
  // The real function is taken before the spy replaces it; calling `window.fetch` inside the mock
  // would call the mock again.
  const { fetch } = window;
  // Each row has its own storm name, so the two runs cannot find each other's entries.
  const name = `Zyx${status}`;
  // While this is empty the storm has no position: the answer is then a 503, or a 200 whose storm
  // cannot be placed.
  let place = {};
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async (url, options) => {
    if (!String(url).includes('/tc/v2/storms')) return fetch(url, options);
    const isKnown = 'lat' in place;
    return Response.json({ storms: [{ id: 'z', name, ...place }] }, { status: isKnown ? 200 : status });
  });
  onTestFinished(() => fetched.mockRestore());
  await putRecent(town(`${name} Bay`, 1));
  expect(titlesOf((await search(name))!)).toEqual([`${name} Bay`]);
  // From now on the storm list is complete. Nothing searches again here, so the open list has to
  // fetch it by itself.
  place = { lat: 15, lon: 140 };
  // The late storm goes below the recent one; the new search after it puts the storm first, its
  // regular place.
  await expect.poll(() => titlesOf(get(searchItems))).toEqual([`${name} Bay`, name]);
  expect(titlesOf((await search(name))!)).toEqual([name, `${name} Bay`]);
});

test.each([500, 'nonsense'])(
  'a search that fails with %s says so, and the next one asks again',
  async (fault) => {
    const complaint = vi.spyOn(console, 'error').mockImplementation(() => {});
    onTestFinished(() => complaint.mockRestore());
    // Each row needs a text of its own: the first run ends with a good answer, and a cached one
    // would hide the fault of the second.
    const text = fault === 500 ? 'Homburg' : 'Hamburg';
    await setFaults({ fault, path: '/search/' });
    expect([await search(text), get(hasFailed), get(loading)]).toEqual([[], true, false]);
    await setFaults();
    // The same text succeeds once the fault is lifted, so a failed answer must not be kept in the
    // cache.
    expect([(await search(text))?.[0]?.title, get(hasFailed)]).toEqual([text, false]);
  },
);

// Unescaped, these would change the address: ".." climbs a level, "/", "?" and "#" split it, and a
// lone "%" is a broken escape.
test.each(['..', 'a/b?c#d', '100%'])('"%s" reaches the service as one text', async (text) => {
  expect(await search(text)).toBeDefined();
});
