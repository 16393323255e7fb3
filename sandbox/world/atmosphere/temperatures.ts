import type { Air } from './air';
import type { Ground } from '../ground';
import type { Level } from '../levels';
import type { Moment } from '../moment';

export const kelvin = 273.15;
/** Fall of temperature with height in free air, K per m. */
export const lapse = 0.0061;

const byDegree = (values: Float64Array, lat: number) => {
  const row = lat + 90;
  const i = row | 0;
  return values[i]! + (values[i + 1]! - values[i]!) * (row - i);
};

/** Temperature of the sea's surface in K; also given under land and ice, where tiles need neighbours. */
export function readSeaTemperature(air: Air, ground: Ground, moment: Moment): number {
  const { sea } = moment.sky.season;
  const restless = 0.5 + Math.min(Math.abs(ground.seaAnomaly), 5) * 0.45;
  const celsius = byDegree(sea, air.lat) + ground.seaAnomaly + air.eddies * restless;
  return kelvin + Math.max(celsius, -1.8);
}

/** Mean temperature of land at sea level in the season, in °C. */
function readLandClimate(lat: number, ground: Ground, { sky: { season, winter } }: Moment): number {
  const { continent } = ground;
  const localWinter = lat > 0 ? winter : -winter;
  return (
    byDegree(season.land, lat) +
    byDegree(season.inland, lat) * continent +
    0.35 * ground.seaAnomaly * (1 - continent) +
    ground.mildness * (0.55 + 0.45 * localWinter) +
    ground.dry * (1.5 - 4 * localWinter)
  );
}

/** Fall of temperature with the ground's height, K per m; plateaus heat up in summer. */
const groundLapse = ({ dry, continent }: Ground, { sky: { winter } }: Moment, lat: number) =>
  0.006 * (1 - 0.22 * (dry + continent) * (0.5 - 0.5 * (lat > 0 ? winter : -winter)));

/** Temperature 2 m above the ground in K. */
export function readSurfaceTemperature(air: Air, ground: Ground, moment: Moment): number {
  const { season } = moment.sky;
  const { land, continent, dry, elevation } = ground;
  const texture = air.streaks;
  let sea = 0;
  if (land < 1) {
    const water = byDegree(season.sea, air.lat) + ground.seaAnomaly;
    // Pack ice lets the air above it cool far below the water.
    const ice =
      water < -1
        ? 9 *
          Math.min(-1 - water, 1.5) *
          (air.sinLat > 0 ? Math.max(moment.sky.winter, 0) : Math.max(-moment.sky.winter, 0))
        : 0;
    sea = Math.max(water, -2) - 0.4 - ice + air.warmth * 0.55 + texture * 0.5;
  }
  let ashore = 0;
  if (land > 0) {
    const cloudless = 1 - 0.55 * Math.max(air.spin, 0);
    const swing = (2.2 + 3.4 * dry + 2.2 * continent) * cloudless * Math.min(air.cosLat * 1.25, 1);
    const localWinter = air.lat > 0 ? moment.sky.winter : -moment.sky.winter;
    ashore =
      readLandClimate(air.lat, ground, moment) +
      air.warmth * (0.72 + 0.24 * localWinter) +
      swing * air.day +
      texture * 1.3;
  }
  return kelvin + sea + (ashore - sea) * land - elevation * groundLapse(ground, moment, air.lat);
}

/** Mean temperature of the season in K, 2 m above the ground. */
export function readSeasonTemperature(air: Air, ground: Ground, moment: Moment): number {
  const sea = byDegree(moment.sky.season.sea, air.lat) + ground.seaAnomaly;
  const ashore = readLandClimate(air.lat, ground, moment);
  return (
    kelvin + sea + (ashore - sea) * ground.land - ground.elevation * groundLapse(ground, moment, air.lat)
  );
}

/** Temperature in K that free air would have at sea level. */
export function readFreeTemperature(air: Air, ground: Ground, moment: Moment): number {
  const { season } = moment.sky;
  const water = byDegree(season.sea, air.lat) + 0.3 * ground.seaAnomaly;
  const inland =
    byDegree(season.land, air.lat) + 0.55 * byDegree(season.inland, air.lat) + 0.6 * ground.mildness;
  return (
    kelvin + Math.max(water, -8 - 12 * Math.abs(air.sinLat)) * 0.55 + inland * 0.45 + air.warmth * 0.95 + 1
  );
}

/** Temperature in K at a level. */
export function readTemperature(air: Air, ground: Ground, moment: Moment, level: Level): number {
  const surface = readSurfaceTemperature(air, ground, moment);
  if (level.ident === 'surface') return surface;
  if (level.ident === '100m') return surface - 0.6;
  const freeSeaLevel = readFreeTemperature(air, ground, moment);
  // The troposphere ends near 16 km over the tropics and 8 km over the poles.
  const height = level.height - level.drop * air.drop;
  const top = 16_300 - 7600 * air.sinLat * air.sinLat + 130 * air.warmth;
  const free = freeSeaLevel - lapse * Math.min(height, top) + 0.0011 * Math.max(height - top, 0);
  const above = height - ground.elevation;
  if (above > 1800) return free;
  const near = surface - 0.0065 * above;
  if (above <= 0) return near;
  const share = above / 1800;
  return near + (free - near) * share * share * (3 - 2 * share);
}
