/*
 * Mounts value boxes in a real browser, because the checks rest on layout, hit testing and
 * computed colours. One test follows the texts through a change of unit, the other computes the
 * contrast of text and background over a range of values.
 */
import { metrics } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import { observationQuantities, ValueBox, type Quantity } from './index';

/**
 * The boxes stay in the page together until the test ends, so one can be clicked and another read.
 */
function show(value: number | null, config: Quantity = observationQuantities.wind) {
  const target = document.body.appendChild(document.createElement('div'));
  const box = mount(ValueBox, { target, props: { config, value } });
  flushSync();
  onTestFinished(() => unmount(box).then(() => target.remove()));
  return { target, read: () => target.textContent.replace(/\s+/g, ' ').trim() };
}

test('a box shows every number, also 0, and follows the unit that any box switches', () => {
  metrics.wind.setMetric('kt');
  // The value is in metres per second: 10 is 19.4 kt, shown as 19, and 5 on the Beaufort scale.
  const [calm, fresh] = [show(0), show(10)];
  expect([calm, fresh, show(null), show(NaN)].map(({ read }) => read())).toEqual([
    'Wind: 0 kt',
    'Wind: 19 kt',
    '',
    '',
  ]);
  const unit = calm.target.querySelector('button')!;
  // Asks which element lies topmost at the centre of the selected one, so a button stretched over
  // the label or the number would be noticed.
  const isOfUnit = (selector: string) => {
    const { x, y, width, height } = calm.target.querySelector(selector)!.getBoundingClientRect();
    return unit.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  };
  expect(['small', 'b', 'button'].map(isOfUnit)).toEqual([false, false, true]);
  unit.click();
  flushSync();
  expect(fresh.read()).toBe('Wind: 5 bft');
});

test('the text can be read on the colour of every value', () => {
  const { temp, pressure, wind } = observationQuantities;
  // Relative luminance as WCAG defines it, from 0 for black to 1 for white. It needs a colour of
  // three whole channels, since a fourth would have no weight.
  const readLuminance = (color: string) =>
    color
      .match(/\d+/g)!
      .map((channel) => Number(channel) / 255)
      .map((channel) => (channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4))
      .reduce((sum, channel, i) => sum + channel * [0.2126, 0.7152, 0.0722][i]!, 0);
  // The background is the dividend, so only dark text on a paler ground can pass: black on white
  // gives 1.05 / 0.05 = 21.
  const readContrast = (config: Quantity, value: number) => {
    const { color, backgroundColor } = getComputedStyle(show(value, config).target.firstElementChild!);
    return (readLuminance(backgroundColor) + 0.05) / (readLuminance(color) + 0.05);
  };
  // Temperatures go in as kelvins and pressures as pascals: 0 °C as 273.15, 1013 hPa as 101300.
  const celsius = [-40, -20, 0, 20, 42, 47, 55].map((value) => readContrast(temp, value + 273.15));
  const hectopascals = [930, 940, 967, 1000, 1013, 1050].map((value) => readContrast(pressure, value * 100));
  const knots = [0, 10, 30, 60].map((value) => readContrast(wind, value));
  expect(Math.min(...celsius, ...hectopascals, ...knots)).toBeGreaterThan(4.5);
});
