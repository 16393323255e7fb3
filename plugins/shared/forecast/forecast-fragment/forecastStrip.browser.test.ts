/*
 * Checks the layout of the strip, its gradients, the scale of the temperature curve and the
 * mounted component. Payloads come from one helper that makes steps of 6 hours, so expected
 * positions can be worked out by hand. Gradients are compared as CSS text, from which some tests
 * cut a colour or a position.
 */
import { utils } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import type { Column, ForecastDay } from '../create-weather-rendering-data/index';
import { glyphs } from '../../ui/glyph/index';
import { drawTemperatureBackground } from './drawTemperatureBackground';
import ForecastFragment from './ForecastFragment.svelte';
import { capAlertsGradient, createForecastStrip, dayColumnWidth } from './forecastStrip';

const { tsDay, tsHour } = utils;
const midnight = Math.floor(Date.now() / tsDay) * tsDay;

/** Days in steps of 6 hours; the first one begins at `firstHour`. */
function createPayload(dayCount: number, columns: Record<string, Column> = {}, firstHour = 0) {
  // With `firstHour` 18 the first day keeps a single step, while the later days keep four.
  const ts = Array.from({ length: dayCount * 4 }, (_, i) => midnight + i * 6 * tsHour).filter(
    (time) => time >= midnight + firstHour * tsHour,
  );
  const summary = Array.from({ length: dayCount }, (_, day) => {
    const timestamp = midnight + day * tsDay;
    const inDay = ts.filter((time) => time >= timestamp && time < timestamp + tsDay);
    return { timestamp, index: ts.indexOf(inDay[0]!), segments: inDay.length } as ForecastDay;
  });
  return { summary, data: { ts, wind: ts.map(() => 5), ...columns } };
}

const options = {
  width: 280,
  maxDays: 7,
  iconSize: 27,
  displayRain: true,
  markWidth: 12,
  triggeredTimestampsColor: 'rgb(157, 3, 0)',
};

test('a day that has begun is as wide as what is left of it', () => {
  const strip = createForecastStrip(createPayload(4, {}, 18), options)!;
  const [today, tomorrow] = strip.days;
  // From 18:00 a quarter of the day is left, hence the factor of 4.
  expect(today!.dayWidth * 4).toBeCloseTo(tomorrow!.dayWidth);
  expect(today).toMatchObject({ left: 0, compact: true, keepRightBorder: true, iconWidth: 15 });
  expect(strip.days.reduce((sum, { dayWidth }) => sum + dayWidth, 0)).toBeGreaterThanOrEqual(280);
});

test('hours without wind do not look calm', () => {
  const colorsOf = (wind: number | null) => {
    const { windGradient } = createForecastStrip(createPayload(1, { wind: [wind, 5, 5, 5] }), options)!;
    // Cuts the text before the first stop's position, which leaves the colour of the first step.
    return windGradient.slice(0, windGradient.indexOf(' 0px'));
  };
  expect(colorsOf(null)).not.toBe(colorsOf(0));
});

test('a step at which an alert fires is marked from half-way to the step before to half-way to the next', () => {
  const payload = createPayload(2);
  const mark = (...triggeredTimestamps: number[]) =>
    createForecastStrip(payload, { ...options, triggeredTimestamps })!;
  const { x, triggeredGradient } = mark(midnight + 12 * tsHour);
  const edges = /157, 3, 0\) ([\d.]+)px ([\d.]+)px/.exec(triggeredGradient!)!.slice(1).map(Number);
  // The alert's step is 12:00 and its neighbours are 6:00 and 18:00, so the mark runs from 9:00 to
  // 15:00. An alert at 10:00 lies in that span and gives the same mark.
  expect(edges).toEqual([9, 15].map((hour) => expect.closeTo(x.get(midnight + hour * tsHour))));
  // Joined hours have other times than the alert's steps.
  expect(mark(midnight + 10 * tsHour).triggeredGradient).toBe(triggeredGradient);
  expect(mark(midnight + 5 * tsDay).triggeredGradient).toBeUndefined();
});

test('a forecast of a single day has a width too', () => {
  const x = utils.scaleLinear({ domain: [midnight, midnight + tsDay], range: [0, 100] });
  // Without a second day the width is measured to the next midnight, which the scale puts at 100.
  expect(dayColumnWidth(x, [{ timestamp: midnight }], midnight, 0)).toBe(100);
});

