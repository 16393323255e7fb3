/*
 * Checks the planner's model in a browser, from the points, speed and departure in its stores to
 * the weather it loads and the favourite that a route is saved as. The first tests write to the
 * shared stores and read what follows from them, with the clock faked where the present matters;
 * later ones hand small made-up data to the functions that read forecasts, terrain and GPX text.
 * The tests of saved routes compare three places: the planned route, the device and the account,
 * which is read over HTTP. Stores, spies and listeners are shared by the whole page, so tests
 * register clean-up with onTestFinished, and those that start a trip stop it again.
 */
import {
  authParams,
  broadcast,
  Calendar,
  giveTimeBack,
  http,
  idbInstances,
  metrics,
  products,
  showLayerTime,
  store,
  trans,
  userFavs,
  utils,
  type Minifest,
} from '@kovraCore';
import { LatLng, parseXML } from '@tessera';
import { get } from 'svelte/store';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { IDB } from '../../../core/foundation/collections/IDB';
import { mergeFavourite } from '../../../core/foundation/collections/records/favourite';
import { noteMove } from '../../../core/render/control/fitting';
import { registerUser } from '../../../tests/support/sandboxUser';
import { getDistance } from '../../shared/places/get-distance/index';
import { createRoute, getRoute, keepRoute, listRoutes } from '../../shared/routes/own-routes/index';
import { measureRoute } from '../../shared/routes/route-line/index';
import { parseRouteString } from '../../shared/routes/route-text/index';
import { listDangerRanges } from '../controls/dangerRanges';
import { pointAtFraction } from '../map/pointAtFraction';
import { processElevation } from './elevationRecord';
import { keepPast, processForecast } from './forecastRecord';
import { parseGpxRoutePoints, readGpxWaypoints } from './gpxImport';
import { loadRouteData, routeTimePath } from './loadRouteData';
import { notePoints, noteView } from './changeRoute';
import { findAskedRoute } from './findAskedRoute';
import { rpId, rpPlanned, type PlannedRoute } from './plannedRoute';
import { addRouteToDashboard, followFavourites, saveRouteToFavs } from './routeFavourite';
import { followTrip, loadingTask } from './routeRequests';
import {
  metricStore,
  rpHoverPosition,
  rpMotionSpeed,
  rpMotionSpeedConverted,
  rpSpeedEnabled,
  rpTsDuration,
  rpView,
  rpWaypoints,
} from './routeStores';
import { departAgain, departAt, getLeftAt, resumeTrip, rpCalendar, rpTsStart, startTrip } from './tripTime';

// Hands the written time on to noteMove and returns it unchanged, so the hook itself never alters
// what a test writes to the store.
store.defineProperty('timestamp', 'syncSet', (timestamp: number) => {
  noteMove(timestamp);
  return timestamp;
});

test('the travel time follows the speed of the view, once it counts', () => {
  rpWaypoints.set({ points: [], totalDistance: 100_000 });
  rpView.set('vfr');
  expect(get(rpTsDuration)).toBe(0);
  rpSpeedEnabled.set(true);
  // The duration is in milliseconds: 100,000 m in 1,767.131 s is about 56.6 metres a second, the
  // speed that vfr begins with. Before the speed was enabled the same route took 0.
  expect(get(rpTsDuration)).toBe(1_767_131);
  rpMotionSpeedConverted.set(20);
  // The converted store writes to the view on show alone: 20 in the displayed unit becomes 10.29
  // metres a second for vfr, while ifr keeps its own speed.
  expect(get(rpMotionSpeed)).toMatchObject({ vfr: expect.closeTo(10.29), ifr: 144.044 });
  // A speed of 0 has to give a duration of 0. A plain division would give Infinity, and any
  // arrival time reckoned from it would be useless.
  rpMotionSpeedConverted.set(0);
  expect(get(rpTsDuration)).toBe(0);
});

test('the unit beside a row follows the country, which the app may learn late, and the user', () => {
  const units: string[] = [];
  const stop = metricStore('temp').subscribe((unit) => units.push(unit));
  const liveIn = (system: 'imperial' | 'metric') => {
    store.set('defaultUnits', system);
    // The default is worked out anew before the event goes out, since subscribers read the unit
    // when they hear of it. The five expected units are the one at subscription, the two
    // countries, the user's own choice, and the country's again once that choice is removed from
    // the store.
    metrics.temp.setDefault();
    broadcast.emit('metricChanged');
  };
  liveIn('imperial');
  liveIn('metric');
  metrics.temp.setMetric('°F');
  store.remove(metrics.temp.key);
  stop();
  expect(units).toEqual(['°C', '°F', '°C', '°F', '°C']);
});

test('a trip has its own departure, which the map follows where its layer has a forecast', async () => {
  const calendar = await products.ecmwf.getCalendar();
  // Two times well inside the forecast, 25 and 60 hours after its start, so that a departure that
  // wrongly follows the map is told from one that stays.
  const [mapTime, departure] = [calendar!.start + 25 * utils.tsHour, calendar!.start + 60 * utils.tsHour];
  const readTimes = () => [get(rpTsStart), store.get('timestamp')];
  store.set('calendar', calendar as never);
  store.set('timestamp', mapTime);
  let stop = startTrip();
  rpTsStart.set(departure);
  await expect.poll(readTimes).toEqual([departure, departure]);
  // A layer writes for itself, and has no forecast or a shorter one.
  store.set('calendar', null);
  store.set('timestamp', mapTime);
  expect(get(rpTsStart)).toBe(departure);
  const end = calendar!.start + 30 * utils.tsHour;
  // The object inherits everything from the real calendar and shadows its end alone, which makes a
  // forecast of 30 hours. The departure at hour 60 lies beyond it, so the map stops at the end
  // while the trip keeps its departure.
  store.set('calendar', Object.create(calendar!, { end: { value: end } }) as never);
  store.set('timestamp', end);
  expect(get(rpTsStart)).toBe(departure);
  store.set('calendar', calendar as never);
  await expect.poll(readTimes).toEqual([departure, departure]);
  // Here the calendar covers the time and the write names the map as its source, so it counts as
  // the user's choice and the departure follows. The writes above name no source and leave the
  // departure alone.
  store.set('timestamp', mapTime, { UIident: 'map' });
  expect(get(rpTsStart)).toBe(mapTime);
  // An hour past the end of the forecast is refused, and the departure stays where it was instead
  // of moving to the end.
  rpTsStart.set(calendar!.end + utils.tsHour);
  expect(get(rpTsStart)).toBe(mapTime);
  rpTsStart.set(departure);
  stop();
  expect(readTimes()).toEqual([departure, departure]);

  const resume = () => {
    stop = startTrip();
    resumeTrip();
    return get(rpTsStart);
  };
  expect(resume()).toBe(departure);
  stop();
  // Moving the map while no trip runs is a newer choice than the departure left behind, so
  // resumeTrip takes the map's time. Where the map was not touched in between, as in the calls
  // before and after, the former departure comes back.
  store.set('timestamp', mapTime);
  expect(resume()).toBe(mapTime);
  rpTsStart.set(departure);
  stop();
  expect(resume()).toBe(departure);
  stop();
  giveTimeBack(null);
  expect(resume()).not.toBe(departure);
  stop();
});

