/*
 * Draws and hit-tests a circle whose radius is given in pixels, whatever the zoom. `_project`
 * turns the position into `_point`, around which `_updateBounds` lays the pixel box; `_empty` then
 * holds that box against the renderer's area. Nothing is cut here, so `_update` goes straight on
 * to the renderer. The radius stands both in `options.radius` and in `_radius`, and `setRadius`
 * keeps the two equal.
 */
import { Bounds } from '../geometry/Bounds';
import { latLng, type LatLng, type LatLngForm } from '../geometry/LatLng';
import { requireMap } from '../base/requireMap';
import { describePoint, type Precision } from '../files/writeGeoJSON';
import { Path, type PathOptions } from './Path';
import type { PointTSR } from '../geometry/PointTSR';
import type { Feature } from 'geojson';

export interface CircleMarkerOptions extends PathOptions {
  radius: number;
}

/** A circle of a fixed size on the screen. */
export class CircleMarker extends Path {
  static override defaultOptions: CircleMarkerOptions = { ...Path.defaultOptions, fill: true, radius: 10 };

  declare options: CircleMarkerOptions;
  _latlng: LatLng;
  /** Pixels. */
  _radius: number;
  _point!: PointTSR;

  constructor(latlng: LatLngForm, options?: Partial<CircleMarkerOptions> | null) {
    super({ ...CircleMarker.defaultOptions, ...options });
    this._latlng = latLng(latlng);
    this._radius = this.options.radius;
  }

  /** The vertical radius in pixels. */
  get _radiusPixels(): number {
    return this._radius;
  }

  /** Whether it lies outside the drawn area. A radius of 0 is still drawn as a dot. */
  get _empty(): boolean {
    const area = this._renderer?._bounds;
    return Boolean(this._radius) && !(area && this._pxBounds && area.intersects(this._pxBounds));
  }

  getLatLng(): LatLng {
    return this._latlng;
  }

  setLatLng(latlng: LatLngForm): this {
    const oldLatLng = this._latlng;
    this._latlng = latLng(latlng);
    this.redraw();
    return this.fire('move', { oldLatLng, latlng: this._latlng });
  }

  getRadius(): number {
    return this._radius;
  }

  setRadius(radius: number): this {
    this.options.radius = radius;
    this._radius = radius;
    return this.redraw();
  }

  override setStyle(style?: Partial<CircleMarkerOptions> | null): this {
    // A radius of 0 in the style falls back to the current one: with 10 set, `{ radius: 0 }`
    // leaves 10, while `setRadius(0)` does take 0. The base call replaces `options`, so
    // `setRadius` has to follow it to write into the new object.
    const radius = style?.radius || this.getRadius();
    super.setStyle(style);
    return this.setRadius(radius);
  }

  override toGeoJSON(precision?: Precision): Feature {
    return describePoint(this, precision);
  }

  _project(): void {
    const map = requireMap(this, '_project');
    this._point = map.latLngToLayerPoint(map._toNearestCopy(this._latlng));
    this._updateBounds();
  }

  _updateBounds(): void {
    if (!this._point) return;
    const tolerance = this._clickTolerance();
    // With a radius of 10, a weight of 3 and no renderer tolerance the reach is 10 + 1.5 = 11.5,
    // which makes the box 23 pixels wide.
    const reach = [this._radius + tolerance, this._radiusPixels + tolerance];
    this._pxBounds = new Bounds(this._point.subtract(reach), this._point.add(reach));
  }

  _update(): void {
    if (this._map) this._updatePath();
  }

  _updatePath(): void {
    this._renderer?._updateCircle(this);
  }

  _containsPoint(point: PointTSR): boolean {
    return point.distanceTo(this._point) <= this._radius + this._clickTolerance();
  }
}