test('rain and snow are marked where they fall and there is room', () => {
  const precipAmount = [0, 1, 0.4, 0.2, 0, 0, 0, 3];
  const precipSnowAmount = [0, 0, 0, 0.2, 0, null, null, null];
  const payload = createPayload(2, { precipAmount, precipSnowAmount });
  // Step 1 has 1 of rain, above the limit of 0.5, while 0.4 at step 2 stays below it. Step 3 has
  // snow, for which 0.2 is enough as that limit is 0.1. At the last step the snow is null, so its
  // 3 count as rain.
  expect(createForecastStrip(payload, options)!.marks.map(({ icon }) => icon)).toEqual([
    glyphs.rain,
    glyphs.snow,
    glyphs.rain,
  ]);
  // Two steps lie between the first and second mark, too near for 100 px, so the second is dropped
  // and the last one fits again.
  expect(createForecastStrip(payload, { ...options, markWidth: 100 })!.marks).toHaveLength(2);
  // Two days on 30 px have 15 px each, below the 20 px that marks need.
  expect(createForecastStrip(payload, { ...options, width: 30 })!.marks).toEqual([]);
});

test('the gravest warning of the moment colours the line', () => {
  const warnings = [
    { severity: 'M', start: 0, end: 20 },
    { severity: 'of a newer server', start: 0, end: 20 },
    { severity: 'E', start: 10, end: 20 },
  ] as const;
  // At 0 the unknown severity must not win over M, at 10 E takes over, and at 30 no warning holds.
  const gradient = capAlertsGradient(warnings, { get: (ts) => ts }, [0, 10, 30]);
  expect(gradient).toBe(
    'linear-gradient(to right,rgb(179, 179, 0) 0px,rgb(165, 0, 0) 10px,transparent 30px)',
  );
  // Sorting must work on a copy, so the caller's list keeps its order.
  expect(warnings[0].severity).toBe('M');
});

test.each([
  { start: 11, end: 14, colored: 10 },
  { start: 14, end: 19, colored: 20 },
  { start: -5, end: -1, colored: undefined },
  { start: 21, end: 22, colored: undefined },
])('a warning from $start to $end colours the step at $colored', ({ start, end, colored }) => {
  const gradient = capAlertsGradient([{ severity: 'E', start, end }], { get: (ts) => ts }, [0, 10, 20]);
  // Only a coloured stop has a closing bracket before its position; `transparent` has none and is
  // passed over.
  const steps = [...gradient.matchAll(/\) (\d+)px/g)].map(([, x]) => Number(x));
  expect(steps).toEqual(colored === undefined ? [] : [colored]);
});

test('the curve of the temperature goes past what is no temperature', () => {
  const { ts } = createPayload(1).data;
  const x = utils.scaleLinear({ domain: [ts[0]!, ts.at(-1)!], range: [0, 100] });
  const draw = (...temperatures: unknown[]) =>
    drawTemperatureBackground(
      document.createElement('canvas'),
      x,
      ts,
      temperatures as Column,
      100,
      50,
      ts[0]!,
    ).get(281);
  // The scale depends on the lowest and highest known value alone, so both calls span 279 to 282.
  expect(draw(280, 'warm', null, 282)).toBe(draw(280, 280, 281, 282));
});

test('a day whose temperatures are not known has no number for them', async () => {
  const dataPayload = createPayload(2);
  const [today, tomorrow] = dataPayload.summary;
  Object.assign(today!, { weekday: 'MON', icon: 1, tempMin: null, tempMax: undefined });
  Object.assign(tomorrow!, { weekday: 'TUE', icon: 1, tempMin: 273.15, tempMax: 283.15 });
  const fragment = mount(ForecastFragment, { target: document.body, props: { dataPayload } });
  // Registered before the expectation, so the component is also removed when the test fails.
  onTestFinished(() => unmount(fragment));
  const readTemperatures = () =>
    [...document.querySelectorAll('.temperature')].map((element) => element.textContent.replace(/\s/g, ''));
  await expect.poll(readTemperatures).toEqual(['-/-', '0°/10°']);
});
