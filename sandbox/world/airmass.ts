import { flowFieldCount, getSky, kmPerDegree, readCyclones, readFlow, type CycloneFlow } from './flow';
import { hourMs } from './systems';

const radians = Math.PI / 180;

// Winds that carry air along, on a grid of two degrees for every four hours.
const stepHours = 4;
const gridDegrees = 2;
const gridWidth = 360 / gridDegrees;
const gridHeight = 180 / gridDegrees + 1;
const flow = new Float64Array(flowFieldCount);
const cyclone: CycloneFlow = { east: 0, north: 0, pressure: 0, near: 0, spiral: 0 };

interface Steering {
  /** Degrees per hour towards east and north at each point; not a number until a path first needs the point. */
  speeds: Float32Array;
  midTs: number;
}
const steerings = new Map<number, Steering>();

function getSteering(step: number): Steering {
  let steering = steerings.get(step);
  if (!steering) {
    if (steerings.size > 400) steerings.clear();
    steering = {
      speeds: new Float32Array(gridWidth * gridHeight * 2).fill(NaN),
      midTs: (step + 0.5) * stepHours * hourMs,
    };
    steerings.set(step, steering);
  }
  return steering;
}

function fillSteering({ speeds, midTs }: Steering, row: number, column: number) {
  const lat = row * gridDegrees - 90;
  const sky = getSky(midTs);
  const lon = column * gridDegrees - 180;
  readFlow(sky, lat, lon, flow, 0);
  const [, pressureEast, pressureNorth, jetEast, jetNorth] = flow as unknown as number[];
  readCyclones(sky, lat, lon, cyclone);
  const coriolis = 1.458e-4 * Math.sin(lat * radians);
  // Near the equator air rises where it meets; at one height it would pile up in a line.
  const drag = 3e-5 + 4e-5 * Math.exp(-((lat / 9) ** 2));
  // hPa per km are 0.1 Pa per m; divided by the density of air.
  const scale = 0.083 / (coriolis * coriolis + drag * drag);
  let east = -scale * (drag * pressureEast! + coriolis * pressureNorth!);
  let north = scale * (coriolis * pressureEast! - drag * pressureNorth!);
  const calm = 1 / Math.sqrt(1 + (east * east + north * north) / 900);
  east = east * calm + 0.22 * jetEast! + 0.5 * cyclone.east;
  north = north * calm + 0.22 * jetNorth! + 0.5 * cyclone.north;
  // Small unrest keeps fronts from being drawn out into straight lines.
  const cosLat = Math.cos(lat * radians);
  const x = cosLat * Math.cos(lon * radians);
  const y = cosLat * Math.sin(lon * radians);
  const z = Math.sin(lat * radians);
  const drift = midTs / hourMs / 13;
  east += 3 * Math.sin(19 * x + 11 * z + drift) + 2.5 * Math.sin(17 * y - 23 * z - 0.7 * drift);
  north += 3 * Math.sin(21 * y + 9 * x - 0.9 * drift) + 2.5 * Math.sin(25 * z - 13 * x + 0.6 * drift);
  const degreesPerHour = 3.6 / kmPerDegree;
  const at = (row * gridWidth + column) * 2;
  speeds[at] = (east * degreesPerHour) / Math.max(cosLat, 0.08);
  speeds[at + 1] = north * degreesPerHour;
}

/** Degrees per hour towards east and north, as `readSteering` found them. */
const speed = new Float64Array(2);

