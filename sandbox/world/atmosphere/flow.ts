import { buildSeason, type Season } from './climate';
import { findNearSystems, findSystems, hourMs, northernWinter, type Systems } from './systems';

const radians = Math.PI / 180;
export const kmPerDegree = 111.2;
const tableStep = 0.25;

/** The large-scale state of the atmosphere at one instant. */
export interface Sky {
  ts: number;
  /** 1 in the middle of the northern winter, -1 in the middle of the northern summer. */
  winter: number;
  season: Season;
  systems: Systems;
  /** By latitude from the south pole in steps of a quarter degree: mean pressure in hPa and its slope per km. */
  pressure: Float64Array;
  pressureSlope: Float64Array;
  /**
   * By distance from the equator along the waves of the jet stream, a quarter degree a step, for the northern
   * and then the southern hemisphere: wind of the jets in m/s and how much lower they leave the heights, in m.
   */
  jet: [Float64Array, Float64Array];
  drop: [Float64Array, Float64Array];
  /** Sines and cosines of the phases of the planetary waves, three northern and three southern ones. */
  phaseSines: Float64Array;
  phaseCosines: Float64Array;
}

const bell = (value: number, centre: number, width: number) => Math.exp(-(((value - centre) / width) ** 2));

function buildJet(winter: number): [jet: Float64Array, drop: Float64Array] {
  const cold = (1 + winter) / 2;
  const jet = new Float64Array(130 / tableStep);
  const drop = new Float64Array(jet.length);
  const polarLat = 53 - 6 * cold;
  const subtropicalLat = 38 - 9 * cold;
  for (let i = 0; i < jet.length; i++) {
    const lat = i * tableStep;
    jet[i] =
      (26 + 20 * cold) * bell(lat, polarLat, 6) +
      (12 + 27 * cold) * bell(lat, subtropicalLat, 5.5) +
      9 * bell(lat, 45, 24) -
      9 * bell(lat, 6, 11);
    const coriolis = 1.458e-4 * Math.sin(Math.min(lat, 90) * radians);
    drop[i] = (drop[i - 1] ?? 0) + (coriolis * jet[i]! * tableStep * kmPerDegree * 1000) / 9.81;
  }
  return [jet, drop];
}

type Belts = Pick<Sky, 'winter' | 'season' | 'pressure' | 'pressureSlope' | 'jet' | 'drop'>;

function buildBelts(winter: number): Belts {
  const rows = 180 / tableStep + 1;
  const pressure = Float64Array.from({ length: rows }, (_, i) => {
    const lat = i * tableStep - 90;
    return (
      1012.5 -
      3 * bell(lat, 4 - 9 * winter, 10) +
      5 * bell(lat, 33 - 2 * winter, 11) +
      6 * bell(lat, -32 - 2 * winter, 10) -
      5 * bell(lat, 62, 10) -
      27 * bell(lat, -67, 13.5) -
      6 * bell(lat, -90, 14)
    );
  });
  const pressureSlope = pressure.map(
    (_, i) =>
      (pressure[Math.min(i + 1, rows - 1)]! - pressure[Math.max(i - 1, 0)]!) / (2 * tableStep * kmPerDegree),
  );
  const [northJet, northDrop] = buildJet(winter);
  const [southJet, southDrop] = buildJet(-winter * 0.5);
  return {
    winter,
    season: buildSeason(winter),
    pressure,
    pressureSlope,
    jet: [northJet, southJet],
    drop: [northDrop, southDrop],
  };
}

const beltsByWinter = new Map<number, Belts>();

function buildSky(ts: number): Sky {
  // The belts change with the season only; one set serves instants up to a few days apart.
  const winter = Math.round(northernWinter(ts) * 250) / 250;
  const belts = beltsByWinter.get(winter) ?? buildBelts(winter);
  beltsByWinter.set(winter, belts);
  const days = ts / (24 * hourMs);
  const phases = Float64Array.of(
    0.11 * days,
    0.31 * days + 1,
    0.55 * days + 2,
    0.09 * days + 3,
    0.35 * days + 4,
    0.6 * days + 5,
  );
  return {
    ...belts,
    ts,
    systems: findSystems(ts),
    phaseSines: phases.map(Math.sin),
    phaseCosines: phases.map(Math.cos),
  };
}

const skies = new Map<number, Sky>();

