/*
 * Tests how calendars are made from manifests, how addresses of tiles follow from them, how
 * outages are found and how `CalendarLoader` publishes. The calendars are largely built by hand on
 * one day of UTC with a fixed present, so that exact times can be expected. The last three tests
 * give a loader load functions of their own and watch what it publishes; they share `archiveOn`
 * and `products.radar`, and so must leave these as they were.
 */
import { products } from '@kovraCore';
import * as v from 'valibot';
import { get, writable } from 'svelte/store';
import { expect, onTestFinished, test } from 'vitest';
import type { CalendarState } from '../player/loadProgress';
import { archiveOn, archiveTimestamp } from '../player/stores';
import { hourMs, minuteMs } from '../player/timelineScale';
import { radarSources } from '../radar/radarSources';
import { satelliteSources } from '../satellite/satelliteSources';
import { CalendarLoader } from './CalendarLoader';
import type { FrameCalendar } from './FrameCalendar';
import { archiveRangeShape, radarMinifestShape, satelliteManifestShape } from './manifests';
import { createFromArchiveMinifest, createFromMinifest, type RadarCalendar } from './RadarCalendar';
import { SatelliteAgeMap } from './SatelliteAgeMap';
import { createArchiveCalendar, createStandardCalendar } from './SatelliteCalendar';
import { satelliteCalendarSource } from './satelliteCalendarSource';
import { findOutageRegions } from './showSatelliteOutage';

const iso = (time: string) => `2024-05-06T${time}Z`;
const at = (time: string) => Date.parse(iso(time));
const toClock = (ts: number) => new Date(ts).toISOString().slice(11, 19);
const image = (frame: string, update: string) => ({ frame_time: iso(frame), update_time: iso(update) });
const range = { minDate: at('00:00') - 48 * hourMs, maxDate: at('09:30'), step: 60 };

/**
 * Two cells of zoom 6, of which only the first takes `cellUpdate`; the other stays the same for
 * comparison. Both are settled up to 07:00.
 */
function createRadar(update: string, cellUpdate = update, former: RadarCalendar | null = null) {
  const tiles = [
    [34, 22, iso(cellUpdate), iso('07:00')],
    [35, 22, iso('07:06'), iso('07:00')],
  ];
  const minifest = v.parse(radarMinifestShape, { update: iso(update), zoom: 6, tiles });
  return createFromMinifest(minifest, former, at('10:36:40'));
}

test('radar frames thin out with their age, and the nowcast reaches an hour ahead', () => {
  const { refTimeTs, dataTsArray, timestamps } = createRadar('10:37:20');
  const clocks = dataTsArray.map(toClock);
  expect(refTimeTs).toBe(at('10:35'));
  // Down to 09:35 the steps are 5 minutes. From there they are 15: 09:20 is rounded down to 09:15,
  // which is why 09:30 is missing.
  expect(clocks.slice(-16, -10)).toEqual([
    '08:45:00',
    '09:00:00',
    '09:15:00',
    '09:35:00',
    '09:40:00',
    '09:45:00',
  ]);
  // Frames 1 to 15 are left out, as they only go on hour by hour. The first is 11:00 of the day
  // before, since 10:00 would lie more than a day before 10:35.
  expect(clocks.slice(0, 20).filter((_, i) => i === 0 || i > 15)).toEqual([
    '11:00:00',
    '03:00:00',
    '04:30:00',
    '04:45:00',
    '05:00:00',
  ]);
  // Counted back in steps of 5 minutes from an hour after the present, 11:36:40. The time 10:36:40
  // drops out, as it is not later than 10:37:30, which is 2.5 minutes after the newest frame.
  const nowcast = timestamps.slice(dataTsArray.length).map(toClock);
  expect([nowcast[0], nowcast.at(-1), nowcast.length]).toEqual(['10:41:40', '11:36:40', 12]);
});

test('a cell is dirty only when it changes within the same frame', () => {
  const first = createRadar('10:36:00');
  expect(createRadar('10:36:00').hash).toBe(first.hash);
  // Both updates fall into the frame of 10:35, and only the first cell has another time than
  // before.
  expect(createRadar('10:37:20', '10:37:20', first).dirtyDataTiles).toEqual([{ x: 34, y: 22, z: 6 }]);
  // 10:41 belongs to the frame of 10:40, so nothing is dirty although the cell has changed.
  expect(createRadar('10:41:00', '10:41:00', first).dirtyDataTiles).toEqual([]);
});

