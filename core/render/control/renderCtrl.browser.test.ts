/*
 * Runs the real map, store and start in a browser and checks how a choice of overlay, model, level
 * or hour reaches the renderers, the tile loader and the time that is shown. Recording plugins
 * stand behind the renderers: they write their calls to shared lists, and two promises decide when
 * they load and open. A single start in beforeAll serves the whole run, so map, store and calendar
 * pass from one test to the next, and the order of the tests matters. Servers that are slow, busy
 * or newer are played by spies on the products' getCalendar, while fake clocks shorten the long
 * waits.
 */
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import type { Calendar } from '../../catalogue/Calendar';
import * as models from '../../catalogue/models';
import { products } from '../../catalogue/products';
import * as authParams from '../../foundation/network/authParams';
import { broadcast } from '../../foundation/events/broadcast';
import type { RenderParams } from '../../foundation/events/busEvents';
import { HttpError } from '../../foundation/network/errors';
import * as http from '../../foundation/network/http';
import { appServices, init as initServices } from '../../foundation/page/appServices';
import type { ProductIdent } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import * as trans from '../../foundation/texts/trans';
import { getPathFromTs, tsDay, tsHour, tsMinute, wait } from '../../foundation/utils';
import * as map from '../map/map';
import { chooseWeather } from './choice';
import {
  getChosenTime,
  getForecastTime,
  getOwnHour,
  getOwnTime,
  giveTimeBack,
  isPresentOver,
  showLayerTime,
} from './fitting';
import * as params from './params';
import * as pictureAhead from './pictureAhead';
import { setPluginRegistry } from './Renderer';
import * as renderCtrl from './renderCtrl';
import { renderers } from './renderers';
import { createFullRenderingParams, type FullRenderingParams, longestStandInMs } from './renderUtils';
import * as tilesAhead from './tilesAhead';
import { tileLayerInterpolator } from '../data-tiles/tileInterpolator';
import { type DataTileToken, tileLayerSource } from '../data-tiles/tileLayerSource';

/** Plugins that only note what is asked of them. */
const asked: string[] = [];
/**
 * Holds entries such as "gl-particles nothing", or the plugin's name with the directory of the
 * data it was given. beforeEach leaves this list alone, so a test either empties it first or looks
 * at the last entry only.
 */
const drawn: string[] = [];
/**
 * What the radar's open() hands back. It is read anew at each call, so replacing it changes later
 * openings only; one that is already under way keeps the promise it got.
 */
let opening: Promise<unknown> = Promise.resolve();
/**
 * Shared by the load() of the whole set of plugins. As long as it is pending, no plugin's code
 * counts as loaded, so a test that replaces it has to resolve it before it ends.
 */
let loading: Promise<unknown> = Promise.resolve();
const createPlugin = (ident: string) => ({
  isOpen: false,
  load: () => loading,
  open() {
    asked.push(`open ${ident}`);
    this.isOpen = true;
    // Only the radar can be held up or made to fail while it opens; the others return undefined,
    // so there is nothing to wait for.
    return ident === 'radar-plus' ? opening : undefined;
  },
  close() {
    asked.push(`close ${ident}`);
    this.isOpen = false;
  },
  plugin: {
    onRenderStart: (params?: FullRenderingParams) => void drawn.push(`${ident} ${params?.directory}`),
    onRenderEnd: () => void drawn.push(`${ident} nothing`),
  },
});

const announced: RenderParams[] = [];
/**
 * Counts finished redraws. A test that waits for a particular redraw has to clear it first, or an
 * earlier one would satisfy the wait.
 */
const finished = vi.fn();
/**
 * Installed while the module loads, before beforeAll starts anything, so that the callbacks of the
 * intervals begun there are recorded and can be called by hand later.
 */
const intervals = vi.spyOn(globalThis, 'setInterval');

beforeAll(async () => {
  document.body.innerHTML = '<div id="tessera-map" style="position:absolute;width:256px;height:256px"></div>';
  authParams.init();
  http.init();
  const idents = [
    'radar-plus',
    'mobile-calendar',
    'progress-bar',
    'gl-particles',
    'isolines',
    'accumulations',
    'day-switcher',
  ];
  // The registry has to be in place before renderCtrl.init() and params.init(), so that the first
  // picture already meets the recording plugins.
  setPluginRegistry(Object.fromEntries(idents.map((ident) => [ident, createPlugin(ident)])));
  store.set('startUpZoom', 3);
  map.init();
  models.init(() => map.map);
  renderCtrl.init();
  pictureAhead.init();
  tilesAhead.init();
  // The two don't fit together on purpose: gfsWaves has no temp. The listeners below are still in
  // time, because the start reaches announcing.start() only after an await, and this function runs
  // on to its own await without a break.
  params.init({ parsedOverlay: 'temp', parsedProduct: 'gfsWaves' });
  broadcast.on('paramsChanged', (announcement) => void announced.push(announcement));
  broadcast.on('redrawFinished', finished);
  await vi.waitFor(() => expect(finished).toHaveBeenCalled(), 180_000);
});

beforeEach(async () => {
  // Lets late announcements of the former test arrive before the lists are emptied. Setting the
  // length to 0 keeps the arrays themselves, which the plugins and the listener go on writing to.
  await wait(300);
  asked.length = 0;
  announced.length = 0;
  finished.mockClear();
});

afterAll(() => map.map.remove());

// The start sets the product first and the overlay after it. The overlay asked for therefore
// stays, and the product gives way to one whose list contains temp.
test('a start with a product that lacks the overlay announces once, with one that has it', () => {
  expect(store.get('overlay')).toBe('temp');
  expect(products[store.get('product')].overlays).toContain('temp');
  expect(renderCtrl.getActiveRenderers()).toEqual(['particles', 'tileLayer']);
});

test('overlays of one renderer hand the map over without closing anything', async () => {
  await store.set('overlay', 'wind');
  await vi.waitFor(() => expect(announced).toHaveLength(1));
  // The first announcement has come already; this pause gives a superfluous second one the time to
  // show up.
  await wait(200);
  expect(announced).toHaveLength(1);
  expect(asked).toEqual([]);
  expect(renderers.tileLayer.isOpen).toBe(true);
});

