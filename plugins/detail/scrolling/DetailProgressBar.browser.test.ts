/*
 * Mounts the progress bar on a hand-made forecast state and reads the text its slider gives to
 * screen readers. The clock, the calendar and the selected time are set first, then the bar is
 * mounted with the state as its context. The place is twelve hours ahead of the device, so its day
 * differs from the device's day.
 */
import { Calendar, store, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, test, vi } from 'vitest';
import type {
  ForecastColumns,
  WeatherRenderingData,
} from '../../shared/forecast/create-weather-rendering-data/index';
import { detailContext, DetailState } from '../DetailState.svelte';
import DetailProgressBar from './DetailProgressBar.svelte';

const { tsHour } = utils;

test('the handle tells screen readers the day of the place with its hour, wherever the table is scrolled to', () => {
  // Neither midnight nor a change of the clocks comes in between.
  vi.setSystemTime(new Date(2026, 5, 10, 9));
  const midnight = Calendar.getMidnight().getTime();
  const minifest = { ref: new Date(midnight).toISOString(), dst: [[3, 0, 72]] as [[number, number, number]] };
  store.set('calendar', new Calendar({ productIdent: 'ecmwf', minifest, minimumHours: 72 }));
  store.set('timestamp', midnight + 14 * tsHour);
  // 24 steps of 3 hours cover the 72 hours of the calendar. The selected 14:00 lies between steps,
  // an hour from 15:00.
  const ts = Array.from({ length: 24 }, (_, i) => midnight + 3 * i * tsHour);
  // Half a day ahead of the device.
  const utcOffsetMinutes = 12 * 60 - new Date(midnight).getTimezoneOffset();
  const detail = new DetailState();
  const data = {
    data: { ts, hour: ts.map((time) => (new Date(time).getHours() + 12) % 24) } as ForecastColumns,
    start: midnight,
    dataLength: ts.length,
    pxWidth: 30 * ts.length,
    utcOffset: utcOffsetMinutes / 60,
    utcOffsetMinutes,
    celestial: { TZoffset: utcOffsetMinutes / 60 },
  } as WeatherRenderingData;
  detail.shown = { params: {} as never, data };

  const bar = mount(DetailProgressBar, {
    target: document.body,
    context: new Map([[detailContext, detail]]),
  });
  // The map shows the weather of the step at 15:00.
  const tomorrow = new Date(midnight + 27 * tsHour);
  // 15:00 on the device plus 12 hours is hour 27, which is 3:00 on the next day there.
  const weekday = tomorrow.toLocaleDateString('en', { weekday: 'short' });
  // At 30 px a column, 600 px is 20 columns or 60 hours further on, yet the text must stay the
  // same.
  for (const position of [0, 600]) {
    detail.detailScrollerScrollPosition = position;
    // Svelte batches its updates; without the flush the old text could be read.
    flushSync();
    expect(document.querySelector('[role="slider"]')!.ariaValueText).toBe(
      `${weekday} ${tomorrow.getDate()} - 3:00`,
    );
  }
  void unmount(bar);
});
