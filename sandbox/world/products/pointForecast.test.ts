import { expect, test } from 'vitest';
import { weatherAt } from '../weatherAt';
import { buildPointForecast } from './pointForecast';

const hourMs = 3_600_000;
const wetIcons = [5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 18, 19, 20, 21];

test.each([
  ['rain that has ended is over', [1, 0]],
  ['rain that has begun falls', [0, 1]],
])('%s in the weather of now', (_, wanted) => {
  // Half-way between two columns.
  const now = Date.parse('2026-06-10T13:20Z');
  const fits = (rain: number, isWet: number) => (isWet ? rain > 0.3 : rain < 0.05);
  const places = Array.from({ length: 3000 }, (_, i) => ({ lat: 35 + (i % 30), lon: Math.floor(i / 30) }))
    .filter((place) =>
      [now - 2 * hourMs, now].every((ts, i) => fits(weatherAt({ ...place, ts }).rain, wanted[i]!)),
    )
    .slice(0, 5);
  expect(places).toHaveLength(5);
  const icons = places.map((place) => {
    const request = { ...place, product: 'ecmwf', now, days: 1, stepHours: 3, include: ['now'] };
    return (buildPointForecast(request) as unknown as { now: { icon: number } }).now.icon;
  });
  expect(icons.map((icon) => Number(wetIcons.includes(icon)))).toEqual(places.map(() => wanted[1]));
});
