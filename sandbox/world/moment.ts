import { getRelease, type Release } from './atmosphere/airmass';
import { getSky, type Sky } from './atmosphere/flow';
import { locateSun } from './sun';
import { hourMs } from './atmosphere/systems';

/** What is the same everywhere at one instant. */
export interface Moment {
  ts: number;
  sky: Sky;
  release: Release;
  /** Hours since midnight UTC. */
  hour: number;
  /** Days since the epoch, to let patterns change slowly. */
  days: number;
  /** How many hours the sun stands ahead of a clock that runs evenly. */
  sunLead: number;
  sinDeclination: number;
  cosDeclination: number;
}

const moments = new Map<string, Moment>();

/** `hasteMs` lets the weather run ahead of the sun, as forecasts of imperfect models do. */
export function getMoment(ts: number, hasteMs = 0): Moment {
  const key = `${ts}/${hasteMs}`;
  let moment = moments.get(key);
  if (!moment) {
    const days = ts / hourMs / 24;
    const { declination, lead } = locateSun(ts);
    moment = {
      ts,
      sky: getSky(ts + hasteMs),
      release: getRelease(ts + hasteMs),
      hour: (days - Math.floor(days)) * 24,
      days,
      sunLead: lead,
      sinDeclination: Math.sin(declination),
      cosDeclination: Math.cos(declination),
    };
    if (moments.size > 600) moments.clear();
    moments.set(key, moment);
  }
  return moment;
}
