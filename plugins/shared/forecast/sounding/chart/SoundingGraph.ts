import { utils } from '@kovraCore';
import { zoomIdentity, type ZoomTransform } from 'd3-zoom';
import type { DataPoint, Profile } from '../profile/DataPoint';
import { freezingPoint, type Curve } from '../profile/thermodynamics';

export interface Size {
  width: number;
  height: number;
}

/** The room around the plot that the axes take. */
export const margins = { top: 22, right: 8, bottom: 22, left: 44 };

/** How far the column of winds stands from the right edge. */
export const windsRightPx = 26;

/** The skew-T diagram reaches at least this high, in hPa. */
export const topPressure = 150;

/** A wider box would only show temperatures that no air has. */
const widestAspect = 2;

/** As exact as a path needs it. */
export const roundPixels = (value: number): number => Math.round(value * 100) / 100;

/**
 * Where things lie in the plot, in pixels from its upper left corner. The vertical value is the pressure in the
 * skew-T diagram, whose isotherms lean by 45°, and the height in the other.
 */
export class SoundingGraph {
  readonly width: number;
  readonly height: number;
  readonly #xScale: utils.Scale;
  /** Of the pressure it takes the logarithm. */
  readonly #yScale: utils.Scale;

  constructor(
    readonly profile: Profile,
    box: Size,
    readonly isSkewTlogP: boolean,
    readonly zoom: ZoomTransform = zoomIdentity,
  ) {
    this.width = box.width - margins.left - margins.right;
    this.height = box.height - margins.top - margins.bottom;

    const { data, minTemp, maxTemp } = profile;
    const aspect = Math.min(box.width / box.height, widestAspect);
    const middle = isSkewTlogP ? freezingPoint : (minTemp + maxTemp) / 2;
    const reach = isSkewTlogP ? Math.round(37 * aspect) : Math.round((maxTemp - middle) * aspect) + 10;
    this.#xScale = utils.scaleLinear({ domain: [middle - reach, middle + reach], range: [0, this.width] });

    const [ground, top] = [data[0]!, data.at(-1)!];
    const domain = isSkewTlogP
      ? [Math.min(top.level, topPressure), ground.level].map(Math.log)
      : [top.gh, ground.gh];
    this.#yScale = utils.scaleLinear({ domain, range: [0, this.height] });
  }

  readonly parse = ({ level, gh }: DataPoint): number => (this.isSkewTlogP ? level : gh);

  readonly y = (value: number): number =>
    this.zoom.applyY(this.#yScale.get(this.isSkewTlogP ? Math.log(value) : value));

  readonly yOfPoint = (point: DataPoint): number => this.y(this.parse(point));

  yOfPressure(pressure: number): number {
    return this.y(this.isSkewTlogP ? pressure : this.profile.pressureToElevation(pressure));
  }

  x(temp: number, y: number): number {
    return this.zoom.applyX(this.#xScale.get(temp) + this.#skew(y));
  }

  valueAt(y: number): number {
    const value = this.#yScale.invert(this.zoom.invertY(y));
    return this.isSkewTlogP ? Math.exp(value) : value;
  }

  pressureAt(y: number): number {
    return this.isSkewTlogP ? this.valueAt(y) : this.profile.pressureToElevation.invert(this.valueAt(y));
  }

  temperatureAt(x: number, y: number): number {
    return this.#xScale.invert(this.zoom.invertX(x) - this.#skew(y));
  }

  /** The geometry of a path through the points of a curve. */
  printLine(curve: Curve): string {
    return this.#print(curve.map(([temp, pressure]) => [temp, this.yOfPressure(pressure)]));
  }

  /** The same for one of the profile's own curves, which passes over points that lack the value. */
  printProfile(field: 'temp' | 'dewpoint'): string {
    const known = this.profile.data.filter((point) => point[field] !== undefined);
    return this.#print(known.map((point) => [point[field]!, this.yOfPoint(point)]));
  }

  #print(points: [temp: number, y: number][]): string {
    let path = '';
    for (const [temp, y] of points) {
      const x = this.x(temp, y);
      if (Number.isFinite(x)) path += `${path ? 'L' : 'M'}${roundPixels(x)},${roundPixels(y)}`;
    }
    return path;
  }

  #skew(y: number): number {
    return this.isSkewTlogP ? this.height - this.zoom.invertY(y) : 0;
  }
}
