import { clamp } from '@kovraPageFree';
import { type ReadonlyVec3, vec3 } from 'gl-matrix';
import type { GlobePose } from '../engine/GlobeCamera';
import { dirToWgs, radiansPerDegree, wgsToDir } from '../engine/GlobeUtils';
import { angleToPiPi, approximateValue, getShortDeltaAngle, linearToSmooth } from './GlobeMath';

/** Layout pixels from the canvas's upper left corner. */
export type ScreenPoint = readonly [x: number, y: number];

interface Flight {
  from: GlobePose;
  by: GlobePose;
  durationMs: number;
  spentMs: number;
}

const tiltMax = 85 * radiansPerDegree;
/** A drag that has rested for so long ends without a spin. */
const restMs = 100;
/** From the middle of the globe, in radii: what lies nearer to the rim is hard to see. */
const largestShift = 0.6;
/** The scale at which a globe opens at most. */
export const wholeScale = 0.95;

/** Which point of the Earth faces the viewer and how large the globe is, and all ways in which that changes. */
export class GlobeControl implements GlobePose {
  rotation = 0;
  tilt = 0;
  scale = wholeScale;
  /** The canvas in layout pixels, and device pixels for one of them. */
  width = 1;
  height = 1;
  pxRatio = 1;
  scaleMin = 0.5;
  scaleMax = 2;
  /** May be beyond the limits by a factor of two, from where it springs back. */
  private scaleTarget = wholeScale;
  private scaleAnchor: ScreenPoint | undefined;
  /** Radians a millisecond. */
  private inertia: { rotation: number; tilt: number } | null = null;
  private lastMove: { dLon: number; dLat: number; ts: number; dts: number } | null = null;
  private flight: Flight | null = null;

  /** The globe's diameter in layout pixels. */
  get globeSize(): number {
    return this.scale * Math.max(this.width, this.height);
  }

  /** The same in device pixels. */
  get globeSizePx(): number {
    return this.globeSize * this.pxRatio;
  }

  get dirToCam(): vec3 {
    return wgsToDir(this.rotation, this.tilt);
  }

  /** Where the scale will come to rest. */
  get restScale(): number {
    return clamp(this.scaleTarget, this.scaleMin, this.scaleMax);
  }

  /** Where it will come to rest unless it is touched. */
  get goal(): GlobePose {
    const { flight, rotation, tilt, restScale: scale } = this;
    if (!flight) return { rotation, tilt, scale };
    const { from, by } = flight;
    return {
      rotation: from.rotation + by.rotation,
      tilt: from.tilt + by.tilt,
      scale: from.scale + by.scale,
    };
  }

  onCanvasChanged(width: number, height: number, pxRatio: number): void {
    if (!(width > 0 && height > 0)) return;
    Object.assign(this, { width, height, pxRatio });
    const maxSize = Math.max(width, height);
    this.scaleMin = (0.5 * Math.min(width, height)) / maxSize;
    this.scaleMax = Math.max(4096 / maxSize, 1) * 2 ** 1.5;
  }

  /** At that scale a parallel is as long as the flat map's world is wide at that zoom. */
  zoomToScale(zoom: number, lat = 0): number {
    return 2 ** (Math.trunc(zoom) + 8) / (Math.PI * this.width * Math.max(0.1, Math.cos(lat)));
  }

  scaleToZoom(scale: number, lat = 0): number {
    return Math.log2(Math.PI * scale * this.width * Math.max(0.1, Math.cos(lat))) - 8;
  }

  /** The depth is below 0 on the far side. */
  globeCoordsToScreen(direction: ReadonlyVec3): [x: number, y: number, depth: number] {
    const [right, up, depth] = this.getAxes().map((axis) => vec3.dot(axis, direction));
    const radius = this.globeSize / 2;
    return [this.width / 2 + right! * radius, this.height / 2 - up! * radius, depth!];
  }

  /** Null beside the globe. */
  screenCoordsToGlobe([x, y]: ScreenPoint): vec3 | null {
    const right = (2 * x - this.width) / this.globeSize;
    const up = (this.height - 2 * y) / this.globeSize;
    const depthSquared = 1 - right ** 2 - up ** 2;
    if (depthSquared <= 0) return null;
    const parts = [right, up, Math.sqrt(depthSquared)];
    return this.getAxes().reduce((sum, axis, i) => vec3.scaleAndAdd(sum, sum, axis, parts[i]!), [0, 0, 0]);
  }

  /** Shows a direction at a point of the screen, or as near to it as a globe of that scale can. */
  getPoseWith(direction: ReadonlyVec3, [x, y]: ScreenPoint, scale: number): GlobePose {
    const radius = (scale * Math.max(this.width, this.height)) / 2;
    const right = clamp((x - this.width / 2) / radius, -largestShift, largestShift);
    const up = clamp((this.height / 2 - y) / radius, -largestShift, largestShift);
    const near = Math.sqrt(1 - right ** 2 - up ** 2);
    const [lon, lat] = dirToWgs(direction);
    const tilt = Math.asin(clamp(Math.sin(lat) / Math.hypot(up, near), -1, 1)) - Math.atan2(up, near);
    const alongMeridian = near * Math.cos(tilt) - up * Math.sin(tilt);
    return { rotation: lon - Math.atan2(right, alongMeridian), tilt, scale };
  }

