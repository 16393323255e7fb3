import { flowFieldCount, getSky, kmPerDegree, readCyclones, readFlow, type CycloneFlow } from './flow';
import { hourMs } from './systems';
import { worldMemory, steeringCount, steeringLength } from '../worldMemory';

const radians = Math.PI / 180;

// Winds that carry air along, on a grid of two degrees for every four hours.
const stepHours = 4;
const gridDegrees = 2;
const gridWidth = 360 / gridDegrees;
const gridHeight = 180 / gridDegrees + 1;
const flow = new Float32Array(flowFieldCount);
const cyclone: CycloneFlow = { east: 0, north: 0, pressure: 0, near: 0, spiral: 0 };

interface Steering {
  /** Degrees per hour towards east and north at each point; not a number until a path first needs the point. */
  speeds: Float32Array;
  midTs: number;
}
const steerings = new Map<number, Steering>();

const findMidTs = (step: number) => (step + 0.5) * stepHours * hourMs;

function getSteering(step: number): Steering {
  let steering = steerings.get(step);
  if (!steering) {
    if (steerings.size > 400) steerings.clear();
    const { steeringSteps, steerings: shared } = worldMemory;
    const place = step % steeringCount;
    const midTs = findMidTs(step);
    if (Atomics.load(steeringSteps, place) === step) {
      const speeds = shared.subarray(place * steeringLength, (place + 1) * steeringLength);
      steering = { speeds, midTs };
    } else steering = { speeds: new Float32Array(steeringLength).fill(NaN), midTs };
    steerings.set(step, steering);
  }
  return steering;
}

/** Works out the winds around an instant for all workers, before paths need them. */
export function prepareSteering(ts: number) {
  const step = Math.floor(ts / hourMs / stepHours);
  const { steeringSteps, steerings: shared } = worldMemory;
  const place = step % steeringCount;
  // Winds of another month stay: a worker may be reading them.
  if (Atomics.load(steeringSteps, place) !== 0) return;
  const steering = { speeds: new Float32Array(steeringLength), midTs: findMidTs(step) };
  for (let row = 0; row < gridHeight; row++) {
    for (let column = 0; column < gridWidth; column++) fillSteering(steering, row, column);
  }
  shared.set(steering.speeds, place * steeringLength);
  Atomics.store(steeringSteps, place, step);
  steerings.delete(step);
}

function fillSteering({ speeds, midTs }: Steering, row: number, column: number) {
  const lat = row * gridDegrees - 90;
  const sky = getSky(midTs);
  const lon = column * gridDegrees - 180;
  const sinLat = Math.sin(lat * radians);
  const cosLat = Math.cos(lat * radians);
  const sinLon = Math.sin(lon * radians);
  const cosLon = Math.cos(lon * radians);
  readFlow(sky, lat, sinLat, cosLat, lon, sinLon, cosLon, flow, 0);
  const [, pressureEast, pressureNorth, jetEast, jetNorth] = flow as unknown as number[];
  readCyclones(sky, lat, lon, cyclone);
  const coriolis = 1.458e-4 * sinLat;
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
  const x = cosLat * cosLon;
  const y = cosLat * sinLon;
  const z = sinLat;
  const drift = midTs / hourMs / 13;
  east += 3 * Math.sin(19 * x + 11 * z + drift) + 2.5 * Math.sin(17 * y - 23 * z - 0.7 * drift);
  north += 3 * Math.sin(21 * y + 9 * x - 0.9 * drift) + 2.5 * Math.sin(25 * z - 13 * x + 0.6 * drift);
  const degreesPerHour = 3.6 / kmPerDegree;
  const at = (row * gridWidth + column) * 2;
  speeds[at] = (east * degreesPerHour) / Math.max(cosLat, 0.08);
  speeds[at + 1] = north * degreesPerHour;
}

/** Points that are traced together: where they are, and the winds there in degrees per hour. */
const longestRow = 2048;
const atLat = new Float64Array(longestRow);
const atLon = new Float64Array(longestRow);
const halfLat = new Float64Array(longestRow);
const halfLon = new Float64Array(longestRow);
const speedEast = new Float64Array(longestRow);
const speedNorth = new Float64Array(longestRow);

/** Reads the winds at a row of places; longitudes may lie up to a turn off. */
function readSteering(steering: Steering, lats: Float64Array, lons: Float64Array, count: number) {
  const { speeds } = steering;
  for (let i = 0; i < count; i++) {
    const y = (lats[i]! + 90) / gridDegrees;
    const x = (lons[i]! + 180) / gridDegrees + gridWidth;
    const row = Math.min(y | 0, gridHeight - 2);
    const turned = x | 0;
    const column =
      turned >= 2 * gridWidth ? turned - 2 * gridWidth : turned >= gridWidth ? turned - gridWidth : turned;
    const next = column + 1 === gridWidth ? 0 : column + 1;
    const up = y - row;
    const right = x - turned;
    const a = (row * gridWidth + column) * 2;
    const b = (row * gridWidth + next) * 2;
    const c = a + gridWidth * 2;
    const d = b + gridWidth * 2;
    let south = speeds[a]! + (speeds[b]! - speeds[a]!) * right;
    let north = speeds[c]! + (speeds[d]! - speeds[c]!) * right;
    // A sum with a missing number is none itself.
    if (south + north !== south + north) {
      if (Number.isNaN(speeds[a]!)) fillSteering(steering, row, column);
      if (Number.isNaN(speeds[b]!)) fillSteering(steering, row, next);
      if (Number.isNaN(speeds[c]!)) fillSteering(steering, row + 1, column);
      if (Number.isNaN(speeds[d]!)) fillSteering(steering, row + 1, next);
      south = speeds[a]! + (speeds[b]! - speeds[a]!) * right;
      north = speeds[c]! + (speeds[d]! - speeds[c]!) * right;
    }
    const south2 = speeds[a + 1]! + (speeds[b + 1]! - speeds[a + 1]!) * right;
    const north2 = speeds[c + 1]! + (speeds[d + 1]! - speeds[c + 1]!) * right;
    speedEast[i] = south + (north - south) * up;
    speedNorth[i] = south2 + (north2 - south2) * up;
  }
}