function readSteering(steering: Steering, lat: number, lon: number) {
  const y = (lat + 90) / gridDegrees;
  const x = (lon + 180) / gridDegrees + gridWidth;
  const row = Math.min(y | 0, gridHeight - 2);
  const column = (x | 0) % gridWidth;
  const next = column + 1 === gridWidth ? 0 : column + 1;
  const up = y - row;
  const right = x - (x | 0);
  const { speeds } = steering;
  const a = (row * gridWidth + column) * 2;
  const b = (row * gridWidth + next) * 2;
  const c = a + gridWidth * 2;
  const d = b + gridWidth * 2;
  // A sum with a missing number is none itself.
  const sum = speeds[a]! + speeds[b]! + speeds[c]! + speeds[d]!;
  if (sum !== sum) {
    if (Number.isNaN(speeds[a]!)) fillSteering(steering, row, column);
    if (Number.isNaN(speeds[b]!)) fillSteering(steering, row, next);
    if (Number.isNaN(speeds[c]!)) fillSteering(steering, row + 1, column);
    if (Number.isNaN(speeds[d]!)) fillSteering(steering, row + 1, next);
  }
  const south = speeds[a]! + (speeds[b]! - speeds[a]!) * right;
  const north = speeds[c]! + (speeds[d]! - speeds[c]!) * right;
  speed[0] = south + (north - south) * up;
  const south2 = speeds[a + 1]! + (speeds[b + 1]! - speeds[a + 1]!) * right;
  const north2 = speeds[c + 1]! + (speeds[d + 1]! - speeds[c + 1]!) * right;
  speed[1] = south2 + (north2 - south2) * up;
}

/**
 * Air keeps the patterns it had at two instants, `releaseHours` apart, drawn out by the winds since then. The
 * younger set grows in while the older one fades, so that patterns move with the wind without ever jumping.
 */
const releaseHours = 24;

export interface Release {
  /** Strength of the younger and the older patterns; they add up to 1. */
  young: number;
  old: number;
  /** Numbers the younger release; the older one is the number before. */
  order: number;
}

export function getRelease(ts: number): Release {
  const days = ts / hourMs / releaseHours;
  const order = Math.floor(days);
  return { young: days - order, old: 1 - days + order, order };
}

/** Temperature that air takes on at a latitude, in K, without ground, season and hour. */
export const airmassTemperature = (sinLat: number): number => {
  const square = sinLat * sinLat;
  return 301 - 34 * square - 22 * square * square;
};

/** What `traceAir` writes: how much warmer the air is than its latitude's, then both origins as unit vectors. */
export const airFieldCount = 7;

/** The way back from an instant to the last two releases. */
export interface AirPath {
  release: Release;
  steps: { steering: Steering; hours: number }[];
  /** How many of the steps lead to the younger release. */
  youngSteps: number;
}

export function planAirPath(ts: number): AirPath {
  const release = getRelease(ts);
  const first = Math.ceil(ts / hourMs / stepHours) - 1;
  const stepsPerRelease = releaseHours / stepHours;
  const last = (release.order - 1) * stepsPerRelease;
  const steps = Array.from({ length: first - last + 1 }, (_, i) => ({
    steering: getSteering(first - i),
    hours: i ? stepHours : ts / hourMs - first * stepHours,
  }));
  return { release, steps, youngSteps: steps.length - stepsPerRelease };
}

export function traceAir(
  path: AirPath,
  lat: number,
  lon: number,
  out: Float64Array | Float32Array,
  at: number,
) {
  const { release, steps, youngSteps } = path;
  let y = lat;
  let x = lon;
  for (let i = 0; i <= steps.length; i++) {
    if (i === youngSteps || i === steps.length) {
      const origin = at + (i === youngSteps ? 1 : 4);
      const cosLat = Math.cos(y * radians);
      out[origin] = cosLat * Math.cos(x * radians);
      out[origin + 1] = cosLat * Math.sin(x * radians);
      out[origin + 2] = Math.sin(y * radians);
      if (i === steps.length) break;
    }
    const { steering, hours } = steps[i]!;
    readSteering(steering, y, x);
    // Half-way back the wind is about the mean of the step.
    const halfLat = Math.min(Math.max(y - (speed[1]! * hours) / 2, -89.5), 89.5);
    readSteering(steering, halfLat, x - (speed[0]! * hours) / 2);
    y = Math.min(Math.max(y - speed[1]! * hours, -89.5), 89.5);
    x -= speed[0]! * hours;
    if (x < -180) x += 360;
    else if (x > 180) x -= 360;
  }
  out[at] =
    release.young * airmassTemperature(out[at + 3]!) +
    release.old * airmassTemperature(out[at + 6]!) -
    airmassTemperature(Math.sin(lat * radians));
}
