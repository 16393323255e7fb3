/*
 * Simulates weather balloons: findAscents lists the latest soundings of a station, and buildAscent
 * works out one of them in full. The path runs from climb, which steps through the model's air and
 * drifts with its wind, to measureAscent, which adds fine structure and gaps, and on to the
 * columns of the record. The variations derive from the station's chance and the hour of the
 * sounding, not from a random source, so they are tied to the ascent and not to the time of the
 * request.
 */
import { round } from '../world/products/forecastColumns';
import { getLevel, levelIdents } from '../world/levels';
import { dewPointOf } from '../world/atmosphere/moisture';
import { hashNumber } from '../world/noise';
import { hourMs } from '../world/atmosphere/systems';
import { drift } from '../world/products/trajectories';
import { weatherAt, type Weather } from '../world/weatherAt';
import type { Site } from './sites';

export interface AscentEntry {
  time: number;
  format: 'fm94' | 'fm35';
}

/** m/s */
const climbRate = 5;
const stepMetres = 50;
/** A balloon is let go this long before the hour that it reports for. */
const leadMs = 45 * 60_000;
const scaleHeight = 8000;

/** The newest first. */
export function findAscents(site: Site, now: number): AscentEntry[] {
  // Soundings fall on 00 and 12 UTC and appear an hour and a half later: at 13:00 the newest is
  // that of 00:00, from 13:30 on that of 12:00.
  const latest = Math.floor((now - 1.5 * hourMs) / (12 * hourMs)) * 12 * hourMs;
  return [0, 1, 2, 3].map((i) => ({
    format: site.chance > 0.4 ? 'fm94' : 'fm35',
    time: latest - i * 12 * hourMs,
  }));
}

/** One station in eight has each of these. */
const hasQuirk = ({ chance }: Site, quirk: 'burstsEarly' | 'hasNoName') =>
  Math.floor(chance * 1000) % 8 === (quirk === 'burstsEarly' ? 0 : 1);

type Air = Pick<Weather, 'height' | 'temperature' | 'humidity' | 'windEast' | 'windNorth'> & {
  pressure: number;
};

/** The world's air from level to level, each met where and when the balloon gets there. */
function* climb(site: Site, releaseTs: number) {
  // Place and height are the state of the balloon and carry over from one layer to the next; getTs
  // derives the time from the current height.
  let place = { lat: site.lat, lon: site.lon };
  let height = site.elevation;
  let below: Air | undefined;
  const getTs = () => releaseTs + ((height - site.elevation) / climbRate) * 1000;
  // The levels have to come from the lowest to the highest, since one that is not above the
  // balloon is passed over.
  for (const level of levelIdents.filter((ident) => ident.endsWith('h'))) {
    const above: Air = {
      ...weatherAt({ ...place, ts: getTs(), level }),
      pressure: getLevel(level)!.pressure,
    };
    // Skips levels under the station or less than a step above the balloon, which also keeps the
    // divisor of the share below well away from zero.
    if (above.height < height + stepMetres) continue;
    // The first layer starts from the weather at the ground. Its pressure is reckoned down from
    // the level above: 850 at 1500 m over the station gives about 1025.
    const from: Air = below ?? {
      ...weatherAt({ ...place, ts: releaseTs }),
      height,
      pressure: above.pressure * Math.exp((above.height - height) / scaleHeight),
    };
    for (; height < above.height; height += stepMetres) {
      const share = (height - from.height) / (above.height - from.height);
      const mix = (name: keyof Air) => from[name] + (above[name] - from[name]) * share;
      const wind = { windEast: mix('windEast'), windNorth: mix('windNorth') };
      // Pressure falls by a constant factor with height, so it is interpolated by ratio: half-way
      // between 1000 and 250 it is 500, not 625.
      const pressure = from.pressure * (above.pressure / from.pressure) ** share;
      yield {
        ...place,
        ...wind,
        ts: getTs(),
        height,
        pressure,
        temp: mix('temperature'),
        humidity: mix('humidity'),
      };
      // Moves only after the sample is handed out, so each sample holds the place where its wind
      // was met. A step lasts 50 / 5 = 10 seconds.
      place = drift(place, wind, stepMetres / climbRate);
    }
    below = above;
  }
}