const images = [image('10:30', '10:33')];
// Some of these would do harm further on: with a step of 0 the loop in `createLiveWindow` would
// not end, and with one of -60 the archive window would have no times.
test.each([
  ['an update that is no time', radarMinifestShape, { update: 'soon' }],
  ['no update', radarMinifestShape, {}],
  ['a factor of 0', radarMinifestShape, { update: iso('10:30'), nowcast_quant_factor: 0 }],
  ['a step of 0', satelliteManifestShape, { images, step: 0 }],
  ['no frame with a time', satelliteManifestShape, { images: [{ frame_time: '', update_time: '' }] }],
  ['no zoom of the flow', satelliteManifestShape, { images, flow_zooms: [] }],
  [
    'an archive that steps back',
    archiveRangeShape,
    { minDate: iso('01:00'), maxDate: iso('02:00'), step: -60 },
  ],
])('a manifest with %s is refused', (_, shape, manifest) => {
  expect(v.safeParse(shape, manifest).success).toBe(false);
});

test('a satellite frame counts once, with its last update; an archive day ends with the archive', () => {
  // At this age frames stand 15 minutes apart, so 07:10 is dropped and 07:30 stays. The newest is
  // kept whatever its time, and the second record of 10:30 replaces the first.
  const records = [image('07:10', '07:13'), image('07:30', '07:33'), ...images, image('10:30', '10:37')];
  const manifest = v.parse(satelliteManifestShape, { images: records });
  expect([...createStandardCalendar(manifest, at('10:38')).updateTimeTsMap]).toEqual([
    [at('07:30'), at('07:33')],
    [at('10:30'), at('10:37')],
  ]);
  expect(createArchiveCalendar(range, manifest, at('00:00'), at('10:38')).end).toBe(at('09:00'));
  expect(createArchiveCalendar(range, manifest, 1, at('10:38'), at('02:00')).start).toBe(at('02:00'));
  // Days after its end give way to the last one that it has.
  const { start, end } = createArchiveCalendar(range, manifest, at('00:00') + 72 * hourMs, at('10:38'));
  // The chosen day begins 63 hours after 09:00, the last hour of the archive, which is rounded up
  // to 3 days back.
  expect([start, end]).toEqual([at('00:00'), at('09:00')]);
});

test('a day that the satellites lack gives way to their first one, also for the radar', async () => {
  archiveTimestamp.set(at('00:00'));
  const { start } = await satelliteCalendarSource.loadArchive();
  expect(start - archiveTimestamp.get()).toSatisfy((ms: number) => ms >= 0 && ms < 24 * hourMs);
});

test('addresses of tiles name the state of those that may still change', () => {
  // The newest frame is 07:05, later than the 07:00 up to which the cell is settled. So its data
  // and type carry the update as `maxt`, while the data of 07:00 carry none.
  const live = createRadar('07:07:30');
  const archive = createFromArchiveMinifest(range, at('00:00'), []);
  const satellite = createStandardCalendar(v.parse(satelliteManifestShape, { images }), at('10:38'));
  // A grid of 2 by 2. Tile 34/22 of zoom 6 falls into the upper right cell, whose 2 units of 60 s
  // give 07:02:00; tile 3/22 falls into the upper left one, where 255 means no age and so no
  // `maxt`.
  satellite.ageMaps.set(at('07:00'), new SatelliteAgeMap(Uint8Array.of(255, 2, 255, 9), 60));
  const tile = { z: 6, x: 34, y: 22 };
  const urls = [
    radarSources.data.getUrl(live, at('07:05'), tile),
    radarSources.ptype.getUrl(live, at('07:05'), tile),
    radarSources.data.getUrl(live, at('07:00'), tile),
    radarSources.flow.getUrl(live, at('07:05'), tile),
    radarSources.flow.getUrl(archive, at('07:00'), tile),
    satelliteSources.data.getUrl(satellite, at('07:00'), tile),
    satelliteSources.data.getUrl(satellite, at('07:00'), { ...tile, x: 3 }),
  ];
  expect(urls.map((url) => url.replace(/^.*sandbox\/\w+/, ''))).toEqual([
    '/radar2/composite/2024/05/06/0705/6/34/22/reflectivity.webp?multichannel=true&maxt=20240506070730',
    '/radar2/composite/2024/05/06/0705/6/34/22/ptype.png?maxt=20240506070730',
    '/radar2/composite/2024/05/06/0700/6/34/22/reflectivity.webp?multichannel=true',
    '/radar2/composite/2024/05/06/0705/6/34/22/nowcast.webp?multichannel=true',
    '/radar2/archive/composite/2024/05/06/0700/6/34/22/opticalflow.png',
    '/satellite/composite/2024-05-06-070000/6/34/22/visir.png?mosaic=true&maxt=20240506070200',
    '/satellite/composite/2024-05-06-070000/6/3/22/visir.png?mosaic=true',
  ]);
  const recent = { ...live, refTimeTs: Date.now() };
  // Half an hour before the newest frame the flow is the observed `opticalflow.png`, not the
  // `nowcast.webp` of the newest one.
  expect(radarSources.flow.getUrl(recent, Date.now() - 30 * minuteMs, tile)).toMatch(/opticalflow\.png$/);
});

