import type { LatLon } from '@kovraCore';
import { type GlobeMesh, MeshBuilder } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { placeToDir } from '../engine/GlobeUtils';
import fs from './area.frag.glsl?raw';
import vs from './area.vert.glsl?raw';
import type { Point, Triangle } from './plane';
import { triangulate } from './triangulate';

export interface Area {
  /** Outlines and holes, in any plane. */
  rings: readonly (readonly Point[])[];
  /** In that plane: so long an edge may be and still follow the globe. */
  maxEdge: number;
  toPlace: (point: Point) => LatLon;
  /** Red, green, blue and alpha as bytes. */
  color: readonly number[];
}

const shArea = { name: 'shArea', vs, fs };

/** An area that can't be filled is left out. */
function fill({ rings, maxEdge }: Area): Triangle[] {
  try {
    return triangulate(rings, maxEdge);
  } catch {
    return [];
  }
}

/** Later areas lie above earlier ones. */
export function createAreaMesh(renderer: GlobeRenderer, areas: readonly Area[]): GlobeMesh {
  const builder = new MeshBuilder([
    ['aPos', 'short', 4],
    ['aColor', 'byte', 4],
  ]);
  for (const area of areas) {
    for (const corner of fill(area).flat())
      builder.addVertex(...placeToDir(area.toPlace(corner), 32000), 0, ...area.color);
  }
  return renderer.createMesh(builder.finish());
}

export function drawAreas(renderer: GlobeRenderer, meshes: readonly GlobeMesh[], alpha: number): void {
  const program = renderer.use(shArea, 'normal')?.set({ uAlpha: alpha });
  if (program) for (const mesh of meshes) mesh.render(program);
}
