import type { Air } from './air';
import { lengthOf, smoothStep } from '../curves';
import type { Ground } from '../ground';
import { getLevel, levelIdents, type Level } from '../levels';
import type { Moisture } from './moisture';
import type { Moment } from '../moment';
import { kelvin, readTemperature } from './temperatures';

/** The levels of a range such as `850h-300h`, or nothing if it is none. */
export function readLevelRange(range: string): Level[] | undefined {
  const [lower, upper] = range.split('-').map((ident) => levelIdents.findIndex((known) => known === ident));
  if (lower === undefined || upper === undefined || lower < 0 || upper < lower) return undefined;
  return levelIdents.slice(lower, upper + 1).map((ident) => getLevel(ident)!);
}

/** Turbulence in clear air from 0 to 100, the worst of the levels. */
export function readTurbulence(air: Air, ground: Ground, levels: Level[]): number {
  const jet = lengthOf(air.jetEast, air.jetNorth);
  const front = lengthOf(air.warmthEast, air.warmthNorth) * 100;
  // The ground sends waves up behind ridges that stand across the wind.
  const ridge = Math.abs(air.jetEast * ground.slopeEast + air.jetNorth * ground.slopeNorth);
  let worst = 0;
  for (const level of levels) {
    const shear = Math.max(jet * level.fromJet - 33, 0) * (0.65 + 0.5 * air.veils + 0.35 * air.cells) * 0.95;
    const waves =
      Math.min(ridge * 0.055, 46) *
      smoothStep((level.height - ground.elevation) / 1500) *
      (0.7 + 0.5 * air.cells);
    const mixing = 3.2 * front * (1 - level.fromJet) * (0.8 + 0.5 * air.specks);
    worst = Math.max(worst, shear + waves + mixing);
  }
  return Math.max(Math.min(worst, 100), 0);
}

/** Danger of icing in %, the worst of the levels: cloud water between 0 and -20 °C. */
export function readIcing(
  air: Air,
  ground: Ground,
  moment: Moment,
  moisture: Moisture,
  levels: Level[],
): number {
  let worst = 0;
  for (const level of levels) {
    if (level.height < ground.elevation) continue;
    const celsius = readTemperature(air, ground, moment, level) - kelvin;
    if (celsius > 0.5 || celsius < -22) continue;
    const cover = level.pressure > 780 ? moisture.lowClouds : moisture.middleClouds;
    const window = celsius > -7 ? smoothStep((0.5 - celsius) / 5) : smoothStep((celsius + 22) / 15);
    worst = Math.max(worst, cover * window * (27 + 16 * Math.min(moisture.rain, 1.2) + 15 * air.cells));
  }
  return Math.min(worst, 100);
}

/** Height in m above the ground where clouds begin, or nothing under a clear sky. */
export function cloudBase(moisture: Moisture, ground: Ground): number | undefined {
  const spread = Math.max(moisture.temperature - moisture.dewPoint, 0);
  if (moisture.fog > 0.5) return 30;
  if (moisture.lowClouds > 0.3)
    return Math.min(60 + 122 * spread, 2600) * (1 - 0.35 * Math.min(moisture.rain / 2, 1));
  if (moisture.middleClouds > 0.35) return Math.max(3000 + 90 * spread - 0.5 * ground.elevation, 1500);
  if (moisture.highClouds > 0.4) return Math.max(7600 - ground.elevation, 3000);
  return undefined;
}

/** The height in m that no cloud rises much above. */
export const cloudCeiling = (air: Air): number => 15_800 - 7200 * air.sinLat * air.sinLat + 100 * air.warmth;

/** Height in m above the sea where clouds end, or nothing under a clear sky. */
export function cloudTop(air: Air, moisture: Moisture, ground: Ground): number | undefined {
  const ceiling = cloudCeiling(air);
  if (moisture.showers > 0.3) return ceiling * Math.min(0.72 + 0.2 * moisture.showers ** 0.4, 1.02);
  if (moisture.highClouds > 0.3) return ceiling * (0.7 + 0.2 * moisture.highClouds);
  if (moisture.middleClouds > 0.3) return 3600 + 3200 * moisture.middleClouds;
  if (moisture.lowClouds > 0.3) return ground.elevation + 900 + 1500 * moisture.lowClouds;
  return undefined;
}

/** How far one sees, in m. */
export function visibility(moisture: Moisture, humidity: number): number {
  const haze = 42_000 * (1 - 0.72 * smoothStep((humidity - 0.55) / 0.45));
  const falling = 1 / (1 + (moisture.rain * (moisture.snow > 0.5 ? 5.5 : 0.75)) ** 0.9);
  return Math.max(haze * falling * (1 - 0.985 * moisture.fog), 60);
}

/** Height in m above the ground up to which the sun's heat lifts the air by day. */
export function thermalHeight(air: Air, ground: Ground, moisture: Moisture): number {
  const heat = Math.max(air.sun, 0) ** 0.8 * Math.max(0.25 + 0.75 * air.day, 0);
  const clear = 1 - 0.8 * moisture.middleClouds - 0.45 * moisture.lowClouds;
  const spread = Math.max(moisture.temperature - moisture.dewPoint, 0);
  return (
    ground.land * heat * Math.max(clear, 0) * Math.min(400 + 165 * spread, 5200) * (1 + 0.18 * air.cells)
  );
}
