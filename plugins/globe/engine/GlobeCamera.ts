import { mat4, type ReadonlyVec3, vec3 } from 'gl-matrix';

/** What faces the viewer, in radians, and the globe's diameter as a share of the canvas's longer side. */
export interface GlobePose {
  rotation: number;
  tilt: number;
  scale: number;
}

/**
 * Looks at the globe without perspective. Its far plane goes through the globe's centre: that hides the far side, so
 * nothing needs a depth test or a winding.
 */
export class GlobeCamera {
  readonly matP = mat4.create();
  readonly matMV = mat4.create();
  readonly matMVP = mat4.create();
  /** From the globe's centre to the viewer. */
  readonly dirToCam = vec3.create();
  private halfWidth = 1;
  private halfHeight = 1;
  private scale = 1;

  /** Tells whether the view has changed. */
  update({ rotation, tilt, scale }: GlobePose, width: number, height: number): boolean {
    const { matP, matMV, matMVP } = this;
    const halfWidth = Math.min(width / height, 1);
    const halfHeight = Math.min(height / width, 1);
    Object.assign(this, { halfWidth, halfHeight, scale });
    mat4.ortho(matP, -halfWidth, halfWidth, -halfHeight, halfHeight, -0.1, scale);
    mat4.fromTranslation(matMV, [0, 0, -scale]);
    mat4.rotateX(matMV, matMV, tilt - Math.PI / 2);
    mat4.rotateZ(matMV, matMV, -Math.PI / 2 - rotation);
    mat4.scale(matMV, matMV, [scale, scale, scale]);
    vec3.normalize(this.dirToCam, [matMV[2], matMV[6], matMV[10]]);
    const before = mat4.clone(matMVP);
    return !mat4.exactEquals(before, mat4.multiply(matMVP, matP, matMV));
  }

  /** Whether a ball, in units of the globe, can reach into the view. */
  checkBoundSphere(centre: ReadonlyVec3, radius: number): boolean {
    const [x, y] = vec3.transformMat4([0, 0, 0], centre, this.matMV);
    const reach = radius * this.scale;
    const isOnNearSide = vec3.dot(centre, this.dirToCam) + radius > 0;
    return isOnNearSide && Math.abs(x!) < this.halfWidth + reach && Math.abs(y!) < this.halfHeight + reach;
  }
}
