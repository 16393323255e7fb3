/*
 * Draws the star catalogue as points on a sphere around the viewer, turned by the map's time. The
 * constructor starts loading the sprite and the catalogue; `render` draws nothing until both are
 * there, then fades the stars in over several frames. A frame is requested when the time changes,
 * when the stars arrive and while they fade in.
 */
import { EventManager, http, rootScope, store } from '@kovraCore';
import { mat4 } from 'gl-matrix';
import type { Texture2D } from '../../shared/map/gl-lib/index';
import { type Geometry, type GlobeMesh, MeshBuilder } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { wgsToDir } from '../engine/GlobeUtils';
import { getStarsRotation, readStars, type Star } from './stars';
import fs from './stars.frag.glsl?raw';
import vs from './stars.vert.glsl?raw';

const shStars = { name: 'shStars', vs, fs };

function createGeometry(stars: Star[]): Geometry {
  const builder = new MeshBuilder(
    [
      ['aPos', 'short', 4],
      ['aColor', 'byte', 4],
    ],
    'POINTS',
  );
  for (const { ascension, declination, size, color } of stars) {
    // Runs from 0.15 for size 0 to 0.615 for size 31. A full channel then gives at most 255 * 1.3
    // * 0.615, about 204, which still fits in a byte.
    const strength = 0.15 + 0.015 * size;
    // Falls from 73.6 at size 0 to 0 from size 26 on, and travels as the fourth part of `aPos`.
    const cut = Math.max(0, 128 * (0.8 - 1.5 * strength));
    const light = [...color.map((channel) => channel * 1.3 * strength), 255 * strength];
    // A radius of 32000 uses most of a signed short, which ends at 32767.
    builder.addVertex(...wgsToDir(ascension, declination, 32000), cut, ...light);
  }
  return builder.finish();
}

/** The stars behind the Earth, as they stand at the map's time. Phones have none. */
export class StarSky {
  private readonly events = new EventManager();
  private readonly sprite: Texture2D | undefined;
  private mesh: GlobeMesh | undefined;
  private alpha = 0;

  constructor(private readonly renderer: GlobeRenderer) {
    // Leaves `sprite` and `mesh` undefined, which `render` and `release` both accept.
    if (rootScope.isMobile) return;
    this.sprite = renderer.texMan.textureFromUrl('/img/textures/star8.png', { type: 'RG', filter: 'NN' });
    this.events.addStoreListener('timestamp', renderer.requestFrame);
    void this.loadStars(this.sprite.signal);
  }

  render(): void {
    const { renderer, mesh, sprite } = this;
    if (!mesh || !sprite?.isReady) return;
    // Counted only once there is something to draw, so the fade isn't used up during loading.
    this.alpha = Math.min(1, this.alpha + renderer.blendingStep / 2);
    if (this.alpha < 1) renderer.requestFrame();

    // The sky is a sphere around the viewer, not around the globe.
    const { rotation, tilt, scale } = renderer.control;
    const radius = 1.4 + 0.3 * scale;
    // Each call multiplies on the right, so a star is scaled first, then turned about z, then
    // tilted, then projected.
    const matrix = mat4.rotateX(mat4.create(), renderer.camera.matP, tilt - Math.PI / 2);
    mat4.rotateZ(matrix, matrix, Math.PI / 2 - rotation + getStarsRotation(store.get('timestamp')));
    mat4.scale(matrix, matrix, [radius, radius, radius]);
    const program = renderer.use(shStars, 'add');
    if (!program) return;
    program.set({ uMatMVP: matrix, uCanvasSize: renderer.size, uGlobeSize: renderer.control.globeSizePx });
    mesh.render(program.set({ sTex: sprite, uAlpha: this.alpha }));
  }

  release(): void {
    this.events.removeListeners();
    this.sprite?.release();
    this.mesh?.release();
  }

  /** Without the file the sky stays empty. */
  private async loadStars(abortSignal: AbortSignal): Promise<void> {
    const options = { binary: true, cache: false, abortSignal };
    const answer = await http.get<ArrayBuffer>('/img/textures/stars6_5.dat', options).catch(() => null);
    // After an abort no mesh may be made, as `release` may have run already and nothing would free
    // it.
    if (!answer || abortSignal.aborted) return;
    this.mesh = this.renderer.createMesh(createGeometry(readStars(answer.data)));
    this.renderer.requestFrame();
  }
}
