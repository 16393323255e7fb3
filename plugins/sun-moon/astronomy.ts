import { Ecliptic, Equatorial } from 'astronomia/coord';
import { deltaT } from 'astronomia/deltat';
import { phaseAngle3 } from 'astronomia/moonillum';
import { position as locateMoon } from 'astronomia/moonposition';
import { approxNutation, meanObliquity } from 'astronomia/nutation';
import { mean as meanSiderealTime } from 'astronomia/sidereal';
import { apparentEquatorial } from 'astronomia/solar';

interface Place {
  lat: number;
  lon: number;
}

export type Body = 'sun' | 'moon';

/** Degrees; the azimuth runs clockwise from north. */
export interface CelestialPosition {
  altitude: number;
  azimuth: number;
}

export type Stage = `${Body}${'rise' | 'set'}`;

/** What does not happen on the day is missing. */
export type CelestialEvents = Partial<Record<Stage, CelestialPosition & { time: number }>>;

export interface MoonPhase {
  /** The lit share of the disc. */
  fraction: number;
  /** The age as a share of the month: 0.5 is full. */
  phase: number;
}

const hourMs = 3_600_000;
export const dayMs = 24 * hourMs;

/** The altitude of a body's centre when its upper edge is seen on the horizon. */
export const horizons: Record<Body, number> = { sun: -0.8333, moon: 0.125 };

const radians = Math.PI / 180;
const synodicDays = 29.53058770576;
/** The first mean new moon of 2000. */
const newMoonDay = 2451550.09766;

const modulo = (value: number, base: number) => ((value % base) + base) % base;
const toJulianDay = (ts: number) => ts / dayMs + 2440587.5;
const toEphemerisDay = (ts: number) => toJulianDay(ts) + deltaT(1970 + ts / dayMs / 365.2425) / 86_400;

function computeEquatorial(body: Body, ts: number): Equatorial {
  const day = toEphemerisDay(ts);
  if (body === 'sun') {
    const { ra, dec } = apparentEquatorial(day);
    return new Equatorial(ra, dec);
  }
  const { lon, lat } = locateMoon(day);
  const [inLongitude, inObliquity] = approxNutation(day);
  return new Ecliptic(lon + inLongitude!, lat).toEquatorial(meanObliquity(day) + inObliquity!);
}

/** By full hour. A drag changes only the place, which these don't depend on. */
const knownHours = { sun: new Map<number, Equatorial>(), moon: new Map<number, Equatorial>() };

function findAtHour(body: Body, hour: number): Equatorial {
  const known = knownHours[body];
  if (known.size > 500) known.clear();
  if (!known.has(hour)) known.set(hour, computeEquatorial(body, hour * hourMs));
  return known.get(hour)!;
}

/** Within an hour even the moon moves in a straight line among the stars. */
function findEquatorial(body: Body, ts: number): Equatorial {
  const hour = Math.floor(ts / hourMs);
  const [from, to, share] = [findAtHour(body, hour), findAtHour(body, hour + 1), ts / hourMs - hour];
  const eastwards = modulo(to.ra - from.ra, 2 * Math.PI);
  return new Equatorial(from.ra + eastwards * share, from.dec + (to.dec - from.dec) * share);
}

function locate(body: Body, ts: number, { lat, lon }: Place): CelestialPosition {
  // The library counts longitudes to the west, and azimuths from the south.
  const observer = { lat: lat * radians, lon: -lon * radians };
  const { az, alt } = findEquatorial(body, ts).toHorizontal(observer, meanSiderealTime(toJulianDay(ts)));
  return { altitude: alt / radians, azimuth: modulo(az / radians + 180, 360) };
}

/** To a tenth of a degree. */
export function findPosition(body: Body, ts: number, place: Place): CelestialPosition {
  const { altitude, azimuth } = locate(body, ts, place);
  return { altitude: Math.round(altitude * 10) / 10, azimuth: Math.round(azimuth * 10) / 10 };
}

export const localDayStart = (ts: number, offsetHours: number): number =>
  ts - modulo(ts + offsetHours * hourMs, dayMs);

/** As an ISO date. */
export const localNoon = (ts: number, offsetHours: number): string =>
  new Date(localDayStart(ts, offsetHours) + dayMs / 2).toISOString();

/**
 * The sun's highest and lowest moments from the day before to the day after, whatever the zone's offset. Between two
 * of them it crosses the horizon once at most, so that even a day of a few minutes is found.
 */
function listSunTurns(noon: number, { lon }: Place): number[] {
  const siderealTurns = meanSiderealTime(toJulianDay(noon)) / 86_400;
  const hourTurns = siderealTurns + (lon - findEquatorial('sun', noon).ra / radians) / 360;
  const transit = noon - (hourTurns - Math.round(hourTurns)) * dayMs;
  return [-1, -0.5, 0, 0.5, 1].map((days) => transit + days * dayMs);
}

/** The first rise and the first set within the day; `moments` cover it, with one crossing at most between two. */
function findCrossings(body: Body, start: number, moments: number[], place: Place): CelestialEvents {
  const isUp = (ts: number) => locate(body, ts, place).altitude >= horizons[body];
  const states = moments.map(isUp);
  const events: CelestialEvents = {};
  for (let i = 1; i < moments.length; i++) {
    const stage: Stage = `${body}${states[i] ? 'rise' : 'set'}`;
    if (states[i] === states[i - 1] || events[stage]) continue;
    let [before, time] = [moments[i - 1]!, moments[i]!];
    while (time - before > 1000) {
      const middle = Math.round((before + time) / 2);
      if (isUp(middle) === states[i]) time = middle;
      else before = middle;
    }
    if (time >= start && time < start + dayMs) events[stage] = { time, ...findPosition(body, time, place) };
  }
  return events;
}

/** The events of the place's own day that holds `ts`. */
export function celestialEvents(ts: number, place: Place, offsetHours: number): CelestialEvents {
  const start = localDayStart(ts, offsetHours);
  const hours = Array.from({ length: 25 }, (_, hour) => start + hour * hourMs);
  return {
    ...findCrossings('sun', start, listSunTurns(start + dayMs / 2, place), place),
    ...findCrossings('moon', start, hours, place),
  };
}

export function moonPhase(ts: number): MoonPhase {
  const day = toEphemerisDay(ts);
  return {
    fraction: (1 + Math.cos(phaseAngle3(day))) / 2,
    phase: modulo(day - newMoonDay, synodicDays) / synodicDays,
  };
}

const phaseNames = [
  'NEW',
  'WAXING_CRESCENT',
  'FIRST_QUARTER',
  'WAXING_GIBBOUS',
  'FULL',
  'WANING_GIBBOUS',
  'LAST_QUARTER',
  'WANING_CRESCENT',
] as const;

/** New moon, full moon and the quarters last from a day before to a day after their moment. */
export function getPhaseName(phase: number): (typeof phaseNames)[number] {
  const quarter = Math.round(phase * 4);
  const days = (phase - quarter / 4) * synodicDays;
  return phaseNames[modulo(2 * quarter + (Math.abs(days) > 1 ? Math.sign(days) : 0), 8)]!;
}
