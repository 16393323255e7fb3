/*
 * Turns positions into drawable and hittable line parts in stages, each stored for the next.
 * `_setLatLngs` fills `_latlngs` and `_bounds`; `_project` makes `_rings` and the pixel bounds
 * from them; `_update` cuts the rings into `_parts`, thins those out and passes the line to the
 * renderer. The hit test and `closestLayerPoint` read `_parts`, so they answer for what was last
 * cut and not for the full line. A new zoom therefore needs `_project` before `_update`.
 */
import { Bounds } from '../geometry/Bounds';
import { mercator } from '../geometry/CRS';
import { latLng, type LatLng, type LatLngForm } from '../geometry/LatLng';
import { LatLngBounds } from '../geometry/LatLngBounds';
import { requireMap } from '../base/requireMap';
import { describeLayer, toPositions, type Precision } from '../files/writeGeoJSON';
import { isLatLngArrayFlat, type LatLngs, type LatLngsForm } from './latLngLists';
import { LineUtil } from './LineUtil';
import { Path, type PathOptions } from './Path';
import { projectPositions } from './projectPositions';
import type { PointTSR } from '../geometry/PointTSR';
import type { Feature } from 'geojson';

export interface PolylineOptions extends PathOptions {
  /** Detail below so many pixels is not drawn. */
  smoothFactor: number;
  /** Draws the whole line and not only its part in view. */
  noClip: boolean;
}

/** One or more lines through positions. */
export class Polyline extends Path {
  static override defaultOptions: PolylineOptions = {
    ...Path.defaultOptions,
    smoothFactor: 1,
    noClip: false,
  };

  declare options: PolylineOptions;
  _latlngs: LatLngs = [];
  _bounds = new LatLngBounds();
  /** Every flat list of positions in layer points of the current zoom. */
  _rings: PointTSR[][] = [];
  /**
   * Bounds without the hit tolerance, kept so that a change of weight can widen them afresh
   * instead of adding margin to margin.
   */
  _rawPxBounds?: Bounds;
  /** What is drawn and hit: the rings cut to the renderer's area and thinned out. */
  _parts: PointTSR[][] = [];

  constructor(latlngs: LatLngsForm, options?: Partial<PolylineOptions> | null) {
    super({ ...Polyline.defaultOptions, ...options });
    // Has to follow `super`: the field initialisers run in between and would empty lists filled
    // any earlier.
    this._setLatLngs(latlngs);
  }

  getLatLngs(): LatLngs {
    return this._latlngs;
  }

  /** An empty list hides the line and leaves it on the map. */
  setLatLngs(latlngs: LatLngsForm): this {
    this._setLatLngs(latlngs);
    return this.redraw();
  }

  /** Appends to the given one of the line's lists, else to its first. */
  addLatLng(latlng: LatLngForm, list: LatLng[] = this._defaultShape()): this {
    const position = latLng(latlng);
    list.push(position);
    this._bounds.extend(position);
    return this.redraw();
  }

  isEmpty(): boolean {
    return !this._latlngs.length;
  }

  getBounds(): LatLngBounds {
    return this._bounds;
  }

  /** The position at half the length of the (first) line. */
  getCenter(): LatLng {
    requireMap(this, 'getCenter');
    return LineUtil.polylineCenter(this._defaultShape(), mercator);
  }

  /** The drawn point nearest to the given one, with its distance in pixels. */
  closestLayerPoint(point: PointTSR): (PointTSR & { distance: number }) | undefined {
    let nearest: PointTSR | undefined;
    let distance = Infinity;
    for (const part of this._parts) {
      for (let index = 1; index < part.length; index++) {
        const candidate = LineUtil.closestPointOnSegment(point, part[index - 1]!, part[index]!);
        const candidateDistance = candidate.distanceTo(point);
        if (candidateDistance < distance) {
          distance = candidateDistance;
          nearest = candidate;
        }
      }
    }
    // The nearest point was newly made by `closestPointOnSegment`, so adding `distance` leaves the
    // drawn points alone. With no segment drawn the result is undefined.
    return nearest && Object.assign(nearest, { distance });
  }

  override toGeoJSON(precision?: Precision): Feature {
    const isFlat = isLatLngArrayFlat(this._latlngs);
    return describeLayer(this, {
      type: isFlat ? 'LineString' : 'MultiLineString',
      coordinates: toPositions(this._latlngs, false, precision),
    });
  }

  _setLatLngs(latlngs: LatLngsForm): void {
    // Comes first because the conversion extends these bounds; the old ones would otherwise still
    // cover the replaced positions.
    this._bounds = new LatLngBounds();
    this._latlngs = this._convertLatLngs(latlngs);
  }

