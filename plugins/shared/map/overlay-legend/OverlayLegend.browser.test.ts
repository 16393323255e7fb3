/*
 * Mounts a real legend in the page and drives it through the store, checking its text after each
 * change and that its labels fit. The store outlives a test, so each one sets the overlay it
 * needs.
 */
import { metrics, store } from '@kovraCore';
import { afterEach, expect, test } from 'vitest';
import { OverlayLegend } from './OverlayLegend';

const element = document.body.appendChild(document.createElement('div'));
element.className = 'metric-legend';
// The fixed width makes the check for overflowing labels meaningful.
element.style.cssText = 'display: flex; width: 320px; font: bold 11px sans-serif; white-space: nowrap';

let legend: OverlayLegend;
// Without `destroy` the old legend would go on painting into the shared element.
afterEach(() => {
  legend.destroy();
  store.set('level', 'surface');
});

test('the legend of the satellite is that of the colours which lie on the map', () => {
  metrics.radar.setMetric('dBZ');
  store.set('overlay', 'satellite');
  legend = new OverlayLegend(element);
  const read = () => [element.firstChild?.textContent ?? '', element.childElementCount > 0];
  const none = ['', false];
  expect(read()).toEqual(none);
  store.set('satelliteRadarEnabled', true);
  expect(read()).toEqual(['dBZ', true]);
  store.set('satelliteMode', 'IRBT');
  expect(read()).toEqual(['dBZ', true]);
  store.set('satelliteRadarEnabled', false);
  expect(read()).toEqual(['K', true]);
  store.set('satelliteMode', 'VISIR');
  expect(read()).toEqual(none);
});

// Waves keep the bare unit even at 600h, as the altitude is added only for overlays with more
// levels.
test.each([
  ['temp', '600h', '°C, 600\u00a0hPa'],
  ['wind', '100m', 'km/h, 100\u00a0m'],
  ['wind', 'surface', 'km/h'],
  ['waves', '600h', 'm'],
] as const)('the legend of %s at %s begins with "%s"', (overlay, level, text) => {
  metrics.wind.setMetric('km/h');
  store.set('overlay', overlay);
  store.set('level', level);
  legend = new OverlayLegend(element);
  const cells = [...element.children] as HTMLElement[];
  expect(cells[0]!.textContent).toBe(text);
  // Both widths are rounded to whole pixels, hence the tolerance of one.
  expect(cells.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth + 1)).toEqual([]);
});