/** Moves places with the winds of a step for some hours, or back for negative ones. Longitudes are not wrapped. */
function moveAlong(steering: Steering, hours: number, lats: Float64Array, lons: Float64Array, count: number) {
  readSteering(steering, lats, lons, count);
  // Half-way the wind is about the mean of the step.
  for (let i = 0; i < count; i++) {
    halfLat[i] = Math.min(Math.max(lats[i]! + (speedNorth[i]! * hours) / 2, -89.5), 89.5);
    halfLon[i] = lons[i]! + (speedEast[i]! * hours) / 2;
  }
  readSteering(steering, halfLat, halfLon, count);
  for (let i = 0; i < count; i++) {
    lats[i] = Math.min(Math.max(lats[i]! + speedNorth[i]! * hours, -89.5), 89.5);
    lons[i]! += speedEast[i]! * hours;
  }
}

/** Lets places drift with the winds from one instant to another, earlier or later one. */
export function carryPlaces(fromTs: number, toTs: number, lats: Float64Array, lons: Float64Array) {
  const stepMs = stepHours * hourMs;
  const isBack = toTs < fromTs;
  for (let ts = fromTs; ts !== toTs;) {
    const step = isBack ? Math.ceil(ts / stepMs) - 1 : Math.floor(ts / stepMs);
    const nextTs = isBack ? Math.max(step * stepMs, toTs) : Math.min((step + 1) * stepMs, toTs);
    for (let first = 0; first < lats.length; first += longestRow) {
      const count = Math.min(lats.length - first, longestRow);
      moveAlong(getSteering(step), (nextTs - ts) / hourMs, lats.subarray(first), lons.subarray(first), count);
    }
    ts = nextTs;
  }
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
const airmassTemperature = (sinLat: number): number => {
  const square = sinLat * sinLat;
  return 301 - 34 * square - 22 * square * square;
};

/** What `traceAir` writes for each place of a row: how much warmer the air is than its latitude's, then both origins as unit vectors. */
export const airFieldCount = 7;

const stepsPerDegree = 2;
const sines = Float64Array.from({ length: 360 * stepsPerDegree + 1 }, (_, i) =>
  Math.sin((i / stepsPerDegree - 180) * radians),
);
const cosines = Float64Array.from({ length: sines.length }, (_, i) =>
  Math.cos((i / stepsPerDegree - 180) * radians),
);

/** Sines from a table and the first terms of a series: good to ten digits, and several times as fast as `Math`. */
function writeUnitVector(lat: number, lon: number, out: Float32Array, at: number) {
  const row = (lat * stepsPerDegree + 180 * stepsPerDegree + 0.5) | 0;
  const up = (lat - row / stepsPerDegree + 180) * radians;
  const upSine = up - (up * up * up) / 6;
  const upCosine = 1 - (up * up) / 2;
  const cosLat = cosines[row]! * upCosine - sines[row]! * upSine;
  const column = (lon * stepsPerDegree + 180 * stepsPerDegree + 0.5) | 0;
  const on = (lon - column / stepsPerDegree + 180) * radians;
  const onSine = on - (on * on * on) / 6;
  const onCosine = 1 - (on * on) / 2;
  out[at] = cosLat * (cosines[column]! * onCosine - sines[column]! * onSine);
  out[at + 1] = cosLat * (sines[column]! * onCosine + cosines[column]! * onSine);
  out[at + 2] = sines[row]! * upCosine + cosines[row]! * upSine;
}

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
  { release, steps, youngSteps }: AirPath,
  lat: number,
  sinLat: number,
  longitudes: Float64Array,
  out: Float32Array,
  at: number,
  stride: number,
) {
  const count = longitudes.length;
  atLat.fill(lat, 0, count);
  atLon.set(longitudes);
  for (let step = 0; step <= steps.length; step++) {
    if (step === youngSteps || step === steps.length) {
      let to = at + (step === youngSteps ? 1 : 4);
      for (let i = 0; i < count; i++, to += stride) writeUnitVector(atLat[i]!, atLon[i]!, out, to);
      if (step === steps.length) break;
    }
    const { steering, hours } = steps[step]!;
    moveAlong(steering, -hours, atLat, atLon, count);
    for (let i = 0; i < count; i++) {
      const lon = atLon[i]!;
      atLon[i] = lon < -180 ? lon + 360 : lon > 180 ? lon - 360 : lon;
    }
  }
  const usual = airmassTemperature(sinLat);
  for (let i = 0, to = at; i < count; i++, to += stride) {
    out[to] =
      release.young * airmassTemperature(out[to + 3]!) +
      release.old * airmassTemperature(out[to + 6]!) -
      usual;
  }
}