test('a time control stays until the next one has loaded', async () => {
  // Leaves the plugins that draw out of the list, so that the indices used below count time
  // controls alone.
  const controls = () => asked.filter((entry) => /calendar|progress|accumulations/.test(entry));
  // A promise runs its executor at once, so the real resolver is in place before the next line;
  // the empty function only satisfies the type.
  let finishLoading = (): void => {};
  loading = new Promise<void>((done) => (finishLoading = done));
  await store.set('overlay', 'rainAccu');
  // The picture is complete although the new control's code is still pending. No control may have
  // been closed by then, or the map would stand without one.
  await vi.waitFor(() => expect(finished).toHaveBeenCalled());
  expect(controls()).toEqual([]);
  finishLoading();
  // Which of the two controls was open before depends on the set-up, so either is accepted. What
  // counts is the order: the old one closes only when the new one can open.
  const isClose = expect.stringMatching(/^close (mobile-calendar|progress-bar)/);
  await vi.waitFor(() => expect(controls()).toEqual([isClose, 'open accumulations']));
  await store.set('overlay', 'wind');
  // Entries 0 and 1 are the close and open from above, so index 2 is the first thing that happens
  // on the way back.
  await vi.waitFor(() => expect(controls()[2]).toBe('close accumulations'));
});

test('a renderer that is called off while it opens never draws, and does not come back', async () => {
  let finishOpening = (): void => {};
  opening = new Promise<void>((done) => (finishOpening = done));
  // Runs also when an expectation fails. A radar left pending would otherwise hold up the later
  // tests that open it.
  onTestFinished(() => {
    finishOpening();
    opening = Promise.resolve();
  });
  // Repeated calls collapse into one entry, so the comparison is about which calls were made and
  // in what order they first came, not how often.
  const radar = () => [...new Set(asked.filter((entry) => entry.endsWith('radar-plus')))];
  await store.set('overlay', 'radar');
  await vi.waitFor(() => expect(asked).toContain('open radar-plus'));
  drawn.length = 0;
  await store.set('overlay', 'wind');
  await vi.waitFor(() => expect(renderers.tileLayer.isOpen).toBe(true));
  expect(radar()).toEqual(['open radar-plus', 'close radar-plus']);
  // From here on, an "open radar-plus" could only come from the opening that finishes late.
  asked.length = 0;
  finishOpening();
  // One turn of the timers lets whatever was waiting for the opening run, so that a late drawing
  // would be seen below.
  await wait(0);
  expect([renderers.radarPlus.isOpen, drawn.join()]).toEqual([false, expect.not.stringContaining('radar')]);
  expect(asked).not.toContain('open radar-plus');
});

test('a layer that is called off takes along what it was to replace, and its loading mark', async () => {
  // The first part brings the map to rest with wind alone and no loading mark, so that what is
  // found at the end can only come from the second part.
  await store.set('overlay', 'rainAccu');
  await vi.waitFor(() => expect(renderers.accumulations.isOpen).toBe(true));
  await store.set('overlay', 'wind');
  const isHandedOver = () => renderers.tileLayer.isOpen && !renderers.accumulations.isOpen;
  await vi.waitFor(() => expect(isHandedOver()).toBe(true));
  // Tiles that nobody serves are given up late on a busy machine.
  await vi.waitFor(() => expect(store.get('tileLayerLoaderPresent')).toBe(false), 150_000);

  const load = vi.spyOn(products[store.get('product')], 'getCalendar');
  // A calendar that never comes keeps the accumulations from opening, which holds the map in the
  // middle of the handover.
  load.mockReturnValue(new Promise(() => undefined));
  // Only timeouts and performance run on the fake clock; Date stays real, so the present does not
  // move while seconds are skipped.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  await store.set('overlay', 'rainAccu');
  await vi.advanceTimersByTimeAsync(200);
  // The old renderer is closed already and the new one is not open yet. This is the moment at
  // which a picture may be left on the map to stand in, with nobody but the pending layer to
  // remove it.
  expect([renderers.tileLayer.isOpen, renderers.accumulations.isOpen]).toEqual([false, false]);
  // The calendar answers again before the radar is chosen, so only the layer that was called off
  // remains stuck on the pending promise.
  load.mockRestore();
  await store.set('overlay', 'radar');
  await vi.advanceTimersByTimeAsync(5000);
  // Asks the engine itself which layers it holds, since isOpen tells nothing about a picture that
  // outlives its renderer.
  expect(map.map.engineMap.getLayersOrder().join()).not.toMatch(/tileLayer|accumulations/);
  expect([renderers.radarPlus.isOpen, store.get('tileLayerLoaderPresent')]).toEqual([true, false]);
  vi.useRealTimers();
  await store.set('overlay', 'wind');
  await vi.waitFor(() => expect(renderers.tileLayer.isOpen).toBe(true));
}, 240_000);

test('a renderer that fails is reported and leaves the rest working', async () => {
  const quiet = vi.spyOn(console, 'error').mockImplementation(() => {});
  opening = Promise.reject(new Error('no radar'));
  // Gives the promise a handler at once. Until the plugin hands it out nobody else listens, and
  // the browser would report an unhandled rejection, which fails the run.
  opening.catch(() => {});
  await store.set('overlay', 'radar');
  await vi.waitFor(() => expect(finished).toHaveBeenCalled());
  // The report names the renderer, radarPlus, not the plugin, radar-plus. The redraw has finished
  // in spite of the failure, and the renderer was closed again after it.
  expect(quiet.mock.calls.flat().join()).toContain('radarPlus');
  expect(asked).toContain('close radar-plus');
  quiet.mockRestore();
  opening = Promise.resolve();
  await store.set('overlay', 'wind');
  await vi.waitFor(() => expect(renderers.tileLayer.isOpen).toBe(true));
});

test('a renderer whose code gets lost on the way draws once it is there; until then the map shows that it loads', async () => {
  let arrive = (): void => {};
  // This is what sets the case apart from the one before: the opening fails while load() is still
  // pending. So the failure is not final, and a second attempt follows once the code has arrived.
  loading = new Promise<void>((done) => (arrive = done));
  opening = Promise.reject(new Error('lost'));
  opening.catch(() => {});
  await store.set('overlay', 'radar');
  await vi.waitFor(() => expect(asked).toContain('open radar-plus'));
  const readState = () => [renderers.radarPlus.isOpen, store.get('tileLayerLoaderPresent')];
  expect(readState()).toEqual([false, true]);
  // Has to come before arrive(): the second attempt calls open() again and would otherwise get the
  // rejected promise once more.
  opening = Promise.resolve();
  arrive();
  await vi.waitFor(() => expect(readState()).toEqual([true, false]));
  await store.set('overlay', 'wind');
  await vi.waitFor(() => expect(renderers.tileLayer.isOpen).toBe(true));
});

