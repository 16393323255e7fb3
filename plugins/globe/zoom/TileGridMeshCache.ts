import { createGrid, type GlobeMesh } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';

/** Grids over the unit square, which the vertex shader lays on a part of the globe. */
export class TileGridMeshCache {
  private readonly meshes = new Map<string, GlobeMesh>();

  constructor(private readonly renderer: GlobeRenderer) {}

  getMesh(columns: number, rows: number): GlobeMesh {
    const key = `${columns}×${rows}`;
    let mesh = this.meshes.get(key);
    if (!mesh) {
      const grid = createGrid([['aPos', 'float', 2]], columns, rows, (x, y) => [x / columns, y / rows]);
      mesh = this.renderer.createMesh(grid);
      this.meshes.set(key, mesh);
    }
    return mesh;
  }

  release(): void {
    for (const mesh of this.meshes.values()) mesh.release();
  }
}
