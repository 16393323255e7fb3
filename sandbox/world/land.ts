import type { Air } from './atmosphere/air';
import { smoothStep } from './curves';
import type { Ground } from './ground';
import type { Moment } from './moment';
import { readSeasonTemperature } from './atmosphere/temperatures';

/** Depth of lying snow in cm and its density in kg/m³. */
export interface SnowCover {
  depth: number;
  density: number;
}

export function readSnowCover(air: Air, ground: Ground, moment: Moment, out: SnowCover) {
  const cold = -1.5 - (readSeasonTemperature(air, ground, moment) - 273.15) + 1.6 * air.eddies;
  const ice = air.lat < -62 || (air.lat > 60 && air.lon > -70 && air.lon < -18 && ground.elevation > 900);
  const wet = 1 - 0.75 * ground.dry - 0.35 * ground.continent;
  out.depth =
    ground.land *
    (ice ? 500 : cold > 0 ? Math.min(5.5 * cold ** 1.15 * wet * (1 + ground.elevation / 1600), 490) : 0);
  out.density = ice ? 420 : 130 + 190 * smoothStep(1 - cold / 14) + 20 * air.eddies;
}

/** Water in the soil: how full it is in %, its difference to the usual in mm, and the class of drought from -1 to 5. */
export interface SoilMoisture {
  share: number;
  anomaly: number;
  drought: number;
}

/** `deep` is the layer down to 100 cm, which dries and fills more slowly than the upper 40 cm. */
export function readSoilMoisture(air: Air, ground: Ground, moment: Moment, deep: boolean, out: SoilMoisture) {
  const local = air.lat > 0 ? moment.sky.winter : -moment.sky.winter;
  const anomaly = Math.max(
    Math.min(1.15 * air.eddies + (deep ? 0 : 0.3 * air.spin + 0.12 * air.bands), 1),
    -1,
  );
  out.anomaly = anomaly * (deep ? 78 : 34);
  const tropical = Math.abs(air.lat) < 12 ? 14 : 0;
  const usual = 62 + 16 * local + tropical - 52 * ground.dry - Math.min(ground.elevation / 400, 8);
  out.share = Math.max(Math.min(usual + anomaly * (deep ? 20 : 26), 100), 2);
  out.drought = Math.max(Math.min(-1 - anomaly * 7.4 + (ground.dry > 0.6 ? -1 : 0), 5), -1);
}

/** Water in dead wood in %, by the hours that its kind takes to follow the weather. */
export function readFuelMoisture(
  air: Air,
  ground: Ground,
  humidity: number,
  rain: number,
  hours: 10 | 100 | 1000,
): number {
  const balance = 3 + 0.17 * 100 * humidity + 10 * Math.min(rain, 1);
  const usual = 16 - 9 * ground.dry + 4 * air.eddies - 2.5 * air.sun;
  const follows = hours === 10 ? 0.85 : hours === 100 ? 0.5 : 0.22;
  return Math.max(Math.min(usual + (balance - usual) * follows, 35), 2);
}

/** Class of fire danger from 1 (very low) to 6 (extreme). */
export function fireDanger(fuelMoisture: number, windSpeed: number, temperature: number): number {
  const spread =
    Math.exp(-0.14 * fuelMoisture) * (1 + 0.14 * windSpeed) * smoothStep((temperature - 273) / 28);
  return Math.max(Math.min(1 + 9.5 * spread, 6.4), 1);
}