test('only another hour is announced, though another step of the forecast is drawn before it', async () => {
  const calendar = store.get('calendar')!;
  // Takes two neighbours from well inside the forecast and makes sure that they are one hour
  // apart, because the minutes below only make sense with hourly steps.
  const [start, next] = calendar.timestamps.slice(10) as [number, number];
  expect(next - start).toBe(tsHour);
  // Returns how many announcements the move caused. splice(0) empties the list as well, so each
  // call counts its own.
  const setTime = async (timestamp: number) => {
    store.set('timestamp', timestamp);
    await wait(200);
    return announced.splice(0).length;
  };
  // Only brings the time into the hour that begins at start; its count does not matter.
  await setTime(start + 20 * tsMinute);
  finished.mockClear();
  // 50 minutes past start is closer to next, so the data of next are drawn. The hour is still the
  // one that began at start, so nothing is announced. Five minutes past next the hour has changed,
  // which gives exactly one announcement.
  expect(await setTime(start + 50 * tsMinute)).toBe(0);
  await vi.waitFor(() => expect(tileLayerInterpolator['latestParams']?.path).toBe(calendar.ts2path(next)));
  await vi.waitFor(() => expect(finished).toHaveBeenCalled());
  expect(await setTime(next + 5 * tsMinute)).toBe(1);
});

test('a map that stays open looks for newer runs all the time, also after there was none', async () => {
  const look = vi.spyOn(products[store.get('product')], 'getCalendar');
  // Each look finds the run that is already shown, which stands for "nothing newer".
  look.mockResolvedValue(store.get('calendar') as Awaited<ReturnType<typeof look>>);
  // An hour that nobody has chosen would go on with the clock.
  store.set('timestamp', store.get('calendar')!.end);
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  broadcast.emit('onResume');
  await vi.advanceTimersByTimeAsync(tsMinute);
  const before = look.mock.calls.length;
  announced.length = 0;
  // Goes by single minutes instead of one leap of three hours, so that the clock has the right
  // time whenever a tick is called.
  for (let minute = 0; minute < 180; minute++) {
    await vi.advanceTimersByTimeAsync(tsMinute);
    // setInterval is not among the faked functions, so it would go by real time. The recorded
    // callbacks with a period of one minute are called by hand instead, once for each minute that
    // passes.
    for (const [tick, ms] of intervals.mock.calls) if (ms === tsMinute) (tick as () => void)();
  }
  vi.useRealTimers();
  // Calls up to the first minute after the resume are subtracted. At least five more within three
  // hours show that a look without a result does not end the search.
  expect(look.mock.calls.length - before).toBeGreaterThanOrEqual(5);
  // It would stop what plays.
  expect(announced).toEqual([]);
  look.mockRestore();
});

test('a model whose times arrive late does not come back over the one chosen since', async () => {
  await store.set('product', 'gfs');
  // The other model lacks this level: it changes along, a moment before the model.
  store.set('level', '10h');
  await wait(300);
  // Fetched before the spy takes over, so that there is a real calendar to deliver late.
  const calendar = await products.gfs.getCalendar();
  let arrive!: (late: typeof calendar) => void;
  const arrival = new Promise<typeof calendar>((resolve) => (arrive = resolve));
  // Stands in before the model changes. The picture announced with the new level, still for gfs,
  // then waits for these times, while the one for icon overtakes it.
  const load = vi.spyOn(products.gfs, 'getCalendar').mockReturnValue(arrival);
  await store.set('product', 'icon');
  const getDirectory = () => tileLayerInterpolator['latestParams']?.directory;
  await vi.waitFor(() => expect(getDirectory()).toBe(products.icon.directory));
  // Begins to listen only when icon is shown, so the tiles that gfs asked for earlier don't count.
  // After the late arrival loadPicture finds that waitingPictures is no longer its own list and
  // returns without loading.
  const getTile = vi.spyOn(tileLayerSource, 'get');
  arrive(calendar);
  await wait(100);
  expect(getTile.mock.calls.filter(([url]) => url.includes(products.gfs.directory))).toEqual([]);
  load.mockRestore();
  getTile.mockRestore();
});

/**
 * Makes a new rejection at each call, so that every attempt is refused separately.
 */
const busy = () => Promise.reject(new HttpError(503, 'Busy'));

/** The server of one product has no time until it is told to answer. */
function keepBusy(product: (typeof products)[ProductIdent]) {
  // The refusal is only the default: a test can put a pending or late promise in its place with
  // mockReturnValue.
  const load = vi.spyOn(product, 'getCalendar').mockImplementation(busy);
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // Restores the spies even if the test fails half-way, so that no product stays busy for the
  // tests that follow.
  onTestFinished(() => void vi.restoreAllMocks());
  // The count is the total since the spy was set or last cleared, not since the former wait: 2
  // means that a refused request was repeated.
  const waitUntilAsked = (times = 1) =>
    vi.waitFor(() => expect(load.mock.calls.length).toBeGreaterThanOrEqual(times));
  // Answers no request that was made before. It puts the real method back, and the next attempt
  // gets through.
  return { load, waitUntilAsked, answer: () => load.mockRestore() };
}

/**
 * The third value tells whose hours are shown. When it equals the second, the calendar has changed
 * together with the model.
 */
const readShown = () => [store.get('overlay'), store.get('product'), store.get('calendar')?.productIdent];

test('a model or an overlay that a busy server keeps back comes later, and the map stays until then', async () => {
  await store.set('overlay', 'temp');
  await store.set('product', 'icon');
  const model = keepBusy(products.gfs);
  // Not awaited, since the change stays pending while the server refuses. The second request
  // proves that it is being repeated, and up to then overlay, model and calendar are still the
  // former ones.
  const change = store.set('product', 'gfs');
  await model.waitUntilAsked(2);
  expect(readShown()).toEqual(['temp', 'icon', 'icon']);
  model.answer();
  await change;
  expect(readShown()).toEqual(['temp', 'gfs', 'gfs']);

  const ident = models.getProduct('waves', 'gfs')!;
  const waves = keepBusy(products[ident]);
  // Notes for each announcement whether its product has its overlay. A state in which only one of
  // the two has changed would leave a false here.
  const isConsistent: boolean[] = [];
  const listener = broadcast.on('paramsChanged', ({ overlay, product }) => {
    isConsistent.push(products[product].overlays.includes(overlay));
  });
  const overlayChange = store.set('overlay', 'waves');
  await waves.waitUntilAsked();
  // A look for newer runs asks for the same model again.
  broadcast.emit('onResume');
  await waves.waitUntilAsked(3);
  expect(readShown()).toEqual(['temp', 'gfs', 'gfs']);
  waves.answer();
  await overlayChange;
  // An empty list would pass the check for false as well, so at least one announcement has to be
  // there first.
  await vi.waitFor(() => expect(isConsistent.length).toBeGreaterThan(0));
  broadcast.off(listener);
  expect(isConsistent).not.toContain(false);
  expect(readShown()).toEqual(['waves', ident, ident]);
});

