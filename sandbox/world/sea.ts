import type { Air } from './atmosphere/air';
import { seaAnomaly } from './atmosphere/climate';
import { lengthOf, smoothStep, softBump } from './curves';
import type { Ground } from './ground';
import type { Moment } from './moment';
import { addNoise } from './noise';
import { hourMs, systemStride } from './atmosphere/systems';
import { getTerrain, sampleRaster, type WorldRaster } from './terrain';
import { readSurfaceWind, type Vector } from './atmosphere/winds';

const radians = Math.PI / 180;

/** Waves of one kind: height in m, period in s, and where they run to as a unit vector. */
export interface Waves {
  height: number;
  period: number;
  east: number;
  north: number;
}

/**
 * The swells of a moment on a grid. Six numbers a point: energy and its parts towards east and north, from the storms
 * of the northern hemisphere and from those of the southern one.
 */
type SwellMap = Float32Array;

/** By the time of their sky: models see that of another moment. */
const swellMaps = new Map<number, SwellMap>();
const mapWidth = 120;
const mapHeight = 61;

/** Storms send out swell that crosses whole oceans; it arrives from where the storm was days ago. */
function getSwellMap({ sky }: Moment): SwellMap {
  const known = swellMaps.get(sky.ts);
  if (known) return known;
  const map: SwellMap = new Float32Array(mapWidth * mapHeight * 6);
  const { packed, count } = sky.systems;
  for (let i = 0; i < mapWidth * mapHeight; i++) {
    const lat = 90 - ((Math.floor(i / mapWidth) + 0.5) * 180) / mapHeight;
    const lon = (((i % mapWidth) + 0.5) * 360) / mapWidth - 180;
    const [sinLat, cosLat] = [Math.sin(lat * radians), Math.cos(lat * radians)];
    const [sinLon, cosLon] = [Math.sin(lon * radians), Math.cos(lon * radians)];
    for (let at = 0; at < count * systemStride; at += systemStride) {
      const depth = packed[at + 4]!;
      if (depth > -9 || packed[at + 6]! <= 0) continue;
      const x = packed[at]!;
      const y = packed[at + 1]!;
      const z = packed[at + 2]!;
      const along = cosLat * cosLon * x + cosLat * sinLon * y + sinLat * z;
      if (along < 0) continue;
      const east = y * cosLon - x * sinLon;
      const north = z * cosLat - (x * cosLon + y * sinLon) * sinLat;
      const distance = Math.sqrt(east * east + north * north) + 0.02;
      const energy =
        (depth * depth * Math.exp(-distance / 0.42) * distance * smoothStep(along * 2)) / (distance + 0.12);
      const to = i * 6 + (z > 0 ? 0 : 3);
      map[to]! += energy;
      map[to + 1]! -= (energy * east) / distance;
      map[to + 2]! -= (energy * north) / distance;
    }
  }
  if (swellMaps.size > 120) swellMaps.clear();
  swellMaps.set(sky.ts, map);
  return map;
}

/** 1 on the open ocean, 0 on lakes and in narrow seas. */
const openness = (ground: Ground) => smoothStep((0.66 - ground.continent) / 0.5) * (1 - 0.45 * ground.coast);

const swell = new Float64Array(6);

/** Writes the six numbers of the map at a place into `swell`. */
function sampleSwellMap(map: SwellMap, { lat, lon }: Air) {
  const x = ((lon + 180) / 360) * mapWidth - 0.5 + mapWidth;
  const y = Math.min(Math.max(((90 - lat) / 180) * mapHeight - 0.5, 0), mapHeight - 1.001);
  const right = x - (x | 0);
  const down = y - (y | 0);
  const top = (y | 0) * mapWidth;
  const west = (x | 0) % mapWidth;
  const a = (top + west) * 6;
  const b = (top + ((west + 1) % mapWidth)) * 6;
  const below = mapWidth * 6;
  for (let part = 0; part < 6; part++) {
    const north = map[a + part]! * (1 - right) + map[b + part]! * right;
    const south = map[a + below + part]! * (1 - right) + map[b + below + part]! * right;
    swell[part] = north + (south - north) * down;
  }
}

