import {
  isLatLngArrayFlat,
  latLng,
  Polyline,
  type LatLng,
  type LatLngsForm,
  type PointTSR,
  type PolylineOptions,
  type SVGRenderer,
} from '@tessera';
import { densifyRing, type DensifyOptions } from './densifyRing';
import { vincentyInverse } from './vincenty';

export type GeodesicOptions = PolylineOptions & DensifyOptions;

function listRings(latlngs: LatLngsForm): LatLng[][] {
  if (isLatLngArrayFlat(latlngs)) return [latlngs.map((point) => latLng(point))];
  return latlngs.flatMap((list) => listRings(list as LatLngsForm));
}

/** A line whose segments take the shortest way on the Earth's ellipsoid. */
export class GeodesicPolyline extends Polyline {
  declare options: GeodesicOptions;
  readonly vincentyInverse = vincentyInverse;

  constructor(latlngs: LatLngsForm, options?: Partial<GeodesicOptions>) {
    const own: Partial<GeodesicOptions> = { color: 'blue', steps: 10, dash: 1, wrap: true, ...options };
    super(latlngs, own);
  }

  /** The drawn rings in layer points, in the order of `getLatLngs`. */
  get rings(): PointTSR[][] {
    return this._rings;
  }

  /** What the line is drawn in, once it is on a map. */
  get container(): SVGSVGElement | undefined {
    return (this._renderer as SVGRenderer | undefined)?._container;
  }

  /** The drawn rings, not the points that they were made from. */
  override getLatLngs(): LatLng[][] {
    return this._latlngs as LatLng[][];
  }

  getStats(): { distance: number; points: number; polygons: number } {
    const rings = this.getLatLngs();
    const steps = rings.flatMap((ring) => ring.slice(1).map((end, i) => vincentyInverse(ring[i]!, end)));
    const distance = steps.reduce((sum, step) => sum + (step?.distance ?? 0), 0);
    return { distance, points: rings.flat().length, polygons: rings.length };
  }

  override _setLatLngs(latlngs: LatLngsForm): void {
    const rings = latlngs.length ? listRings(latlngs) : [];
    super._setLatLngs(rings.flatMap((ring) => densifyRing(ring, this.options)));
  }
}
