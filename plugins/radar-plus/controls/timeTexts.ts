/*
 * Turns the player's times into text and key presses on the timeline into new times. The label is
 * a derived store: archive times get a full date and clock, others a clock and their distance from
 * the server's time. `hourFormat` and `now` are among its inputs only to make it recompute, as
 * their values aren't passed on.
 */
import { format, trans, utils } from '@kovraCore';
import { derived } from 'svelte/store';
import { getLocaleInfo } from '../../shared/time/locale-info/index';
import { getFrameStepMs } from '../calendars/FrameCalendar';
import { serverClock } from '../player/ServerClock';
import { archiveOn, calendar, now, timestamp, viewKey } from '../player/stores';
import { hourMs, minuteMs, type TimelineSegment } from '../player/timelineScale';

export function formatSegment({ relativeStart, relativeEnd, range }: TimelineSegment): string {
  const { t } = trans;
  if (range) return utils.template(t.RADSAT_X_HOUR_AGO, { hour: -relativeStart });
  return relativeEnd > 1 ? t.ARCHIVE : utils.template(t.RADSAT_NEXT_X_HOUR, { hour: relativeEnd });
}

/** Such as "1h 5m ago" or "in 20m". */
function formatDistance(aheadMs: number): string {
  const { t } = trans;
  // Rounding comes before the split, so 59.6 minutes give 1 hour and 0 minutes, never 60 minutes;
  // 65 give 1 and 5.
  const allMinutes = Math.round(Math.abs(aheadMs) / minuteMs);
  const [hours, minutes] = [Math.floor(allMinutes / 60), allMinutes % 60];
  const isAhead = aheadMs > 0;
  return hours
    ? utils.template(isAhead ? t.METARS_H_M_LATER : t.METARS_H_M_AGO, { DURATION: hours, DURATIONM: minutes })
    : utils.template(isAhead ? t.METAR_MIN_LATER : t.METAR_MIN_AGO, { DURATION: minutes });
}

/** With `isBrief`, a full hour goes without its minutes where the format allows. */
export function formatClock(ts: number, isUtc: boolean, isBrief = false): string {
  const date = new Date(ts);
  // UTC ignores both `isBrief` and the hour format: five past nine is "9:05Z".
  if (isUtc) return `${date.getUTCHours()}:${utils.pad(date.getUTCMinutes())}Z`;
  return format.getHoursFunction()(
    date.getHours(),
    isBrief && !date.getMinutes() ? undefined : date.getMinutes(),
  );
}

function formatArchiveTime(ts: number, isUtc: boolean, language: string): string {
  // The fixed calendar keeps Gregorian years in locales that default to another one, such as the
  // Thai.
  const fields = { calendar: 'gregory', day: '2-digit', month: '2-digit', year: 'numeric' } as const;
  const date = new Date(ts).toLocaleDateString(getLocaleInfo(language).locale, {
    ...fields,
    timeZone: isUtc ? 'UTC' : undefined,
  });
  return `${date}, ${formatClock(ts, isUtc)}${isUtc ? '' : ' LT'}`;
}

/**
 * A derived store stays quiet while its number is unchanged, so playback within one minute doesn't
 * rewrite the label through this input.
 */
const shownMinute = derived(timestamp, (ts) => Math.floor(ts / minuteMs) * minuteMs);
/**
 * The calendar's own kind wins; the switch counts only while there is no calendar to tell.
 */
const isArchive = derived([calendar, archiveOn], ([shown, isOn]) => shown?.isArchive ?? isOn);

/** The text of the player's time. */
export const timeLabel = derived(
  [shownMinute, isArchive, viewKey('zuluMode'), viewKey('usedLang'), viewKey('hourFormat'), now],
  ([minute, isOfArchive, isUtc, language]) =>
    isOfArchive
      ? formatArchiveTime(minute, isUtc, language)
      : `${formatClock(minute, isUtc)} - ${formatDistance(timestamp.get() - serverClock.now())}`,
);

/** Where a key takes the timeline: to the next frame, by an hour, or to an end. */
export function getMomentOfKey(key: string, ts: number, start: number, end: number): number | undefined {
  const stepMs = archiveOn.get() ? hourMs : getFrameStepMs(ts, serverClock.now());
  // Both land on multiples of the step and always leave `ts`: with a step of 10, 25 goes to 30 or
  // 20, and 20 goes to 30 or 10.
  const [later, earlier] = [Math.floor(ts / stepMs + 1) * stepMs, Math.ceil(ts / stepMs - 1) * stepMs];
  const moments: Record<string, number | undefined> = {
    ArrowRight: later,
    ArrowUp: later,
    ArrowLeft: earlier,
    ArrowDown: earlier,
    PageUp: ts + hourMs,
    PageDown: ts - hourMs,
    Home: start,
    End: end,
  };
  // Other keys give undefined. Nothing is clamped here, so a step near an end can pass `start` or
  // `end`.
  return moments[key];
}
