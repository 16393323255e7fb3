import { hashNumber } from '../noise';
import { standing, tracks, tropicalTracks, type Track, type Waypoint } from './tracks';

export const hourMs = 3_600_000;
const radians = Math.PI / 180;
const yearMs = 365.2425 * 24 * hourMs;

/** 1 in the middle of the northern winter, -1 in the middle of the northern summer. */
export const northernWinter = (ts: number): number =>
  Math.cos((2 * Math.PI * (ts - Date.UTC(2020, 0, 18))) / yearMs);

/**
 * Numbers kept for each system: centre as a unit vector, squared reach, pressure, push on the jet stream, spin,
 * and the axis across which it is narrower, as long as it is narrow.
 */
export const systemStride = 10;

export interface TropicalCyclone {
  /** Keeps its value for the whole life of the cyclone. */
  id: string;
  ageHours: number;
  lat: number;
  lon: number;
  /** Pressure at the centre against its surroundings, in hPa. */
  depth: number;
  reach: number;
}

export interface Systems {
  packed: Float64Array;
  count: number;
  byCell: (Uint16Array | undefined)[];
  cyclones: TropicalCyclone[];
}

const cellDegrees = 7.5;
const cellsAround = 360 / cellDegrees;
const cellsUp = 180 / cellDegrees;

/** Centres of the cells as unit vectors, and how far their corners lie off. */
const cells = Array.from({ length: cellsUp * cellsAround }, (_, cell) => {
  const lat = (Math.floor(cell / cellsAround) + 0.5) * cellDegrees - 90;
  const lon = ((cell % cellsAround) + 0.5) * cellDegrees - 180;
  const point = (north: number, east: number) =>
    [
      Math.cos(north * radians) * Math.cos(east * radians),
      Math.cos(north * radians) * Math.sin(east * radians),
      Math.sin(north * radians),
    ] as const;
  const centre = point(lat, lon);
  const nearEquator = Math.abs(lat) - cellDegrees / 2;
  const corner = point(Math.sign(lat) * nearEquator, lon + cellDegrees / 2);
  const far = point(Math.sign(lat) * (nearEquator + cellDegrees), lon + cellDegrees / 2);
  const off = (a: readonly number[]) => Math.hypot(a[0]! - centre[0], a[1]! - centre[1], a[2]! - centre[2]);
  return { centre, radius: Math.max(off(corner), off(far)) };
});

function pointOnPath(path: readonly Waypoint[], share: number): [lat: number, lon: number] {
  const position = share * (path.length - 1);
  const i = Math.min(Math.floor(position), path.length - 2);
  const t = position - i;
  const curve = (axis: 0 | 1) => {
    const b = path[i]![axis];
    const c = path[i + 1]![axis];
    const a = path[i - 1]?.[axis] ?? 2 * b - c;
    const d = path[i + 2]?.[axis] ?? 2 * c - b;
    return b + 0.5 * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
  };
  return [curve(0), curve(1)];
}

/** From 0 at birth over 1 at 45 % of the life to 0 at death. */
const growth = (share: number) => Math.sin(Math.PI * share ** 0.87) ** 1.25;

function forEachAlive(
  { everyHours, lifeHours }: Pick<Track, 'everyHours' | 'lifeHours'>,
  track: number,
  ts: number,
  visit: (share: number, random: (use: number) => number, order: number) => void,
) {
  const hours = ts / hourMs;
  const newest = Math.ceil(hours / everyHours) + 1;
  for (let order = newest; order > (hours - lifeHours) / everyHours - 2; order--) {
    const random = (use: number) => hashNumber(order, track, use);
    const age = hours - (order + (random(0) - 0.5) * 0.7) * everyHours;
    if (age > 0 && age < lifeHours) visit(age / lifeHours, random, order);
  }
}

export function findCyclones(ts: number): TropicalCyclone[] {
  const cyclones: TropicalCyclone[] = [];
  tropicalTracks.forEach((track, index) => {
    forEachAlive(track, 100 + index, ts, (age, random, order) => {
      // The season of its birth decides, so that no cyclone appears or vanishes in the middle of its life.
      const winter = northernWinter(order * track.everyHours * hourMs);
      const share = track.season[1] + ((track.season[0] - track.season[1]) * (1 + winter)) / 2;
      if (random(6) > share * 1.2 - 0.15) return;
      const [lat, lon] = pointOnPath(track.path, age);
      cyclones.push({
        id: `${index}-${order}`,
        ageHours: age * track.lifeHours,
        lat: lat + (random(4) - 0.5) * 5,
        lon: ((lon + (random(5) - 0.5) * 12 + 540) % 360) - 180,
        depth: track.depth * growth(age) * (0.5 + 0.65 * random(2)),
        reach: track.reach * (0.8 + 0.4 * random(3)),
      });
    });
  });
  return cyclones;
}

