import { vec3 } from 'gl-matrix';
import { type GlobeMesh, MeshBuilder } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { placeToDir } from '../engine/GlobeUtils';

export interface LineStyle {
  /** Layout pixels. */
  width: number;
  /** Red, green, blue and alpha, from 0 to 1. */
  color: readonly number[];
  /** The length of a dash and the period. */
  dash?: readonly [number, number];
}

const radius = 32000;

/** A line through places of the globe, as wide on the screen at any size of the globe, with round ends. */
export class LatLonLine {
  readonly mesh: GlobeMesh;
  readonly points: vec3[];

  constructor(
    renderer: GlobeRenderer,
    path: readonly (readonly [lat: number, lon: number])[],
    readonly style: LineStyle,
  ) {
    this.points = path.map(([lat, lon]) => placeToDir({ lat, lon }));
    const builder = new MeshBuilder([
      ['aP1', 'short', 4],
      ['aP2', 'short', 4],
      ['aLength', 'float', 2],
    ]);
    const store = (point: vec3) => Array.from(point, (component) => component * radius);
    let length = 0;
    for (const [index, to] of this.points.slice(1).entries()) {
      const from = this.points[index]!;
      const lengths = [length, (length += vec3.angle(from, to))];
      builder.addQuad((end, side) => [...store(from), end, ...store(to), side, ...lengths]);
    }
    this.mesh = renderer.createMesh(builder.finish());
  }

  release(): void {
    this.mesh.release();
  }
}
