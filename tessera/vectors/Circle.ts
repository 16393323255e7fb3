/*
 * Draws a circle given in metres by working out a separate horizontal and vertical pixel radius
 * from the map's projection. _project stores the centre and both radii, and getBounds reads them
 * back, so the bounds follow the latest projection.
 */
import { LatLng, type LatLngForm } from '../geometry/LatLng';
import { LatLngBounds } from '../geometry/LatLngBounds';
import { requireMap } from '../base/requireMap';
import { CircleMarker, type CircleMarkerOptions } from './CircleMarker';

const earthRadiusMetres = 6371000;
const radiansPerDegree = Math.PI / 180;

/** A circle of a fixed size on the ground; its radius is in metres. */
export class Circle extends CircleMarker {
  _mRadius: number;
  _radiusY = 0;

  constructor(
    latlng: LatLngForm,
    radius?: number | Partial<CircleMarkerOptions> | null,
    options?: Partial<CircleMarkerOptions> | null,
  ) {
    // A numeric radius replaces any radius in the options; if an object comes second, the third
    // argument is ignored.
    const given = typeof radius === 'number' ? Object.assign(options ?? {}, { radius }) : (radius ?? options);
    super(latlng, given);
    this._mRadius = Number(this.options.radius);
    if (Number.isNaN(this._mRadius)) throw new Error('Circle radius cannot be NaN');
  }

  override get _radiusPixels(): number {
    return this._radiusY;
  }

  override getRadius(): number {
    return this._mRadius;
  }

  override setRadius(radius: number): this {
    this._mRadius = radius;
    return this.redraw();
  }

  getBounds(): LatLngBounds {
    const map = requireMap(this, 'getBounds');
    const reach = [this._radius, this._radiusY];
    const shift = map._getCopyShift(this._latlng.lng);
    const corners = [this._point.subtract(reach), this._point.add(reach)].map((corner) => {
      const { lat, lng } = map.layerPointToLatLng(corner);
      // The circle is projected at the nearest world copy, so the shift is taken off again.
      return new LatLng(lat, lng - shift);
    });
    return new LatLngBounds(corners);
  }

  override _project(): void {
    const map = requireMap(this, '_project');
    const { lat, lng } = map._toNearestCopy(this._latlng);
    // Metres to degrees of latitude: 111195 m is about 1 degree.
    const latReach = this._mRadius / earthRadiusMetres / radiansPerDegree;
    const top = map.project([lat + latReach, lng]);
    const bottom = map.project([lat - latReach, lng]);
    // Midway in pixels, which need not be where the circle's own latitude falls, since the
    // projection's scale may vary with latitude.
    const center = top.add(bottom).divideBy(2);
    const centerLat = map.unproject(center).lat;

    const { sin, cos } = Math;
    const phi = lat * radiansPerDegree;
    const centerPhi = centerLat * radiansPerDegree;
    // The spherical law of cosines, solved for the difference in longitude at the centre's
    // latitude.
    let lngReach =
      Math.acos(
        (cos(latReach * radiansPerDegree) - sin(phi) * sin(centerPhi)) / (cos(phi) * cos(centerPhi)),
      ) / radiansPerDegree;
    // Catches both 0 and NaN from acos with a flat approximation: 1 degree of reach at latitude 60
    // gives 1 / 0.5 = 2 degrees.
    if (!lngReach) lngReach = latReach / cos(phi);

    this._point = center.subtract(map.getPixelOrigin());
    this._radius = Number.isNaN(lngReach) ? 0 : center.x - map.project([centerLat, lng - lngReach]).x;
    this._radiusY = center.y - top.y;
    this._updateBounds();
  }
}