test('a layer whose model is on its way shows that it loads, until it is called off', async () => {
  await store.set('overlay', 'topoMap');
  // Without this the loading mark could still be that of the former layer, and the check below
  // would prove nothing.
  const isAtRest = () => !renderers.tileLayer.isOpen && !store.get('tileLayerLoaderPresent');
  await vi.waitFor(() => expect(isAtRest()).toBe(true));
  const model = keepBusy(products[models.getProduct('temp', 'topoMap')!]);
  // Replaces the refusal by a request that stays open, so no retry can interfere and the change
  // ends only by being called off.
  model.load.mockReturnValue(new Promise(() => undefined));
  const change = store.set('overlay', 'temp').catch(() => undefined);
  await model.waitUntilAsked();
  expect(store.get('tileLayerLoaderPresent')).toBe(true);
  await store.set('overlay', 'topoMap');
  // The mark has to be gone as soon as the newer choice is made, without waiting for the request
  // that is still open.
  expect(store.get('tileLayerLoaderPresent')).toBe(false);
  // The server still has not answered.
  await change;

  model.answer();
  await store.set('overlay', 'temp');
  // Its pictures are still to come.
  expect(store.get('tileLayerLoaderPresent')).toBe(true);
  await vi.waitFor(() => expect(store.get('tileLayerLoaderPresent')).toBe(false));
});

test.each([
  ['the model that is shown', 'icon'],
  ['another one', 'ecmwf'],
] as const)('%s, chosen while a busy server keeps a model or an overlay back, stays', async (_, last) => {
  // Covers both ways to a model that is kept back: choosing it directly, and choosing an overlay
  // that icon does not have and that brings its own model along.
  const choices = [
    ['gfs', () => store.set('product', 'gfs')],
    [models.getProduct('waves', 'icon')!, () => store.set('overlay', 'waves')],
  ] as const;
  for (const [ident, choose] of choices) {
    await store.set('overlay', 'temp');
    await store.set('product', 'icon');
    // Taken before the server gets busy, to be handed over as the late answer.
    const calendar = await products[ident].getCalendar();
    const server = keepBusy(products[ident]);
    const change = choose().catch(() => undefined);
    await server.waitUntilAsked();
    let answer!: (late: typeof calendar) => void;
    // The first request was refused; the second one hangs on this promise. The newer choice is
    // made in between, so the answer arrives for a choice that no longer holds and must change
    // nothing.
    server.load.mockReturnValue(new Promise((resolve) => (answer = resolve)));
    await server.waitUntilAsked(2);
    await store.set('product', last);
    answer(calendar);
    await change;
    expect(readShown()).toEqual(['temp', last, last]);
  }
});

// chooseWeather resolves to true if its choice was taken and to false if a newer one called it
// off. The former call has to settle in either case, though its server never answered.
test('an overlay and its model are one choice: a newer one calls both off, and another model takes the overlay along', async () => {
  await store.set('overlay', 'temp');
  await store.set('product', 'icon');
  const server = keepBusy(products.gfsWaves);
  const both = chooseWeather({ overlay: 'waves', product: 'gfsWaves' });
  await server.waitUntilAsked();
  expect(await chooseWeather({ overlay: 'rain', product: 'ecmwf' })).toBe(true);
  expect(await both).toBe(false);
  expect(readShown()).toEqual(['rain', 'ecmwf', 'ecmwf']);

  // Sets the count back to zero but keeps the refusal, so that the next wait is about the second
  // choice of gfsWaves.
  server.load.mockClear();
  const waves = chooseWeather({ overlay: 'waves', product: 'gfsWaves' });
  await server.waitUntilAsked();
  // It has no waves of its own.
  expect(await chooseWeather({ product: 'ecmwf' })).toBe(true);
  // Only a model was named, so the overlay comes from the choice that was still pending, not from
  // the rain on the map. That is why waves are shown, with ecmwfWaves in the place of ecmwf.
  expect(await waves).toBe(false);
  expect(readShown()).toEqual(['waves', 'ecmwfWaves', 'ecmwfWaves']);

  server.answer();
  expect(await chooseWeather({ product: 'gfsWaves' })).toBe(true);
  expect(readShown()).toEqual(['waves', 'gfsWaves', 'gfsWaves']);
});

test('a model that has the layer is taken as it was chosen, also where another one would be preferred', async () => {
  const view = map.map.getCenter();
  map.centerMap({ lat: 50, lon: 12, zoom: 7 });
  await store.set('overlay', 'no2');
  // With the map over central Europe the overlay alone leads to the regional model. The global one
  // that is then named must hold and not be exchanged for the preferred one.
  expect(readShown()).toEqual(['no2', 'camsEu', 'camsEu']);
  expect(await chooseWeather({ product: 'cams' })).toBe(true);
  expect(readShown()).toEqual(['no2', 'cams', 'cams']);
  map.centerMap({ lat: view.lat, lon: view.lng });
});

test('an overlay that a busy server keeps back still comes when the map leaves the area of its regional model', async () => {
  const view = map.map.getCenter();
  map.centerMap({ lat: 50, lon: 12, zoom: 7 });
  await store.set('overlay', 'temp');
  await store.set('product', 'iconD2');
  const ident = models.getProduct('waves', 'iconD2')!;
  const server = keepBusy(products[ident]);
  const change = store.set('overlay', 'waves');
  await server.waitUntilAsked();
  // Leaves the regional model's area while the overlay is still pending. iconD2 drops out of the
  // visible products, which would be a reason to change the model, but that must not call off the
  // chosen overlay.
  map.centerMap({ lat: 40, lon: -40, zoom: 7 });
  expect(store.get('visibleProducts')).not.toContain('iconD2');
  server.answer();
  await change;
  // Which model is taken in the end is left open; it only has to be one that covers the new place.
  const isInView = () => store.get('visibleProducts').includes(store.get('product'));
  await vi.waitFor(() => expect([store.get('overlay'), isInView()]).toEqual(['waves', true]));
  map.centerMap({ lat: view.lat, lon: view.lng, zoom: 3 });
});

