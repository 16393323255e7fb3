/*
 * Checks point forecasts against the weather and sun they are built from: the icon of now, daily
 * summaries and daylight shares. The tests call `buildPointForecast` with fixed instants and cast
 * its loosely typed answer to the parts they read.
 */
import { expect, test } from 'vitest';
import { weatherAt } from '../weatherAt';
import { buildPointForecast } from './pointForecast';

const hourMs = 3_600_000;
/**
 * The numbers `findIcon` gives for rain, snow or thunder; 17 is absent because it stands for fog.
 */
const wetIcons = [5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 18, 19, 20, 21];

test.each([
  ['rain that has ended is over', [1, 0]],
  ['rain that has begun falls', [0, 1]],
])('%s in the weather of now', (_, wanted) => {
  // Half-way between two columns.
  const now = Date.parse('2026-06-10T13:20Z');
  // Amounts between the two limits fit neither case, so doubtful places drop out.
  const fits = (rain: number, isWet: number) => (isWet ? rain > 0.3 : rain < 0.05);
  // Latitudes 35 to 64 and longitudes 0 to 99, in whole degrees.
  const places = Array.from({ length: 3000 }, (_, i) => ({ lat: 35 + (i % 30), lon: Math.floor(i / 30) }))
    .filter((place) =>
      [now - 2 * hourMs, now].every((ts, i) => fits(weatherAt({ ...place, ts }).rain, wanted[i]!)),
    )
    .slice(0, 5);
  // Without this, a search that found no places would let the comparison of two empty lists pass.
  expect(places).toHaveLength(5);
  const icons = places.map((place) => {
    const request = { ...place, product: 'ecmwf', now, days: 1, stepHours: 3, include: ['now'] };
    return (buildPointForecast(request) as unknown as { now: { icon: number } }).now.icon;
  });
  expect(icons.map((icon) => Number(wetIcons.includes(icon)))).toEqual(places.map(() => wanted[1]));
});

interface Forecast {
  summary: { index: number; segments: number; tempMax: number; tempMin: number; icon: number }[];
  celestial: { sunriseTs: number; sunsetTs: number };
  data: Record<string, number[]>;
}

const bern = { lat: 46.948, lon: 7.447 };

test.each([
  ['iconD2', '2027-01-01T09:40Z', 5],
  ['ecmwf', '2027-03-27T22:40Z', 7],
  // Ends within its last day.
  ['icon', '2026-10-23T09:40Z', 9],
])(
  'the days of %s from %s on are those of their hours, in steps of 1 hour as of 3',
  (product, date, days) => {
    const request = { ...bern, product, now: Date.parse(date), days, include: ['summary'] };
    const [hourly, coarse] = [1, 3].map((stepHours) =>
      buildPointForecast({ ...request, stepHours }),
    ) as unknown as [Forecast, Forecast];
    // Position and number of columns depend on the step, so they are blanked before comparing.
    const listDays = ({ summary }: Forecast) => summary.map((day) => ({ ...day, index: 0, segments: 0 }));
    expect(listDays(coarse)).toEqual(listDays(hourly));
    const { index, segments, tempMax, tempMin } = hourly.summary[1]!;
    const temperatures = hourly.data.temperature!.slice(index, index + segments);
    expect([tempMin, tempMax]).toEqual([Math.min(...temperatures), Math.max(...temperatures)]);
  },
);

test.each([
  ['2027-01-05', 1],
  ['2027-01-05', 3],
  ['2027-06-05', 3],
])('on %s it is day in Iceland from sunrise to sunset, in steps of %d h', (date, stepHours) => {
  const request = { lat: 64.13, lon: -21.9, product: 'default', now: Date.parse(date), days: 1, stepHours };
  const { celestial, data } = buildPointForecast({
    ...request,
    include: ['celestial'],
  }) as unknown as Forecast;
  // Turns each entry into its lit share: -0.25 has light before sunset for 0.25, while 0.25 is
  // dark before sunrise and lit for 0.75.
  const shares = data.isDay!.map((value) => (value < 0 ? -value : value % 1 ? 1 - value : value));
  const hours = stepHours * shares.reduce((sum, share) => sum + share, 0);
  const daylight = (celestial.sunsetTs - celestial.sunriseTs) / hourMs;
  // Six minutes of leeway for the rounding of the shares.
  expect(Math.abs(hours - daylight)).toBeLessThan(0.1);
});

test('a column that holds the whole of a short day is not dark', () => {
  const request = { lat: 66.07, lon: -23.13, product: 'default', now: Date.parse('2026-12-21'), days: 1 };
  const { data } = buildPointForecast({ ...request, stepHours: 3, include: [] }) as unknown as Forecast;
  // The fifth column starts at 12:00; it is dark at both ends but lit in its middle.
  expect(data.isDay).toEqual([0, 0, 0, 0, 1, 0, 0, 0]);
});
