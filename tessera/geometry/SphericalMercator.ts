import { Bounds } from './Bounds';
import { LatLng } from './LatLng';
import { PointTSR } from './PointTSR';

export interface Projection {
  project(latlng: LatLng): PointTSR;
  unproject(point: { x: number; y: number }): LatLng;
  bounds: Bounds;
}

const radius = 6378137;
const halfWorld = Math.PI * radius;
const radiansPerDegree = Math.PI / 180;
const maxLatitude = 85.0511287798;

/** Degrees to metres on the projected plane and back; latitudes beyond the square world sit on its edge. */
export const SphericalMercator = {
  R: radius,
  MAX_LATITUDE: maxLatitude,
  bounds: new Bounds([-halfWorld, -halfWorld], [halfWorld, halfWorld]),

  project(latlng: LatLng): PointTSR {
    const lat = Math.max(Math.min(latlng.lat, maxLatitude), -maxLatitude);
    const sin = Math.sin(lat * radiansPerDegree);
    return new PointTSR(
      radius * latlng.lng * radiansPerDegree,
      (radius * Math.log((1 + sin) / (1 - sin))) / 2,
    );
  },

  unproject(point: { x: number; y: number }): LatLng {
    return new LatLng(
      (2 * Math.atan(Math.exp(point.y / radius)) - Math.PI / 2) / radiansPerDegree,
      point.x / radius / radiansPerDegree,
    );
  },
} satisfies Projection & Record<string, unknown>;