test('a model whose server stays busy is given up, which is told', async () => {
  await store.set('overlay', 'temp');
  await store.set('product', 'icon');
  const messages: string[] = [];
  // Keeps the page's other services and only diverts the messages into a list.
  initServices({ ...appServices, displayTopMessage: ({ html }) => void messages.push(html) });
  const model = keepBusy(products.gfs);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // Turns both outcomes into a word. It also handles the rejection from the beginning, since it
  // happens while the clock is advanced and before the result is awaited.
  const change = store.set('product', 'gfs').then(
    () => 'taken',
    () => 'given up',
  );
  // Two minutes are enough for the retries to run out. On the way the user is told first that the
  // forecast can't be reached and then that loading failed, in this order.
  await vi.advanceTimersByTimeAsync(2 * tsMinute);
  expect(await change).toBe('given up');
  expect(messages).toEqual([trans.t.MSG_FORECAST_UNREACHABLE, trans.t.LOAD_FAILED]);
  expect(readShown()).toEqual(['temp', 'icon', 'icon']);
  model.answer();
});

test('a layer whose model is refused never shows on the map', async () => {
  map.centerMap({ lat: 50, lon: 10, zoom: 5 });
  await store.set('overlay', 'gtco3');
  // Reads what the engine's layer was last given to draw, because the store alone would not show
  // that a wrong layer is on the map.
  const readLayer = () => {
    const { implementation } = map.map.engineMap.getLayer('tileLayer') as unknown as {
      implementation: { latestParams: FullRenderingParams };
    };
    return implementation.latestParams.layer;
  };
  await vi.waitFor(() => expect(readLayer()).toBe('gtco3'));
  const model = keepBusy(products.camsEu);
  void store.set('overlay', 'aqi').catch(() => undefined);
  await model.waitUntilAsked();
  finished.mockClear();
  // Another hour forces a redraw while the overlay aqi is still pending. The redraw has to use the
  // overlay that holds, gtco3, and not the one that was asked for.
  store.set('timestamp', store.get('timestamp') + 3 * tsHour);
  await vi.waitFor(() => expect(finished).toHaveBeenCalled());
  expect([store.get('overlay'), readLayer()]).toEqual(['gtco3', 'gtco3']);
  model.answer();
  await store.set('overlay', 'wind');
  map.centerMap({ lat: 0, lon: 0, zoom: 3 });
});

test('particles go with their overlay while those of the next one can’t be had, and come when they can', async () => {
  await store.set('overlay', 'wind');
  await vi.waitFor(() => expect(renderers.particles.isOpen).toBe(true));
  const { cmems } = products;
  const model = keepBusy(cmems);
  drawn.length = 0;
  // Resolves although cmems is busy: only the particles of this overlay depend on that model, so
  // they must not keep the overlay itself back.
  await store.set('overlay', 'sst');
  await vi.waitFor(() => expect(drawn).toEqual(['gl-particles nothing']));
  const readState = () => [renderers.noUserControl.isOpen, store.get('tileLayerLoaderPresent')];
  // The layer is there and the mark is on at the same time, because the particles are still
  // awaited.
  await vi.waitFor(() => expect(readState()).toEqual([true, true]));
  model.answer();
  await vi.waitFor(() => expect(drawn.at(-1)).toBe(`gl-particles ${cmems.directory}`));
  await store.set('overlay', 'wind');
});

test('steps of a film that a busy server keeps back hold up no others, nor those of the next film', async () => {
  const calendar = store.get('calendar')!;
  const [first, second, third] = calendar.timestamps.slice(-3) as [number, number, number];
  let count = 0;
  // Requests 1, 3, 5 and so on hang until they are aborted; 2, 4, 6 succeed at once. Each step
  // thus has tiles that arrive and tiles that never do.
  const load = vi.spyOn(tileLayerSource, 'get').mockImplementation((_url, signal) =>
    ++count % 2
      ? new Promise((_resolve, reject) => {
          signal?.addEventListener('abort', () => reject(new Error('Aborted.')));
        })
      : Promise.resolve({} as DataTileToken),
  );
  // The tokens are empty objects, which the real method could not be expected to release.
  const free = vi.spyOn(tileLayerSource, 'free').mockImplementation(() => {});
  onTestFinished(() => {
    load.mockRestore();
    free.mockRestore();
  });
  // The path of a step is one section of a tile's address, so an address containing it shows that
  // loading has reached that step.
  const waitUntilAsked = (step: number) =>
    vi.waitFor(() => expect(load.mock.calls.join()).toContain(`/${calendar.ts2path(step)}/`));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  tilesAhead.loadSteps([first, second]);
  await waitUntilAsked(first);
  // Nothing but time can move the film on here, as the hanging tiles of the first step neither
  // arrive nor fail by themselves.
  await vi.advanceTimersByTimeAsync(tsMinute);
  vi.useRealTimers();
  await waitUntilAsked(second);
  // An empty list ends the film. The requests that still hang must not take up the places that the
  // next film needs, so its only step has to be asked for at once.
  tilesAhead.loadSteps([]);
  tilesAhead.loadSteps([third]);
  await waitUntilAsked(third);
  tilesAhead.loadSteps([]);
});

test('a film waits no longer for a layer whose times stay away once the tiles of the others are there', async () => {
  const steps = store.get('calendar')!.timestamps.slice(-2);
  const load = vi.spyOn(tileLayerSource, 'get').mockResolvedValue({} as DataTileToken);
  const free = vi.spyOn(tileLayerSource, 'free').mockImplementation(() => {});
  // Adds a layer whose load never settles, beside tiles that arrive immediately.
  const removeSource = tilesAhead.addStepSource({ listLoads: () => [new Promise(() => {})] });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => {
    tilesAhead.loadSteps([]);
    vi.useRealTimers();
    removeSource();
    load.mockRestore();
    free.mockRestore();
  });
  tilesAhead.loadSteps(steps);
  // Lets the tiles arrive before the long wait starts, since the patience with the missing layer
  // is to be measured from then. After nine more seconds both steps must count as ready.
  await vi.advanceTimersByTimeAsync(0);
  await vi.advanceTimersByTimeAsync(9000);
  expect(steps.map(tilesAhead.isStepReady)).toEqual([true, true]);
});

