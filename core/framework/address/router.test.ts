/*
 * Drives the router with the real plugin registry, from a path or fragment to the screen, map view
 * and store values it stands for. The first group resolves paths to routes and back again; the
 * second takes whole fragments apart and runs `init` on them. The settings store and the router's
 * module state are shared by the tests. `beforeEach` starts the router anew but leaves the store
 * alone, so a value set in one test can still be there in a later one.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { Calendar } from '../../catalogue/Calendar';
import { broadcast } from '../../foundation/events/broadcast';
import { store } from '../../foundation/settings/store';
import type { ProductIdent } from '../../foundation/page/rootScope';
import { tsDay, tsHour } from '../../foundation/utils';
import { giveTimeBack } from '../../render/control/fitting';
import { plugins } from '../plugins';
import * as pageAddress from './location';
import * as router from './router';

// The registry decides which route comes first, so the tests take the real one.
const open = (path: string, query?: Record<string, string>) => router.resolveRoute(path, 'url', query);

beforeEach(() => {
  // `router.init` reads `location.hash`, so an environment without a `location` gets a bare one.
  globalThis.location ??= { hash: '' } as Location;
  router.init({
    plugins,
    // The first route names the group `place` twice, which makes the `RegExp` constructor throw.
    // This loader also serves the tests that call `init` with `plugins` alone, because the router
    // then keeps the one it has.
    loadExternalPlugins: () =>
      Promise.resolve([
        { ident: 'kovra-plugin-odd', router: '/plugin/odd/:place/:place' },
        { ident: 'kovra-plugin-tool', router: '/plugin/my-tool/:lat/:lon' },
      ]),
  });
});

describe('a path leads to its screen', () => {
  test.each([
    [
      '/50.08/14.42/ecmwf/meteogram',
      'detail',
      { lat: 50.08, lon: 14.42, product: 'ecmwf', display: 'meteogram' },
    ],
    ['/50.08/14.42/ecmwfWaves', 'detail', { product: 'ecmwfWaves' }],
    ['/station/wmo-123/wind', 'station', { id: 'wmo-123', view: 'wind' }],
    ['/station/a%2F..%3Fb', 'station', { id: 'a/..?b' }],
    ['/alerts-edit/new', 'alerts-edit', { action: 'new' }],
    ['/alerts-edit', 'alerts', undefined],
    ['/lkpr', 'airport', { id: 'lkpr' }],
    ['/airport/LKPR', 'airport', { id: 'LKPR' }],
    ['/menu', 'menu', undefined],
    ['/live', 'menu', undefined],
    ['/info', 'info', undefined],
    ['/articles/12/part', 'articles', { id: '12', anchor: 'part' }],
    ['/distance/50,14;51,15', 'rplanner', { coords: '50,14;51,15' }],
    ['/distance', 'distance', {}],
    ['/route-planner', 'rplanner', { coords: undefined }],
    ['/route-planner/vfr', 'rplanner', { view: 'vfr', coords: undefined }],
    ['/route-planner/vfr/50,14;51,15/id:7', 'rplanner', { view: 'vfr', coords: '50,14;51,15', id: '7' }],
    ['/dashboard/create', 'dashboards', { mode: 'create' }],
    ['/dashboard/abc', 'dashboards', { dashboardId: 'abc' }],
    ['/dashboard/add-item/color_palette/none', 'dashboards', { dashboardId: undefined }],
    ['/trash/5', 'dashboards', { trashOrgId: '5' }],
    ['/register', 'login', { reason: 'register' }],
    ['/webcams/77', 'webcams-detail', { id: '77' }],
    ['/upload/abc', 'upload', { id: 'abc' }],
    ['/uploader/abc', 'upload', { id: 'abc' }],
    ['/dev/https://example.com/p.js', 'developer-mode', { url: 'https://example.com/p.js' }],
  ] as const)('%s opens %s', (path, ident, params) => {
    const route = open(path);
    expect(route).toMatchObject(params ? { ident, params } : { ident });
    // `open` passes `url` as the source, and the router adds it only to a route that has params.
    if (params) expect(route).toHaveProperty('params.source', 'url');
  });

  // The empty path returns null before a route is tried; the others go through the whole registry
  // without a match.
  test.each(['', '/50/14', '/articles/12/part/more', '/nothing-here'])('%j opens nothing', (path) => {
    expect(open(path)).toBeNull();
  });

  test('the point forecast takes more from the query', () => {
    // The model in the query wins over `icon` in the path, unless it is no known product, as
    // `x:none` below. `hrTimestamps` counts hours, so 1 becomes 3,600,000 ms.
    const query = { model: 'x:gfs', hrTimestamps: '1,2', name: 'Home', moveToTimestamp: '1' };
    expect(open('/50.1/14.4/icon', query)).toMatchObject({
      params: { product: 'gfs', timestamps: [3_600_000, 7_200_000], name: 'Home', moveToTimestamp: true },
    });
    expect(open('/50.1/14.4/icon', { model: 'x:none' })).toMatchObject({ params: { product: 'icon' } });
  });

  test('installed plugins have their own routes, the gallery has the others', async () => {
    const complain = vi.spyOn(console, 'error').mockReturnValue();
    // A path under `/plugin/` gives a promise, as the installed plugins must load first. Its
    // params are the bare groups: still strings, and without a `source`.
    expect(await open('/plugin/my-tool/1/2')).toEqual({
      ident: 'kovra-plugin-tool',
      params: { lat: '1', lon: '2' },
    });
    expect(await open('/plugin/unknown')).toEqual({ ident: 'external-plugins' });
    // The odd plugin comes first in the list, so this also proves that its unreadable route is
    // reported and the search goes on to the next one.
    expect(complain).toHaveBeenCalledWith(expect.stringContaining('kovra-plugin-odd'), expect.anything());
    complain.mockRestore();
  });

  test('what a screen writes into the address leads back to it', () => {
    const { detail, station } = plugins;
    expect(detail.getPluginUrl({ lat: 50.1, lon: 14.42 })).toBe('/50.100/14.420');
    expect(detail.getPluginUrl()).toBe('');
    // The id holds the characters that would end a path segment or the path itself. They have to
    // be encoded here, since the router splits at slashes first and decodes each group afterwards.
    const url = station.getPluginUrl({ id: 'a/b?c#d', view: 'wind' });
    expect(open(url)).toMatchObject({ ident: 'station', params: { id: 'a/b?c#d', view: 'wind' } });
  });
});

describe('the address at the start', () => {
  // A search without a `name=value` pair is dropped up to 8 characters: `gust` has 4 and goes,
  // `gust,850h` has 9 and stays. `utm_` parts don't count towards that, but a search that is kept
  // keeps them too. A trailing `launchedBy` moves to the front of the search, joined with `&` when
  // a named value follows; with `&utm_source` behind it, it isn't at the end and stays put.
  test.each([
    ['#/50.1/14.4?50.1,14.4,7,temp', { path: '/50.1/14.4', search: '50.1,14.4,7,temp', overlay: null }],
    ['#/de/-Wind-map-gust', { path: '', search: '', overlay: 'gust' }],
    ['#?gust', { path: '', search: '', overlay: null }],
    ['#?gust,850h', { search: 'gust,850h' }],
    ['#?utm_source=a&utm_medium=b', { search: '' }],
    ['#?utm_source=a&name=b', { search: 'utm_source=a&name=b' }],
    [
      '#/station/x,launchedBy:notification-metar',
      { path: '/station/x', search: 'launchedBy:notification-metar' },
    ],
    [
      '#/50.1/14.4?hrTimestamps=1,2&moveToTimestamp=true,launchedBy:notification-alert',
      { search: 'launchedBy:notification-alert&hrTimestamps=1,2&moveToTimestamp=true' },
    ],
    [
      '#?radar,50.1,14.4,8,launchedBy:x&utm_source=a',
      { search: 'radar,50.1,14.4,8,launchedBy:x&utm_source=a' },
    ],
    ['', { path: '', search: '', overlay: null }],
  ])('%s', (fragment, address) => {
    expect(router.readUrlPathAndSearch(fragment)).toMatchObject(address);
  });

  test('tokens set the store at once and give the rest to the map', () => {
    // The three tokens `50.1,14.4,7` are read as one position, while `junk` fits nothing and is
    // skipped. The month in the address counts from 1 and that of `Date.UTC` from 0, hence the 4
    // below for May.
    const parsed = router.parseSearch('gfs,850h,temp,2024-05-01-12,50.1,14.4,7,i:gh,p:metars,m:e2vagyv,junk');
    expect(parsed).toEqual({
      sharedCoords: { lat: 50.1, lon: 14.4, zoom: 7 },
      pickerCoords: { lat: 50, lon: 14 },
      product: 'gfs',
      overlay: 'temp',
      hideStartupWeather: false,
    });
    expect(store.get('level')).toBe('850h');
    expect(store.get('timestamp')).toBe(Date.UTC(2024, 4, 1, 12));
    expect([store.get('isolinesType'), store.get('isolinesOn')]).toEqual(['gh', true]);
    expect(store.get('pois')).toBe('metars');
  });

  // Tokens are read from left to right, so `d:picker` finds a position only when the coordinates
  // stand before it. A code after `m:` needs at least 5 characters, which `e2va` lacks.
  test.each([
    ['m:e2va', null],
    ['d:picker,50.1,14.4,7', null],
    ['50.1,14.4,7,d:picker', { lat: 50.1, lon: 14.4, zoom: 7 }],
    ['50,14,7,m:zzzzzz', expect.any(Object)],
  ])('%s puts the picker at %j', (text, pickerCoords) => {
    expect(router.parseSearch(text).pickerCoords).toEqual(pickerCoords);
  });

  test.each([
    ['#?50.100,14.400,7', 'wind', 'ecmwf'],
    ['#?temp,50.100,14.400,7', 'temp', 'ecmwf'],
    ['#?gfs,50.100,14.400,7', 'wind', 'gfs'],
    ['#?50.1,14.4,8,launchedBy:notification-tc', null, null],
    ['#/50.1/14.4', null, null],
  ])('%s shows %s of %s, whatever the user starts with', (hash, overlay, product) => {
    // Only shared coordinates without a `launchedBy` get the defaults: `wind` for a missing
    // overlay, and that overlay's default product for a missing product. The last two cases lack
    // one condition each and stay null.
    location.hash = hash;
    router.init({ plugins });
    // `init` assigns these exports anew, so they are read through the namespace after each call.
    expect([router.parsedOverlay, router.parsedProduct]).toEqual([overlay, product]);
  });

  test('the outdoor map, which no address names, outlasts a reload, but takes no shared map over', () => {
    store.set('startUpOverlay', 'topoMap');
    location.hash = '#?50.100,14.400,12';
    // The address is the same in both rounds; only the remembered history state differs. Without
    // it `wind` wins, although `startUpOverlay` still says `topoMap`.
    const overlays = [{ overlay: 'topoMap' }, null].map((state) => {
      vi.stubGlobal('history', { state });
      router.init({ plugins });
      return [router.parsedOverlay, router.parsedProduct];
    });
    expect(overlays).toEqual([
      ['topoMap', 'topoMap'],
      ['wind', 'ecmwf'],
    ]);
    vi.unstubAllGlobals();
    // The store outlives the test, so the preference is taken out again.
    store.remove('startUpOverlay');
  });

  test.each(['/hurricanes/some-storm', '/plugin/my-tool/1/2'])(
    'until its screen has loaded, the page keeps the path %s of its address',
    (path) => {
      location.hash = `#/en/-Title${path}?temp,50.1,14.4,7`;
      router.init({ plugins });
      // `init` hands the path over at once, without waiting for `dependenciesResolved` or for the
      // installed plugins. Until those are known, the second path is kept under
      // `external-plugins`.
      expect(pageAddress.getURL().endsWith(path)).toBe(true);
    },
  );

  test('what the store refuses changes nothing', () => {
    store.set('pois', 'tide');
    // Both words pass the router's own patterns, so it is the store that turns them down. The `gh`
    // expected below is still the value that the token test has set.
    router.parseSearch('p:nonsense,i:nonsense');
    expect([store.get('pois'), store.get('isolinesType')]).toEqual(['tide', 'gh']);
  });

  test('a page names the hour that was chosen and is shown, and none for the present or over the radar', () => {
    vi.useFakeTimers();
    vi.stubGlobal('document', { querySelector: () => null });
    vi.stubGlobal('history', { replaceState: () => {} });
    pageAddress.init({});
    const noon = Date.UTC(2026, 0, 20, 12);
    const ref = new Date(noon - tsDay).toISOString();
    // The cases stand for no choice, 03:00, and 16:36 three times. The expected name for 16:36 is
    // hour 18, a step of the calendar and not the raw time.
    const choices: [time: number | null, product: ProductIdent][] = [
      [null, 'ecmwf'],
      [noon - 9 * tsHour, 'ecmwf'],
      [noon + 4.6 * tsHour, 'ecmwf'],
      [noon + 4.6 * tsHour, 'radar'],
      [noon + 4.6 * tsHour, 'topoMap'],
    ];
    const searches = choices.map(([time, product]) => {
      // `runAllTimers` moves the fake clock on, so every round sets it back to noon. Otherwise a
      // later choice would be measured against another present.
      vi.setSystemTime(noon);
      const minifest = { ref, dst: [[3, 0, 96]] as [[number, number, number]] };
      store.set('calendar', new Calendar({ productIdent: 'ecmwf', minifest, minimumHours: 96 }));
      void store.set('product', product);
      giveTimeBack(time);
      // The event names `ecmwf` in every round. The radar and the outdoor map differ only through
      // the product in the store.
      broadcast.emit(
        'paramsChanged',
        { overlay: 'temp', product: 'ecmwf', level: 'surface' } as never,
        'path',
      );
      // Runs the timers that the changes have set before the address is read.
      vi.runAllTimers();
      return pageAddress.getURL();
    });
    const names = searches.map((search) => /\d{4}-\d\d-\d\d-\d\d/.exec(search)?.[0]);
    expect(names).toEqual([undefined, '2026-01-20-03', '2026-01-20-18', undefined, undefined]);
    // Other tests need the real globals and clock back.
    vi.unstubAllGlobals();
    vi.useRealTimers();
  });
});