test('an outage counts where its satellite is in view, in any copy of the world', () => {
  const manifest = v.parse(satelliteManifestShape, {
    images: [{ ...images[0], sources: [{ sat: 'well' }] }],
    satellites: ['well', 'out', 'spare'].map((name) => ({ name, extents: [135, -70, 180, 70] })),
    composite_groups: [
      { members: ['well', 'out'], outage_region: 'asia_west' },
      { members: ['out'], outage_region: 'asia_east' },
      { members: ['spare'], outage_region: '' },
    ],
  });
  // From -200 to -180 the view shows the stretch from 160 to 180, which the satellites see.
  // `asia_west` is not out, as its group still has `well`, the source of the image.
  expect(findOutageRegions(manifest, [-200, 0, -170, 20])).toEqual(['asia_east']);
  expect(findOutageRegions(manifest, [0, 0, 30, 20])).toEqual([]);
});

test('only the newest load of an open loader is published', async () => {
  const answers: ((calendar: FrameCalendar) => void)[] = [];
  const load = () => new Promise<FrameCalendar>((resolve) => answers.push(resolve));
  const answer = async (index: number) => {
    answers[index]!({ hash: String(index) } as FrameCalendar);
    // A turn of the timers lets the promises within the loader settle before anything is checked.
    await new Promise((done) => setTimeout(done));
  };
  const published = writable<FrameCalendar | null>(null);
  const loader = new CalendarLoader({
    tag: 'test',
    product: products.radar,
    published: { get: () => get(published), set: published.set },
    state: writable<CalendarState>('loading'),
    loadLive: load,
    loadArchive: load,
  });
  archiveOn.set(true);
  // The constructor started load 0 and the switch to the archive load 1; the older answer comes
  // last and must be dropped.
  await answer(1);
  await answer(0);
  expect(get(published)?.hash).toBe('1');
  expect(products.radar.calendar).toBe(get(published));

  void loader.refresh();
  loader.close();
  await answer(2);
  archiveOn.set(false);
  // There are three loads: after `close` the switch back to the present starts no fourth, as the
  // listener is gone.
  expect([get(published), products.radar.calendar, answers.length]).toEqual([null, undefined, 3]);
});

test('the frames of one day go when the list of another can not be had', async () => {
  const openedAt = performance.now();
  const published = writable<FrameCalendar | null>(null);
  const state = writable<CalendarState>('loading');
  const loader = new CalendarLoader({
    tag: 'test',
    product: products.radar,
    published: { get: () => get(published), set: published.set },
    state,
    loadLive: async () => ({ hash: 'present' }) as FrameCalendar,
    loadArchive: () => Promise.reject(new Error('Out of order')),
  });
  // `archiveOn` is shared with other tests and must be put back also when an expectation fails.
  onTestFinished(() => {
    loader.close();
    archiveOn.set(false);
  });
  expect(loader.askedAt).toBeGreaterThanOrEqual(openedAt);
  await expect.poll(() => get(state)).toBe('loaded');
  let atFailure: FrameCalendar | null = null;
  // Notes what is published at the moment of the failure, since a poll could come after the
  // calendar has gone.
  const stopNoting = state.subscribe((value) => value === 'failed' && (atFailure = get(published)));
  const chosenAt = performance.now();
  archiveOn.set(true);
  await expect.poll(() => atFailure?.hash).toBe('present');
  stopNoting();
  // `askedAt` moves on only when something is published, be it null; until then it belongs to the
  // calendar still on show.
  expect(loader.askedAt).toBeLessThan(chosenAt);
  await expect.poll(() => get(published)).toBeNull();
  expect(loader.askedAt).toBeGreaterThanOrEqual(chosenAt);
  archiveOn.set(false);
  await expect.poll(() => get(published)?.hash).toBe('present');
});

test('a list that could not be loaded is asked for again, also when that fails', async () => {
  const published = writable<FrameCalendar | null>(null);
  const state = writable<CalendarState>('loading');
  const states: CalendarState[] = [];
  state.subscribe((value) => states.push(value));
  let attempts = 0;
  const load = async () => {
    if (++attempts < 3) throw new Error('Out of order');
    return { hash: 'mended' } as FrameCalendar;
  };
  const loader = new CalendarLoader({
    tag: 'test',
    product: products.radar,
    published: { get: () => get(published), set: published.set },
    state,
    loadLive: load,
    loadArchive: load,
  });
  await expect.poll(() => get(published)?.hash).toBe('mended');
  // A Svelte store does not report a primitive value that it already has, so the second failure
  // and the `loading` set by the constructor leave no entry.
  expect(states).toEqual(['loading', 'failed', 'loaded']);
  loader.close();
});