test('what is summed up ends with the forecast', async () => {
  await store.set('overlay', 'rainAccu');
  const { end } = store.get('calendar')!;
  // Choosing the same model with forceChange runs the whole adjustment again, as a renewal would.
  const reload = () => store.set('product', store.get('product'), { forceChange: true });
  store.set('acRange', 48);
  // 48 hours from here would reach 18 hours past the end, so the range is cut to the 30 that are
  // left.
  store.set('timestamp', end - 30 * tsHour);
  await reload();
  expect(store.get('acRange')).toBe(30);
  // Only 8 hours are left, less than the shortest range of 12. So it is the beginning that gives
  // way: it moves back to 12 hours before the end.
  store.set('timestamp', end - 8 * tsHour);
  await reload();
  expect([store.get('timestamp'), store.get('acRange')]).toEqual([end - 12 * tsHour, 12]);

  await store.set('overlay', 'temp');
  store.set('acRange', 48);
  // The same cut is made on entering the layer: 20 hours before the end, 48 become 20.
  store.set('timestamp', end - 20 * tsHour);
  await store.set('overlay', 'rainAccu');
  expect(store.get('acRange')).toBe(20);

  // Another layer shows the chosen hour again.
  const chosen = store.get('calendar')!.timestamps.at(-2)!;
  await store.set('overlay', 'temp');
  store.set('timestamp', chosen);
  await store.set('overlay', 'rainAccu');
  // The step back to 12 hours before the end belongs to this layer only. The chosen hour is kept
  // beside it and comes back with temp.
  expect(store.get('timestamp')).toBe(end - 12 * tsHour);
  await store.set('overlay', 'temp');
  expect(store.get('timestamp')).toBe(chosen);
});

test('a layer without a forecast gives the chosen time back, unless it has been changed there', async () => {
  const chosen = store.get('calendar')!.timestamps.at(-9)!;
  // A time bar may stand beside the hour that it names, and does so after a renewal.
  store.set('timestamp', chosen - tsHour);
  // After the renewal the time bar stays one hour beside the step, while the chosen time is the
  // step itself, to which that position belongs.
  await store.set('product', store.get('product'), { forceChange: true });
  expect([store.get('timestamp'), getChosenTime()]).toEqual([chosen - tsHour, chosen]);
  await store.set('overlay', 'sst');
  // After midnight the latest picture of the sea may be one of the day before.
  const { start, end } = store.get('calendar')!;
  // If the latest picture is older than the start of the calendar, the start is shown; otherwise
  // the end.
  expect(store.get('timestamp')).toBe(Math.max(start, end));
  await store.set('overlay', 'topoMap');
  await store.set('overlay', 'temp');
  expect(store.get('timestamp')).toBe(chosen);

  // A time bar that is still there moves what comes before the data.
  const forecast = store.get('calendar')!;
  const past = Math.max(forecast.start, forecast.refTimeTs);
  // Sets the earliest hour that this forecast can show. The next layer's data begin later, so the
  // visible time moves there, but that is no choice of the user's and temp returns to the former
  // hour.
  store.set('timestamp', past);
  await store.set('overlay', 'topoMap');
  expect(store.get('timestamp')).toBe(store.get('calendar')!.refTimeTs);
  await store.set('overlay', 'temp');
  expect(store.get('timestamp')).toBe(past);

  await store.set('overlay', 'topoMap');
  const next = forecast.timestamps.at(-7)!;
  // Here the time is set while the layer without a forecast is open. That is a choice, so it
  // replaces the one that was kept.
  store.set('timestamp', next);
  await store.set('overlay', 'temp');
  expect(store.get('timestamp')).toBe(next);
});

test('what was chosen before the player of the radar holds again in the next forecast, whatever lies between', async () => {
  await store.set('overlay', 'temp');
  const { start, timestamps } = store.get('calendar')!;
  // The played time lies three weeks back, outside any of the forecasts, so it can't be mistaken
  // for a chosen hour.
  const [chosen, linked, played] = [timestamps.at(-9)!, timestamps.at(-8)!, Date.now() - 21 * tsDay];
  for (const [between, before, link] of [
    ['temp', chosen],
    ['capAlerts', chosen],
    ['sst', chosen],
    ['satellite', chosen],
    ['efiTemp', chosen],
    ['capAlerts', chosen, linked],
    ['temp', chosen, start],
  ] as const) {
    // Each row reads: the overlay between radar and temp, the hour chosen before, and, if there is
    // a third value, an hour set while the radar is open. Such an hour replaces the one before;
    // the player's own time does not.
    store.set('timestamp', before);
    await store.set('overlay', 'radar');
    showLayerTime(played);
    expect([getOwnTime(), getForecastTime()]).toEqual([played, before]);
    if (link) store.set('timestamp', link);
    await store.set('overlay', between);
    // The satellite goes on with the time that was played; the other layers begin at the
    // forecast's hour. The second argument of expect names the row in a failure.
    expect(getOwnTime(), between).toBe(between === 'satellite' ? played : (link ?? before));
    await store.set('overlay', 'temp');
    expect(store.get('timestamp'), between).toBe(link ?? before);
  }

  // A forecast that ends earlier shows its end meanwhile.
  store.set('timestamp', chosen);
  await chooseWeather({ product: 'iconD2' });
  expect(store.get('timestamp')).toBe(store.get('calendar')!.end);
  await chooseWeather({ product: 'ecmwf' });
  expect(store.get('timestamp')).toBe(chosen);

  // On its way back it may meet a forecast that ends earlier, or a layer without any.
  for (const change of [{ product: 'iconD2' }, { overlay: 'radar' }] as const) {
    await chooseWeather(change);
    // Hands over an hour that the layer now open can't show. The shown time and the layer's own
    // time have to agree all the same, and the hour itself comes back with the longer forecast.
    giveTimeBack(chosen);
    expect(getOwnTime()).toBe(store.get('timestamp'));
    await chooseWeather({ overlay: 'temp', product: 'ecmwf' });
    expect(store.get('timestamp')).toBe(chosen);
  }

  // The end of a shorter forecast, where the user has moved to that since.
  await chooseWeather({ product: 'iconD2' });
  giveTimeBack(chosen);
  const shown = store.get('timestamp');
  // Moves away and back to the same end. The time is now one that the user chose, so the longer
  // forecast keeps it instead of returning to the hour given before.
  for (const ts of [shown - tsHour, shown]) store.set('timestamp', ts);
  await chooseWeather({ product: 'ecmwf' });
  expect(store.get('timestamp')).toBe(shown);

  // One between the hours of this forecast is no less exact.
  giveTimeBack(chosen + tsHour);
  await chooseWeather({ product: 'iconEu' });
  await chooseWeather({ product: 'ecmwf' });
  // The hour between two steps survives the way over another model unrounded; only the hour of the
  // picture is the neighbouring step.
  expect([getChosenTime(), getOwnHour()]).toEqual([chosen + tsHour, chosen]);

  // Of this morning, too; only the present has moved on.
  const now = Date.now();
  // null stands for the present, with no hour chosen. It stays null on the way over the radar,
  // while the timestamp that is shown follows the clock.
  for (const time of [start, null]) {
    giveTimeBack(time);
    await store.set('overlay', 'radar');
    await store.set('overlay', 'temp');
    expect(getChosenTime()).toBe(time);
  }
  expect(store.get('timestamp')).toBeGreaterThanOrEqual(now);
});

