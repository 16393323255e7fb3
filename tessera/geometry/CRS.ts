/*
 * Converts in two steps: the projection turns degrees into lengths on a plane, and the
 * transformation turns those into pixels for the scale of the zoom. The way back undoes the steps
 * in reverse order. `EarthCRS` adds distances and the wrapping of longitudes, and two ready
 * objects are exported: one for maps, one without a projection.
 */
import { Bounds } from './Bounds';
import { LatLng, latLng, wrapNum, type LatLngForm } from './LatLng';
import { LatLngBounds, toLatLngBounds, type LatLngBoundsForm } from './LatLngBounds';
import { type PointTSR, toPoint, type PointForm } from './PointTSR';
import { SphericalMercator, type Projection } from './SphericalMercator';
import { Transformation } from './Transformation';
import type { FacadeZoom } from './zoomUnits';

/** Turns degrees into pixels of the square world at a zoom, and back. */
export abstract class CRS {
  abstract readonly projection: Projection;
  abstract readonly transformation: Transformation;
  abstract readonly code: string;
  readonly wrapLng?: readonly [number, number];
  readonly wrapLat?: readonly [number, number];

  latLngToPoint(latlng: LatLngForm, zoom: FacadeZoom): PointTSR {
    return this.transformation._transform(this.projection.project(latLng(latlng)), this.scale(zoom));
  }

  pointToLatLng(point: PointForm, zoom: FacadeZoom): LatLng {
    return this.projection.unproject(this.transformation.untransform(toPoint(point), this.scale(zoom)));
  }

  project(latlng: LatLngForm): PointTSR {
    return this.projection.project(latLng(latlng));
  }

  unproject(point: PointForm): LatLng {
    return this.projection.unproject(toPoint(point));
  }

  /** Width of the world in pixels. */
  scale(zoom: FacadeZoom): number {
    // 256 pixels at zoom 0, doubled with each step: 2048 at zoom 3. `zoom` is the inverse and
    // gives fractions for sizes in between.
    return 256 * 2 ** zoom;
  }

  zoom(scale: number): FacadeZoom {
    return Math.log2(scale / 256);
  }

  getProjectedBounds(zoom: FacadeZoom): Bounds {
    const scale = this.scale(zoom);
    const { min, max } = this.projection.bounds;
    // The transformation may turn an axis round, as Mercator does with y, so the corners can
    // change places; `Bounds` sorts them again.
    return new Bounds(this.transformation.transform(min, scale), this.transformation.transform(max, scale));
  }

  wrapLatLng(latlng: LatLngForm): LatLng {
    const { lat, lng, alt } = latLng(latlng);
    return new LatLng(
      this.wrapLat ? wrapNum(lat, this.wrapLat) : lat,
      this.wrapLng ? wrapNum(lng, this.wrapLng) : lng,
      alt,
    );
  }

  /** Moves the box as a whole, by the turns that bring its centre into range. */
  wrapLatLngBounds(bounds: LatLngBoundsForm): LatLngBounds {
    const box = toLatLngBounds(bounds);
    const center = box.getCenter();
    const wrapped = this.wrapLatLng(center);
    // The shift is taken from the centre and applied to both corners, so the box keeps its size.
    // From 365 to 375 the centre 370 wraps to 10, the shift is 360, and the box becomes 5 to 15.
    // Wrapping each corner by itself could tear the box apart.
    const lat = center.lat - wrapped.lat;
    const lng = center.lng - wrapped.lng;
    if (lat === 0 && lng === 0) return box;
    const { _southWest: southWest, _northEast: northEast } = box;
    return new LatLngBounds(
      new LatLng(southWest.lat - lat, southWest.lng - lng),
      new LatLng(northEast.lat - lat, northEast.lng - lng),
    );
  }
}

export abstract class EarthCRS extends CRS {
  readonly R = 6371000;
  override readonly wrapLng = [-180, 180] as const;

  /** Metres on a sphere of the mean Earth radius. */
  distance(from: LatLngForm, to: LatLngForm): number {
    return latLng(from).distanceTo(to);
  }
}

class MercatorCRS extends EarthCRS {
  readonly code = 'EPSG:3857';
  readonly projection = SphericalMercator;
  readonly transformation: Transformation;

  constructor() {
    super();
    // Projected x runs from -πR to πR, so this factor and the offset 0.5 bring it to 0 to 1. The
    // negative factor for y puts the north at the top. R has to be the projection's own radius,
    // not the one for distances.
    const share = 0.5 / (Math.PI * SphericalMercator.R);
    this.transformation = new Transformation(share, 0.5, -share, 0.5);
  }
}

/** The one reference system of every facade map. */
export const mercator = new MercatorCRS();

function refuseProjection(): never {
  throw new Error('Not implemented.');
}

class DistanceCRS extends EarthCRS {
  /**
   * Converting between degrees and pixels throws here, while `distance`, `scale`, `zoom` and the
   * wrapping methods work, as they don't use the projection.
   */
  readonly projection: Projection = {
    project: refuseProjection,
    unproject: refuseProjection,
    bounds: new Bounds([0, 0], [0, 0]),
  };
  readonly transformation = new Transformation(0, 0, 0, 0);

  get code(): string {
    throw new Error('Not implemented - do not use.');
  }
}

/** For distances and wrapping only; it has no projection. */
export const Earth: EarthCRS = new DistanceCRS();
