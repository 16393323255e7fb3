/*
 * Checks which durations a phone offers and marks, what a desktop bar says near the end of the
 * forecast, and where the bar's two boxes go. The pure functions are run through tables of
 * numbers, while the Svelte components are mounted in a real browser and read from the page. Those
 * components take their state from the shared store, so each of their tests sets the calendar, the
 * timestamp and the range before it mounts anything, and unmounts at its end.
 */
import { Calendar, store, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import AccumulationDurationSwitch from './AccumulationDurationSwitch.svelte';
import AccumulationMobileCalendar from './AccumulationMobileCalendar.svelte';
import AccumulationProgressBar from './AccumulationProgressBar.svelte';
import { accumulationDurations, findNearestDuration, fitDuration } from './durations';
import { placeBoxes } from './placeBoxes';

// 18 is 6 away from both 12 and 24, and the strict comparison keeps the shorter one found first.
// 150 is 54 from 96 but 42 from 192, and 500 lies past the list, so both give 192.
test.each([
  [17, 12],
  [18, 12],
  [19, 24],
  [150, 192],
  [500, 192],
])('%i hours become %i on a phone', (hours, duration) => expect(findNearestDuration(hours)).toBe(duration));

// With 30 hours left, 48 would run past the end and 24 is the longest that fits. With 5 left not
// even 12 fits, so the 48 asked for comes back unchanged.
test.each([
  [30, 48, 24],
  [30, 24, 24],
  [200, 192, 192],
  [5, 48, 48],
])('%i hours before the end %i hours become %i', (hoursLeft, hours, fitting) => {
  // The window starts at timestamp 0, so the hours left, in milliseconds, are the end itself.
  expect(fitDuration(0, hours, hoursLeft * utils.tsHour)).toBe(fitting);
});

test('a phone marks the duration that the map shows, also after a change to a shorter forecast', () => {
  const now = Math.floor(Date.now() / utils.tsHour) * utils.tsHour;
  const showForecast = (hours: number) => {
    const minifest = { ref: new Date(now).toISOString(), dst: [[1, 0, hours]] as [[number, number, number]] };
    store.set('calendar', new Calendar({ productIdent: 'iconD2', minifest, minimumHours: hours }));
  };
  void store.set('overlay', 'rainAccu');
  showForecast(240);
  // Three hours into the forecast, a window of 48 hours ends at hour 51: well within 240 hours,
  // but past the end of a forecast of 48.
  store.set('timestamp', now + 3 * utils.tsHour);
  store.set('acRange', 48);
  const controls = [AccumulationMobileCalendar, AccumulationDurationSwitch].map((control) =>
    mount(control, { target: document.body }),
  );
  onTestFinished(() => Promise.all(controls.map((control) => unmount(control))).then(() => undefined));
  const readChosen = () => {
    // Svelte applies state changes to the page later, so they are flushed before the buttons are
    // read.
    flushSync();
    const buttons = [...document.querySelectorAll<HTMLButtonElement>('.durations button')];
    // The position of a button stands for the position in the list of durations, so both must keep
    // the same order. A pressed but disabled button does not count; without a match the index is
    // -1 and the duration undefined, which fails the test.
    const chosen = buttons.findIndex((button) => button.ariaPressed === 'true' && !button.disabled);
    return [accumulationDurations[chosen], store.get('acRange')];
  };
  expect(readChosen()).toEqual([48, 48]);
  showForecast(48);
  // The stored range has to change too, not just the marked button: from hour 3, 24 hours end at
  // hour 27.
  expect(readChosen()).toEqual([24, 24]);
  // What is left of the forecast.
  store.set('acRange', 45);
  // 45 is no duration that phones offer, so the longest one below it that fits takes its place.
  expect(readChosen()).toEqual([24, 24]);
});

test('a desktop tells the hours that are summed up at the end of the forecast', () => {
  const now = Math.floor(Date.now() / utils.tsHour) * utils.tsHour;
  const minifest = { ref: new Date(now).toISOString(), dst: [[1, 0, 96]] as [[number, number, number]] };
  store.set('calendar', new Calendar({ productIdent: 'ecmwf', minifest, minimumHours: 96 }));
  store.set('acRange', 72);
  // 84 of the 96 hours have passed, so 12 of the 72 asked for remain to be summed up.
  store.set('timestamp', now + 84 * utils.tsHour);
  document.body.style.width = '1000px';
  const bar = mount(AccumulationProgressBar, { target: document.body });
  onTestFinished(() => unmount(bar));
  flushSync();
  expect(document.querySelector('.card')!.textContent).toContain('(12h)');
});

// At the left end, for example, the first box goes to -16 and ends at 84, which pushes the second
// from 14 to 88. At the right end the second is held at 876, which pushes the first back to 772.
test.each([
  ['in the middle', 400, 600],
  ['at the left end', 0, 30],
  ['at the right end', 960, 1000],
  ['over all', 0, 1000],
])('the boxes stay on the bar and off each other %s', (_, fromLeft, toLeft) => {
  const boxes = placeBoxes({ fromLeft, toLeft, fromWidth: 100, toWidth: 140, barWidth: 1000 });
  // The function gives offsets from the ends of the window; adding those ends turns them into
  // positions on the bar.
  const from = fromLeft + boxes.from;
  const to = toLeft + boxes.to;
  // These bounds repeat the overhang of 16 and the gap of 4 from placeBoxes, which doesn't export
  // them: a change there has to be made here as well.
  expect(from).toBeGreaterThanOrEqual(-16);
  expect(to - (from + 100)).toBeGreaterThanOrEqual(4);
  expect(to + 140).toBeLessThanOrEqual(1016);
});
