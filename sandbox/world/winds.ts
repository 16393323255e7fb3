import type { Air } from './air';
import type { Ground } from './ground';
import type { Level } from './levels';
import { dayWarmth, type Moment } from './moment';
import { noise } from './noise';

const smoothen = (t: number) => (t <= 0 ? 0 : t >= 1 ? 1 : t * t * (3 - 2 * t));

export interface Vector {
  east: number;
  north: number;
}

/** Wind that keeps the balance between pressure, the turning Earth and the drag of the ground. */
function balance(air: Air, drag: number, into: Vector) {
  const coriolis = 1.458e-4 * air.sinLat;
  // Cold air weighs more: the wind turns and freshens along fronts.
  const pressureEast = air.pressureEast - 0.13 * air.warmthEast;
  const pressureNorth = air.pressureNorth - 0.13 * air.warmthNorth;
  const scale = 0.083 / (coriolis * coriolis + drag * drag);
  const east = -scale * (drag * pressureEast + coriolis * pressureNorth);
  const north = scale * (coriolis * pressureEast - drag * pressureNorth);
  // Round a deep low the wind needs less speed to hold its circle.
  const calm = 1 / Math.sqrt(1 + (east * east + north * north) / 1500);
  into.east = east * calm;
  into.north = north * calm;
}

/** Writes the wind in m/s at 10 m above the ground. */
export function readSurfaceWind(air: Air, ground: Ground, moment: Moment, into: Vector) {
  const { land, elevation, coast } = ground;
  const day = dayWarmth(moment, air.lon);
  balance(air, 2.4e-5 + 3.6e-5 * land + 2e-5 * Math.exp(-((air.lat / 8) ** 2)), into);
  const rough = 0.86 - land * (0.4 - 0.06 * day - Math.min(elevation / 9000, 0.24));
  // Gusty patches drift with the air.
  const patches = noise(air.youngX * 34, air.youngY * 34, air.youngZ * 34 + moment.release.order);
  const fresh = rough * (1 + 0.13 * patches);
  into.east *= fresh;
  into.north *= fresh;

  // By day the land draws in air from the sea, and slopes draw it up; by night both turn round.
  const shore = 4 * coast * (1 - coast);
  const breeze = (day > 0 ? 4.2 * day : 1.4 * day) * shore * Math.min(air.cosLat * 1.2, 1);
  const rise = Math.hypot(ground.coastEast, ground.coastNorth) + 0.05;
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
  readSurfaceWind(air, ground, moment, into);
  if (level.ident === 'surface') return;
  if (level.ident === '10h') {
    // Far above the weather a vortex circles the winter pole.
    const winter = air.sinLat > 0 ? moment.sky.winter : -moment.sky.winter;
    const ring = Math.exp(-(((Math.abs(air.lat) - 63) / 13) ** 2));
    const speed = winter > 0 ? 62 * winter * ring + 8 : 8 + 26 * winter * air.cosLat;
    into.east = speed + 0.25 * air.jetEast;
    into.north = 0.9 * air.jetNorth * (winter > 0 ? 1 : 0.2);
    return;
  }
  const above = level.ident === '100m' ? 100 : Math.max(level.height - ground.elevation, 40);
  const share = 1 - Math.exp(-above / (ground.land > 0.5 ? 420 : 260));
  balance(air, 0.9e-5 + 3e-5 * Math.exp(-((air.lat / 8) ** 2)), free);
  const ripple = 1 + 0.07 * noise(air.oldX * 22, air.oldY * 22, air.oldZ * 22 + moment.release.order);
  const warmCore = 1.12 * smoothen((560 - 0.04 * level.height) / 450);
  const east = free.east * level.fromPressure + air.jetEast * level.fromJet + air.cyclone.east * warmCore;
  const north = free.north * level.fromPressure + air.jetNorth * level.fromJet + air.cyclone.north * warmCore;
  into.east += (east * ripple - into.east) * share;
  into.north += (north * ripple - into.north) * share;
}
