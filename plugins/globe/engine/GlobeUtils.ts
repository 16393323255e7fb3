import type { LatLon } from '@kovraCore';
import type { ReadonlyVec3, vec3 } from 'gl-matrix';

export const radiansPerDegree = Math.PI / 180;

/** The globe is the unit sphere: z points to the north pole, x to longitude 0, y to 90° east. Takes radians. */
export function wgsToDir(lon: number, lat: number, radius = 1): [number, number, number] {
  const ring = radius * Math.cos(lat);
  return [ring * Math.cos(lon), ring * Math.sin(lon), radius * Math.sin(lat)];
}

/** Longitude and latitude in radians. */
export const dirToWgs = ([x, y, z]: ReadonlyVec3): [lon: number, lat: number] => [
  Math.atan2(y!, x!),
  Math.atan2(z!, Math.hypot(x!, y!)),
];

export const placeToDir = ({ lat, lon }: LatLon, radius = 1): [number, number, number] =>
  wgsToDir(lon * radiansPerDegree, lat * radiansPerDegree, radius);

export function dirToPlace(direction: vec3): LatLon {
  const [lon, lat] = dirToWgs(direction);
  return { lat: lat / radiansPerDegree, lon: lon / radiansPerDegree };
}

/** A component of a unit vector as the byte that `unpackDirection` of the shaders reads. */
export const packComponent = (component: number): number => Math.round(127 * component + 128);

export const nextPowerOfTwo = (size: number): number => 2 ** Math.ceil(Math.log2(size));

/** 0 up to `from`, 1 from `to` on, even in between. */
export const ramp = (value: number, from: number, to: number): number =>
  Math.min(1, Math.max(0, (value - from) / (to - from)));

/** Two vectors of that length along the surface at a place. */
export const getEastAndNorth = ({ lat, lon }: LatLon, length: number): [east: vec3, north: vec3] => [
  placeToDir({ lat: 0, lon: lon + 90 }, length),
  placeToDir({ lat: lat + 90, lon }, length),
];
