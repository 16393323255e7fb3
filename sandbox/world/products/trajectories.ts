/*
 * Follows the air from one place through the wind field, giving a separate path for each level.
 * followWind asks weatherAt for the wind and lets drift move the place, step by step, until the
 * time is over or the model's area ends. The place itself stays unrounded between steps, so the
 * rounding of path points does not add up.
 */
import { round } from './forecastColumns';
import type { LevelIdent } from '../levels';
import { getModel, isInArea } from '../models';
import { hourMs } from '../atmosphere/systems';
import { weatherAt } from '../weatherAt';

interface Place {
  lat: number;
  lon: number;
}

const metresPerDegree = 111_195;
const stepMs = 10 * 60_000;
const stepsPerPoint = 3;

/**
 * Results lie from -180 up to but not including 180: 190 becomes -170, and 180 becomes -180. The
 * second remainder is for sums below zero, which `%` leaves negative.
 */
export const wrapLongitude = (lon: number): number => ((((lon + 180) % 360) + 360) % 360) - 180;

/** Where a wind carries a thing in a short time. */
export function drift(
  { lat, lon }: Place,
  wind: { windEast: number; windNorth: number },
  seconds: number,
): Place {
  // Degrees of latitude for each m/s of wind: 10 m/s over 600 s are 6000 m, about 0.054 degrees.
  const degrees = seconds / metresPerDegree;
  return {
    lat: Math.min(Math.max(lat + wind.windNorth * degrees, -89.9), 89.9),
    lon: wrapLongitude(lon + (wind.windEast * degrees) / Math.cos((lat * Math.PI) / 180)),
  };
}

export interface TrajectoryOrder extends Place {
  model: { directory: string; refTs: number };
  levels: LevelIdent[];
  startTs: number;
  hours: number;
}

/** The way of the air at each level, as far as the model's area and run reach. */
export function followWind({ lat, lon, model, levels, startTs, hours }: TrajectoryOrder) {
  const known = getModel(model.directory)!;
  const endTs = Math.min(startTs + hours * hourMs, model.refTs + known.steps.at(-1)![2] * hourMs);
  return levels.map((level) => {
    let [place, ts, distance] = [{ lat, lon }, startTs, 0];
    const path: [lat: number, lon: number, ts: number, metres: number][] = [[lat, lon, ts, 0]];
    const addPoint = () => path.push([round(place.lat, 4), round(place.lon, 4), ts, Math.round(distance)]);
    for (let step = 1; ts < endTs; step++) {
      const ms = Math.min(stepMs, endTs - ts);
      // The wind at the start only carries the air for half the step (`ms / 2000` is half of it in
      // seconds). The wind found there, at half time, then moves it over the whole step from
      // `place`, which follows curved winds better.
      const halfway = drift(place, weatherAt({ ...place, ts, level, model }), ms / 2000);
      const wind = weatherAt({ ...halfway, ts: ts + ms / 2, level, model });
      const next = drift(place, wind, ms / 1000);
      if (!isInArea(known, next.lat, next.lon)) break;
      [place, ts, distance] = [next, ts + ms, distance + (wind.windSpeed * ms) / 1000];
      if (step % stepsPerPoint === 0) addPoint();
    }
    // Adds the end of the way when it falls between two regular points, which are 30 minutes
    // apart.
    if (ts > path.at(-1)![2]) addPoint();
    const avgSpeed = ts > startTs ? round(distance / ((ts - startTs) / 1000), 2) : 0;
    return { level, path, distance: Math.round(distance), avgSpeed };
  });
}
