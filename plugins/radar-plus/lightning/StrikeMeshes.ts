import { glUtils } from '@kovraCore';
import { containsArea, type Area, type View } from '../composites/tileGeometry';
import type { Gpu } from '../gpu/Gpu';
import type { Mesh } from '../gpu/Program';
import type { LightningFrame } from './LightningFrame';
import { numbersPerStrike } from './strikeFormats';

const corners = glUtils.MeshFactory.quadMeshTrianglesVtx;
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
 * these are picked here, and nothing is asked of the GPU that an old one lacks.
 */
export class StrikeMeshes {
  /** Places in the meshes count from its north-western corner, which keeps them exact from near by. */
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
    const [x, y] = [2 / (right - left), -2 / (bottom - top)];
    return [x, y, (this.area.left - left) * x - 1, (this.area.top - top) * y + 1];
  }

  /** None for a frame without a strike there. */
  getMesh(frame: LightningFrame): Mesh | undefined {
    const { strikes } = frame;
    const known = this.meshes.get(frame);
    if (known?.length === strikes.length) return known.mesh;
    this.drop(frame);
    const { area } = this;
    const vertices: number[] = [];
    let at = 0;
    const addSquare = (x: number) => {
      for (let i = 0; i < corners.length; i += 2) {
        vertices.push(
          x - area.left,
          strikes[at + 1]! - area.top,
          strikes[at + 2]!,
          corners[i]!,
          corners[i + 1]!,
        );
      }
    };
    for (; at < strikes.length; at += numbersPerStrike)
      forEachCopy(area, strikes[at]!, strikes[at + 1]!, addSquare);
    const mesh = vertices.length
      ? this.gpu.createMesh({ a_strike: 3, a_corner: 2 }, new Float32Array(vertices))
      : undefined;
    this.meshes.set(frame, { mesh, length: strikes.length });
    return mesh;
  }

  destroy(): void {
    for (const frame of this.meshes.keys()) this.drop(frame);
  }

  private drop(frame: LightningFrame): void {
    const mesh = this.meshes.get(frame)?.mesh;
    if (mesh) this.gpu.gl.deleteBuffer(mesh.buffer);
    this.meshes.delete(frame);
  }
}
