import { type ReadonlyVec3, vec3 } from 'gl-matrix';
import type { GlobeMesh } from './GlobeMesh';
import { wgsToDir } from './GlobeUtils';
import type { ShaderProgram } from './ShaderRegistry';

/** Arranges meshes in a tree. Those that face away from the viewer can be left out. */
export class SceneNode {
  readonly nodes: SceneNode[] = [];
  parent: SceneNode | undefined;
  private facingDir: vec3 | undefined;
  private facingSin = 0;

  constructor(readonly mesh?: GlobeMesh) {}

  addChild(node: SceneNode): void {
    node.parent = this;
    this.nodes.push(node);
  }

  /** `margin` is the angle, in radians, by which the mesh can be seen from behind. Without a direction it always is. */
  setFacing(direction?: ReadonlyVec3, margin = 0): void {
    this.facingDir = direction && vec3.normalize(vec3.create(), direction);
    this.facingSin = Math.sin(margin);
  }

  /** The direction of a place on the globe. All three in radians. */
  setFacingAngles(lon: number, lat: number, margin = 0): void {
    this.setFacing(wgsToDir(lon, lat), margin);
  }

  isVisibleFacing(dirToViewer: ReadonlyVec3): boolean {
    return !this.facingDir || vec3.dot(this.facingDir, dirToViewer) + this.facingSin > 0;
  }

  /** Parents first. Children are drawn whether or not their parent is. */
  render(program: ShaderProgram, dirToViewer: ReadonlyVec3): void {
    if (this.isVisibleFacing(dirToViewer)) this.mesh?.render(program);
    for (const node of this.nodes) node.render(program, dirToViewer);
  }

  /** Only its own mesh. */
  release(): void {
    this.mesh?.release();
  }
}
