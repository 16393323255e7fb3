import { LatLng, latLng, type LatLngForm } from './LatLng';

export type LatLngBoundsForm =
  LatLngBounds | { _southWest: LatLngForm; _northEast: LatLngForm } | readonly (LatLngForm | LatLngBounds)[];

/**
 * A box of latitudes and longitudes: plain minima and maxima, without regard to the antimeridian.
 * Its corners are its own and move when it is extended. Without corners it is empty (`isValid` is false).
 */
export class LatLngBounds {
  _southWest!: LatLng;
  _northEast!: LatLng;

  constructor(first?: LatLngForm | LatLngBoundsForm | null, second?: LatLngForm | null) {
    if (!first) return;
    if (hasCorners(first)) {
      if (first._northEast && first._southWest) this.extend(first._northEast).extend(first._southWest);
    } else if (isSinglePoint(first)) {
      this.extend(first);
      if (second) this.extend(second);
    } else {
      for (const element of first) this.extend(element);
    }
  }

  extend(other: LatLngForm | LatLngBoundsForm): this {
    let southWest: LatLng;
    let northEast: LatLng;
    if (!hasCorners(other) && isSinglePoint(other)) {
      southWest = northEast = latLng(other);
    } else {
      const bounds = toLatLngBounds(other);
      if (!bounds.isValid()) return this;
      southWest = bounds._southWest;
      northEast = bounds._northEast;
    }
    if (this.isValid()) {
      this._southWest.lat = Math.min(this._southWest.lat, southWest.lat);
      this._southWest.lng = Math.min(this._southWest.lng, southWest.lng);
      this._northEast.lat = Math.max(this._northEast.lat, northEast.lat);
      this._northEast.lng = Math.max(this._northEast.lng, northEast.lng);
    } else {
      this._southWest = new LatLng(southWest.lat, southWest.lng);
      this._northEast = new LatLng(northEast.lat, northEast.lng);
    }
    return this;
  }

  /** Grown on every side by a share of the height and width; a negative ratio shrinks. */
  pad(ratio: number): LatLngBounds {
    const height = Math.abs(this.getNorth() - this.getSouth()) * ratio;
    const width = Math.abs(this.getEast() - this.getWest()) * ratio;
    return new LatLngBounds(
      new LatLng(this.getSouth() - height, this.getWest() - width),
      new LatLng(this.getNorth() + height, this.getEast() + width),
    );
  }

  getCenter(): LatLng {
    return new LatLng((this.getSouth() + this.getNorth()) / 2, (this.getWest() + this.getEast()) / 2);
  }

  getSouthWest(): LatLng {
    return this._southWest;
  }

  getNorthEast(): LatLng {
    return this._northEast;
  }

  getNorthWest(): LatLng {
    return new LatLng(this.getNorth(), this.getWest());
  }

  getSouthEast(): LatLng {
    return new LatLng(this.getSouth(), this.getEast());
  }

  getWest(): number {
    return this._southWest.lng;
  }

  getSouth(): number {
    return this._southWest.lat;
  }

  getEast(): number {
    return this._northEast.lng;
  }

  getNorth(): number {
    return this._northEast.lat;
  }

  contains(other: LatLngForm | LatLngBoundsForm): boolean {
    const { _southWest: southWest, _northEast: northEast } =
      !hasCorners(other) && isSinglePoint(other) ? new LatLngBounds(other) : toLatLngBounds(other);
    return (
      southWest.lat >= this.getSouth() &&
      northEast.lat <= this.getNorth() &&
      southWest.lng >= this.getWest() &&
      northEast.lng <= this.getEast()
    );
  }

  /** Whether the boxes share at least a point; touching counts. */
  intersects(other: LatLngBoundsForm): boolean {
    const bounds = toLatLngBounds(other);
    return (
      bounds.getNorth() >= this.getSouth() &&
      bounds.getSouth() <= this.getNorth() &&
      bounds.getEast() >= this.getWest() &&
      bounds.getWest() <= this.getEast()
    );
  }

  /** Whether the boxes share an area; touching does not count. */
  overlaps(other: LatLngBoundsForm): boolean {
    const bounds = toLatLngBounds(other);
    return (
      bounds.getNorth() > this.getSouth() &&
      bounds.getSouth() < this.getNorth() &&
      bounds.getEast() > this.getWest() &&
      bounds.getWest() < this.getEast()
    );
  }

  /** West, south, east, north. */
  toBBoxString(): string {
    return [this.getWest(), this.getSouth(), this.getEast(), this.getNorth()].join(',');
  }

  equals(other: LatLngBoundsForm | null | undefined, marginDegrees?: number): boolean {
    if (!other) return false;
    const bounds = toLatLngBounds(other);
    return (
      this._southWest.equals(bounds._southWest, marginDegrees) &&
      this._northEast.equals(bounds._northEast, marginDegrees)
    );
  }

  isValid(): boolean {
    return Boolean(this._southWest && this._northEast);
  }
}

/** A `LatLngBounds` comes back itself; `latLngBounds` always makes a new one. */
export function toLatLngBounds(
  first: LatLngForm | LatLngBoundsForm,
  second?: LatLngForm | null,
): LatLngBounds {
  return first instanceof LatLngBounds ? first : new LatLngBounds(first, second);
}

function hasCorners(
  value: LatLngForm | LatLngBoundsForm,
): value is LatLngBounds | { _southWest: LatLngForm; _northEast: LatLngForm } {
  return value instanceof LatLngBounds || ('_southWest' in value && '_northEast' in value);
}

function isSinglePoint(value: LatLngForm | readonly (LatLngForm | LatLngBounds)[]): value is LatLngForm {
  return !Array.isArray(value) || typeof value[0] === 'number';
}
