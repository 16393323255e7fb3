/*
 * Checks which degrees get a line and a label around two centres, one of them on the 180th
 * meridian.
 */
import { expect, test } from 'vitest';
import { showReadyMap } from '../testMap';
import { LatLngGraticule } from './LatLngGraticule';

test.each([
  [[50.0005, 15.0005], 17, [49.999, 50, 50.001, 50.002], [14.998, 14.999, 15, 15.001, 15.002, 15.003]],
  [[0, 180], 5, [-10, 0, 10], [170, 180, -170]],
] as const)(
  'around %j at zoom %i stand the lines in view and the next ones',
  async (center, zoom, lat, lng) => {
    const map = await showReadyMap({ center: [...center], zoom, maxZoom: 17 });
    const drawn = { lat: [] as number[], lng: [] as number[] };
    // Stands in for a label formatter and records its argument; a second drawing would repeat the
    // degrees and fail the comparison.
    const note = (lines: number[]) => (degrees: number) => String(lines.push(degrees));
    new LatLngGraticule({
      latFormatTickLabel: note(drawn.lat),
      lngFormatTickLabel: note(drawn.lng),
    }).addTo(map);
    expect(drawn).toEqual({ lat, lng });
  },
);
