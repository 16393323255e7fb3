/*
 * Supplies the radar's calendar, either live from the newest manifest or for a chosen day of the
 * archive. The archive needs its range first, since the window around the chosen time is cut from
 * that; the coverage of the days in the window is an extra that may be late or fail.
 */
import { fetch, http, products, servers, utils } from '@kovraCore';
import { calendarStates } from '../player/loadProgress';
import { serverClock } from '../player/ServerClock';
import { archiveTimestamp, radarCalendar } from '../player/stores';
import type { CalendarSource } from './CalendarLoader';
import { createArchiveWindow, splitTime } from './FrameCalendar';
import { archiveRangeShape, dayCoverageShape, radarMinifestShape, type DayCoverage } from './manifests';
import { createFromArchiveMinifest, createFromMinifest, type RadarCalendar } from './RadarCalendar';
import { serveKnown } from './serveKnown';

/** Another day must not stand under the chosen one for longer than that takes. */
const longestDetailsMs = 2500;

export const loadRadarArchiveRange = serveKnown(
  async () => (await fetch.getRadarArchiveInfo({ shape: archiveRangeShape })).data,
);

function getDayCoverageUrl(ts: number): string {
  const { year, month, day } = splitTime(ts);
  return `${servers.radar}/radar2/archive/composite/${year}/${month}/${day}/day_coverage.json`;
}

export const radarCalendarSource: CalendarSource<RadarCalendar> = {
  tag: 'radarCalendarLoader',
  product: products.radar,
  published: radarCalendar,
  state: calendarStates.radar,

  async loadLive(former) {
    const { data } = await fetch.getRadarInfo({ shape: radarMinifestShape });
    // Comes before `now()` is read, so that the clock has heard of this update when the calendar
    // is built.
    serverClock.hasPassed(data.update);
    return createFromMinifest(data, former, serverClock.now());
  },

  async loadArchive() {
    const range = await loadRadarArchiveRange();
    const { start, end } = createArchiveWindow(range, archiveTimestamp.get());
    // A window that starts and ends on the same day yields the same address twice, and the set
    // leaves one request.
    const urls = new Set([start, end].map(getDayCoverageUrl));
    const days: DayCoverage[] = [];
    const load = async (url: string) =>
      void days.push((await http.get(url, { shape: dayCoverageShape })).data);
    // `allSettled` doesn't reject, so a day that fails is just absent from `days`.
    await Promise.race([Promise.allSettled([...urls].map(load)), utils.wait(longestDetailsMs)]);
    // A copy, because answers that come after the wait are still pushed to `days` and would change
    // the list under the calendar.
    return createFromArchiveMinifest(range, start, [...days]);
  },
};
