/*
 * Supplies the satellite's calendar, live or for an archive day. A live load compares the new
 * manifest with the former calendar: recent frames get age maps, and changed frames get a list of
 * the tiles to load again. An archive load joins the satellite's range, the manifest and the
 * radar's range, and may move the chosen day that both layers share.
 */
import { fetch, imageFetch, products, store } from '@kovraCore';
import { decodeTileImage, releaseTileImage } from '../composites/decodeTileImage';
import { getDayOf, getDayStart } from '../player/archiveDays';
import { calendarStates } from '../player/loadProgress';
import { serverClock } from '../player/ServerClock';
import { archiveTimestamp, satelliteCalendar } from '../player/stores';
import { dayMs, minuteMs } from '../player/timelineScale';
import { getFrameUrl } from '../satellite/satelliteSources';
import type { CalendarSource } from './CalendarLoader';
import { archiveRangeShape, satelliteManifestShape } from './manifests';
import { loadRadarArchiveRange } from './radarCalendarSource';
import { SatelliteAgeMap } from './SatelliteAgeMap';
import { createArchiveCalendar, createStandardCalendar, type SatelliteCalendar } from './SatelliteCalendar';
import { serveKnown } from './serveKnown';
import { checkSatelliteOutage } from './showSatelliteOutage';

/** Older frames no longer change. */
const ageMapsMs = 90 * minuteMs;

const loadManifest = async () =>
  (await fetch.getSatelliteCompositeInfo({ shape: satelliteManifestShape })).data;
/**
 * Only the archive makes do with a known manifest; live loads call `loadManifest` itself, as they
 * need the newest frames.
 */
const loadKnownManifest = serveKnown(loadManifest);
const loadArchiveRange = serveKnown(
  async () => (await fetch.getSatelliteArchiveRangeInfo({ shape: archiveRangeShape })).data,
);

async function loadAgeMap(frameTs: number, secondsPerUnit: number): Promise<SatelliteAgeMap | undefined> {
  // The frames can do without it.
  const patience = new AbortController();
  const image = await decodeTileImage(`${getFrameUrl(frameTs, false)}/age_map.png`, {
    cache: 'no-cache',
    signal: patience.signal,
    onSilence: () => patience.abort(),
  });
  if (!image) return undefined;
  try {
    const bytes = await imageFetch.getImageData(image);
    // Keeps the first of every four bytes, one value per pixel: of eight bytes those at 0 and 4.
    return new SatelliteAgeMap(
      bytes.filter((_, index) => index % 4 === 0),
      secondsPerUnit,
    );
  } finally {
    releaseTileImage(image);
  }
}

/** Loads the maps of new and of changed frames, and finds what has changed in those. */
async function addAgeMaps(
  calendar: SatelliteCalendar,
  former: SatelliteCalendar | null,
  secondsPerUnit: number,
) {
  const add = async ([ts, updateTs]: [number, number]) => {
    const known = former?.ageMaps.get(ts);
    // A frame that the former calendar lacks counts as unchanged, because its own update time
    // stands in for the former one. It may get a map but no dirty tiles.
    const isChanged = (former?.updateTimeTsMap.get(ts) ?? updateTs) !== updateTs;
    const isRecent = ts >= serverClock.now() - ageMapsMs;
    const needsNew = isRecent && (isChanged || !known);
    // A map that fails to load becomes undefined, so the calendar still comes through; a changed
    // frame is then dirty as a whole.
    const ageMap = needsNew ? await loadAgeMap(ts, secondsPerUnit).catch(() => undefined) : known;
    // Maps of frames older than 90 minutes aren't carried over, which keeps their number bounded.
    if (ageMap && isRecent) calendar.ageMaps.set(ts, ageMap);
    if (!isChanged) return;
    // Where it is not known what has changed, all of the frame has.
    calendar.dirtyTiles.set(
      ts,
      needsNew && ageMap && known ? ageMap.findChangedTiles(known) : [{ x: 0, y: 0, z: 0 }],
    );
  };
  await Promise.all([...calendar.updateTimeTsMap].map(add));
}

export const satelliteCalendarSource: CalendarSource<SatelliteCalendar> = {
  tag: 'satelliteCalendar',
  product: products.satellite,
  published: satelliteCalendar,
  state: calendarStates.satellite,

  async loadLive(former) {
    const manifest = await loadManifest();
    // The shape guarantees at least one image, hence the `!`.
    serverClock.hasPassed(manifest.images.at(-1)!.update_time);
    const calendar = createStandardCalendar(manifest, serverClock.now());
    if (calendar.hash !== former?.hash) await addAgeMaps(calendar, former, manifest.age_map_resolution);
    checkSatelliteOutage(manifest);
    return calendar;
  },

  async loadArchive() {
    // Without the radar's range the archive still loads; a failure of either of the other two
    // fails it.
    const [range, manifest, radarRange] = await Promise.all([
      loadArchiveRange(),
      loadKnownManifest(),
      loadRadarArchiveRange().catch(() => undefined),
    ]);
    const dayTs = archiveTimestamp.get();
    // With a chosen day that begins on 1 May at 0:00, a calendar starting that day at 18:00 leaves
    // the choice alone. One starting on 2 May at 0:00 or later moves it to the beginning of the
    // day it starts on, in UTC or local time as the setting says.
    const calendar = createArchiveCalendar(range, manifest, dayTs, serverClock.now(), radarRange?.minDate);
    // The radar above the satellites may go back further, and must show the same day.
    if (calendar.start >= dayTs + dayMs) {
      const isUtc = store.get('zuluMode');
      archiveTimestamp.set(getDayStart(getDayOf(calendar.start, isUtc), isUtc));
    }
    return calendar;
  },
};