export function findSystems(ts: number): Systems {
  const winter = northernWinter(ts);
  const packed = new Float64Array(240 * systemStride);
  let count = 0;
  const add = (
    lat: number,
    lon: number,
    reach: number,
    depth: number,
    push: number,
    spin: number,
    narrow: number,
    turned: number,
  ) => {
    const cosLat = Math.cos(lat * radians);
    const sinLat = Math.sin(lat * radians);
    const cosLon = Math.cos(lon * radians);
    const sinLon = Math.sin(lon * radians);
    const east = narrow * Math.cos(turned);
    const north = narrow * Math.sin(turned);
    const chord = 2 * Math.sin((reach * radians) / 2);
    packed.set(
      [
        cosLat * cosLon,
        cosLat * sinLon,
        sinLat,
        chord * chord,
        depth,
        push,
        spin,
        -east * sinLon - north * sinLat * cosLon,
        east * cosLon - north * sinLat * sinLon,
        north * cosLat,
      ],
      count++ * systemStride,
    );
  };

  for (const { at, reach, january, july } of standing) {
    add(at[0], at[1], reach, january + ((july - january) * (1 - winter)) / 2, 0, 0, 0.9, Math.PI / 2);
  }
  tracks.forEach((track, index) => {
    const { path, depth, reach } = track;
    const localWinter = (1 + (path[0]![0] > 0 ? winter : -winter)) / 2;
    const strength = depth[1] + (depth[0] - depth[1]) * localWinter;
    forEachAlive(track, index, ts, (share, random) => {
      const [lat, lon] = pointOnPath(path, share * (0.85 + 0.3 * random(1)));
      const grown = growth(share) * (0.55 + 0.75 * random(2));
      const size = reach * (0.75 + 0.5 * random(3)) * (0.7 + 0.3 * grown);
      const low = strength < 0;
      const north = lat + (random(4) - 0.5) * 9;
      const east = lon + (random(5) - 0.5) * 12;
      const turned = (random(8) - 0.5) * 2.4 + (low ? 2 * share : Math.PI / 2);
      add(
        north,
        east,
        size,
        strength * grown,
        (low ? 7.5 : -7) * grown,
        (low ? 1 : -0.8) * grown,
        0.4 + 0.7 * random(7),
        turned,
      );
      if (!low) return;
      // The trough of the cold front trails towards the equator; it swings round the low while that grows old.
      const swing = 0.9 - 2.2 * share + 0.6 * random(9);
      const away = size * (0.42 + 0.12 * random(10));
      add(
        north - Math.sign(north) * away * Math.cos(swing),
        east - (away * Math.sin(swing)) / Math.cos(north * radians),
        size * 0.8,
        strength * grown * 0.36,
        0,
        0.3 * grown,
        1.7,
        -Math.sign(north) * swing,
      );
    });
  });

  return { packed, count, byCell: [], cyclones: findCyclones(ts) };
}

/** Where the systems that may reach a place start in `packed`; `lon` from -180 up to 540. */
export function findNearSystems({ packed, count, byCell }: Systems, lat: number, lon: number): Uint16Array {
  const row = Math.min(((lat + 90) / cellDegrees) | 0, cellsUp - 1);
  const cell = row * cellsAround + ((((lon + 180) / cellDegrees) | 0) % cellsAround);
  let near = byCell[cell];
  if (!near) {
    const found: number[] = [];
    const { centre, radius } = cells[cell]!;
    for (let i = 0; i < count * systemStride; i += systemStride) {
      const apart = Math.hypot(
        packed[i]! - centre[0],
        packed[i + 1]! - centre[1],
        packed[i + 2]! - centre[2],
      );
      if (apart - radius < Math.sqrt(packed[i + 3]!)) found.push(i);
    }
    near = byCell[cell] = Uint16Array.from(found);
  }
  return near;
}