/** Takes the swell from the storms of the place's own hemisphere (`near`) or from those of the other one. */
function readSwell(air: Air, ground: Ground, near: boolean, gain: number, out: Waves) {
  const north = smoothStep((air.lat + 14) / 28);
  const share = near ? north : 1 - north;
  const east = share * swell[1]! + (1 - share) * swell[4]!;
  const northward = share * swell[2]! + (1 - share) * swell[5]!;
  const length = Math.sqrt(east * east + northward * northward) + 1e-6;
  const energy = share * swell[0]! + (1 - share) * swell[3]!;
  out.height = gain * Math.sqrt(energy) * openness(ground) * (1 + 0.05 * air.streaks);
  out.east = east / length;
  out.north = northward / length;
}

const wind: Vector = { east: 0, north: 0 };

export type WaveKind = 'waves' | 'wwaves' | 'swell1' | 'swell2' | 'swell3';

const waveParts = ['wwaves', 'swell1', 'swell2', 'swell3'] as const;
const waves: Waves = { height: 0, period: 0, east: 0, north: 0 };

/** Writes one part of the sea; for the swells the map must have been sampled. */
function readPart(air: Air, ground: Ground, kind: Exclude<WaveKind, 'waves'>, out: Waves) {
  if (kind === 'wwaves') {
    readSurfaceWind(air, ground, wind, 0);
    const speed = Math.sqrt(wind.east * wind.east + wind.north * wind.north) + 0.01;
    const fetch = 0.25 + 0.75 * smoothStep((0.8 - ground.continent) / 0.6) * (1 - 0.4 * ground.coast);
    out.height = Math.min(0.021 * speed * speed, 0.3 * speed + 2.4) * fetch;
    out.period = 1.6 + 0.46 * speed * Math.sqrt(fetch);
    out.east = wind.east / speed;
    out.north = wind.north / speed;
  } else if (kind === 'swell1') {
    readSwell(air, ground, true, 0.042, out);
    out.period = 8 + 2.2 * Math.sqrt(out.height);
  } else if (kind === 'swell2') {
    readSwell(air, ground, false, 0.05, out);
    out.period = 12.5 + 2 * Math.sqrt(out.height);
  } else {
    // The rest of the trade winds' sea of the day before.
    const trades = softBump((Math.abs(air.lat) - 15) / 22);
    out.height = (0.25 + 1.1 * trades + 0.15 * air.veils) * openness(ground);
    out.period = 6.5 + 2 * trades + 0.5 * air.veils;
    out.east = -0.9;
    out.north = air.lat > 0 ? -0.435 : 0.435;
  }
}

export function readWaves(air: Air, ground: Ground, moment: Moment, kind: WaveKind, out: Waves) {
  if (kind !== 'wwaves' && kind !== 'swell3') sampleSwellMap(getSwellMap(moment), air);
  if (kind !== 'waves') return readPart(air, ground, kind, out);
  let energy = 0;
  let east = 0;
  let north = 0;
  let period = 0;
  for (const part of waveParts) {
    readPart(air, ground, part, waves);
    const own = waves.height * waves.height;
    energy += own;
    east += own * waves.east;
    north += own * waves.north;
    period += own * waves.period;
  }
  const length = Math.sqrt(east * east + north * north) + 1e-9;
  out.height = Math.sqrt(energy);
  out.period = period / (energy + 1e-9);
  out.east = east / length;
  out.north = north / length;
}

/** Power in kW per m of a wave's front. */
export const wavePower = ({ height, period }: Waves): number => 0.49 * height * height * period * 0.9;

/** Great gyres by centre, half axes in degrees (north, west, east) and height in m. */
// prettier-ignore
const gyres = [
  [31, -67, 12, 8, 52, 1.5], [55, -47, 8, 7, 26, -0.8], [31, 145, 12, 9, 80, 1.6], [51, 162, 8, 7, 46, -0.7],
  [-31, -44, 12, 8, 46, 1.2], [-33, 38, 11, 8, 66, 1.5], [-30, 161, 13, 7, 96, 1.2], [25, -88, 4, 5, 7, 0.5],
  [37, 16, 4, 12, 16, 0.2], [3, 54, 7, 6, 24, 0.5],
] as const;

const currentMaps = new Map<number, [east: WorldRaster, north: WorldRaster]>();