export function getSky(ts: number): Sky {
  let sky = skies.get(ts);
  if (!sky) {
    if (skies.size > 600) skies.clear();
    sky = buildSky(ts);
    skies.set(ts, sky);
  }
  return sky;
}

/**
 * `readFlow` writes, in this order: the pressure at sea level in hPa; its change per km towards east and north; the wind
 * of the jet streams at 250 hPa towards east and north in m/s; how many m lower that level lies than over the equator;
 * and the spin, 1 in the middle of a grown low and -1 in a high.
 */
export const flowFieldCount = 7;

/** Writes the large-scale flow at a place into `out` from `at` on. Callers know the sines and cosines of whole rows. */
export function readFlow(
  sky: Sky,
  lat: number,
  sinLat: number,
  cosLat: number,
  lon: number,
  sinLon: number,
  cosLon: number,
  out: Float32Array,
  at: number,
) {
  const x = cosLat * cosLon;
  const y = cosLat * sinLon;
  const z = sinLat;

  const { packed } = sky.systems;
  const near = findNearSystems(sky.systems, lat, lon);
  let pressure = 0;
  let spin = 0;
  let push = 0;
  let [gx, gy, gz, mx, my, mz] = [0, 0, 0, 0, 0, 0];
  for (let n = 0; n < near.length; n++) {
    const i = near[n]!;
    const cx = packed[i]!;
    const cy = packed[i + 1]!;
    const cz = packed[i + 2]!;
    const reach = packed[i + 3]!;
    const round = 2 - 2 * (x * cx + y * cy + z * cz);
    if (round >= reach) continue;
    const ax = packed[i + 7]!;
    const ay = packed[i + 8]!;
    const az = packed[i + 9]!;
    const off = x * ax + y * ay + z * az;
    const distance = round + off * off;
    if (distance >= reach) continue;
    const q = 1 - distance / reach;
    const q3 = q * q * q;
    const depth = packed[i + 4]!;
    pressure += depth * q3 * q;
    const slope = (8 * depth * q3) / reach;
    const dx = cx - off * ax;
    const dy = cy - off * ay;
    const dz = cz - off * az;
    gx += slope * dx;
    gy += slope * dy;
    gz += slope * dz;
    const systemPush = packed[i + 5]!;
    if (systemPush !== 0) {
      spin += packed[i + 6]! * q3;
      push += systemPush * q * q;
      const lean = (4 * systemPush * q) / reach;
      mx += lean * dx;
      my += lean * dy;
      mz += lean * dz;
    }
  }
  // Systems that meet must not add up to depths that no one has measured.
  const limit = pressure < 0 ? 62 : 46;
  const squash = 1 / Math.sqrt(1 + (pressure / limit) ** 2);
  const squashedSlope = squash * squash * squash;
  const perKm = (squashedSlope * radians) / kmPerDegree;
  // Sines and cosines of 2, 3, 5 and 7 times the longitude.
  const sin2 = 2 * sinLon * cosLon;
  const cos2 = cosLon * cosLon - sinLon * sinLon;
  const sin3 = sin2 * cosLon + cos2 * sinLon;
  const cos3 = cos2 * cosLon - sin2 * sinLon;
  const sin5 = sin3 * cos2 + cos3 * sin2;
  const cos5 = cos3 * cos2 - sin3 * sin2;
  const sin7 = sin5 * cos2 + cos5 * sin2;
  const cos7 = cos5 * cos2 - sin5 * sin2;
  const { phaseSines, phaseCosines } = sky;
  // The belts of pressure wave, too.
  const sinA = phaseSines[0]!;
  const cosA = phaseCosines[0]!;
  const sinB = phaseSines[1]!;
  const cosB = phaseCosines[1]!;
  const belt = cosLat * (2.6 * (sin2 * cosA - cos2 * sinA) + 1.7 * (sin5 * cosB - cos5 * sinB));
  const beltEast = 5.2 * (cos2 * cosA + sin2 * sinA) + 8.5 * (cos5 * cosB + sin5 * sinB);
  const row = Math.min(Math.max(lat + belt + 90, 0), 180) / tableStep;
  const rowIndex = Math.min(row | 0, sky.pressure.length - 2);
  const rowShare = row - rowIndex;
  const mean = sky.pressure[rowIndex]!;
  const slope = sky.pressureSlope[rowIndex]!;
  out[at] = mean + (sky.pressure[rowIndex + 1]! - mean) * rowShare + pressure * squash;
  const beltSlope = slope + (sky.pressureSlope[rowIndex + 1]! - slope) * rowShare;
  out[at + 1] = beltSlope * beltEast * radians + (gy * cosLon - gx * sinLon) * perKm;
  out[at + 2] = beltSlope + (gz * cosLat - (gx * cosLon + gy * sinLon) * sinLat) * perKm;
  out[at + 6] = spin;

  // The jet follows lines of equal distance from the equator, bent by planetary waves, lows and highs.
  const north = lat >= 0;
  const hemisphere = north ? 1 : -1;
  const wave = north ? 0 : 3;
  const envelope = cosLat * sinLat * sinLat * 2.6;
  const sin3p = phaseSines[wave]!;
  const cos3p = phaseCosines[wave]!;
  const sin5p = phaseSines[wave + 1]!;
  const cos5p = phaseCosines[wave + 1]!;
  const sin7p = phaseSines[wave + 2]!;
  const cos7p = phaseCosines[wave + 2]!;
  const waves =
    envelope *
    (5 * (sin3 * cos3p - cos3 * sin3p) +
      4 * (sin5 * cos5p - cos5 * sin5p) +
      2.2 * (sin7 * cos7p - cos7 * sin7p));
  const wavesEast =
    (envelope *
      (15 * (cos3 * cos3p + sin3 * sin3p) +
        20 * (cos5 * cos5p + sin5 * sin5p) +
        15.4 * (cos7 * cos7p + sin7 * sin7p))) /
    Math.max(cosLat, 0.1);
  const bentLat = Math.min(Math.max(Math.abs(lat) + waves + push, 0), 128);
  const step = bentLat / tableStep;
  const index = step | 0;
  const share = step - index;
  const jets = sky.jet[north ? 0 : 1];
  const drops = sky.drop[north ? 0 : 1];
  const jet = jets[index]! + (jets[index + 1]! - jets[index]!) * share;
  // Degrees of bend per degree towards east and north.
  const bendEast = (wavesEast + my * cosLon - mx * sinLon) * radians;
  const bendNorth = (mz * cosLat - (mx * cosLon + my * sinLon) * sinLat) * radians;
  out[at + 3] = jet * Math.max(1 + hemisphere * bendNorth, -0.4);
  out[at + 4] = -hemisphere * jet * bendEast;
  out[at + 5] = drops[index]! + (drops[index + 1]! - drops[index]!) * share;
}

