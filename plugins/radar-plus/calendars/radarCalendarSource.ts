import { fetch, http, products, servers } from '@kovraCore';
import { calendarStates } from '../player/loadProgress';
import { serverClock } from '../player/ServerClock';
import { archiveTimestamp, radarCalendar } from '../player/stores';
import type { CalendarSource } from './CalendarLoader';
import { createArchiveWindow, splitTime } from './FrameCalendar';
import { archiveRangeShape, dayCoverageShape, radarMinifestShape } from './manifests';
import { createFromArchiveMinifest, createFromMinifest, type RadarCalendar } from './RadarCalendar';

export const loadRadarArchiveRange = async () =>
  (await fetch.getRadarArchiveInfo({ shape: archiveRangeShape })).data;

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
    serverClock.hasPassed(data.update);
    return createFromMinifest(data, former, serverClock.now());
  },

  async loadArchive() {
    const range = await loadRadarArchiveRange();
    const { start, end } = createArchiveWindow(range, archiveTimestamp.get());
    const urls = new Set([start, end].map(getDayCoverageUrl));
    const answers = await Promise.allSettled(
      [...urls].map((url) => http.get(url, { shape: dayCoverageShape })),
    );
    const days = answers.flatMap((answer) => (answer.status === 'fulfilled' ? [answer.value.data] : []));
    return createFromArchiveMinifest(range, start, days);
  },
};
