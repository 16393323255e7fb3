/*
 * Keeps the vertex and index buffers of tile meshes for each GL context and hands them out for
 * drawing. A request becomes a key of granularity, pole contact and borders; a mesh missing under
 * that key is built and uploaded on the spot. Each request also stamps its entry with a call
 * number and a time, and now and then the same path deletes buffers that have long gone unused.
 */
import { createEngineTileMesh, type EngineMap, getTileGranularity } from '@tessera';
import type { Gl } from '../gl/Gl';

export interface TileMesh {
  vbo: WebGLBuffer;
  ibo: WebGLBuffer;
  /** Unsigned 16-bit indices of triangles. */
  indexCount: number;
}

interface Entry {
  mesh: TileMesh;
  lastAccess: number;
  lastAccessTime: number;
}

const callsBetweenCleanups = 1024;
const msBetweenCleanups = 10_000;
const unusedCalls = 2048;
const unusedMs = 30_000;

/**
 * Tiles as meshes fine enough to bend with the engine's projection. They differ only by how fine they are and
 * whether they touch a pole, so all tiles of a zoom share a handful.
 */
export class TileMeshCache {
  private readonly contexts = new WeakMap<Gl, Map<string, Entry>>();
  private accessCount = 0;
  private lastCleanupAccess = 0;
  private lastCleanupTime = 0;

  constructor(private readonly now: () => number = () => performance.now()) {}

  /** `hasBorders` is for the second pass of a layer while the engine's projection changes. */
  getTileMesh(engineMap: EngineMap, gl: Gl, row: number, zoom: number, hasBorders: boolean): TileMesh {
    const now = this.now();
    const access = this.accessCount++;
    const entry = this.getEntry(engineMap, gl, row, zoom, hasBorders);
    entry.lastAccess = access;
    entry.lastAccessTime = now;
    // Both limits must have passed since the last cleanup. The requested entry is stamped first,
    // so the mesh about to be returned can't be among the deleted ones.
    if (
      access - this.lastCleanupAccess >= callsBetweenCleanups &&
      now - this.lastCleanupTime >= msBetweenCleanups
    ) {
      this.lastCleanupAccess = access;
      this.lastCleanupTime = now;
      this.deleteUnused(gl, access, now);
    }
    return entry.mesh;
  }

  private deleteUnused(gl: Gl, access: number, now: number): void {
    const meshes = this.contexts.get(gl)!;
    for (const [key, { mesh, lastAccess, lastAccessTime }] of [...meshes]) {
      // Being old by only one measure is not enough: after a pause in drawing the time has run out
      // but the calls have not, so the meshes stay.
      if (access - lastAccess < unusedCalls || now - lastAccessTime < unusedMs) continue;
      gl.deleteBuffer(mesh.vbo);
      gl.deleteBuffer(mesh.ibo);
      meshes.delete(key);
    }
  }

  private getEntry(engineMap: EngineMap, gl: Gl, row: number, zoom: number, borders: boolean): Entry {
    const granularity = getTileGranularity(engineMap, zoom);
    const north = row === 0;
    // At zoom 3 the southern row is 7; at zoom 0 the only row, 0, touches both poles.
    const south = row === 2 ** zoom - 1;
    const key = `${granularity}_${north}_${south}_${borders}`;
    const meshes = this.contexts.get(gl) ?? new Map<string, Entry>();
    this.contexts.set(gl, meshes);
    const known = meshes.get(key);
    if (known) return known;

    const { vertices, indices } = createEngineTileMesh(granularity, { borders, north, south });
    const vbo = gl.createBuffer();
    gl.bindBuffer(gl.ARRAY_BUFFER, vbo);
    gl.bufferData(gl.ARRAY_BUFFER, vertices, gl.STATIC_DRAW);
    const ibo = gl.createBuffer();
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, ibo);
    gl.bufferData(gl.ELEMENT_ARRAY_BUFFER, indices, gl.STATIC_DRAW);
    // The zeros are replaced by getTileMesh before a cleanup can read them.
    const entry = {
      mesh: { vbo, ibo, indexCount: indices.byteLength / 2 },
      lastAccess: 0,
      lastAccessTime: 0,
    };
    meshes.set(key, entry);
    return entry;
  }
}

export const tileMeshCache = new TileMeshCache();