test('days ahead a trip departs at the hour that the map names, and keeps one that is chosen in between', async () => {
  const ref = Calendar.getMidnight().getTime();
  const showSteps = (hours: number) => {
    // An entry of dst gives the step in hours, then the first and last hour that it holds for:
    // here one step each `hours` hours from 0 to 90.
    const minifest: Minifest = { ref: new Date(ref).toISOString(), dst: [[hours, 0, 90]] };
    const calendar = new Calendar({ productIdent: 'ecmwf', minifest, minimumHours: 90 });
    store.set('calendar', calendar as never);
  };
  showSteps(3);
  store.set('timestamp', ref + 43.2 * utils.tsHour);
  let stop = startTrip();
  // With steps of three hours, 43.2 lies between 42 and 45 and is nearer to 42, so the trip
  // departs at 42.
  expect(get(rpTsStart)).toBe(ref + 42 * utils.tsHour);
  // Hour 44 is a step neither of the three-hour calendar nor of the six-hour one that follows (42,
  // then 48). It has to survive both the new start and resumeTrip without being rounded to either.
  const chosen = ref + 44 * utils.tsHour;
  rpTsStart.set(chosen);
  stop();
  // Another layer has other steps.
  showSteps(6);
  stop = startTrip();
  expect(get(rpTsStart)).toBe(chosen);
  resumeTrip();
  expect(get(rpTsStart)).toBe(chosen);
  stop();
});

test('an hour that has passed holds on the map after the planner, but not once the user was away for long', async () => {
  const calendar = await products.ecmwf.getCalendar();
  const departure = calendar!.start + 60 * utils.tsHour;
  store.set('calendar', calendar as never);
  store.set('timestamp', departure);
  // Only Date is faked. Real timers go on, so whatever waits for a timeout still ends, while the
  // tests move the clock by hand.
  vi.useFakeTimers({ toFake: ['Date'], now: departure + 3 * utils.tsHour });
  onTestFinished(() => void vi.useRealTimers());
  rpWaypoints.set({ points: [], totalDistance: 100_000 });
  rpMotionSpeed.set({ [get(rpView)]: 1 });
  rpSpeedEnabled.set(false);
  /** Yields the departure, and what the map shows afterwards. */
  const visit = (...pausesMs: number[]) => {
    const stop = startTrip();
    resumeTrip();
    for (const pauseMs of pausesMs) {
      // Hiding the page, moving the clock and showing it again plays an absence of pauseMs. The
      // order matters: the clock has to move while the page is hidden.
      store.set('visibility', false);
      vi.setSystemTime(Date.now() + pauseMs);
      store.set('visibility', true);
    }
    const start = get(rpTsStart);
    stop();
    return [start, store.get('timestamp')];
  };
  expect(visit(utils.tsMinute)).toEqual([departure, departure]);
  vi.setSystemTime(Date.now() + 2 * utils.tsHour);
  expect(visit()).toEqual([departure, departure]);
  // A trip is under way for longer.
  rpSpeedEnabled.set(true);
  // At 1 metre a second the 100,000 m take almost 28 hours, and the clock is about 7 hours past
  // the departure, so the trip is still under way and keeps it. The absence of two hours makes the
  // map show the present afterwards, and the short one that follows does not undo that.
  expect(visit(2 * utils.tsHour, utils.tsMinute)).toEqual([departure, Date.now()]);
  expect(visit()).toEqual([departure, Date.now()]);

  // A page that is dropped soon after such a pause comes back with the departure on the map.
  let stop = startTrip();
  resumeTrip();
  const leftAt = getLeftAt();
  stop();
  store.set('timestamp', departure);
  stop = startTrip();
  // The second argument is how long ago the user was last there. It carries the long absence over
  // to a start that knows nothing of it, so the map shows the present after the stop although it
  // was set to the departure.
  departAgain(departure, Date.now() - leftAt);
  expect(get(rpTsStart)).toBe(departure);
  stop();
  expect(store.get('timestamp')).toBe(Date.now());
});

test('a planner that opens again has the trip under way, and else the hour that was chosen on the map', async () => {
  const calendar = await products.ecmwf.getCalendar();
  const now = calendar!.start + 23 * utils.tsHour;
  store.set('calendar', calendar as never);
  vi.useFakeTimers({ toFake: ['Date'], now });
  onTestFinished(() => void vi.useRealTimers());
  rpWaypoints.set({ points: [], totalDistance: 100_000 });
  rpMotionSpeed.set({ [get(rpView)]: 10 });
  rpSpeedEnabled.set(true);
  const visit = (depart: () => void) => {
    const stop = startTrip();
    depart();
    const start = get(rpTsStart);
    stop();
    return start;
  };

  const chosen = now + 20 * utils.tsHour;
  store.set('timestamp', chosen);
  // At 10 metres a second the 100,000 m take 10,000 s, about 2.8 hours. A trip that left five
  // hours ago has therefore arrived, and the hour chosen on the map wins over it.
  const isOver = () => departAgain(now - 5 * utils.tsHour, 2 * utils.tsHour);
  expect([isOver, resumeTrip].map(visit)).toEqual([chosen, chosen]);

  const departure = now - utils.tsHour;
  const leave = () => expect(visit(() => rpTsStart.set(departure))).toBe(departure);
  leave();
  // The way home leads to the present.
  giveTimeBack(null);
  expect(visit(resumeTrip)).toBe(now);
  leave();
  // The trip left an hour before `now`, so it is 2.2 hours old here and has not arrived. At `now`
  // plus three hours, further down, it is four hours old and over, and the present takes its
  // place.
  vi.setSystemTime(now + 1.2 * utils.tsHour);
  // So does a new day.
  giveTimeBack(null);
  expect(visit(resumeTrip)).toBe(departure);
  vi.setSystemTime(now + 3 * utils.tsHour);
  expect(visit(resumeTrip)).toBe(Date.now());
});

