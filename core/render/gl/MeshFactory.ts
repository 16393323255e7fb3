/** Vertex data of the shapes that the GPU layers share. */
export class MeshFactory {
  /** The corners of the unit square, as a triangle fan. */
  static readonly quadMeshUniqueVtx = new Float32Array([0, 1, 1, 1, 1, 0, 0, 0]);

  /** The same corners, each followed by its texture coordinate. */
  static readonly quadMeshUniqueVtxUv = new Float32Array([0, 1, 0, 0, 1, 1, 1, 0, 1, 0, 1, 1, 0, 0, 0, 1]);

  /** The unit square as two triangles. */
  static readonly quadMeshTrianglesVtx = new Float32Array([0, 0, 1, 0, 1, 1, 1, 1, 0, 1, 0, 0]);

  /** A ring of n segments: direction x and y, inner (0) or outer (1) edge, side (−1 or 1). */
  static ringMeshTriangleStrip(n: number): Float32Array {
    const vertices = new Float32Array((n + 1) * 8);
    for (let k = 0; k <= n; k++) {
      const angle = (2 * Math.PI * k) / n;
      const x = Math.cos(angle);
      const y = Math.sin(angle);
      vertices.set([x, y, 0, -1, x, y, 1, 1], k * 8);
    }
    return vertices;
  }
}
