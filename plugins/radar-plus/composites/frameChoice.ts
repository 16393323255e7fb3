import type { FrameCalendar } from '../calendars/FrameCalendar';
import { filterAnimationTimestamps } from '../player/playback';
import type { AnimationRange } from '../player/timelineScale';
import type { View } from './tileGeometry';

/** What is to be shown. */
export interface Scene<Calendar> {
  calendar: Calendar | null;
  /** When the user has chosen its day, or the present, by `performance.now()`. */
  askedAt?: number;
  view: View;
  ts: number;
  /** The range that plays, if any. */
  playedRange: AnimationRange | null;
  /** All frames of that range are wanted, not only those around the time. */
  preloads: boolean;
  /** The weather glides from frame to frame. */
  hasFlow: boolean;
}

/** A scene whose calendar is there. */
export type FilledScene<Calendar = FrameCalendar> = Scene<Calendar> & { calendar: Calendar };

export const hasCalendar = <Calendar>(scene: Scene<Calendar>): scene is FilledScene<Calendar> =>
  scene.calendar !== null;

/** The frames that there are to show, but for those that a faster animation leaves out. */
export function listTimes({ calendar, playedRange }: FilledScene): number[] {
  const { dataTsArray, isArchive, refTimeTs } = calendar;
  return playedRange && !isArchive
    ? filterAnimationTimestamps(dataTsArray, playedRange, refTimeTs)
    : dataTsArray;
}

/** The time lies beyond the newest frame. */
export const isNowcast = ({ calendar, ts }: FilledScene): boolean =>
  !calendar.isArchive && ts > calendar.refTimeTs;

/** The shown time, or that of the newest frame if it lies ahead of it. */
export const getObservedTs = ({ calendar, ts }: FilledScene): number => Math.min(ts, calendar.refTimeTs);

/** That of the motion which begins with a frame. */
export const findFlowTime = ({ flowTsArray }: FrameCalendar, frameTs: number): number | undefined =>
  flowTsArray.findLast((flowTs) => flowTs <= frameTs);

/** The frames on either side of a time, the earlier first; one if it is that frame's, or beyond the last. */
export function findNeighbours(times: readonly number[], ts: number): number[] {
  const previous = times.findLast((frameTs) => frameTs <= ts);
  const following = previous === ts ? undefined : times.find((frameTs) => frameTs > ts);
  return [previous, following].filter((frameTs) => frameTs !== undefined);
}

/** The picture of a frame may stand for any time up to the frames beside it. */
export function mayStandFor(frameTs: number, times: readonly number[], ts: number): boolean {
  const previous = times.findLast((other) => other < frameTs) ?? -Infinity;
  const following = times.find((other) => other > frameTs) ?? Infinity;
  return previous <= ts && ts <= following;
}

/**
 * The frames to make the picture of a time from: its neighbours, or where one is empty the frame beyond. The weather
 * glides across a single empty frame, but not through a longer gap.
 */
export function findSources(
  times: readonly number[],
  ts: number,
  isEmpty: (frameTs: number) => boolean,
): number[] {
  const filled = times.filter((frameTs) => !isEmpty(frameTs));
  const found = findNeighbours(filled, ts);
  const [first = 0, last = Infinity] = found.map((frameTs) => times.indexOf(frameTs));
  return last - first <= 2 ? found : found.filter((frameTs) => mayStandFor(frameTs, times, ts));
}