/** What the sonde reports: the world, and the thin layers that no model resolves. */
function measureAscent(site: Site, { time, format }: AscentEntry) {
  // The index keeps the draws of one ascent apart; a new use needs a number of its own, or it will
  // move together with another.
  const roll = (index: number) => hashNumber(Math.floor(site.chance * 1e6), time / hourMs, index);
  const burstHeight = hasQuirk(site, 'burstsEarly') ? 8500 + 1000 * roll(0) : 24_000 + 5000 * roll(0);
  const inversions = [500 + 1200 * roll(1), 2800 + 2500 * roll(2)];
  const windGap = 3000 + 2000 * roll(3);

  const samples = [...climb(site, time - leadMs)].filter(({ height }) => height <= burstHeight);
  // The old code carries only the significant levels.
  const isReported = (index: number) => format === 'fm94' || index % (index < 40 ? 5 : 14) === 0;
  // In the first 2000 m the old format keeps every fifth sample, 250 m apart; above that those
  // whose index divides by 14, 700 m apart.
  return samples
    .filter((_, index) => isReported(index))
    .map((sample) => {
      const above = sample.height - site.elevation;
      const ripple = (length: number) =>
        Math.sin(above / length + 6 * roll(length)) * Math.min(above / 500, 1);
      // A sudden warming with dry air above it, which fades with height.
      const layers = inversions.reduce(
        (sum, base) => sum + Math.tanh((above - base) / 70) * Math.exp(-Math.abs(above - base) / 700),
        0,
      );
      // Each layer is cooler below its base and warmer above it. At 140 m over a base the sum is
      // about 0.79, which adds 1.4 degrees and takes nearly a quarter off the humidity.
      const temp = sample.temp + 1.8 * layers + 0.35 * ripple(130) + 0.15 * ripple(47);
      const humidity = Math.min(
        sample.humidity * (1 - 0.3 * layers + 0.08 * ripple(170) + 0.04 * ripple(53)),
        1,
      );
      // Within a band of 1200 m the wind is null. The samples stay, so that all columns keep the
      // same length.
      const hasWind = above < windGap || above > windGap + 1200;
      return {
        pressure: round(sample.pressure, 1),
        gh: Math.round(sample.height),
        temp: round(temp, 2),
        dewpoint: round(dewPointOf(temp, humidity), 2),
        rh: Math.round(humidity * 100),
        wind_u: hasWind ? round(sample.windEast + ripple(210), 2) : null,
        wind_v: hasWind ? round(sample.windNorth + ripple(260), 2) : null,
        place: [round(sample.lon, 5), round(sample.lat, 5), Math.round(sample.height), Math.round(sample.ts)],
      };
    });
}

const describeGear = (site: Site, time: number) => ({
  sonde: {
    type: 'Sample sonde S4',
    serial: `S${Math.floor(site.chance * 900) + 100}${(time / hourMs) % 10_000}`,
    frequency: 400_500_000 + 100_000 * Math.floor(site.chance * 50),
    sw: '2.17',
    humidity_correction: 'Time lag and solar radiation',
    humidity_sensor: 'Capacitive',
    pressure_sensor: 'Derived from satellite height',
    temperature_sensor: 'Resistive',
    gh: 'From satellite height',
    termination: 'Balloon burst',
  },
  balloon: { manufacturer: 'Sample Balloons', type: 'Latex', weight: 0.6, gas: 'Hydrogen', gas_weight: 0.13 },
});

/**
 * The columns and the trajectory run in parallel: the same index means the same sample in each of
 * them.
 */
export function buildAscent(site: Site, entry: AscentEntry) {
  const { id, name, lat, lon, elevation, chance } = site;
  const samples = measureAscent(site, entry);
  const isDense = entry.format === 'fm94';
  const columns = ['pressure', 'gh', 'temp', 'dewpoint', 'rh', 'wind_u', 'wind_v'] as const;
  return {
    info: {
      id,
      name: hasQuirk(site, 'hasNoName') ? undefined : name,
      stationId: String(10_000 + Math.floor(chance * 89_999)),
      lat,
      lon,
      elevation,
      timestamp: entry.time,
      source: 'Sample world',
      track: isDense ? 'Satellite positions' : undefined,
      format: entry.format,
      encoding: isDense ? 'BUFR' : 'TAC',
      ...(isDense ? describeGear(site, entry.time) : {}),
    },
    data: Object.fromEntries(columns.map((column) => [column, samples.map((sample) => sample[column])])),
    trajectory: samples.map(({ place }) => place),
  };
}
