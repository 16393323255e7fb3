/*
 * Checks the short value labels against fixed examples and against the picker, which shows the
 * same values in its own markup. The comparison covers overlays that have a metric and full city
 * values, in each unit they list. Units are set on shared metrics, so a test's choice of unit
 * outlasts it unless it is set back.
 */
import { overlays, type OverlayIdent } from '@kovraCore';
import { expect, test } from 'vitest';
import { describeValue } from './describeValue';

const written = Object.values(overlays).filter(
  ({ overlayMetric, poiCities }) => overlayMetric && poiCities === 'full',
);

/** What the picker writes, without its markup and the marks between thousands. */
const readPicker = (ident: OverlayIdent, values: number[]) =>
  overlays[ident]
    .createPickerHTML(values, String)
    .replace(/<[^>]*>/g, ' ')
    .replace(/(\d)[^\d.](?=\d{3})/g, '$1');

test.each<[OverlayIdent, number[], string | undefined]>([
  ['rain', [0.05, 1, 0], undefined],
  ['rain', [2, 1, 0], '2'],
  ['rh', [57.8, 0, 0], '57%'],
  ['temp', [283.15, 0, 0], '10°'],
  ['ptype', [0.05, 5, 0], undefined],
  ['ptype', [2, 5, 0], 'Snow'],
  ['waves', [1, 2, 3], undefined],
  ['radar', [1, 2, 3], undefined],
])('%s with the values %j is written as %s', (ident, values, text) => {
  expect(describeValue(ident, values)?.text).toBe(text);
});

test('precipitation that rounds to nothing in inches is not written', () => {
  overlays.rain.setMetric('in');
  // 0.11 mm passes the least amount of 0.1 mm but is only about 0.004 inches. Types 1 and 5 take
  // the paths for rain and for snow.
  const texts = [1, 5].map((type) => describeValue('rain', [0.11, type, 0])?.text);
  // Later tests use the same overlay and expect millimetres.
  overlays.rain.setMetric('mm');
  expect(texts).toEqual([undefined, undefined]);
});

test.each(written)('a label has the value of the picker in every unit: $ident', (overlay) => {
  const { ident, overlayColor, overlayMetric: metric } = overlay;
  const { min, max } = overlayColor;
  for (const unit of metric!.listMetrics()) {
    metric!.setMetric(unit);
    // Samples spread over the colour scale: with a range of 0 to 50, a share of 0.1 gives 5.
    for (const share of [0, 0.1, 0.37, 0.8, 0.97]) {
      for (const second of [1, 5]) {
        const values = [min + share * (max - min), second, 0];
        const label = describeValue(ident, values);
        // Per cents are rounded down, those of the picker to the nearest.
        const text = ident === 'rh' && label ? String(Math.round(values[0]!)) : label?.text;
        // Values without a label are skipped. The sign for per cent or degrees is dropped, as just
        // the number is compared.
        if (text !== undefined) expect(readPicker(ident, values)).toContain(text.replace(/[%°]/, ''));
      }
    }
  }
});