test('the map shows what the trip meets where the pointer rests, and nothing of where it only passes', async () => {
  const calendar = await products.ecmwf.getCalendar();
  store.set('calendar', calendar as never);
  store.set('timestamp', calendar!.start + 9 * utils.tsHour);
  rpWaypoints.set({ points: [], totalDistance: 100_000 });
  rpMotionSpeed.set({ [get(rpView)]: 10 });
  rpSpeedEnabled.set(true);
  // Timers are faked as well as Date here, so the second that the pointer rests can be passed at
  // once.
  vi.useFakeTimers();
  const stop = startTrip();
  onTestFinished(() => {
    stop();
    vi.useRealTimers();
  });
  for (const [positions, share] of [
    [[0.2, 0.5], 0.5],
    [[0.8, null], 0.5],
  ] as const) {
    // Both positions are set with no time between them, so the first is merely passed. Of 0.2 and
    // 0.5 the map shows 0.5; of 0.8 and null it shows neither and stays at 0.5. With a trip of
    // 10,000 s that is 5,000 s after the departure.
    for (const position of positions) rpHoverPosition.set(position);
    vi.advanceTimersByTime(1000);
    expect(store.get('timestamp')).toBe(get(rpTsStart) + share * get(rpTsDuration));
  }

  // Nor does a picture of the radar that comes back meanwhile choose a departure.
  const departure = get(rpTsStart);
  showLayerTime(departure - utils.tsHour);
  expect(get(rpTsStart)).toBe(departure);
});

test('a trip is asked for by steps of the forecast, and by its own hours before and after it', () => {
  const ref = Date.UTC(2099, 0, 1);
  const minifest = { ref: new Date(ref).toISOString(), dst: [[6, 0, 24]] as [number, number, number][] };
  const calendar = new Calendar({ productIdent: 'ecmwf', minifest, minimumHours: 0 });
  // The steps are 0, 6, 12, 18 and 24 hours. Hour 2.9 goes back to 0, hour 3 lies halfway and goes
  // on to 6, and 23 goes on to 24, the next day. Hours -5 and 70.9 lie outside the forecast and
  // keep their own hour, the latter cut down to 70, which is 22 o'clock on the third day.
  expect([-5, 2.9, 3, 23, 70.9].map((hours) => routeTimePath(calendar, ref + hours * utils.tsHour))).toEqual([
    '2098/12/31/19',
    '2099/01/01/00',
    '2099/01/01/06',
    '2099/01/02/00',
    '2099/01/03/22',
  ]);
});

test.each<[string, number, (newer: Minifest) => Promise<Minifest>]>([
  ['fails', 14, () => Promise.reject(new Error('busy'))],
  ['is slow to tell of a newer one', 15, (newer) => utils.wait(2500).then(() => newer)],
])('a trip is forecast from the run whose steps it takes, also while a server %s', async (_, lon, answer) => {
  authParams.init();
  const { ecmwf } = products;
  // Loading the calendar first gives the product a run to fall back on, and fills usedMinifest,
  // from which the newer run six hours later is made.
  await ecmwf.getCalendar();
  const minifest = ecmwf.usedMinifest!;
  const ref = new Date(Date.parse(minifest.ref) + 6 * utils.tsHour).toISOString();
  vi.spyOn(ecmwf, 'loadMinifest').mockImplementation(() => answer({ ...minifest, ref }));
  const network = vi.spyOn(window, 'fetch');
  onTestFinished(() => void vi.restoreAllMocks());

  const route = measureRoute([50, 51].map((lat) => ({ position: new LatLng(lat, lon) })));
  const startTs = Date.now();
  // An endTs is needed here, because loadForecast sends the minifest key only for a trip that has
  // one.
  const { calendar } = await loadRouteData({ view: 'vfr', route, startTs, endTs: startTs + utils.tsHour });
  const { searchParams } = new URL(String(network.mock.lastCall![0]), location.href);
  // The key begins with the time of its run. The steps asked for come from the calendar, so both
  // have to belong to the same run, whichever one the product settles on while the newer is late
  // or fails.
  expect(searchParams.get('minifest')?.split(';')[0]).toBe(String(calendar!.refTimeTs));
});

test.each([
  ['today, whose first hours are over', 6, 6],
  ['yesterday', -6, 0],
])('no trip departs before today or its forecast, of a run of %s', async (_, runHour, firstHour) => {
  const midnight = Calendar.getMidnight().getTime();
  const ref = new Date(midnight + runHour * utils.tsHour).toISOString();
  const calendar = new Calendar({
    productIdent: 'ecmwf',
    minifest: { ref, dst: [[3, 0, 90]] },
    minimumHours: 96,
  });
  vi.spyOn(products.ecmwf, 'getCalendar').mockResolvedValue(calendar);
  onTestFinished(() => void vi.restoreAllMocks());
  // A standing subscription keeps the store at work between the polls. With get alone it would
  // start and stop again at each look.
  onTestFinished(rpCalendar.subscribe(() => {}));
  await expect.poll(() => get(rpCalendar)).toBe(calendar);
  // A day too early is moved up to the later of midnight and the beginning of the run: hour 6 for
  // a run of six o'clock today, and hour 0 for one that began six hours before midnight.
  rpTsStart.set(midnight - utils.tsDay);
  expect(get(rpTsStart)).toBe(midnight + firstHour * utils.tsHour);
});

test('only the present departs between two hours of UTC, whatever the zone of the clock', async () => {
  const midnight = Calendar.getMidnight().getTime();
  const minifest: Minifest = { ref: new Date(midnight - utils.tsDay).toISOString(), dst: [[1, 0, 90]] };
  const calendar = new Calendar({ productIdent: 'ecmwf', minifest, minimumHours: 90 });
  // The forecast is made to start at a quarter past midnight, so that the nearest whole hour can
  // lie before it.
  const start = midnight + 0.25 * utils.tsHour;
  vi.spyOn(products.ecmwf, 'getCalendar').mockResolvedValue(Object.assign(calendar, { start }));
  onTestFinished(() => void vi.restoreAllMocks());
  onTestFinished(rpCalendar.subscribe(() => {}));
  await expect.poll(() => get(rpCalendar)).toBe(calendar);
  for (const [hour, departure] of [
    [21.75, 22],
    [21.4, 21],
    [0.25, 1],
  ] as const) {
    // Chosen times go to the nearest whole hour: 21.75 becomes 22 and 21.4 becomes 21. For 0.25
    // that would be 0, before the start of the forecast, so the next hour, 1, is taken.
    rpTsStart.set(midnight + hour * utils.tsHour);
    expect(get(rpTsStart)).toBe(midnight + departure * utils.tsHour);
  }
  vi.useFakeTimers({ toFake: ['Date'], now: midnight + 13.7 * utils.tsHour });
  onTestFinished(() => void vi.useRealTimers());
  // Null stands for the present, which is kept to the millisecond: 13.7 hours after midnight is
  // not rounded to 14.
  departAt(null);
  expect(get(rpTsStart)).toBe(Date.now());
});

