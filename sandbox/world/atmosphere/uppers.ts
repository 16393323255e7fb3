/*
 * Derives height, cloud share, humidity and wet-bulb temperature for the air at a pressure level.
 * `humidityAt` takes surface moisture that the caller has already read, blends it with the damper
 * or drier air aloft, and uses `cloudsAt` to judge how damp that air is. It returns one record
 * shared by all calls, so a caller must take its numbers out before asking for the next point.
 */
import type { Air } from './air';
import type { Ground } from '../ground';
import type { Level } from '../levels';
import { dewPointOf, relativeHumidity, type Moisture } from './moisture';
import type { Moment } from '../moment';
import { kelvin, readTemperature } from './temperatures';

/** Height of a pressure level above the sea, in m. */
export const heightOf = (air: Air, level: Level): number =>
  level.height -
  level.drop * air.drop +
  8.3 * (air.pressure + air.cyclone.pressure - 1012) * Math.max(level.fromPressure, 0.05);

/** Share of the sky that clouds take at a level, 0 to 1. */
export function cloudsAt({ lowClouds, middleClouds, highClouds, fog }: Moisture, level: Level): number {
  const { pressure } = level;
  if (level.height < 300) return fog;
  const between = (from: number, to: number, share: number) =>
    from + (to - from) * Math.min(Math.max(share, 0), 1);
  // Each band starts with the share that the band below ended on, because `between` clamps, so no
  // jump shows at 850, 650 or 350. At 925 the share is 35 / 60, a good half of the way from `fog`
  // to `lowClouds`.
  if (pressure > 850) return between(fog, lowClouds, (960 - pressure) / 60);
  if (pressure > 650) return between(lowClouds, middleClouds, (800 - pressure) / 150);
  if (pressure > 350) return between(middleClouds, highClouds, (550 - pressure) / 200);
  return between(highClouds, 0, (300 - pressure) / 170);
}

const result = { temperature: 0, dewPoint: 0, humidity: 0 };

/** Temperature and dew point in K and relative humidity from 0 to 1 at a level; the same record each time. */
export function humidityAt(air: Air, ground: Ground, moment: Moment, level: Level, moisture: Moisture) {
  if (level.ident === 'surface') {
    result.temperature = moisture.temperature;
    result.dewPoint = moisture.dewPoint;
    result.humidity = relativeHumidity(moisture.temperature, moisture.dewPoint);
    return result;
  }
  const near = relativeHumidity(moisture.temperature, moisture.dewPoint);
  const above = Math.max(level.height - ground.elevation, 0);
  // The hold of the surface fades with height: 1 at the ground, about 0.37 at 1700 m above it.
  const mixed = Math.exp(-above / 1700);
  const free = Math.max(
    0.34 + 0.6 * cloudsAt(moisture, level) + 0.12 * air.veils - 0.15 * Math.max(-air.spin, 0),
    0.05,
  );
  result.temperature = readTemperature(air, ground, moment, level);
  result.humidity = Math.min((level.ident === '10h' ? 0.03 : free) * (1 - mixed) + near * mixed, 1);
  result.dewPoint = dewPointOf(result.temperature, result.humidity);
  return result;
}

/** Temperature in K that a wet thermometer shows. */
export function wetBulbTemperature(temperature: number, humidity: number): number {
  const t = temperature - kelvin;
  const rh = Math.max(humidity * 100, 2);
  if (t < -20) return temperature - 0.4 * (1 - humidity);
  const wet =
    t * Math.atan(0.151977 * Math.sqrt(rh + 8.313659)) +
    Math.atan(t + rh) -
    Math.atan(rh - 1.676331) +
    0.00391838 * rh ** 1.5 * Math.atan(0.023101 * rh) -
    4.686035;
  // The fitted curve may end up above the air's own temperature, which no wet bulb can show, hence
  // the cap at `t`.
  return kelvin + Math.min(wet, t);
}
