import { containsArea, type Area, type View } from '../composites/tileGeometry';
import type { Gpu } from '../gpu/Gpu';
import type { Mesh } from '../gpu/Program';
import type { LightningFrame } from './LightningFrame';
import { numbersPerStrike } from './strikeFormats';

/** Two triangles; the corners are numbered from west to east, then from north to south. */
const cornersOfSquare = [0, 1, 3, 3, 2, 0];
export const verticesPerStrike = cornersOfSquare.length;
const most = 2 ** 16 - 1;
/** The largest number for a time is a little beyond the frame, so that each tenth of a second has a number. */
const timeSteps = 60_000;
/** Half of the largest sprite. */
const rimPx = 110;

export const getWorldPx = ({ zoomEngine }: View): number => 512 * 2 ** zoomEngine;

export const widen = ({ left, top, right, bottom }: Area, by: number): Area => ({
  left: left - by,
  top: top - by,
  right: right + by,
  bottom: bottom + by,
});

/** Visits a place in each copy of the world in which it lies within an area. */
export function forEachCopy(
  { left, top, right, bottom }: Area,
  x: number,
  y: number,
  visit: (x: number) => void,
) {
  if (y > top && y < bottom) for (let copy = x + Math.ceil(left - x); copy < right; copy++) visit(copy);
}

/**
 * A square for each strike around the view, one mesh a frame. Of the strikes of the whole Earth few are in view, so
 * these are picked here, and nothing is asked of the GPU that an old one lacks. A busy day has millions, so each vertex
 * takes only eight bytes.
 */
export class StrikeMeshes {
  /** Places in the meshes are shares of it, which keeps them exact from near by. */
  private area: Area = { left: 0, top: 0, right: 0, bottom: 0 };
  private readonly meshes = new Map<LightningFrame, { mesh: Mesh | undefined; length: number }>();

  constructor(private readonly gpu: Gpu) {}

  /** Lets go of the meshes of other frames, and of all when the view has left their area or is small in it. */
  update(view: View, frames: readonly LightningFrame[]): void {
    const needed = widen(view, rimPx / getWorldPx(view));
    const width = needed.right - needed.left;
    const fits = containsArea(this.area, needed) && this.area.right - this.area.left < 4 * width;
    if (!fits) this.area = widen(needed, width / 4);
    const kept = new Set(fits ? frames : []);
    for (const frame of this.meshes.keys()) if (!kept.has(frame)) this.drop(frame);
  }

  /** From the places in the meshes to clip space: factors, then what is added. */
  getTransform({ left, top, right, bottom }: View): number[] {
    const { area } = this;
    const [x, y] = [2 / (right - left), -2 / (bottom - top)];
    return [
      x * (area.right - area.left),
      y * (area.bottom - area.top),
      (area.left - left) * x - 1,
      (area.top - top) * y + 1,
    ];
  }

  /** None for a frame without a strike there. */
  getMesh(frame: LightningFrame): Mesh | undefined {
    const { strikes } = frame;
    const known = this.meshes.get(frame);
    if (known?.length === strikes.length) return known.mesh;
    this.drop(frame);
    const { area } = this;
    const [toX, toY] = [most / (area.right - area.left), most / (area.bottom - area.top)];
    const records: number[] = [];
    let at = 0;
    const add = (x: number) =>
      records.push(
        Math.round((x - area.left) * toX),
        Math.round((strikes[at + 1]! - area.top) * toY),
        Math.min(Math.round(strikes[at + 2]! * timeSteps), most),
      );
    for (; at < strikes.length; at += numbersPerStrike)
      forEachCopy(area, strikes[at]!, strikes[at + 1]!, add);
    const mesh = records.length ? this.createMesh(records) : undefined;
    this.meshes.set(frame, { mesh, length: strikes.length });
    return mesh;
  }

  destroy(): void {
    for (const frame of this.meshes.keys()) this.drop(frame);
  }

  private createMesh(records: number[]): Mesh {
    const vertices = new Uint16Array((records.length / 3) * verticesPerStrike * 4);
    let to = 0;
    for (let at = 0; at < records.length; at += 3) {
      for (const corner of cornersOfSquare) {
        vertices[to++] = records[at]!;
        vertices[to++] = records[at + 1]!;
        vertices[to++] = records[at + 2]!;
        vertices[to++] = (corner / 3) * most;
      }
    }
    return this.gpu.createMesh({ a_strike: 4 }, vertices);
  }

  private drop(frame: LightningFrame): void {
    const mesh = this.meshes.get(frame)?.mesh;
    if (mesh) this.gpu.gl.deleteBuffer(mesh.buffer);
    this.meshes.delete(frame);
  }
}
