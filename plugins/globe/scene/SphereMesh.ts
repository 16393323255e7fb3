import { vec3 } from 'gl-matrix';
import { createGrid, type GlobeMesh, type VertexFormat } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import type { ShaderProgram } from '../engine/ShaderRegistry';

/** Cells on the globe. A vertex is its point and its place in the texture. */
export interface SphereGrid {
  columns: number;
  rows: number;
  getVertex(column: number, row: number): [x: number, y: number, z: number, s: number, t: number];
}

const format: VertexFormat = [
  ['aPos', 'float', 3],
  ['aTc0', 'float', 2],
];
/** Cells along a side of a patch. */
const patchCells = 12;

/** A grid in patches, of which only those in view are drawn: most of the globe is behind it or off the screen. */
export class SphereMesh {
  private readonly mesh: GlobeMesh;
  /** Each is a stretch of the mesh's indices. */
  private readonly patches: { first: number; count: number; centre: vec3; radius: number }[] = [];

  constructor(
    private readonly renderer: GlobeRenderer,
    { columns, rows, getVertex }: SphereGrid,
  ) {
    const points: vec3[] = [];
    const grid = createGrid(format, columns, rows, (column, row) => {
      const vertex = getVertex(column, row);
      points.push([vertex[0], vertex[1], vertex[2]]);
      return vertex;
    });
    const indices: number[] = [];
    for (let top = 0; top < rows; top += patchCells) {
      for (let left = 0; left < columns; left += patchCells) {
        const [right, bottom] = [Math.min(left + patchCells, columns), Math.min(top + patchCells, rows)];
        const own: number[] = [];
        for (let row = top; row < bottom; row++) {
          own.push(...grid.indices!.slice(6 * (row * columns + left), 6 * (row * columns + right)));
        }
        const centre = points[((top + bottom) >> 1) * (columns + 1) + ((left + right) >> 1)]!;
        const radius = Math.max(...own.map((index) => vec3.distance(centre, points[index]!)));
        this.patches.push({ first: indices.length, count: own.length, centre, radius });
        indices.push(...own);
      }
    }
    this.mesh = renderer.createMesh({ ...grid, indices });
  }

  render(program: ShaderProgram): void {
    for (const { first, count, centre, radius } of this.patches) {
      if (this.renderer.camera.checkBoundSphere(centre, radius)) this.mesh.render(program, count, first);
    }
  }

  release(): void {
    this.mesh.release();
  }
}