test('whoever brings the time back to the present sees it move on with the clock, on any layer', async () => {
  await chooseWeather({ overlay: 'temp', product: 'ecmwf' });
  const hourly = store.get('calendar')!;
  const step = Math.round(Date.now() / tsHour) * tsHour;
  // Only Date is faked and it stands still, so the clock is exactly ten minutes past a full hour
  // until passHours moves it.
  vi.useFakeTimers({ toFake: ['Date'], now: step + 10 * tsMinute });
  const passHours = (hours: number) => vi.setSystemTime(Date.now() + hours * tsHour);
  onTestFinished(async () => {
    vi.useRealTimers();
    store.set('calendar', hourly);
    giveTimeBack(null);
    await store.set('overlay', 'temp');
  });
  // Inherits the hourly calendar and changes only the rounding, to steps three hours apart. With
  // 80 minutes, 80 / 180 rounds to 0, so the result is still step, just as for the present at 10
  // minutes.
  const threeHourly = Object.create(hourly, {
    getStep: { value: (ts: number) => step + Math.round((ts - step) / (3 * tsHour)) * 3 * tsHour },
  }) as typeof hourly;
  for (const [calendar, minutes] of [
    [hourly, -15],
    [hourly, 25],
    [threeHourly, -80],
    [threeHourly, 80],
  ] as const) {
    store.set('calendar', calendar);
    const now = Date.now();
    // Passes the present on the way and ends five hours ahead. Only the last position counts, so a
    // time is chosen and the check for null below can't succeed by itself.
    for (const ts of [now + 30 * tsHour, now, now + 5 * tsHour]) store.set('timestamp', ts);
    expect(getChosenTime()).not.toBeNull();
    // Each of these minutes rounds to the same step as the present, which is why it counts as a
    // return to it. The bar is left where it was put and does not jump to the clock.
    store.set('timestamp', step + minutes * tsMinute);
    expect([getChosenTime(), isPresentOver()]).toEqual([null, false]);
    expect(store.get('timestamp')).toBe(step + minutes * tsMinute);
    // An hour later the present is over in the three-hourly calendar as well, although 70 minutes
    // past step still round to the same step there.
    passHours(1);
    expect(isPresentOver()).toBe(true);
    passHours(-1);
  }

  // The next layer begins at the clock's hour, too.
  passHours(1);
  await store.set('overlay', 'wind');
  expect(getForecastTime()).toBe(Date.now());

  // An hour that was chosen before it came stays.
  store.set('calendar', hourly);
  const later = step + 4 * tsHour;
  store.set('timestamp', later);
  // The clock now stands at 10 minutes + 1 + 3 hours, thus at 4:10 past step, and the hour chosen
  // at 4:00 has become the present. As it was chosen while still ahead, it must not start to move
  // with the clock.
  passHours(3);
  await store.set('product', store.get('product'), { forceChange: true });
  expect([getChosenTime(), isPresentOver()]).toEqual([later, false]);
});

test('an hour that has passed goes with the run that had it, not with another model', async () => {
  await chooseWeather({ overlay: 'temp', product: 'ecmwf' });
  const run = store.get('calendar')!;
  const look = vi.spyOn(products.ecmwf, 'getCalendar');
  const now = Date.now();
  // Puts the clock at least five hours past the first step, so that the hour chosen below has
  // certainly passed.
  vi.useFakeTimers({ toFake: ['Date'], now: Math.max(now, run.timestamps[0]! + 5 * tsHour) });
  onTestFinished(async () => {
    vi.useRealTimers();
    look.mockRestore();
    await store.set('product', 'ecmwf', { forceChange: true });
    giveTimeBack(null);
  });
  const chosen = Math.max(run.start, run.timestamps[0]!) + tsHour;
  const timestamps = run.timestamps.filter((ts) => ts > chosen);
  // The newer run begins after the chosen hour and inherits the rest from the old one.
  const newer = { timestamps: { value: timestamps }, refTimeTs: { value: timestamps[0] } };
  look.mockResolvedValue(Object.create(run, newer) as Calendar);
  // If the same model's run is renewed, the passed hour is dropped and the present takes its
  // place. If the calendar before was another model's, the hour is kept as chosen, though this run
  // lacks it too.
  for (const [former, expected] of [
    [run, null],
    [{ ...run, productIdent: 'gfs' }, chosen],
  ] as const) {
    store.set('calendar', former);
    giveTimeBack(chosen);
    await store.set('product', 'ecmwf', { forceChange: true });
    expect(getChosenTime(), former.productIdent).toBe(expected);
  }
});

test('a map that stayed open overnight shows the present, not midnight', async () => {
  const [before, calendar] = [Date.now(), store.get('calendar')!];
  // Makes the calendar look as if it had been loaded the day before; the renewal then brings the
  // real start, which lies after the chosen hour.
  store.set('calendar', Object.create(calendar, { start: { value: calendar.start - tsDay } }));
  const yesterday = calendar.start - 9 * tsHour;
  store.set('timestamp', yesterday);
  await store.set('product', store.get('product'), { forceChange: true });
  // Moving the old hour merely to the new start would give midnight, which is earlier than the
  // moment noted at the beginning of the test.
  expect(store.get('timestamp')).toBeGreaterThanOrEqual(before);
  giveTimeBack(yesterday);
  expect(store.get('timestamp')).toBeGreaterThanOrEqual(before);

  // Also where another model is chosen before the forecast was renewed.
  const product = store.get('product');
  store.set('calendar', Object.create(calendar, { start: { value: calendar.start - tsDay } }));
  store.set('timestamp', yesterday);
  await store.set('product', product === 'gfs' ? 'ecmwf' : 'gfs');
  expect(store.get('timestamp')).toBeGreaterThanOrEqual(before);
  await store.set('product', product);
});

