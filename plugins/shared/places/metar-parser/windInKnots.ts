/*
 * Converts a decoded wind to knots and one direction for display. It prefers the speed as reported
 * over the rounded m/s, and the middle of a varying direction over the mean one.
 */
import type { MetarWind, WindUnit } from './DecodedMetar';

const unitsPerMps: Record<WindUnit, number> = { KT: 1.943844, KMH: 3.6, MPS: 1 };

export const floorTo2 = (value: number) => Math.floor(value * 100) / 100;

export const toMetresPerSecond = (speed: number, unit: WindUnit) => floorTo2(speed / unitsPerMps[unit]);

export interface WindInKnots {
  /** Degrees; -1 for a variable wind. */
  dir: number;
  speedKt: number;
}

export function windInKnots(wind: MetarWind): WindInKnots | undefined {
  if (wind.calm) return { dir: 0, speedKt: 0 };
  const { speed, measure, deviation, dir } = wind;
  // Through whole metres per second, 20 kt would come back as 19.
  const speedMps = speed !== undefined && measure ? speed / unitsPerMps[measure] : wind.speedMPS;
  const speedKt = Math.round(speedMps * unitsPerMps.KT);
  if (deviation) {
    // Adding 360 carries the sector across north: from 350° to 30° is 40° wide, with its middle at
    // 370, so 10°.
    const width = (deviation.to - deviation.from + 360) % 360;
    return { dir: Math.round(deviation.from + width / 2) % 360, speedKt };
  }
  if (dir === 'VRB' || wind.variable) return { dir: -1, speedKt };
  return typeof dir === 'number' ? { dir, speedKt } : undefined;
}
