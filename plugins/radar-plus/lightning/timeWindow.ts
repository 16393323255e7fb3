import type { FrameCalendar } from '../calendars/FrameCalendar';
import { hourMs, minuteMs, rangeHours, type AnimationRange } from '../player/timelineScale';
import { frameDurationMs } from './strikeFormats';

type Calendar = Pick<FrameCalendar, 'start' | 'end' | 'refTimeTs' | 'isArchive'>;

/** The strikes from `startTs` to `endTs` are shown, as old as they are at `ageReferenceTs`. */
export interface TimeWindow {
  startTs: number;
  endTs: number;
  ageReferenceTs: number;
}

/** The first picture of a range has its past, too. */
const marginMs = 30 * minuteMs;
const liveMs = 7 * minuteMs;

/** From when on strikes are needed. */
export const getWindowStart = ({ isArchive, start, refTimeTs }: Calendar, range: AnimationRange): number =>
  isArchive ? start - marginMs - frameDurationMs : refTimeTs - rangeHours[range] * hourMs - marginMs;

/** The newest frame stands for the present, and the nowcast has no strikes of its own. */
export function lightningTimeWindow(
  calendar: Calendar,
  range: AnimationRange,
  shownTs: number,
  now: number,
): TimeWindow {
  const startTs = getWindowStart(calendar, range);
  const endTs = calendar.isArchive
    ? Math.min(shownTs, calendar.end)
    : shownTs >= calendar.refTimeTs
      ? now
      : shownTs;
  return { startTs, endTs, ageReferenceTs: calendar.isArchive ? endTs : Math.max(shownTs, endTs) };
}

/** Whether the player shows the present, where new strikes flash. */
export const isLive = ({ isArchive, refTimeTs }: Calendar, shownTs: number): boolean =>
  !isArchive && Math.abs(shownTs - refTimeTs) < liveMs;
