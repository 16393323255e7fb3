import type { FrameCalendar } from '../calendars/FrameCalendar';
import type { PlaySpeed } from './stores';
import { hourMs, minuteMs, rangeFrameStepMinutes, rangeHours, type AnimationRange } from './timelineScale';

const playSpeedSeconds: Record<PlaySpeed, number> = { slow: 10, medium: 5, fast: 2 };

/** One pass takes longer from near by, where the weather crosses the screen faster. */
export const getAnimationDurationMs = (speed: PlaySpeed, zoomFacade: number): number =>
  playSpeedSeconds[speed] * 1000 * (1 + Math.min(Math.max(0.2 * (zoomFacade - 5), 0), 2));

export interface PlaybackChoice {
  calendar: Pick<FrameCalendar, 'start' | 'end' | 'refTimeTs' | 'isArchive'>;
  ts: number;
  now: number;
  range: AnimationRange;
  isCombined: boolean;
  /** The last pass was one of the nowcast alone. */
  wasNowcast: boolean;
}

/** From when to when a pass runs. */
export function getPlaybackWindow({ calendar, ts, now, range, isCombined, wasNowcast }: PlaybackChoice) {
  const { start, end, refTimeTs, isArchive } = calendar;
  if (isArchive) return { start, end, isNowcast: false };
  const isNowcast = !isCombined && ts >= refTimeTs + (wasNowcast ? 0 : 2 * minuteMs);
  if (isNowcast) return { start: refTimeTs, end, isNowcast };
  const spanMs = rangeHours[range] * hourMs;
  // Frames that have stopped coming still have their last hours.
  const from = now - spanMs < refTimeTs ? now - spanMs : refTimeTs - spanMs;
  return { start: from, end: isCombined ? end : refTimeTs, isNowcast };
}

/** The frames that a range plays. The newest is always among them: the nowcast starts from it. */
export function filterAnimationTimestamps(
  times: number[],
  range: AnimationRange,
  refTimeTs: number,
): number[] {
  const stepMs = rangeFrameStepMinutes.radar[range] * minuteMs;
  const from = refTimeTs - rangeHours[range] * hourMs;
  return times.filter((ts) => ts === times.at(-1) || (ts % stepMs === 0 && ts > from - stepMs));
}

/** From 0 while a frame is as near to the shown time as frames come, to 1 when it is a step and a half away. */
export const timeLagFactor = (lagMs: number, stepMs: number): number =>
  Math.min(Math.max(Math.abs(lagMs) / stepMs - 0.5, 0), 1);
