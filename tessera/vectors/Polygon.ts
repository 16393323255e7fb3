/*
 * Adds areas to what lines already do: closed rings, holes, a centroid and a hit test for the
 * inside. Positions are stored with at least one level of nesting, since a flat list is wrapped
 * into a list of one ring. Projection, thinning and the order of drawing steps come from
 * `Polyline`; only the cutting differs, as a cut ring has to stay a closed area.
 */
import { Bounds } from '../geometry/Bounds';
import { mercator } from '../geometry/CRS';
import { PointTSR } from '../geometry/PointTSR';
import { requireMap } from '../base/requireMap';
import { clipRingToBounds } from './clipRing';
import { describeLayer, toPositions, type Precision } from '../files/writeGeoJSON';
import { isLatLngArrayFlat, isLatLngArraySinglyNested, type LatLngs, type LatLngsForm } from './latLngLists';
import { projectLocally } from './LineUtil';
import { Polyline, type PolylineOptions } from './Polyline';
import type { LatLng } from '../geometry/LatLng';
import type { Feature } from 'geojson';

/** One or more areas, each an outer ring followed by its holes. Rings are kept without a closing point. */
export class Polygon extends Polyline {
  static override defaultOptions: PolylineOptions = { ...Polyline.defaultOptions, fill: true };

  constructor(latlngs: LatLngsForm, options?: Partial<PolylineOptions> | null) {
    super(latlngs, { ...Polygon.defaultOptions, ...options });
  }

  override isEmpty(): boolean {
    // An emptied polygon is stored as `[[]]`, whose own length is 1, so the first ring has to be
    // asked.
    return !this._defaultShape()?.length;
  }

  /** The centroid of the first outer ring; holes do not count. */
  override getCenter(): LatLng {
    requireMap(this, 'getCenter');
    const { points, toLatLng } = projectLocally(this._defaultShape(), mercator);
    let x = 0;
    let y = 0;
    let area = 0;
    // Starting from the last point brings in the closing edge, which the stored ring leaves out.
    let previous = points[points.length - 1]!;
    for (const point of points) {
      const cross = point.y * previous.x - previous.y * point.x;
      x += (point.x + previous.x) * cross;
      y += (point.y + previous.y) * cross;
      // The centroid divides by six times the area, and the crosses add up to twice the area,
      // hence the 3. For a square from (0, 0) to (2, 2) the crosses are 0, 0, 4 and 4, so x and y
      // both sum to 24, area is 24 and the centre is (1, 1). The sign cancels out, so the ring's
      // direction does not matter; a ring without area gives its first point.
      area += cross * 3;
      previous = point;
    }
    return toLatLng(area ? new PointTSR(x / area, y / area) : points[0]!);
  }

  override toGeoJSON(precision?: Precision): Feature {
    const polygons = isLatLngArrayFlat(this._latlngs) ? [this._latlngs as LatLng[]] : this._latlngs;
    return describeLayer(this, {
      type: isLatLngArraySinglyNested(polygons) ? 'Polygon' : 'MultiPolygon',
      coordinates: toPositions(polygons, true, precision),
    });
  }

  override _setLatLngs(latlngs: LatLngsForm): void {
    super._setLatLngs(latlngs);
    if (isLatLngArrayFlat(this._latlngs)) this._latlngs = [this._latlngs as LatLng[]];
  }

  override _convertLatLngs(latlngs: LatLngsForm): LatLngs {
    const converted = super._convertLatLngs(latlngs);
    // The base method recurses through this override, so the closing point goes from each ring of
    // a nested list. A single point would equal itself and be lost, hence the 2. `pop` works on
    // the new list made by the base method, not on the caller's.
    if (converted.length >= 2 && isLatLngArrayFlat(converted)) {
      const ring = converted as LatLng[];
      if (ring[0]!.equals(ring[ring.length - 1])) ring.pop();
    }
    return converted;
  }

  override _defaultShape(): LatLng[] {
    const first = this._latlngs[0] as LatLng[] | LatLng[][] | undefined;
    if (!first) return [];
    return (isLatLngArrayFlat(first) ? first : first[0]) as LatLng[];
  }

  override _clipPoints(): void {
    const area = this._renderer?._bounds;
    this._parts = [];
    if (!area || !this._pxBounds) return;
    // Beyond the drawn area, so that the outline along its border is not seen.
    const margin = [this.options.weight, this.options.weight];
    const bounds = new Bounds(area.min.subtract(margin), area.max.add(margin));
    if (!bounds.intersects(this._pxBounds)) return;
    if (this.options.noClip) {
      this._parts = this._rings;
      return;
    }
    for (const ring of this._rings) {
      const part = clipRingToBounds(ring, bounds, true);
      if (part.length) this._parts.push(part);
    }
  }

  override _updatePath(): void {
    this._renderer?._updatePoly(this, true);
  }

  /** By even-odd count, so that holes are outside; the outline itself hits as that of a line does. */
  override _containsPoint(point: PointTSR): boolean {
    if (!this._pxBounds?.contains(point)) return false;
    let inside = false;
    for (const part of this._parts) {
      let b = part[part.length - 1]!;
      for (const a of part) {
        // Counts the edges to the right of the point. In a square from 0 to 10 with a hole from 4
        // to 6, (5, 5) has x = 6 and x = 10 to its right and is outside; (2, 5) has three and is
        // inside. Level edges fail the first comparison, so there is no division by zero.
        if (
          a.y > point.y !== b.y > point.y &&
          point.x < ((b.x - a.x) * (point.y - a.y)) / (b.y - a.y) + a.x
        ) {
          inside = !inside;
        }
        b = a;
      }
    }
    return inside || super._containsPoint(point, true);
  }
}
