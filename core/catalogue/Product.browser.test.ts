/*
 * Exercises how `Product` gets, keeps and renews the calendar of its latest model run, against a
 * sample back end that can be told its clock and its faults. The app's `Date` and the server's
 * clock are two separate things: a test moves the first with `passMinutes` and the second with
 * `control`, and a newer run appears only once the server's clock has moved. Faults stay set until
 * another list replaces them, so tests clear them before they expect an answer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { tsMinute, wait } from '../foundation/utils';
import { Product } from './Product';
import { EcmwfHresProduct } from './productFamilies';
import { products } from './products';

/** Sets clock and faults of the sample back end. */
const control = (wish: object) =>
  fetch('/sandbox/control', { method: 'POST', body: JSON.stringify(wish) }).then(({ status }) =>
    expect(status).toBe(200),
  );
/**
 * A number makes the server answer with that HTTP status, a text names another kind of fault. It
 * strikes the metadata of every product alike.
 */
const failMetadata = (fault: string | number) => control({ faults: [{ path: '/metadata/', fault }] });

const createEcmwf = () =>
  new EcmwfHresProduct({ ident: 'ecmwf', category: 'forecast', modelIdent: 'ecmwf-hres' });
const createGfs = () => new Product({ ident: 'gfs', category: 'forecast', modelIdent: 'gfs' });

/** Time passes for the app, and its memory of answers with it. */
function passMinutes(minutes: number): void {
  // Only `Date` jumps. What `Product` measures with `performance.now()`, such as the pause after a
  // failed renewal, goes on in real time.
  vi.setSystemTime(Date.now() + minutes * tsMinute);
}

/**
 * Starting at 10 keeps both `++day` and `day - 1` at two digits, which the ISO texts need. May
 * ends at 31, which limits the number of tests.
 */
let day = 10;

/** A new day for each test, or it would get the answers that the HTTP client remembers. */
beforeEach(async () => {
  const noon = Date.parse(`2026-05-${++day}T12:00:00Z`);
  // With `Date` alone replaced, requests and `wait` still take real time.
  vi.useFakeTimers({ toFake: ['Date'], now: noon });
  await control({ clock: noon, faults: [] });
});

