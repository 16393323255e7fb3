/*
 * Estimates surface pollutants, an air-quality index, column ozone and pollen for one place and
 * moment straight from formulas, without stepping anything through time. The maps of sources are
 * drawn once, when the module loads. `readPollution` samples them both at the place and where its
 * air comes from, weights the sums by wind, stagnation and warmth, and fills a record that the
 * caller owns. `readOzoneLayer` and `readPollen` work apart from it and return a single number
 * each.
 */
import type { Air } from './air';
import { drawRegions, dryness } from './climate';
import { lengthOf, smoothStep, softBump } from '../curves';
import type { Ground } from '../ground';
import type { Moment } from '../moment';
import { sampleRaster } from '../terrain';

const degrees = 180 / Math.PI;

/** Where people, traffic and industry are dense. */
export const cities = drawRegions(
  [
    [34, 115, 6, 7, 1],
    [30, 120, 3, 4, 0.9],
    [27, 80, 3, 8, 1],
    [24, 89, 3, 4, 0.95],
    [19, 74, 4, 3, 0.6],
    [45.3, 10, 1.6, 3, 0.75],
    [51, 7, 3, 5, 0.55],
    [50.5, 18.5, 2, 3, 0.65],
    [52, -1, 3, 2, 0.4],
    [40.5, -75, 3, 5, 0.5],
    [41.5, -86, 3, 5, 0.4],
    [34, -118, 1.5, 1.5, 0.6],
    [19.5, -99, 1.5, 1.5, 0.7],
    [-23.5, -46.5, 2, 2, 0.5],
    [-26, 28.5, 2, 2.5, 0.7],
    [30.5, 31, 2, 1.5, 0.8],
    [6.5, 4, 2, 4, 0.6],
    [35.7, 139.5, 1.5, 2, 0.45],
    [37.3, 127, 1.5, 1.5, 0.55],
    [-6.5, 107, 1.3, 3, 0.65],
    [14, 100.5, 2, 1.5, 0.55],
    [35.7, 51.3, 1.5, 2, 0.7],
    [33, 44, 3, 2, 0.6],
    [41, 29, 1.5, 2, 0.5],
    [55.7, 37.6, 2, 3, 0.4],
    [22.8, 113.5, 2, 2, 0.7],
    [39, 71, 2, 4, 0.5],
  ],
  Math.max,
);
/** Forests and savannas that burn. */
export const burning = drawRegions(
  [
    [-8, 22, 7, 10, 1],
    [9, 20, 4, 14, 0.7],
    [-10, -56, 7, 8, 0.8],
    [16, 102, 5, 6, 0.6],
    [-2, 113, 3, 5, 0.6],
    [60, 112, 5, 18, 0.4],
    [55, -118, 5, 12, 0.35],
  ],
  Math.max,
);
const volcanoes = drawRegions(
  [
    [37.7, 15, 1, 1.3, 1],
    [64, -18, 1, 1.6, 0.6],
    [-0.5, -78.5, 1.5, 1.5, 0.8],
    [19, -98.6, 1, 1.2, 0.9],
    [56, 160.5, 1.5, 2, 0.9],
    [-1.5, 29.2, 1.2, 1.2, 1],
    [-16, 168, 1.5, 1.5, 1],
    [-7.8, 112, 1, 2, 0.6],
    [19.4, -155.3, 1, 1.2, 0.8],
  ],
  Math.max,
);

/**
 * `readPollution` overwrites all these zeros, so one record can serve many calls. A field added
 * here also needs an assignment there.
 */
export const createPollution = () => ({
  /** µg/m³ */
  pm2p5: 0,
  pm10: 0,
  no2: 0,
  so2: 0,
  ozone: 0,
  dust: 0,
  /** ppbv */
  carbonMonoxide: 0,
  /** mg/m² in the whole column */
  sulphurColumn: 0,
  /** How much light the particles in the whole column take away. */
  aerosol: 0,
  /** Air-quality index after the scale of the United States. */
  index: 0,
});

export type Pollution = ReturnType<typeof createPollution>;

/** Limits of the index for fine particles in µg/m³. */
const indexSteps = [
  [0, 0],
  [9, 50],
  [35.4, 100],
  [55.4, 150],
  [125.4, 200],
  [225.4, 300],
  [500, 500],
] as const;

/**
 * Finds the first step whose limit lies above the value and interpolates from the step before. For
 * 20 µg/m³ that is the span from 9 to 35.4, so 50 + 11 / 26.4 * 50 gives about 71.
 */
function airQualityIndex(pm2p5: number): number {
  const above = indexSteps.findIndex(([limit]) => pm2p5 < limit);
  // With no limit above, the value is 500 or more and the index stays at 500; the first limit, 0,
  // lies above negative values only.
  if (above < 1) return above < 0 ? 500 : 0;
  const [from, low] = indexSteps[above - 1]!;
  const [to, high] = indexSteps[above]!;
  return low + ((pm2p5 - from) / (to - from)) * (high - low);
}

