import {
  dayMs,
  hourMs,
  liveTimelineSegments,
  minuteMs,
  rangeFrameStepMinutes,
  TimelineScale,
} from '../player/timelineScale';
import type { ArchiveRange } from './manifests';

/** Which frames there are. A calendar never changes; news come as a new one. */
export interface FrameCalendar {
  isArchive: boolean;
  archiveProperties?: { minDateTs: number; maxDateTs: number };
  /** The window of the timeline. */
  start: number;
  end: number;
  /** The newest frame; the end of an archive day. */
  refTimeTs: number;
  /** The frames, followed by the times of the nowcast. All lists ascend. */
  timestamps: number[];
  dataTsArray: number[];
  flowTsArray: number[];
  /** The minutes that the motion of the nowcast is given for, and that of the other flow frames. */
  baseFrameStepMinutes: number;
  flowStepMinutes: number;
  flowQuantizationFactor: number;
  /** The same for calendars that tell the same. */
  hash: string;
}

/** Frames thin out with their age, as the timeline does. */
export const getFrameStepMs = (ts: number, now: number): number =>
  rangeFrameStepMinutes.radar[new TimelineScale(liveTimelineSegments, now).getRange(ts)] * minuteMs;

/** The last day of frames and the next hour. */
export function createLiveWindow(dataTsArray: number[], baseFrameStepMinutes: number, now: number) {
  const refTimeTs = dataTsArray.at(-1)!;
  const end = Math.max(now + hourMs, refTimeTs);
  const nowcastTimes: number[] = [];
  const after = Math.max(refTimeTs + 2.5 * minuteMs, now - dayMs);
  for (let ts = end; ts > after; ts -= baseFrameStepMinutes * minuteMs) nowcastTimes.unshift(ts);
  return {
    isArchive: false,
    start: refTimeTs - dayMs,
    end,
    refTimeTs,
    timestamps: [...dataTsArray, ...nowcastTimes],
    dataTsArray,
    baseFrameStepMinutes,
  };
}

/** The day from `dayTs` on, as far as the archive has it; once the archive has ended, its last day. */
export function createArchiveWindow({ minDate, maxDate, step }: ArchiveRange, dayTs: number) {
  const [first, last] = [Math.ceil(minDate / hourMs) * hourMs, Math.floor(maxDate / hourMs) * hourMs];
  const daysBeyond = Math.max(Math.ceil((dayTs - last) / dayMs), 0);
  const start = Math.max(dayTs - daysBeyond * dayMs, first);
  const count = Math.floor(Math.min(dayMs, maxDate - start) / (step * minuteMs)) + 1;
  const times = Array.from({ length: count }, (_, i) => start + i * step * minuteMs);
  const end = times.at(-1)!;
  return {
    isArchive: true,
    archiveProperties: { minDateTs: minDate, maxDateTs: maxDate },
    start,
    end,
    refTimeTs: end,
    timestamps: times,
    dataTsArray: times,
    flowTsArray: times,
    baseFrameStepMinutes: step,
    hash: `archive|${times.join()}`,
  };
}

export const sortTimes = (times: Iterable<number>): number[] => [...new Set(times)].sort((a, b) => a - b);

/** The UTC fields of a time with their leading zeros. */
export function splitTime(ts: number) {
  const [year = '', month = '', day = '', hours = '', minutes = '', seconds = ''] = new Date(ts)
    .toISOString()
    .split(/\D/);
  return { year, month, day, hours, minutes, seconds };
}

/** YYYYMMDDhhmmss in UTC. */
export const formatMaxTime = (ts: number): string => Object.values(splitTime(ts)).join('');
