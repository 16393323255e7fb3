import type { Air } from './air';
import { lengthOf, smoothStep, softBump } from '../curves';
import type { Ground } from '../ground';
import type { Level } from '../levels';
import type { Moisture } from './moisture';
import type { Moment } from '../moment';

export interface Vector {
  east: number;
  north: number;
}

/** Wind that keeps the balance between pressure, the turning Earth and the drag of the ground. */
function balance(air: Air, drag: number, into: Vector) {
  const coriolis = 1.458e-4 * air.sinLat;
  // Cold air weighs more: the wind turns and freshens along fronts.
  const sharpness = Math.sqrt(air.warmthEast * air.warmthEast + air.warmthNorth * air.warmthNorth);
  const weight = 0.13 / (1 + sharpness / 0.05);
  const pressureEast = air.pressureEast - weight * air.warmthEast;
  const pressureNorth = air.pressureNorth - weight * air.warmthNorth;
  const scale = 0.083 / (coriolis * coriolis + drag * drag);
  const east = -scale * (drag * pressureEast + coriolis * pressureNorth);
  const north = scale * (coriolis * pressureEast - drag * pressureNorth);
  // Round a deep low the wind needs less speed to hold its circle.
  const calm = 1 / Math.sqrt(1 + (east * east + north * north) / 1500);
  into.east = east * calm;
  into.north = north * calm;
}

/** Writes the wind in m/s at 10 m above the ground; `land` 0 gives the wind that a sea in its place would have. */
export function readSurfaceWind(air: Air, ground: Ground, into: Vector, land = ground.land) {
  const { elevation, coast } = ground;
  const { day } = air;
  balance(air, 2.4e-5 + 3.6e-5 * land + 2e-5 * softBump(air.lat / 15), into);
  const rough = 0.86 - land * (0.31 - 0.07 * day - Math.min(elevation / 8000, 0.26));
  const fresh = rough * (1 + 0.14 * air.streaks + 0.05 * ground.ridge);
  into.east = into.east * fresh + 1.5 * air.bands;
  into.north = into.north * fresh + 1.5 * air.veils;

  // By day the land draws in air from the sea, and slopes draw it up; by night both turn round.
  const shore = 4 * coast * (1 - coast);
  const breeze = (day > 0 ? 4.2 * day : 1.4 * day) * shore * Math.min(air.cosLat * 1.2, 1);
  const rise = lengthOf(ground.coastEast, ground.coastNorth) + 0.05;
  const slopes = 0.035 * day;
  into.east += (breeze * ground.coastEast) / rise + slopes * ground.slopeEast;
  into.north += (breeze * ground.coastNorth) / rise + slopes * ground.slopeNorth;

  const { cyclone } = air;
  const shelter = 1 - 0.45 * land;
  into.east += cyclone.east * shelter;
  into.north += cyclone.north * shelter;
}

const free: Vector = { east: 0, north: 0 };

/** Writes the wind in m/s at a level. */
export function readWind(air: Air, ground: Ground, moment: Moment, level: Level, into: Vector) {
  readSurfaceWind(air, ground, into);
  if (level.ident === 'surface') return;
  if (level.ident === '10h') {
    // Far above the weather a vortex circles the winter pole.
    const winter = moment.sky.winter * Math.tanh(air.lat / 12);
    const cold = Math.max(winter, 0);
    const ring = Math.exp(-(((Math.abs(air.lat) - 63) / 13) ** 2));
    into.east = 62 * cold * ring + 8 - 26 * Math.max(-winter, 0) * air.cosLat + 0.25 * air.jetEast;
    into.north = air.jetNorth * (0.2 + 0.7 * cold);
    return;
  }
  const above = level.ident === '100m' ? 100 : Math.max(level.height - ground.elevation, 40);
  const share = 1 - Math.exp(-above / (ground.land > 0.5 ? 420 : 260));
  balance(air, 0.9e-5 + 3e-5 * softBump(air.lat / 15), free);
  const ripple = 1 + 0.08 * air.streaks;
  const warmCore = 1.12 * smoothStep((560 - 0.04 * level.height) / 450);
  const east = free.east * level.fromPressure + air.jetEast * level.fromJet + air.cyclone.east * warmCore;
  const north = free.north * level.fromPressure + air.jetNorth * level.fromJet + air.cyclone.north * warmCore;
  // Friction within the air holds back the fastest jets.
  const held = ripple / Math.sqrt(1 + (east * east + north * north) / 13_000);
  into.east += (east * held - into.east) * share;
  into.north += (north * held - into.north) * share;
}

const gusty: Vector = { east: 0, north: 0 };

/** The strongest gusts in m/s at 10 m above the ground. */
export function readGust(air: Air, ground: Ground, moisture: Moisture): number {
  readSurfaceWind(air, ground, gusty);
  const speed = lengthOf(gusty.east, gusty.north);
  const rough = 1.24 + 0.34 * ground.land + 0.1 * Math.max(air.day, 0) * ground.land;
  return speed * rough + 0.8 + 4.5 * Math.min(moisture.showers, 3) + Math.max(air.cells, 0) * 0.12 * speed;
}
