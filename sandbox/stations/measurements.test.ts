/*
 * Holds the tables, markers and descriptions of stations against the sample world they are made
 * from. The clock is fixed and sites are looked up by id, so the expected values stay the same
 * from run to run. Rain is added up a second way, from the weather or from the forecast products,
 * and compared with what the gauges report.
 */
import { expect, test } from 'vitest';
import { getProductModel } from '../world/models';
import { sumPrecipitation } from '../world/products/forecastColumns';
import { weatherAt } from '../world/weatherAt';
import { readSensor } from './airQuality';
import { describeStation } from './describeStation';
import { buildMeasurements } from './measurements';
import { hourMs, readStation } from './observe';
import { readRainGauge } from './rainGauge';
import { findSite } from './sites';

const now = Date.UTC(2026, 11, 26, 12, 40);
const station = (id: string) => findSite(id.startsWith('airq') ? 'airq' : 'stations', id)!;

// Each function turns one report into mm without counting rain twice: a rate in mm an hour holds
// for ten minutes, so a sixth of it counts, and 6-hour sums are left out because the 12-hour sums
// cover the same hours.
test.each([
  ['pws-CH100442', (rate: number) => rate / 6],
  ['wmo-110400', (amount: number) => amount],
  ['wmo-110393', (amount: number, hours: number) => (hours === 12 ? amount : 0)],
])('a day’s rain at %s is the world’s, and its newest report that of its marker', (id, toAmount) => {
  const site = station(id);
  const { data, summary } = buildMeasurements(site, 2, now);
  const { ts, temp, precip, precipTime } = data as Record<'ts' | 'temp' | 'precip' | 'precipTime', number[]>;
  const { timestamp, end, tempMax } = Object.values(summary)[0]!;
  // A report tells of the time before it, so the one at the first midnight belongs to the previous
  // day and the one at the closing midnight counts.
  const inDay = ts.flatMap((time, i) => (time > timestamp && time <= end ? i : []));
  let fallen = 0;
  // Samples sit at 15 and 45 minutes past the hour, each standing for half an hour.
  for (let time = timestamp + hourMs / 4; time < end; time += hourMs / 2) {
    fallen += weatherAt({ ...site, ts: time }).rain / 2;
  }
  expect(fallen).toBeGreaterThan(5);
  const measured = inDay.reduce((sum, i) => sum + toAmount(precip[i] ?? 0, precipTime[i]!), 0);
  // A precision of 0.7 allows a difference of 10^-0.7 / 2, about a tenth.
  expect(measured / fallen).toBeCloseTo(1, 0.7);
  expect(tempMax).toBeCloseTo(Math.max(...inDay.map((i) => temp[i]!)), 0);

  const marker = readStation(site, now);
  expect([temp.at(-1), precip.findLast((amount) => amount !== null)]).toEqual([
    marker.temp + 273.15,
    marker.precip,
  ]);
});

test('a station’s sums are the rain of the same hours in forecasts, whatever their columns', () => {
  const site = station('wmo-110393');
  const run = { model: getProductModel('ecmwf')!, refTs: now };
  let fallen = 0;
  for (let ts = now - (now % hourMs); ts > now - 48 * hourMs; ts -= hourMs) {
    const report = readRainGauge(site, ts, 0);
    if (!report) continue;
    for (const step of [1, 6]) {
      let amount = 0;
      for (let ago = 0; ago < report.hours; ago += step)
        amount += sumPrecipitation(run, site.lat, site.lon, ts - ago * hourMs, step).rain;
      // Amounts are rounded to 0.1 mm, which alone can shift them by 0.05.
      expect(Math.abs(amount - report.amount)).toBeLessThan(0.051);
    }
    fallen += report.amount;
  }
  expect(fallen).toBeGreaterThan(5);
});

test('personal stations have gaps, and one on a solar panel is away most of the time', () => {
  const measure = (id: string) => {
    const { segments } = buildMeasurements(station(id), 5, now);
    // Segments end at their last report, so the time between two of them counts as away.
    const coveredMs = segments.reduce((sum, { start, end }) => sum + end - start, 0);
    return [segments.length > 1, coveredMs / (now - segments[0]!.start) < 0.5];
  };
  expect(['pws-CH100401', 'pws-CH100442', 'pws-CH100412'].map(measure)).toEqual([
    [false, false],
    [true, false],
    [true, true],
  ]);
});

test('a large airport and its synoptic station name each other; sensors differ by provider', () => {
  const describe = (id: string) => describeStation(station(id), '') as Record<string, unknown>;
  const airport = describe('ad-LSZH');
  expect(airport).toMatchObject({ cc: 'ch', duplicityType: 'wmo', declination: expect.closeTo(3.6, 0) });
  expect(describe(`wmo-${airport.duplicityId}`)).toMatchObject({ duplicityType: 'ad', duplicityId: 'LSZH' });
  expect(describe('ad-LSME').duplicityId).toBeUndefined();

  const sensors = ['airq-100394', 'airq-100402'];
  expect(sensors.map((id) => [describe(id).source, 'no2' in readSensor(station(id), now)])).toEqual([
    ['PurpleAir', false],
    ['ecobot', true],
  ]);
});