test('a forecast by days keeps its day, which begins at the midnight of UTC', async () => {
  const former = store.get('overlay');
  const setZone = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });
  // Denver is behind UTC, so its midnight comes some hours after that of UTC. The step of the
  // current day then lies before the calendar's start, which goes by local time.
  await setZone('America/Denver');
  onTestFinished(async () => {
    await setZone('');
    await store.set('overlay', former);
  });
  await store.set('overlay', 'drought40');
  const { start, timestamps } = store.get('calendar')!;
  const today = timestamps.findLast((ts) => ts <= start)!;
  // Proves that the zone has taken effect; with both midnights at the same moment the checks below
  // would say nothing.
  expect(start - today).toBeGreaterThan(0);
  store.set('timestamp', today);
  await store.set('overlay', 'soilMoisture40');
  // The step must not be pulled up to the start of the local day, neither by another overlay nor
  // by a renewal.
  expect(store.get('timestamp')).toBe(today);
  await store.set('product', store.get('product'), { forceChange: true });
  expect(store.get('timestamp')).toBe(today);
});

test.each([
  ['gustAccu', {}, /\/gust-surface\.jpg\?next=12h&acc=maxip$/],
  ['sst', { level: '850h' }, /\/sst-surface\.jpg$/],
  ['turbulence', {}, /\/turbulence_max-850h-300h\.png$/],
  [
    'temp',
    { level: '500h' },
    /\/im\/v3\.0\/forecast\/[\w-]+\/\d{10}\/\d{10}\/wm_grid_257\/<z>\/<x>\/<y>\/temp-500h\.jpg$/,
  ],
] as const)('the data of %s have their address', async (layer, change, pattern) => {
  // The rows change this only where it matters. For sst the level 850h is asked for and surface
  // still has to stand in the address, as that layer has no other; the accumulation takes its 12h
  // from acRange, and the turbulence its two levels from levelsRange.
  const base: RenderParams = {
    acRange: 12,
    levelsRange: '850h-300h',
    isolinesType: 'pressure',
    isolinesOn: false,
    level: 'surface',
    overlay: layer,
    product: 'ecmwf',
  };
  const { fullPath } = await createFullRenderingParams(layer, { ...base, ...change }, Date.now());
  expect(fullPath).toMatch(pattern);
});

test('the picture is of the run whose hours the time bar has, also once a newer one is known', async () => {
  const calendar = store.get('calendar')!;
  const { ident } = products[store.get('product')];
  const first = calendar.timestamps[0]!;
  // The product already knows a run that begins 12 hours later, while the store still holds the
  // one on the time bar.
  const newer = Object.create(calendar, { refTimeTs: { value: first + 12 * tsHour } }) as typeof calendar;
  const look = vi.spyOn(products[ident], 'getCalendar').mockResolvedValue(newer as never);
  onTestFinished(() => look.mockRestore());
  const full = await createFullRenderingParams('wind', { ...announced.at(-1)!, product: ident }, first);
  // Run and hour both have to be the first step of the shown calendar. Taking the run from the
  // newer calendar would ask it for an hour before its beginning.
  expect([full.refTime, full.path]).toEqual([first, first].map((ts) => getPathFromTs(ts)));
});

test('layers of another model stand at the hour that the map names; where they lack it, nothing waits for them', async () => {
  await store.set('overlay', 'rainAccu');
  // Waits until the former particles are gone, so that the entry awaited below comes from the new
  // overlay.
  await vi.waitFor(() => expect(renderers.particles.isOpen).toBe(false));
  // Both models have the present, whenever their runs begin.
  store.set('timestamp', Date.now());
  await chooseWeather({ overlay: 'pm2p5', product: 'cams' });
  await vi.waitFor(() => expect(drawn.at(-1)).toBe(`gl-particles ${products.ecmwf.directory}`));
  const steps = store.get('calendar')!.timestamps.slice(-3) as [number, number, number];
  const known = (await products.ecmwf.getCalendar())!;
  // Leaves the particles' model without the first of the three steps but with the other two.
  const timestamps = known.timestamps.filter((ts) => ts > steps[0]);
  const newer = Object.create(known, { timestamps: { value: timestamps } }) as typeof known;
  const look = vi.spyOn(products.ecmwf, 'getCalendar').mockResolvedValue(newer);
  onTestFinished(() => look.mockRestore());
  const { path } = await createFullRenderingParams(
    'ecmwfWindParticles',
    { ...announced.at(-1)! },
    steps[1] + 1.7 * tsHour,
  );
  // The map's own calendar rounds 1.7 hours past steps[1] to steps[2]. The particles have to take
  // that hour, even if their own model has a step closer to the time.
  expect(path).toBe(getPathFromTs(steps[2]));

  store.set('timestamp', steps[0]);
  await vi.waitFor(() => expect(drawn.at(-1)).toBe('gl-particles nothing'));
  // Waits longer than a former picture may stand in, so the mark would have been seen if anything
  // were still waiting for the missing hour.
  await wait(longestStandInMs + 500);
  expect(store.get('tileLayerLoaderPresent')).toBe(false);
  store.set('timestamp', steps[1]);
  await vi.waitFor(() => expect(drawn.at(-1)).toBe(`gl-particles ${products.ecmwf.directory}`));
  await chooseWeather({ overlay: 'temp', product: 'ecmwf' });
});

test('a newer run comes after a sleep, also where the network wakes slowly', async () => {
  const product = products[store.get('product')];
  const refTimeTs = store.get('calendar')!.refTimeTs + 6 * tsHour;
  const newer = { ...product.usedMinifest!, ref: new Date(refTimeTs).toISOString() };
  // The first request takes 2.5 seconds, like a network that is just waking up; any further one is
  // answered at once. Either way the run that is six hours newer has to reach the store.
  const load = vi.spyOn(product, 'loadMinifest').mockImplementationOnce(() => wait(2500).then(() => newer));
  load.mockResolvedValue(newer);
  // Without an expiry time the list of runs that is already there no longer counts as fresh, so
  // the resume has to ask for it again.
  product.minifestExpirationTime = undefined;
  broadcast.emit('onResume');
  await vi.waitFor(() => expect(store.get('calendar')!.refTimeTs).toBe(refTimeTs), 60_000);
  load.mockRestore();
});