export function readPollution(air: Air, ground: Ground, moment: Moment, out: Pollution) {
  const { lat, lon, spin, day, streaks, bands } = air;
  const originLat = Math.atan2(air.originZ, lengthOf(air.originX, air.originY)) * degrees;
  const originLon = Math.atan2(air.originY, air.originX) * degrees;
  // Air brings along what it took up where it comes from.
  const people = 0.75 * sampleRaster(cities, lat, lon) + 0.45 * sampleRaster(cities, originLat, originLon);
  const smoke = 0.6 * sampleRaster(burning, lat, lon) + 0.6 * sampleRaster(burning, originLat, originLon);
  const sulphur =
    0.5 * sampleRaster(volcanoes, lat, lon) + 0.9 * sampleRaster(volcanoes, originLat, originLon);
  // The place itself gives off dust only from its share of land; what the air brought along counts
  // over sea too.
  const desert =
    0.35 * sampleRaster(dryness, lat, lon) * ground.land + 0.8 * sampleRaster(dryness, originLat, originLon);

  const windy = Math.min(lengthOf(air.pressureEast, air.pressureNorth) / 0.02, 1.5);
  // Highs trap the air; lows, their rain and wind clean it.
  const stale = Math.max(1.05 - 0.55 * spin - 0.3 * windy + 0.25 * bands - 0.18 * day, 0.12);
  const warm = smoothStep(0.3 + 0.5 * air.sun);
  const blown = smoothStep(0.15 + 0.35 * windy + 0.45 * streaks + 0.3 * bands);
  // The cosine repeats every 12 hours: 1.35 when `hour + lon / 15` is 8 or 20, 0.65 when it is 2
  // or 14.
  const rush = 1 + 0.35 * Math.cos(((moment.hour + lon / 15 - 8) * Math.PI) / 6);

  // The order of these assignments matters: dust enters the fine particles, those enter `pm10` and
  // the index, and `no2` enters ozone. A fractional power of a negative number is NaN, so the
  // sampled sources must not fall below zero.
  out.dust = 1 + 420 * desert ** 1.6 * blown;
  out.no2 = 0.25 + 34 * people ** 1.5 * stale * rush + 1.2 * smoke;
  out.so2 = 0.2 + 13 * people ** 2 * stale + 45 * sulphur;
  out.carbonMonoxide =
    62 + 620 * people ** 1.6 * stale + 520 * smoke * (0.7 + 0.5 * streaks) + 18 * softBump((lat - 40) / 40);
  out.pm2p5 = 2.2 + 105 * people ** 1.7 * stale + 65 * smoke * (0.7 + 0.5 * streaks) + 0.13 * out.dust;
  out.pm10 = out.pm2p5 * 1.35 + 0.4 * out.dust;
  // Nitrogen dioxide takes ozone away, so dense traffic can push the sum down; the floor keeps it
  // at 4 or more.
  out.ozone = Math.max(
    52 + 34 * warm + 46 * people * warm * stale - 0.55 * out.no2 + 8 * bands + ground.elevation * 0.006,
    4,
  );
  out.sulphurColumn = 0.15 + 4 * people ** 2 * stale + 38 * sulphur * (0.7 + 0.6 * streaks);
  out.aerosol = 0.05 + 0.0042 * out.dust + 0.5 * people * stale + 0.8 * smoke + 0.04 * Math.max(bands, 0);
  // Fine particles alone decide; high ozone or `no2` leaves the index unchanged.
  out.index = airQualityIndex(out.pm2p5);
}

/** Ozone in the whole column, in Dobson units. */
export function readOzoneLayer(air: Air, moment: Moment): number {
  const spring = Math.cos((2 * Math.PI * (moment.days - 80)) / 365.25) * (air.lat > 0 ? 1 : -1);
  const hole = air.lat < -58 ? 95 * smoothStep((-58 - air.lat) / 16) * smoothStep(0.1 - 0.9 * spring) : 0;
  const polar = smoothStep(Math.abs(air.lat) / 65);
  return (
    262 +
    95 * polar * (1 + 0.22 * spring) +
    16 * air.spin +
    0.012 * (air.drop - 600) * polar +
    7 * air.veils -
    hole
  );
}

export type PollenKind = 'Alder' | 'Birch' | 'Grass' | 'Mugwort' | 'Olive' | 'Ragweed';

/** Day of the northern year when a plant flowers most, for how many days, and grains per m³ then. */
const seasons: Record<PollenKind, readonly [day: number, length: number, most: number, lat: number]> = {
  Alder: [65, 45, 260, 52],
  Birch: [108, 32, 900, 55],
  Grass: [165, 70, 120, 48],
  Mugwort: [218, 40, 45, 48],
  Olive: [140, 40, 240, 38],
  Ragweed: [240, 42, 160, 46],
};

/** Grains per m³ of air. */
export function readPollen(air: Air, ground: Ground, moment: Moment, kind: PollenKind): number {
  const [peak, length, most, home] = seasons[kind];
  // The south runs half a year ahead; a sum beyond 365 is wrapped in the next step.
  const dayOfYear = (moment.days % 365.25) + (air.lat < 0 ? 182 : 0);
  // Flowering shifts 1.5 days later for each degree poleward of `home`. The wrapping yields signed
  // days from -182 to just under 183, so seasons reach across New Year: Alder at 52° on day 350 is
  // 285 days past its peak, which becomes -80.
  const apart = ((((dayOfYear - peak - (Math.abs(air.lat) - home) * 1.5) % 365) + 547) % 365) - 182;
  const growing = softBump(apart / length) * softBump((Math.abs(air.lat) - home) / 24);
  return (
    most *
    growing *
    ground.land *
    (1 - ground.dry) *
    Math.max(0.55 + 0.35 * air.day + 0.4 * air.streaks, 0.05)
  );
}