test('a trip since yesterday goes on while the forecast has something of it', async () => {
  const midnight = Calendar.getMidnight().getTime();
  const calendar = await products.ecmwf.getCalendar();
  store.set('calendar', calendar as never);
  rpView.set('boat');
  rpSpeedEnabled.set(true);
  onTestFinished(startTrip());
  await expect.poll(() => get(rpCalendar)).not.toBeNull();
  const departure = midnight - 6 * utils.tsHour;
  const route = measureRoute([50, 51].map((lat) => ({ position: new LatLng(lat, 16) })));
  // Picks the speed at which the route ends at a given time: metres over milliseconds, times 1000,
  // gives metres a second. The tests below set the arrival this way and leave the departure at six
  // hours before midnight.
  const arriveAt = (ts: number) =>
    rpMotionSpeed.set({ boat: (1000 * route.totalDistance) / (ts - departure) });
  const isUnderWay = () => {
    const start = get(rpTsStart);
    // A trip that is not under way has to depart at the present. The minute allows for the real
    // clock, which runs on during the test.
    if (start !== departure) expect(Date.now() - start).toBeLessThan(utils.tsMinute);
    return start === departure;
  };
  rpWaypoints.set(route);
  // The arrival lies an hour after both midnight and the beginning of the run, so the forecast
  // still has the last hour of the trip. With the arrival an hour before midnight, at the end,
  // nothing of it is left.
  arriveAt(Math.max(midnight, calendar!.refTimeTs) + utils.tsHour);
  departAgain(departure, 0);
  expect(isUnderWay()).toBe(true);
  // Leaving the view or switching the speed off only sets the departure aside. Coming back to the
  // same route brings it back, whereas an emptied route ends the trip even if the same points
  // return.
  for (const [leave, comeBack] of [
    [() => rpView.set('airgram'), () => rpView.set('boat')],
    [() => rpSpeedEnabled.set(false), () => rpSpeedEnabled.set(true)],
  ]) {
    leave!();
    expect(isUnderWay()).toBe(false);
    comeBack!();
    expect(isUnderWay()).toBe(true);
  }
  // The next route is another trip.
  rpWaypoints.set({ points: [], totalDistance: 0 });
  rpWaypoints.set(route);
  expect(isUnderWay()).toBe(false);
  arriveAt(midnight - utils.tsHour);
  departAgain(departure, 0);
  expect(isUnderWay()).toBe(false);
});

test('a trip can depart on the days of the newest run, also where a server is slow to tell of it', async () => {
  const { ecmwf } = products;
  const former = await ecmwf.getCalendar();
  const minifest = ecmwf.usedMinifest!;
  const ref = new Date(former!.refTimeTs + 6 * utils.tsHour).toISOString();
  vi.spyOn(ecmwf, 'loadMinifest').mockImplementation(() =>
    utils.wait(2500).then(() => ({ ...minifest, ref })),
  );
  // Without an expiry time the product asks for the minifest again, which is how it meets the slow
  // answer.
  ecmwf.minifestExpirationTime = undefined;
  onTestFinished(() => void vi.restoreAllMocks());
  const calendars: unknown[] = [];
  onTestFinished(rpCalendar.subscribe((calendar) => calendars.push(calendar)));
  await expect
    .poll(() => calendars.at(-1), { timeout: 60_000 })
    .toMatchObject({ refTimeTs: Date.parse(ref) });
  // The former run is expected in the list too, so subscribers have a calendar to work with during
  // the 2.5 seconds before the newer one replaces it.
  expect(calendars).toContain(former);
});

test('the weather of a former departure does not pass for that of the present, to which the trip has moved on', async () => {
  authParams.init();
  const { refTimeTs } = (await products.ecmwf.getCalendar())!;
  const beginning = Math.max(Calendar.getMidnight().getTime(), refTimeTs);
  // The clock stands four hours into the day or the run, whichever began later, so that the
  // departure one hour in is already past, yet covered by the forecast.
  vi.useFakeTimers({ toFake: ['Date'], now: beginning + 4 * utils.tsHour });
  onTestFinished(() => void vi.useRealTimers());
  rpView.set('boat');
  rpSpeedEnabled.set(true);
  rpWaypoints.set(measureRoute([50, 51].map((lat) => ({ position: new LatLng(lat, 16) }))));
  departAt(beginning + utils.tsHour);
  onTestFinished(followTrip());
  await expect.poll(() => get(loadingTask).status).toBe('loaded');
  const { data } = get(loadingTask);

  let answer = () => {};
  // The promise runs its function at once, so `answer` is the real one before fetch is replaced.
  // Holding the reply back gives the test time to see the loading state, which still shows the
  // former data.
  const isAnswered = new Promise<void>((done) => (answer = done));
  vi.spyOn(window, 'fetch').mockImplementation(() =>
    isAnswered.then(() => new Response('busy', { status: 503 })),
  );
  onTestFinished(() => void vi.restoreAllMocks());
  departAt(null);
  await expect.poll(() => get(loadingTask)).toEqual({ status: 'loading', data });
  answer();
  // The failed request leaves the former data on show, but marked as outdated. Once the speed has
  // changed as well, those data belong to another trip, and the task fails instead.
  await expect.poll(() => get(loadingTask)).toMatchObject({ status: 'loaded', data, isOutdated: true });
  // Nor for that of a faster trip.
  rpMotionSpeedConverted.set(40);
  await expect.poll(() => get(loadingTask)).toMatchObject({ status: 'failed' });
});

test('clouds never end below their base, and the freezing level is found beside the data too', () => {
  const samples = { distances: [0, 1, 2], bearings: [0, 0, 0], timestamps: [0, 0, 0], deg0: [1, 2, 3] };
  const { data } = processForecast({
    ...samples,
    data: { cbase: [1200, null, null], ctop: [800, 3000, null] },
  });
  // Unknown heights become 100,000. In the first column the top of 800 is raised to the base of
  // 1200. In the second the base is unknown, so the top keeps its 3000. The deg0 given beside the
  // data ends up among them.
  expect(data).toEqual({ cbase: [1200, 100_000, 100_000], ctop: [1200, 3000, 100_000], deg0: [1, 2, 3] });
});

test('what lies before a newer forecast stays as it was known, or is a gap', () => {
  const samples = { distances: [0, 1, 2, 3], bearings: [0, 0, 0, 0], timestamps: [0, 0, 0, 0] };
  const read = ({ data, gapColumns }: ReturnType<typeof keepPast>) => [data.temp, gapColumns];
  const forecast = (...temp: number[]) => ({ ...samples, data: { temp } });
  const first = keepPast(forecast(1, 2, 3, 4), 1);
  expect(read(first)).toEqual([[null, 2, 3, 4], 1]);
  // Three columns now lie in the past. The former forecast fills them with null, 2 and 3, and only
  // the last comes from the new one. The gap stays at one column, as that is all that was never
  // known.
  expect(read(keepPast(forecast(5, 6, 7, 8), 3, first))).toEqual([[null, 2, 3, 8], 1]);
});