/** Currents follow the slopes of the sea's surface: gyres, the belt around Antarctica, and slowly drifting eddies. */
function getCurrents(ts: number): [east: WorldRaster, north: WorldRaster] {
  const period = Math.round(ts / hourMs / 24);
  const known = currentMaps.get(period);
  if (known) return known;
  const width = 1440;
  const height = 720;
  const surface = new Float32Array(width * height);
  const places = new Float64Array(width * 3);
  const eddies = new Float64Array(width);
  const { continent } = getTerrain();
  for (let y = 0; y < height; y++) {
    const lat = 90 - ((y + 0.5) * 180) / height;
    for (let x = 0; x < width; x++) {
      const lon = (((x + 0.5) * 360) / width - 180) * radians;
      places[x * 3] = Math.cos(lat * radians) * Math.cos(lon);
      places[x * 3 + 1] = Math.cos(lat * radians) * Math.sin(lon);
      places[x * 3 + 2] = Math.sin(lat * radians);
    }
    eddies.fill(0);
    addNoise(places, 0, 3, 30, period * 0.02, 0.16, eddies);
    addNoise(places, 0, 3, 58, period * 0.04, 0.1, eddies);
    const belt = 0.75 * Math.tanh((lat + 50 + 2.5 * Math.sin(places[0]! * 4)) / 5);
    for (let x = 0; x < width; x++) {
      const lon = ((x + 0.5) * 360) / width - 180;
      let level = belt;
      for (const [north, east, high, west, wide, rise] of gyres) {
        const apart = ((lon - east + 540) % 360) - 180;
        const distance = ((lat - north) / high) ** 2 + (apart / (apart < 0 ? west : wide)) ** 2;
        if (distance < 5) level += rise * Math.exp(-distance * 1.2);
      }
      const lively = 0.3 + 0.85 * Math.min(Math.abs(sampleRaster(seaAnomaly, lat, lon)) / 4, 1);
      level += eddies[x]! * lively * (1 - (0.7 * sampleRaster(continent, lat, lon)) / 255);
      surface[y * width + x] = level;
    }
  }
  const east = new Float32Array(surface.length);
  const north = new Float32Array(surface.length);
  const cell = (180 / height) * 111_200;
  for (let y = 1; y < height - 1; y++) {
    const lat = 90 - ((y + 0.5) * 180) / height;
    const turning = 1.458e-4 * Math.sin(lat * radians);
    const steady = (9.81 * turning) / (turning * turning + 6e-10);
    const wide = cell * Math.max(Math.cos(lat * radians), 0.1);
    for (let x = 0; x < width; x++) {
      const i = y * width + x;
      const wave = lat + 1.3 * Math.sin((x / width) * 44) + 0.8 * Math.sin((x / width) * 97 + 1);
      const pulse = 0.7 + 0.25 * Math.sin((x / width) * 61) + 0.2 * Math.sin((x / width) * 143 + 2);
      const equator = pulse * (0.32 * softBump((wave - 6.5) / 3.5) - 0.34 * softBump(wave / 6));
      const right = surface[y * width + ((x + 1) % width)]!;
      const left = surface[y * width + ((x + width - 1) % width)]!;
      east[i] = (-steady * (surface[i - width]! - surface[i + width]!)) / (2 * cell) + equator;
      north[i] = (steady * (right - left)) / (2 * wide);
    }
  }
  const map: [WorldRaster, WorldRaster] = [
    { width, height, values: east },
    { width, height, values: north },
  ];
  if (currentMaps.size > 12) currentMaps.delete(currentMaps.keys().next().value!);
  currentMaps.set(period, map);
  return map;
}

/** Writes the current in m/s, with `tides` together with what the tides add near the coasts. */
export function readCurrent(air: Air, ground: Ground, moment: Moment, tides: boolean, out: Vector) {
  const [east, north] = getCurrents(moment.ts);
  const slow = 1 - 0.6 * ground.coast;
  out.east = sampleRaster(east, air.lat, air.lon) * slow;
  out.north = sampleRaster(north, air.lat, air.lon) * slow;
  if (!tides) return;
  const phase = (2 * Math.PI * moment.ts) / (12.42 * hourMs) - 2 * air.lon * radians + air.lat * 0.09;
  const strength = (0.06 + 0.85 * ground.coast * (1 - ground.coast) * 2) * (1 + 0.4 * air.eddies);
  const along = lengthOf(ground.coastEast, ground.coastNorth) + 0.1;
  const flow = (strength * Math.sin(phase)) / along;
  out.east += flow * -ground.coastNorth + 0.3 * strength * Math.cos(phase);
  out.north += flow * ground.coastEast + 0.05 * Math.sin(phase);
}