/** What tropical cyclones do at a place. They are too small for the grid that holds the rest of the flow. */
export interface CycloneFlow {
  /** Wind in m/s. */
  east: number;
  north: number;
  /** hPa. */
  pressure: number;
  /** 1 at the eye wall, 0 far from any cyclone. */
  near: number;
  /** Angle along the spiral bands. */
  spiral: number;
}

export function readCyclones(sky: Sky, lat: number, lon: number, into: CycloneFlow) {
  into.east = 0;
  into.north = 0;
  into.pressure = 0;
  into.near = 0;
  into.spiral = 0;
  const cosLat = Math.cos(lat * radians);
  for (const cyclone of sky.systems.cyclones) {
    const north = lat - cyclone.lat;
    if (north > cyclone.reach || north < -cyclone.reach) continue;
    let east = lon - cyclone.lon;
    east = (east > 180 ? east - 360 : east < -180 ? east + 360 : east) * cosLat;
    const distance = Math.sqrt(east * east + north * north) + 0.01;
    if (distance >= cyclone.reach) continue;
    const eyeWall = 0.1 * cyclone.reach;
    const fall = (eyeWall / distance) ** 1.25;
    const edge = 1 - (distance / cyclone.reach) ** 2;
    const blow = Math.sqrt(fall * Math.exp(1 - fall)) * edge;
    const speed = (6.4 * Math.sqrt(-cyclone.depth) * blow * (cyclone.lat > 0 ? 1 : -1)) / distance;
    // Turned inwards by some 20 degrees.
    into.east += speed * -north - Math.abs(speed) * 0.35 * east;
    into.north += speed * east - Math.abs(speed) * 0.35 * north;
    into.pressure += cyclone.depth * (1 - Math.exp(-fall)) * edge;
    into.near = Math.max(into.near, blow * Math.min(-cyclone.depth / 40, 1));
    into.spiral = Math.atan2(north, east) * (cyclone.lat > 0 ? 1 : -1) + 1.9 * Math.log(distance);
  }
}