  _convertLatLngs(latlngs: LatLngsForm): LatLngs {
    if (!isLatLngArrayFlat(latlngs)) {
      return latlngs.map((list) => this._convertLatLngs(list as LatLngsForm)) as LatLngs;
    }
    return latlngs.map((place) => {
      const position = latLng(place);
      this._bounds.extend(position);
      return position;
    });
  }

  _defaultShape(): LatLng[] {
    let shape: LatLngs = this._latlngs;
    // Two steps down are enough for lists of polygons: `[[[a, b]]]` becomes `[[a, b]]` and then
    // `[a, b]`. The result is the stored list, not a copy.
    for (let depth = 0; depth < 2 && !isLatLngArrayFlat(shape); depth++) shape = shape[0] as LatLngs;
    return shape as LatLng[];
  }

  _project(): void {
    const pxBounds = new Bounds();
    this._rings = [];
    this._projectLatlngs(this._latlngs, this._rings, pxBounds);
    // Without positions the former pixel bounds stay, but the rings then hold no points to draw.
    if (this._bounds.isValid() && pxBounds.isValid()) {
      this._rawPxBounds = pxBounds;
      this._updateBounds();
    }
  }

  /** Appends the layer points of every flat list to `rings` and extends the pixel bounds by them. */
  _projectLatlngs(latlngs: LatLngs, rings: PointTSR[][], pxBounds: Bounds): void {
    if (!isLatLngArrayFlat(latlngs)) {
      for (const list of latlngs) this._projectLatlngs(list as LatLngs, rings, pxBounds);
      return;
    }
    const map = requireMap(this, '_project');
    // One shift, taken from the centre of the whole line, serves every list, so that its parts
    // stay together.
    const shift = this._bounds.isValid() ? map._getCopyShift(this._bounds.getCenter().lng) : 0;
    const ring = projectPositions(latlngs as LatLng[], map, shift);
    let [minX, minY, maxX, maxY] = [Infinity, Infinity, -Infinity, -Infinity];
    for (const { x, y } of ring) {
      minX = Math.min(minX, x);
      minY = Math.min(minY, y);
      maxX = Math.max(maxX, x);
      maxY = Math.max(maxY, y);
    }
    rings.push(ring);
    // An empty ring would still have infinite limits here and spoil the bounds.
    if (ring.length) pxBounds.extend([minX, minY]).extend([maxX, maxY]);
  }

  _updateBounds(): void {
    if (!this._rawPxBounds) return;
    // A weight of 3 and no renderer tolerance widen the bounds by 1.5 pixels on each side.
    const tolerance = this._clickTolerance();
    const margin = [tolerance, tolerance];
    this._pxBounds = new Bounds(this._rawPxBounds.min.subtract(margin), this._rawPxBounds.max.add(margin));
  }

  _update(): void {
    if (!this._map) return;
    this._clipPoints();
    this._simplifyPoints();
    this._updatePath();
  }

  _updatePath(): void {
    this._renderer?._updatePoly(this);
  }

  _clipPoints(): void {
    const bounds = this._renderer?._bounds;
    this._parts = [];
    if (!this._pxBounds || !bounds?.intersects(this._pxBounds)) return;
    if (this.options.noClip) {
      this._parts = this._rings;
      return;
    }
    for (const ring of this._rings) {
      let part: PointTSR[] = [];
      for (let index = 0; index < ring.length - 1; index++) {
        const end = ring[index + 1]!;
        // The index doubles as `useLastCode`: 0 has the first start of each ring worked out
        // afresh, and later segments take over the code of the previous end. This holds only while
        // the calls follow the ring without a gap or another `clipSegment` in between.
        const segment = LineUtil.clipSegment(ring[index]!, end, bounds, index, true);
        if (!segment) continue;
        part.push(segment[0]);
        // An uncut end is left for the next segment to push as its start. With bounds from 0 to
        // 10, the line (-5, 5), (5, 5), (15, 5) gives one part (0, 5), (5, 5), (10, 5); a line
        // that leaves and comes back gives two.
        if (segment[1] !== end || index === ring.length - 2) {
          part.push(segment[1]);
          this._parts.push(part);
          part = [];
        }
      }
    }
  }

  _simplifyPoints(): void {
    // Builds new lists, which matters with `noClip`, where `_parts` is the very array of `_rings`.
    // A `smoothFactor` of 0 keeps every point.
    this._parts = this._parts.map((part) => LineUtil.simplify(part, this.options.smoothFactor));
  }

  _containsPoint(point: PointTSR, closed = false): boolean {
    if (!this._pxBounds?.contains(point)) return false;
    const tolerance = this._clickTolerance();
    return this._parts.some((part) =>
      part.some((end, index) => {
        // The first point has no segment before it, unless the shape is closed: then the edge from
        // the last point is tested there.
        const start = index ? part[index - 1]! : closed && part[part.length - 1];
        return start && LineUtil.pointToSegmentDistance(point, start, end) <= tolerance;
      }),
    );
  }
}