test('summits and valleys keep their heights in the smoothed terrain, bumps do not', () => {
  const elevations = Array.from(
    { length: 100 },
    (_, i) => ({ 20: 2000, 22: 1500, 50: 600, 80: 1800 })[i] ?? 500,
  );
  const answer = {
    distances: elevations.map((_, i) => i),
    elevations,
    min: 500,
    max: 2000,
    gain: 0,
    loss: 0,
  };
  const { extremes, elevationsGraph } = processElevation(answer);
  expect(extremes.map(({ position, max }) => [position, max])).toEqual([
    [20, true],
    [80, true],
    [21, false],
  ]);
  // Smoothing halves the bump, from 600 to 550, while the summits keep their full 2000 and 1800.
  expect([20, 50, 80].map((i) => Math.round(elevationsGraph[i]!))).toEqual([2000, 550, 1800]);
});

test('a share of a route across the 180th meridian leads to its place', () => {
  // The second place repeats the first, and 182 and -178 are the same meridian, so the last leg
  // runs due north. Measuring drops the first of the two equal places, which is why the idents
  // begin at 2, and the last point has no bearing as nothing follows it.
  const places = [new LatLng(0, 178), new LatLng(0, 178), new LatLng(0, 182), new LatLng(4, -178)];
  const route = measureRoute(places.map((position) => ({ position })));
  expect(route.points.map(({ ident, initialBearing }) => [ident, initialBearing])).toEqual([
    [2, 90],
    [3, 0],
    [4, undefined],
  ]);
  // The route is four degrees along the equator and four to the north. A share of 0.375 is three
  // of these eight degrees, longitude 181, which has to come out as -179.
  for (const [fraction, lat, lon] of [
    [0, 0, 178],
    [0.375, 0, -179],
    [1, 4, -178],
  ] as const) {
    const point = pointAtFraction(route, fraction)!;
    expect(getDistance({ lat: point.lat, lon: point.lng }, { lat, lon })).toBeLessThan(600);
    expect(Math.abs(point.lng)).toBeLessThanOrEqual(180);
  }
  expect(pointAtFraction(route, 1.01)).toBeUndefined();
});

const writePoints = (name: string, lats: number[]) =>
  lats.map((lat) => `<${name} lat="${lat}" lon="7"/>`).join('');
const route = (...lats: number[]) => `<rte>${writePoints('rtept', lats)}</rte>`;
const track = (...lats: number[]) => `<trk><trkseg>${writePoints('trkpt', lats)}</trkseg></trk>`;

test.each([
  ['the first route, before any track', track(1, 2) + route(3, 4) + route(5, 6), [3, 4]],
  ['the track, where the route is one point', route(3) + track(1, 2), [1, 2]],
  [
    'no point without a position',
    route(3, 4).replace('/>', '/><rtept lon="7"/><rtept lat="" lon="x"/>'),
    [3, 4],
  ],
  ['places beyond the 180th meridian', route(3, 4, 5).replace('4" lon="7"', '4" lon="182"'), [3, 4, 5]],
  ['no metres of a projection', route(3, 4, 5).replace('4" lon="7"', '4" lon="2600000"'), [3, 5]],
  ['no single places', writePoints('wpt', [1, 2]), []],
])('a GPX file gives %s', (_, content, lats) => {
  // An empty or missing attribute becomes NaN, which fails the range check; read as a plain
  // number, an empty one would be 0, a real place. Longitude 182 is within 360 and stays, and
  // 2,600,000 is not. A place outside a route or track is not looked for.
  expect(parseGpxRoutePoints(parseXML(`<gpx>${content}</gpx>`)).map(({ lat }) => lat)).toEqual(lats);
});

test('a long track gives at most 100 waypoints', async () => {
  const points = Array.from(
    { length: 250 },
    (_, i) => `<trkpt lat="${46 + Math.sin(i / 4)}" lon="${i / 20}"/>`,
  );
  const { length } = await readGpxWaypoints(`<gpx><trk><trkseg>${points.join('')}</trkseg></trk></gpx>`);
  // The track winds through about ten waves, so a handful of points would lose its shape. The
  // lower bound guards against thinning it too far, the upper one is the limit itself.
  expect(length).toBeGreaterThan(20);
  expect(length).toBeLessThanOrEqual(100);
});

test('ranges of dangers are offered only below the top level', () => {
  // A larger number is a lower level: 975h reads as 1000ft and 300h as FL300. The upper end of the
  // given range is kept, and what is offered are lower starting levels for it.
  expect(listDangerRanges('850h-300h', '975h')).toEqual([
    { key: '975h-300h', value: '1000ft - FL300' },
    { key: '700h-300h', value: 'FL100 - FL300' },
    { key: '500h-300h', value: 'FL180 - FL300' },
  ]);
});

/** As the planner has it, whose user changes it from now on. */
function beginRoute(fields: Partial<PlannedRoute> = {}, coords = ''): PlannedRoute {
  const planned = { record: { ...createRoute('drawn'), view: get(rpView), coords }, ...fields };
  // The route has to be in the store before anything is drawn, because notePoints compares the
  // points on the map with the planned record.
  rpPlanned.set(planned);
  if (coords) draw(coords);
  return planned;
}

/**
 * Plays a change on the map. The waypoints have to be set first, since notePoints carries on from
 * what the map shows by then.
 */
function draw(coords: string): void {
  const positions = parseRouteString(coords).map(({ lat, lon }) => ({ position: new LatLng(lat, lon) }));
  rpWaypoints.set(measureRoute(positions));
  notePoints();
}

test('a track with places that read the same is as its user has left it when it opens again', async () => {
  // Written with four decimals the first two places are both 45.0000, and the longitude becomes
  // -0.0000. Either could make the text of the map differ from that of the record, though nobody
  // has changed anything.
  const track = [45.00001, 45.00002, 46, 47].map((lat) => ({ lat, lon: -0.00001 }));
  const { signal } = new AbortController();
  const { planned: left } = await findAskedRoute({ points: track }, undefined, signal);
  const kept = '45.0000,-0.0000;45.0000,-0.0000;46.0000,-0.0000;47.0000,-0.0000';
  const ofFormerBuild = { ...left, record: { ...left.record, coords: kept } };
  for (const params of [{ points: track }, { planned: left }, { planned: ofFormerBuild }]) {
    const { planned, points } = await findAskedRoute(params, undefined, signal);
    rpPlanned.set(planned);
    rpWaypoints.set(measureRoute(points.map(({ lat, lon }) => ({ position: new LatLng(lat, lon) }))));
    notePoints();
    // The very same object is expected, not an equal one: a route that merely opens must not count
    // as changed, or it would be written anew and could part from its favourite.
    expect(get(rpPlanned)).toBe(planned);
  }
});