afterEach(async () => {
  await control({ clock: null, faults: [] });
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('names the run and keeps its calendar until there is a newer one', async () => {
  const gfs = createGfs();
  const calendar = (await gfs.getCalendar())!;
  expect(await gfs.getRefTimeISOFormat()).toBe(`2026-05-${day}T06:00:00.000Z`);
  expect(await gfs.getRefTime()).toBe(`202605${day}06`);
  expect(calendar.paths[0]).toBe(`202605${day}06`);
  // The second step comes to 11 minutes, beyond the ten for which a record counts as current. The
  // server is asked again then, but tells of the same run, so the very same calendar object must
  // come back.
  for (const minutes of [5, 6]) {
    passMinutes(minutes);
    expect(await gfs.getCalendar()).toBe(calendar);
  }
  passMinutes(360);
  await control({ clock: Date.now() });
  expect((await gfs.getCalendar())!.paths[0]).toBe(`202605${day}12`);
});

test('without an earlier record a failure reaches the caller, and nothing of it is kept', async () => {
  const gfs = createGfs();
  await failMetadata(404);
  await expect(gfs.getCalendar()).rejects.toMatchObject({ status: 404 });
  await failMetadata('nonsense');
  await expect(gfs.getCalendar()).rejects.toThrow();
  // These are the values from before the first request: a failure must leave neither a record nor
  // an expiry time behind.
  expect([gfs.minifest, gfs.calendar, gfs.minifestExpirationTime]).toEqual([null, undefined, undefined]);
  await control({ faults: [] });
  // The second failure in a row has started a pause, so this call waits for its end before it
  // sends a request.
  expect(await gfs.getRefTime()).toBe(`202605${day}06`);
});

test('all who lack the first record share a request and the pause after it, which ends with a tap', async () => {
  const gfs = createGfs();
  const countRequests = () =>
    performance.getEntriesByType('resource').filter(({ name }) => name.includes('/gfs/minifest')).length;
  const askTogether = () => Promise.allSettled(Array.from({ length: 9 }, () => gfs.getCalendar()));
  const before = countRequests();
  await failMetadata(503);
  // A first failure starts no pause, so the next round may ask at once. Its failure is the second,
  // and that starts one.
  await askTogether();
  // No pause ends by itself.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: Date.now() });
  await askTogether();
  await control({ faults: [] });
  const asked = askTogether();
  // This round trip gives a request that disregards the pause time to show up in the count.
  await control({ faults: [] });
  expect(countRequests() - before).toBe(2);
  // The click is heard on the window and ends the pause, whose faked timer would never fire. All
  // nine callers then share the third request.
  document.body.click();
  expect((await asked).map(({ status }) => status)).toEqual(Array(9).fill('fulfilled'));
  expect(countRequests() - before).toBe(3);
});

test('never goes back to an earlier run', async () => {
  const gfs = createGfs();
  await gfs.getCalendar();
  // The server now tells of a run from the day before. The record is fetched, as the known one has
  // expired, but its lower reference time keeps it from replacing the run.
  await control({ clock: `2026-05-${day - 1}T12:00:00Z` });
  passMinutes(11);
  expect(await gfs.getRefTime()).toBe(`202605${day}06`);
  expect((await gfs.getCalendar())!.paths[0]).toBe(`202605${day}06`);
});

test('the default model takes over the request that the page has sent', async () => {
  const ecmwf = createEcmwf();
  // A reference time that the sample server would not give at this clock proves that the answer
  // came from the page.
  const answer = { ref: '2026-04-30T18:00:00Z', dst: [[1, 0, 48]] };
  const page = (globalThis.K ??= { detectedDevice: 'mobile', preparedFetchRequests: {} });
  page.preparedFetchRequests.minifest = Promise.resolve(Response.json(answer));
  expect(await ecmwf.getRefTime()).toBe('2026043018');
  expect(page.preparedFetchRequests.minifest).toBeUndefined();
  expect(ecmwf.minifest).toBeNull();
});

test('metadata that tell no time are asked for again at once', async () => {
  const ecmwf = createEcmwf();
  const page = (globalThis.K ??= { detectedDevice: 'mobile', preparedFetchRequests: {} });
  // The tail after the time makes `ref` unreadable as a date, so no calendar can be built from it.
  const answer = { ref: `2026-05-${day}T06:00:00Z<br>`, dst: [[1, 0, 48]] };
  page.preparedFetchRequests.minifest = Promise.resolve(Response.json(answer));
  await expect(ecmwf.getCalendar()).rejects.toThrow();
  expect(await ecmwf.getRefTime()).toBe(`202605${day}00`);
});

test('products without model runs ask no server', async () => {
  // With every metadata request failing, a product that did ask would reject here.
  await failMetadata(500);
  const { radar, topoMap } = products;
  expect([await radar.getCalendar(), await radar.getRefTime()]).toEqual([undefined, undefined]);
  const calendar = (await topoMap.getCalendar())!;
  expect(calendar.timestamps).toEqual([Date.now(), Date.now() + 60 * tsMinute]);
  expect(calendar.days.map(({ hasForecast }) => hasForecast).filter(Boolean)).toHaveLength(1);
});

test('every model has metadata at its server', async () => {
  const models = Object.values(products).filter(({ hasMinifest }) => hasMinifest);
  const calendars = await Promise.all(models.map((product) => product.getCalendar()));
  const empty = models.filter((_, index) => !calendars[index]?.days.some(({ hasForecast }) => hasForecast));
  expect(empty.map(({ ident }) => ident)).toEqual([]);
});

test.each<[string, string | number]>([
  ['fails', 500],
  ['answers rubbish', 'nonsense'],
  ['is cut off', 'cut off'],
])('a server that %s leaves run and calendar as they were', async (_, fault) => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // The second product is of a class of its own, so both ways of loading are tried.
  for (const product of [createGfs(), createEcmwf()]) {
    await control({ faults: [] });
    const calendar = await product.getCalendar();
    const ref = await product.getRefTime();
    expect(calendar).toBeDefined();
    passMinutes(11);
    await failMetadata(fault);
    log.mockClear();
    // Two callers at once share one renewal, so its failure is logged once.
    const calendars = await Promise.all([product.getCalendar(), product.getCalendar()]);
    expect(calendars.map((known) => known?.refTimeTs)).toEqual(Array(2).fill(calendar!.refTimeTs));
    expect(log).toHaveBeenCalledOnce();
    expect(await product.getRefTime()).toBe(ref);
  }
});

test('earlier metadata do while a server is slow, until its answer is there', async () => {
  const gfs = createGfs();
  const calendar = await gfs.getCalendar();
  passMinutes(6 * 60);
  // Eight seconds are far more than the one second for which a caller without `patience` waits.
  await control({ clock: Date.now(), faults: [{ path: '/metadata/', fault: 'slow', delayMs: 8000 }] });
  expect(await gfs.getCalendar()).toBe(calendar);
  // Giving up the wait does not cancel the request: its late answer still replaces the record.
  await expect.poll(() => gfs.minifest?.ref).toBe(`2026-05-${day}T12:00:00.000Z`);
  expect(await gfs.getRefTime()).toBe(`202605${day}12`);
});

test('a silent server keeps nobody waiting twice, but tells those who want newer runs', async () => {
  const gfs = createGfs();
  const calendar = await gfs.getCalendar();
  passMinutes(6 * 60);
  await control({ clock: Date.now(), faults: [{ path: '/metadata/', fault: 'slow', delayMs: 8000 }] });
  await gfs.getCalendar();
  for (let step = 0; step < 3; step++) {
    // `wait(0)` wins the race unless the known calendar comes without any timer or request.
    expect(await Promise.race([gfs.getCalendar(), wait(0)])).toBe(calendar);
  }
  // A caller with `patience` joins the request that is still running and outlasts the eight
  // seconds.
  expect((await gfs.getCalendar(tsMinute))!.refTimeTs).toBeGreaterThan(calendar!.refTimeTs);
});