  /** The angles of a drag by so many pixels; with `followsParallel` it turns faster near the poles. */
  getDeltaLonLat(dx: number, dy: number, followsParallel: boolean): [dLon: number, dLat: number] {
    const perPixel = 2 / this.globeSize;
    const ring = followsParallel ? Math.max(0.7 - 0.2 * clamp(this.scale, 1, 3), Math.cos(this.tilt)) : 1;
    return [(dx * perPixel) / ring, -dy * perPixel];
  }

  /** Pulls the surface along. A drag tells its time, and the time since its last move. */
  updateRotAndTilt(dLon: number, dLat: number, ts?: number, dts?: number): void {
    this.face(this.rotation - dLon, this.tilt - dLat);
    if (ts !== undefined && dts !== undefined) this.lastMove = { dLon, dLat, ts, dts };
  }

  /** The user takes hold of the globe. */
  stopMoving(): void {
    this.inertia = this.flight = this.lastMove = null;
  }

  /** A drag that ends in motion spins on: sideways, up and down, or both when they are alike. */
  activeMoveEnd(ts: number): void {
    const { lastMove } = this;
    if (!lastMove || ts < lastMove.ts || ts - lastMove.ts >= restMs) return;
    const [rotation, tilt] = [-lastMove.dLon / lastMove.dts, -lastMove.dLat / lastMove.dts];
    const unlessSlower = (speed: number, other: number) =>
      Math.abs(speed) < Math.abs(other) / 2 ? 0 : speed;
    this.inertia = { rotation: unlessSlower(rotation, tilt), tilt: unlessSlower(tilt, rotation) };
  }

  /** The point of the globe under the anchor stays there. */
  updateScale(factor: number, anchor?: ScreenPoint): void {
    if (anchor) this.inertia = null;
    this.scaleAnchor = anchor;
    this.setTargetScale(this.scaleTarget * factor);
  }

  jumpTo({ rotation, tilt, scale }: GlobePose): void {
    this.stopMoving();
    this.face(rotation, tilt);
    this.scale = scale;
    this.setTargetScale(scale);
  }

  flyTo({ rotation, tilt, scale }: GlobePose, durationMs = 1000): void {
    const from = { rotation: this.rotation, tilt: this.tilt, scale: this.scaleTarget };
    const by = {
      rotation: getShortDeltaAngle(from.rotation, rotation),
      tilt: tilt - from.tilt,
      scale: scale - from.scale,
    };
    this.flight = { from, by, durationMs, spentMs: 0 };
  }

  /** One frame, so many milliseconds after the last one. */
  updateGlobeMove(dts: number): void {
    if (this.flight) this.fly(this.flight, dts);
    const anchor = this.scaleAnchor;
    const before = anchor && this.screenCoordsToGlobe(anchor);
    if (this.inertia) this.spin(this.inertia, dts);
    this.scaleTarget = approximateValue(this.scaleTarget, this.restScale, 0.2, 0.02 * this.scaleTarget);
    this.scale = approximateValue(this.scale, this.scaleTarget, 0.2, 0.01 * this.scale);
    const after = anchor && this.screenCoordsToGlobe(anchor);
    if (before && after) {
      const [[lonBefore, latBefore], [lon, lat]] = [dirToWgs(before), dirToWgs(after)];
      this.updateRotAndTilt(lon - lonBefore, lat - latBefore);
    }
    if (this.scale === this.restScale) this.scaleAnchor = undefined;
  }

  /** Right, up and towards the viewer. */
  private getAxes(): vec3[] {
    const { rotation, tilt } = this;
    return [wgsToDir(rotation + Math.PI / 2, 0), wgsToDir(rotation, tilt + Math.PI / 2), this.dirToCam];
  }

  private face(rotation: number, tilt: number): void {
    this.rotation = angleToPiPi(rotation);
    this.tilt = clamp(tilt, -tiltMax, tiltMax);
  }

  private setTargetScale(scale: number): void {
    this.scaleTarget = clamp(scale, this.scaleMin / 2, this.scaleMax * 2);
  }

  private fly(flight: Flight, dts: number): void {
    const { from, by, durationMs } = flight;
    flight.spentMs += dts;
    const share = linearToSmooth(Math.min(flight.spentMs / durationMs, 1));
    this.face(from.rotation + share * by.rotation, from.tilt + share * by.tilt);
    this.setTargetScale(from.scale + share * by.scale);
    this.scaleAnchor = undefined;
    this.inertia = null;
    if (flight.spentMs >= durationMs) this.flight = null;
  }

  private spin(inertia: { rotation: number; tilt: number }, dts: number): void {
    const brake = (speed: number) => approximateValue(speed, 0, 0, (Math.abs(speed) ** 2.1 + 1e-6) * dts);
    inertia.rotation = brake(inertia.rotation);
    inertia.tilt = brake(inertia.tilt) * (1 - (Math.abs(this.tilt) / tiltMax) ** 3);
    if (!inertia.rotation && !inertia.tilt) this.inertia = null;
    else this.face(this.rotation + inertia.rotation * dts, this.tilt + inertia.tilt * dts);
  }
}