const readSaved = async () => (await userFavs.getAll()).map((fav) => fav.type === 'route' && fav.route);
/** What the account has, whatever the device shows. */
const readAccount = async () => {
  // The browser's cache is bypassed, as an earlier answer would hide what has just been sent.
  const { data } = await http.get<{ value: { route: string } }[]>('/users/v1/data/favs', {
    qs: { storeTs: 0 },
    cache: 'no-store',
  });
  return data.map(({ value }) => value.route);
};
/** A route along a meridian. */
const along = (...lats: number[]) => lats.map((lat) => `${lat}.0000,8.0000`).join(';');
const [there, back, far] = [
  '45.0000,8.0000;46.0000,8.0000',
  '46.0000,8.0000;45.0000,8.0000',
  '1.0000,2.0000;3.0000,4.0000',
] as const;

describe('a saved route', () => {
  beforeEach(async () => {
    document.body.innerHTML = '<div data-plugin="plugins"></div>';
    authParams.init();
    http.init();
    await Promise.all([registerUser(), trans.loadLangFile('distance')]);
    // As at each sign-in: until then the favourites on the device are those of the user before.
    await idbInstances.userFavsIdb.loadFromCloud();
    // Does what the open planner does when favourites change. Nobody waits for it, so a test that
    // needs its outcome calls followFavourites itself or polls.
    const listener = broadcast.on('favChanged', () => void followFavourites());
    onTestFinished(() => {
      broadcast.off(listener);
      rpPlanned.set(undefined);
    });
    rpView.set('boat');
  });

  const save = async (route: string) =>
    (await userFavs.add({ type: 'route', title: 'Crossing', lat: 45, lon: 8, route }))!;
  const openFavourite = async (coords: string) => {
    const askedId = await save(`boat/${coords}`);
    // The route and the favourite have the same points, and askedId names the favourite. Both are
    // needed for findFavourite to tie them together.
    beginRoute({ askedId }, coords);
    await followFavourites();
    expect(get(rpId)).toBe(askedId);
    return askedId;
  };

  test('is saved as it is now, though changed meanwhile, and one that follows it is not', async () => {
    beginRoute();
    draw(there);
    const saving = saveRouteToFavs();
    // The save has already taken its copy of the record, with the points of `there`. When the id
    // arrives, takeFavourite finds the same route with newer points and sends these after it, so
    // one favourite ends up with `back`.
    draw(back);
    await saving;
    await expect.poll(readAccount).toEqual([`boat/${back}`]);
    expect(get(rpId)).toBeTruthy();

    beginRoute({}, there);
    const next = saveRouteToFavs();
    // The route has another key now, so the id of the favourite is noted for the former route on
    // the device, and the planned one stays without a favourite.
    beginRoute({}, far);
    await next;
    expect([get(rpId), await readAccount()]).toEqual([null, [`boat/${back}`, `boat/${there}`]]);

    // The device knows it, though the planner has closed meanwhile.
    beginRoute();
    draw(far);
    const { key } = get(rpPlanned)!.record;
    const last = saveRouteToFavs();
    rpPlanned.set(undefined);
    await last;
    const [saved] = await userFavs.find({ route: `boat/${far}` });
    expect(getRoute(key)?.favouriteId).toBe(saved!.id);
  });

  test.each([true, false])(
    'stays apart from what is saved before the answer has come (in the next trip: %s)',
    async (isNextTrip) => {
      beginRoute({}, there);
      const saving = saveRouteToFavs();
      // Must come after the call above, which sets isNextTrip to false before it first waits. In
      // both cases the first answer finds a route that no longer awaits it, so the points of
      // `back` become a favourite of their own and do not overwrite `there`.
      rpPlanned.set({ ...get(rpPlanned)!, isNextTrip });
      draw(back);
      await Promise.all([saving, saveRouteToFavs()]);
      await userFavs.sendChanges();
      expect((await readAccount()).sort()).toEqual([`boat/${there}`, `boat/${back}`]);
    },
  );

  test('that could not be saved from here leaves alone what another device has saved', async () => {
    beginRoute({}, there);
    const send = window.fetch;
    onTestFinished(() => void (window.fetch = send));
    window.fetch = () => Promise.reject(new TypeError('The line is down'));
    // The failure clears awaitedRoute. Otherwise the equal route that another device saves below
    // would pass for the one saved here, and take over the points of `back`.
    await saveRouteToFavs();
    window.fetch = send;
    draw(back);
    await save(`boat/${there}`);
    await followFavourites();
    await userFavs.sendChanges();
    expect([await readAccount(), get(rpId)]).toEqual([[`boat/${there}`], null]);
  });

  test.each([
    ['saved', saveRouteToFavs],
    ['shown in another view', () => noteView('vfr')],
  ])('leaves alone what another tab has made of the route that is %s here', async (_, go) => {
    const id = await save(`boat/${there}`);
    const record = { ...createRoute('drawn', there), view: 'boat' };
    onTestFinished(() => void store.remove('ownRoutes'));
    rpPlanned.set({ record: { ...record, favouriteId: go === saveRouteToFavs ? undefined : id } });
    // The same key with other points is what another tab would leave on the device. The action
    // here must not tie the favourite to that newer route, which is why takeFavourite asks
    // isOvertaken before it notes the id.
    keepRoute({ ...record, coords: back });
    await go();
    rpPlanned.set((await findAskedRoute({}, undefined, new AbortController().signal)).planned);
    expect(await followFavourites()).toBeUndefined();
    expect([get(rpPlanned)!.record.coords, get(rpId)]).toEqual([back, null]);
  });

  test('opens with all its points, also where it has more than a file may have', async () => {
    // One place more than the 100 that an imported file is thinned to. A favourite opened with
    // fewer points would differ from its saved text and lose its tie to it.
    const coords = Array.from({ length: 101 }, (_, i) => `${45 + (i % 2)}.0000,${8 + i}.0000`).join(';');
    const id = await save(`boat/${coords}`);
    const { signal } = new AbortController();
    const { planned, points } = await findAskedRoute({ view: 'boat', coords, id }, undefined, signal);
    expect(points).toHaveLength(101);
    rpPlanned.set(planned);
    await followFavourites();
    expect(get(rpId)).toBe(id);
  });

  // View and points are merged separately, and so are single points where both sides have moved
  // points of the same route. From 45, 46, 47 one side makes 51, 50, 47 and the other 45, 60, 61:
  // the first place comes from one and the last from the other, and the later change decides the
  // middle one. Where places were added, removed or put in reverse order, the later set of points
  // wins as a whole.
  test.each<[string, there: string, before: string, own: string, isLater: boolean, merged: string]>([
    [
      'another device has moved the points',
      `boat/${far}`,
      `boat/${there}`,
      `ifr/${there}`,
      true,
      `ifr/${far}`,
    ],
    [
      'another device has chosen a view',
      `vfr/${there}`,
      `boat/${there}`,
      `boat/${back}`,
      true,
      `vfr/${back}`,
    ],
    [
      'a phone has shown its heights as a boat trip',
      `elevation/${there}`,
      `boat/${there}`,
      `boat/${back}`,
      true,
      `elevation/${back}`,
    ],
    [
      'another device has moved the points before',
      `boat/${far}`,
      `boat/${there}`,
      `boat/${back}`,
      true,
      `boat/${back}`,
    ],
    [
      'another device has moved the points since',
      `boat/${far}`,
      `boat/${there}`,
      `boat/${back}`,
      false,
      `boat/${far}`,
    ],
    ...[true, false].flatMap((isLater): [string, string, string, string, boolean, string][] => [
      [
        'another device has moved another point',
        `vfr/${along(45, 50, 47, 48)}`,
        `boat/${along(45, 46, 47, 48)}`,
        `boat/${along(45, 46, 60, 48)}`,
        isLater,
        `vfr/${along(45, 50, 60, 48)}`,
      ],
      [
        'another device has moved the same point, and others',
        `boat/${along(51, 50, 47)}`,
        `boat/${along(45, 46, 47)}`,
        `boat/${along(45, 60, 61)}`,
        isLater,
        `boat/${along(51, isLater ? 60 : 50, 61)}`,
      ],
      ...[along(45, 46, 47, 48), along(45, 47), along(47, 46, 45)].map(
        (others): [string, string, string, string, boolean, string] => [
          `another device has made ${others} of it`,
          `boat/${others}`,
          `boat/${along(45, 46, 47)}`,
          `boat/${along(50, 46, 47)}`,
          isLater,
          `boat/${isLater ? along(50, 46, 47) : others}`,
        ],
      ),
    ]),
  ])('takes a change where %s', async (_, route, before, own, isLater, merged) => {
    const id = await save(before);
    // The other device's change is dated a minute before or after the one made here, which decides
    // who wins a true conflict.
    const updated = Date.now() + (isLater ? -1 : 1) * utils.tsMinute;
    const readLat = (text: string) => Number(userFavs.readRoute(text).coords.split(',')[0]);
    const data = { id, type: 'route', title: 'Renamed', lat: readLat(route), lon: 8, route, updated };
    await http.put(`/users/v1/data/favs/${id}`, { data });
    const former = userFavs.readRoute(before);
    // Only the parts that differ are passed on, as changeFavourite does. An unchanged view sent
    // along would count as a choice and override that of the other device.
    const change = Object.entries(userFavs.readRoute(own)).filter(
      ([part, value]) => former[part as 'view'] !== value,
    );
    await userFavs.changeRoute(id, Object.fromEntries(change), former);
    // The device shows the user's own change at once. The merging is seen only after sendChanges.
    expect(await readSaved()).toEqual([own]);
    await userFavs.sendChanges();
    expect(await readAccount()).toEqual([merged]);
    const saved = { title: 'Renamed', route: merged, lat: readLat(merged) };
    expect(await userFavs.findOne({ id })).toMatchObject(saved);
  });

  test('keeps newer points of another device where only the view has changed here since', async () => {
    const id = await save(`boat/${there}`);
    await userFavs.changeRoute(id, { coords: back }, { view: 'boat', coords: there });
    const updated = Date.now() + utils.tsMinute;
    const data = { id, type: 'route', title: 'Crossing', lat: 1, lon: 2, route: `boat/${far}`, updated };
    await http.put(`/users/v1/data/favs/${id}`, { data });
    // The view is changed at two minutes from now, after the other device's points at one. Its
    // later time must not lend itself to the older change of points, so the result has the view
    // from here and the points from there.
    const clock = vi.spyOn(Date, 'now').mockReturnValue(updated + utils.tsMinute);
    const change = userFavs.changeRoute(id, { view: 'vfr' }, { view: 'boat', coords: back });
    await change.finally(() => clock.mockRestore());
    await userFavs.sendChanges();
    expect(await readAccount()).toEqual([`vfr/${far}`]);
  });

  test('keeps each change of a page that closes before the account has heard of it', async () => {
    const id = await openFavourite(there);
    const send = window.fetch;
    let close = () => {};
    const isClosed = new Promise<never>((_, fail) => (close = () => fail(new Error('The page has closed'))));
    onTestFinished(() => {
      window.fetch = send;
      close();
    });
    const isAsked = new Promise<void>((done) => {
      window.fetch = async (address, options) => {
        // Everything but the write passes through. The write does reach the account, but its
        // answer is held back, as for a page that closes in between.
        if (options?.method !== 'PUT') return send(address, options);
        // The account takes it, and the answer finds no page.
        await send(address, options);
        done();
        return isClosed;
      };
    });
    draw(back);
    await isAsked;
    for (const coords of [far, there]) draw(coords);
    await expect.poll(readSaved).toEqual([`boat/${there}`]);
    expect(await readAccount()).toEqual([`boat/${back}`]);

    window.fetch = send;
    // The account's copy is dated later than the changes made here, but its points are the ones
    // this page has sent. The next page still has to bring the user's last points, `there`.
    const updated = Date.now() + utils.tsMinute;
    const data = { id, type: 'route', title: 'Renamed', lat: 46, lon: 8, route: `boat/${back}`, updated };
    await http.put(`/users/v1/data/favs/${id}`, { data });
    const { userFavsIdb } = await import('../../../core/foundation/collections/idbInstances');
    const { connection, storeId } = userFavsIdb;
    const nextPage = new IDB({ storeId, connection, backendApiEndpoint: 'favs', merge: mergeFavourite });
    await nextPage.loadFromCloud();
    expect(await readAccount()).toEqual([`boat/${there}`]);
    expect(nextPage.hasUnsent()).toBe(false);
  });

  test('follows other tabs and devices, but for what the user has changed since', async () => {
    const id = await openFavourite(there);
    await userFavs.update(id, { route: `boat/${far}` });
    expect(await followFavourites()).toEqual(parseRouteString(far));
    draw(back);
    expect(await followFavourites()).toBeUndefined();
    await expect.poll(readAccount).toEqual([`boat/${back}`]);
    // The device is about to have the next change as well.
    broadcast.once('favChanged', () => draw(there));
    draw(far);
    expect(await followFavourites()).toBeUndefined();
    // What is left of a route is still the user's.
    draw('45.0000,8.0000');
    expect(await followFavourites()).toBeUndefined();
  });

  test('brings its newest points to the next trip, but not to who has asked for the older ones', async () => {
    const id = await save(`boat/${far}`);
    const record = { ...createRoute('drawn', there), view: 'boat', favouriteId: id };
    keepRoute(record);
    onTestFinished(() => void store.remove('ownRoutes'));
    const { signal } = new AbortController();
    // Without parameters the device's last route opens and follows its favourite to the newer
    // points. An address that spells out the older points gets just these, and the route stays
    // apart from the favourite although its key is the same.
    for (const [params, points, favouriteId] of [
      [{}, parseRouteString(far), id],
      [{ view: 'boat', coords: there }, undefined, null],
    ] as const) {
      rpPlanned.set((await findAskedRoute(params, undefined, signal)).planned);
      expect(await followFavourites()).toEqual(points);
      expect([get(rpPlanned)!.record.key, get(rpId)]).toEqual([record.key, favouriteId]);
    }
  });

  test('is only followed by who has asked for it, or has just saved it', async () => {
    const id = await openFavourite(there);
    // The id alone is not enough: the address names the favourite but brings other points. Equal
    // points without the id, as in the next case, are a mere copy.
    beginRoute({ askedId: id }, far);
    await followFavourites();
    expect(get(rpId)).toBeNull();
    beginRoute({}, there);
    await followFavourites();
    expect(get(rpId)).toBeNull();
    const record = { ...createRoute('drawn', there), view: 'boat', favouriteId: id };
    // For a next trip the tie holds as long as the points stay the same. The first real change
    // makes another route, and the favourite in the account keeps `there`.
    beginRoute({ record, isNextTrip: true });
    draw(there);
    await followFavourites();
    expect(get(rpId)).toBe(id);
    draw(back);
    expect(get(rpId)).toBeNull();
    await userFavs.sendChanges();
    expect(await readAccount()).toEqual([`boat/${there}`]);
  });

  test('stays with its user when the session ends, and takes their changes once they are back', async () => {
    const id = await openFavourite(there);
    const [user, token] = [store.get('user')!, store.get('userToken')];
    const listener = store.on('user', () => void followFavourites());
    onTestFinished(() => store.off(listener));
    // Another tab has made the next trip of it.
    keepRoute({ ...get(rpPlanned)!.record, coords: far });
    // The account refuses a token that has ended, so the change stays on the device as unsent
    // until its user is back.
    store.set('userToken', 'ended');
    draw(back);
    await userFavs.sendChanges();
    store.remove('user');
    expect(get(rpId)).toBeNull();
    const { key } = get(rpPlanned)!.record;
    await expect.poll(() => getRoute(key)).toMatchObject({ coords: back, userId: user.id });
    const latest = along(47, 48);
    draw(latest);
    // Another id makes them a stranger to the waiting change. They must not see the former user's
    // routes, and the message tells them that something was not saved.
    store.set('user', { id: user.id + 1 } as never);
    expect(listRoutes()).toEqual([]);
    // They may have changed it themselves, and find nothing.
    const readMessage = () => document.querySelector('.top-message-text')?.textContent;
    await expect.poll(readMessage).toBe(trans.t.CHANGE_NOT_SAVED);

    store.remove('user');
    // The token is put back before the user, because setting the user wakes the listeners, and
    // their requests need it.
    store.set('userToken', token);
    store.set('user', user);
    await userFavs.sendChanges();
    expect(await readAccount()).toEqual([`boat/${latest}`]);
    await expect.poll(() => get(rpId)).toBe(id);
  });

  test("is its user's, too, where it opens after the session has ended, whatever they do until they are back", async () => {
    const id = await save(`boat/${there}`);
    const user = store.get('user')!;
    const listener = store.on('user', () => void followFavourites());
    onTestFinished(() => store.off(listener));
    store.remove('user');
    const { signal } = new AbortController();
    const open = async () =>
      rpPlanned.set((await findAskedRoute({ view: 'boat', coords: there, id }, undefined, signal)).planned);
    const drawn = { ...createRoute('drawn', there), userId: user.id + 1 };
    keepRoute(drawn);
    await open();
    await followFavourites();
    // The route on the device belongs to another user and has the same points. Opening the
    // favourite while nobody is signed in must leave it untouched.
    expect(getRoute(drawn.key)).toEqual(drawn);
    store.remove('ownRoutes');

    await open();
    const following = followFavourites();
    draw(far);
    await following;
    const comeBack = async () => {
      store.set('user', user);
      await userFavs.sendChanges();
      return [get(rpId), await readAccount()];
    };
    expect(await comeBack()).toEqual([id, [`boat/${far}`]]);
    store.remove('user');
    // The single place is not sent to the favourite, as a route needs two. The full route drawn
    // after it has to arrive nevertheless.
    for (const coords of ['45.0000,8.0000', back]) draw(coords);
    expect(await comeBack()).toEqual([id, [`boat/${back}`]]);
  });

  test('is asked for once by a star, and keeps its points where that is of the next trip, before the sign-in', async () => {
    const askedId = await openFavourite(there);
    const { id: userId } = store.get('user')!;
    store.remove('user');
    await saveRouteToFavs();
    // The route is a favourite already, so signing in is enough, and no action is left that would
    // save it a second time.
    expect(store.get('loginAndFinishAction')).toBeNull();
    // As a next trip the route is a new one, so the star does ask for it to be saved. What is
    // drawn after that must neither alter the points in the request nor become an unsent change of
    // the old favourite.
    rpPlanned.set({ ...get(rpPlanned)!, isNextTrip: true, askedId });
    await saveRouteToFavs();
    await followFavourites();
    draw(back);
    expect(idbInstances.userFavsIdb.hasUnsent(userId)).toBe(false);
    expect(store.get('loginAndFinishAction')).toMatchObject({
      action: 'addFav',
      params: { route: `boat/${there}` },
    });
    store.remove('loginAndFinishAction');
  });

  test('that is removed leaves the newer points that another tab has given the route on the device', async () => {
    const record = { ...createRoute('drawn', there), view: 'boat', favouriteId: 'removed' };
    keepRoute({ ...record, coords: back });
    // The record is planned without drawing, so the points of the other tab are still on the
    // device when the favourite turns out to be gone. keepOnDevice writes only where the device
    // has nothing under that key.
    beginRoute({ record });
    await followFavourites();
    expect(get(rpId)).toBeNull();
    expect(getRoute(record.key)?.coords).toBe(back);
  });
});

test("a route is named after the day on the user's clock", async () => {
  await trans.loadLangFile('distance');
  beginRoute({}, there);
  // An evening in America.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 11, 28, 2) });
  // An offset of 300 minutes is five hours behind UTC. Two in the morning of the 28th is then nine
  // in the evening of the 27th, the date expected in the title.
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(300);
  onTestFinished(() => void vi.useRealTimers().restoreAllMocks());
  const offer = vi.fn();
  broadcast.once('rqstOpen', offer);
  addRouteToDashboard();
  expect(offer.mock.lastCall).toMatchObject(['dashboards', { payload: { title: 'Route saved 2026-12-27' } }]);
});
