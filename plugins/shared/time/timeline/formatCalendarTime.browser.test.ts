/*
 * Checks the time bar's scale, the texts that name moments and durations, and the moves by click
 * and key. Most tests count from one local midnight, read after the clock is set, and build their
 * calendars from it. Expected hours are therefore offsets from that midnight, in whatever zone the
 * device has. The hour format lies in the shared store and is set again before each test of the
 * texts.
 */
import { Calendar, store, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { writable } from 'svelte/store';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import {
  DayStrip,
  formatCalendarHour,
  formatCalendarTime,
  formatDuration,
  formatForecastHour,
  getForecastDays,
  getMomentOfKey,
  getStepOfKey,
  timelineScale,
} from './index';

const { tsHour, tsDay, tsMinute } = utils;
// Neither midnight nor a change of the clocks comes in between.
vi.setSystemTime(new Date(2026, 5, 10, 9));
/**
 * Read only after the clock is set: earlier, it would be the midnight of the day on which the
 * tests run.
 */
const midnight = Calendar.getMidnight().getTime();

/** A forecast from today's midnight over some days. */
function createCalendar(dayCount: number): Calendar {
  // The last step is 23:00 of the last day, so that no further day begins: 4 days have the steps 0
  // to 95.
  const hours = dayCount * 24 - 1;
  const minifest = {
    ref: new Date(midnight).toISOString(),
    dst: [[1, 0, hours]] as [[number, number, number]],
  };
  return new Calendar({ productIdent: 'ecmwf', minifest, minimumHours: dayCount * 24 });
}

describe('timelineScale', () => {
  // With 7 days the first segment holds round(2.1) = 2 days in 40 percent, 20 each, and the other
  // 5 share 60, 12 each. With 10 days there are three segments: 2 days up to 20, 3 up to 40 and 5
  // up to 100.
  test.each<[dayCount: number, shares: number[]]>([
    [4, [25, 25, 25, 25]],
    [5, [20, 20, 20, 20, 20]],
    [6, [20, 20, 15, 15, 15, 15]],
    [7, [20, 20, 12, 12, 12, 12, 12]],
    [9, [13.3, 13.3, 13.3, 10, 10, 10, 10, 10, 10]],
    [10, [10, 10, 6.7, 6.7, 6.7, 12, 12, 12, 12, 12]],
  ])('gives the near ones of %i days more room', (dayCount, shares) => {
    const calendar = createCalendar(dayCount);
    const { get, invert } = timelineScale(calendar);
    const widths = getForecastDays(calendar).map(({ start, end }) => get(end) - get(start));
    expect(widths.map((width) => Number(width.toFixed(1)))).toEqual(shares);
    // There and back may differ by less than 5 ms, which is what a precision of -1 allows.
    for (const { middayTs } of getForecastDays(calendar))
      expect(invert(get(middayTs))).toBeCloseTo(middayTs, -1);
  });

  test('meets the ends of days exactly, and stays on the bar when clipped', () => {
    const calendar = createCalendar(10);
    const open = timelineScale(calendar);
    const clipped = timelineScale(calendar, true);
    // A value on the border of two segments belongs to the earlier one, whose end is the exact end
    // of a day; so 20 percent gives the end of the second day, without rounding.
    expect(open.invert(20)).toBe(calendar.days[1]!.end);
    expect(open.get(calendar.days[4]!.end)).toBe(40);
    // Without clipping the first segment's line runs on below 0; with it the result stops at the
    // end of the range.
    expect([open.get(midnight - tsDay) < 0, clipped.get(midnight - tsDay)]).toEqual([true, 0]);
    expect(clipped.get(midnight + 20 * tsDay)).toBe(100);
    expect(clipped.invert(130)).toBe(calendar.days[9]!.end);
  });
});

describe('texts', () => {
  // The last of these tests leaves the 12-hour format in the store.
  beforeEach(() => void store.set('hourFormat', '24h'));

  // Minutes count only below 5 hours, so 6.5 hours lose their half, while 2.5 hours give 150 % 60
  // = 30 minutes.
  test.each([
    [0, '0h'],
    [45 * tsMinute, '0h 45m'],
    [2.5 * tsHour, '2h 30m'],
    [6.5 * tsHour, '6h'],
    [36 * tsHour, '1d 12h'],
    [48 * tsHour, '2d 0h'],
  ])('%i ms last %s', (duration, text) => expect(formatDuration(duration)).toBe(text));

  // The nearest step names the moment, the later one at a tie: 13.5 gives 14:00, and with steps of
  // 3 hours 13.4 is nearer to 12 than to 15. With steps of 6, 21.7 goes on to 24, which is 0:00 of
  // the next day.
  test.each([
    [1, 13 + 41 / 60, '14:00'],
    [1, 13.5, '14:00'],
    [1, 13.4, '13:00'],
    [3, 13.4, '12:00'],
    [6, 21.7, '0:00'],
  ])('a forecast each %i h names at %f h the hour of its weather, %s', (step, hours, text) => {
    const minifest = {
      ref: new Date(midnight).toISOString(),
      dst: [[step, 0, 72]] as [[number, number, number]],
    };
    const calendar = new Calendar({ productIdent: 'ecmwf', minifest, minimumHours: 72 });
    // The day belongs to the step, not to the moment asked for, so 0:00 is expected with
    // tomorrow's name.
    const date = new Date(midnight + (text === '0:00' ? tsDay : 0));
    const day = `${date.toLocaleDateString('en', { weekday: 'short' })} ${date.getDate()}`;
    expect(formatForecastHour(calendar, midnight + hours * tsHour, true)).toBe(`${day} - ${text}`);
    expect(formatForecastHour(calendar, midnight + hours * tsHour)).toBe(text);
  });

  test('name day and hour in both hour formats, the hour alone before the first day', () => {
    const calendar = createCalendar(3);
    // 39 = 24 + 15, thus 15:00 on the second day.
    const ts = midnight + 39 * tsHour;
    const day = new Date(ts).toLocaleDateString('en', { weekday: 'short' });
    const date = new Date(ts).getDate();
    expect(formatCalendarTime(calendar, ts)).toBe(`${day} ${date} - 15:00`);
    expect(formatCalendarTime(calendar, midnight - tsHour)).toBe('23:00');
    expect(formatCalendarTime(calendar, calendar.end + 1000)).toBe('Far future');
    // Forecasts may end with the first moment of a day that is no longer in the calendar.
    const last = { ...calendar, end: calendar.days.at(-1)!.end };
    // The day's name comes from the date itself, so it is right although the calendar's days don't
    // include it.
    expect(formatCalendarTime(last, last.end)).toContain(` ${new Date(last.end).getDate()} - 0:00`);
    store.set('hourFormat', '12h');
    expect([0, 12, 15].map((hour) => formatCalendarHour(calendar.end, midnight + hour * tsHour))).toEqual([
      '12 AM',
      '12 PM',
      '3 PM',
    ]);
  });
});

test('a click on a day goes to its midday, also to one with which the forecast ends', () => {
  const { days, start } = createCalendar(3);
  // The forecast ends at the third day's midday, the very moment to which a click on that day
  // leads.
  const calendar = writable({ days, start, end: days[2]!.middayTs });
  // The mock only records: the time stays at the start, whichever day is clicked.
  const timestamp = { ...writable(start), set: vi.fn() };
  const strip = mount(DayStrip, {
    target: document.body,
    props: {
      progressWidth: 900,
      x: timelineScale({ days, start, end: start }),
      isClickable: true,
      moments: { calendar, timestamp },
    },
  });
  flushSync();
  for (const day of document.querySelectorAll<HTMLButtonElement>('.day')) day.click();
  // Each call has one argument, so the flat list holds one moment per click, in the order of the
  // days.
  expect(timestamp.set.mock.calls.flat()).toEqual(days.map(({ middayTs }) => middayTs));
  void unmount(strip);
});

test('keys go from one hour of the forecast to the next, from the one that is named on', () => {
  const hour = (hours: number) => midnight + hours * tsHour;
  const timestamps = [12, 13, 14, 17, 20].map(hour);
  // Rounds to the nearest hour where steps are an hour apart: 13.7 + 0.5 = 14.2 gives 14.
  const getStep = (ts: number) => timestamps.findLast((step) => step <= ts + tsHour / 2)!;
  const press = (key: string, ts: number) =>
    (getStepOfKey({ timestamps, getStep }, key, hour(ts), hour(0), hour(20))! - midnight) / tsHour;
  // 13.7 is named 14, so the next step is 17, not 14; 13.2 is named 13, so the previous one is 12.
  expect([press('ArrowRight', 13.7), press('ArrowRight', 14), press('ArrowLeft', 13.2)]).toEqual([
    17, 17, 12,
  ]);
  // With no step left on that side, a key goes to the end of the range itself, here 20 or 0.
  expect([press('ArrowRight', 20), press('ArrowLeft', 12)]).toEqual([20, 0]);
});

test.each([
  [0, 25, 24],
  [-330, 25.5, 23.5],
  [210, 25.5, 23.5],
])('keys go to full hours of UTC, by days and to the ends, %i min from it', (offset, next, previous) => {
  // Stands for the midnight of a zone that many minutes from UTC, whatever the device's own zone
  // is.
  const midnight = Date.UTC(2026, 0, 5) + offset * tsMinute;
  // With 0 this is 0:30 UTC, between two full hours. With -330 and 210 it is a full hour of UTC,
  // from which the keys must move a whole hour: 24.5 to 25.5 or 23.5.
  const ts = midnight + 24.5 * tsHour;
  const end = midnight + 30 * tsHour;
  const hours = ['ArrowRight', 'ArrowLeft', 'PageDown', 'PageUp', 'Home', 'End', 'a'].map((key) => {
    const moment = getMomentOfKey(key, ts, midnight, end);
    return moment === undefined ? undefined : (moment - midnight) / tsHour;
  });
  // A day on from 24.5 would be 48.5, which is limited to 30; a key without a meaning yields
  // undefined.
  expect(hours).toEqual([next, previous, 0.5, 30, 0, 30, undefined]);
});
