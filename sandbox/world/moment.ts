import { getRelease, type Release } from './airmass';
import { getSky, type Sky } from './flow';
import { hourMs } from './systems';

/** What is the same everywhere at one instant. */
export interface Moment {
  ts: number;
  sky: Sky;
  release: Release;
  /** Hours since midnight UTC. */
  hour: number;
  /** Days since the epoch, to let patterns change slowly. */
  days: number;
  sinDeclination: number;
  cosDeclination: number;
}

const moments = new Map<number, Moment>();

export function getMoment(ts: number): Moment {
  let moment = moments.get(ts);
  if (!moment) {
    const days = ts / hourMs / 24;
    const declination =
      -0.4091 * Math.cos((2 * Math.PI * (ts - Date.UTC(2020, 11, 21, 10))) / (365.2425 * 24 * hourMs));
    moment = {
      ts,
      sky: getSky(ts),
      release: getRelease(ts),
      hour: (days - Math.floor(days)) * 24,
      days,
      sinDeclination: Math.sin(declination),
      cosDeclination: Math.cos(declination),
    };
    if (moments.size > 600) moments.clear();
    moments.set(ts, moment);
  }
  return moment;
}

/** Sine of the sun's height above the horizon; negative at night. */
export function sunHeight(moment: Moment, sinLat: number, cosLat: number, lon: number): number {
  const hourAngle = ((moment.hour - 12) * 15 + lon) * (Math.PI / 180);
  return sinLat * moment.sinDeclination + cosLat * moment.cosDeclination * Math.cos(hourAngle);
}

/** From -1 before sunrise to 1 in the early afternoon, as air near the ground warms and cools. */
export function dayWarmth(moment: Moment, lon: number): number {
  const angle = ((moment.hour + lon / 15 - 14.6) * Math.PI) / 12;
  return Math.cos(angle) * 0.85 + Math.cos(2 * angle) * 0.15;
}
