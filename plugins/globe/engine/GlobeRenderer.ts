import { errors, type glUtils } from '@kovraCore';
import { type Texture2D, TextureManager } from '../../shared/map/gl-lib/index';
import type { GlobeControl } from '../control/GlobeControl';
import { GlobeCamera } from './GlobeCamera';
import { type Geometry, GlobeMesh, MeshBuilder } from './GlobeMesh';
import rectFs from './rect.frag.glsl?raw';
import rectVs from './rect.vert.glsl?raw';
import { type ShaderProgram, ShaderRegistry, type ShaderSources } from './ShaderRegistry';
import { prefersStillness } from './switches';

const blendFactors = {
  normal: ['SRC_ALPHA', 'ONE_MINUS_SRC_ALPHA'],
  premultiplied: ['ONE', 'ONE_MINUS_SRC_ALPHA'],
  screen: ['ONE_MINUS_DST_COLOR', 'ONE'],
  add: ['ONE', 'ONE'],
} as const;

export type BlendMode = keyof typeof blendFactors | 'off';

const shRect2D: ShaderSources = { name: 'shRect2D', vs: rectVs, fs: rectFs };

/** What all layers of the globe draw with. It lives as long as the context. */
export class GlobeRenderer {
  readonly gl: WebGLRenderingContext;
  readonly camera = new GlobeCamera();
  readonly texMan: TextureManager;
  /** Two triangles whose `aPos` runs from 0 to 1. */
  readonly unitSquare: GlobeMesh;
  /** Time of the frame, and time since the one before, in ms. */
  ts = 0;
  dts = 0;
  /** The view differs from that of the frame before. */
  isMoving = false;
  /** The next frame will differ from the last one drawn. */
  isOutdated = true;
  /** So it will, but only by what moves for ever. */
  isAnimating = false;
  private readonly shaders: ShaderRegistry;
  private readonly failedParts = new Set<string>();

  constructor(
    readonly glo: glUtils.GlObj,
    readonly control: GlobeControl,
  ) {
    this.gl = glo.gl!;
    this.gl.pixelStorei(this.gl.UNPACK_ALIGNMENT, 1);
    this.texMan = new TextureManager(glo, this.requestFrame);
    this.shaders = new ShaderRegistry(glo, this.camera);
    const square = new MeshBuilder([['aPos', 'float', 2]]);
    square.addQuad((x, y) => [x, y]);
    this.unitSquare = this.createMesh(square.finish());
  }

  /** Device pixels of the canvas. */
  get size(): [width: number, height: number] {
    return [this.gl.canvas.width, this.gl.canvas.height];
  }

  /** What a layer's cross-fade advances by in this frame. */
  get blendingStep(): number {
    return 0.0015 * (this.dts || 10);
  }

  /** Frames are drawn only on request, so whatever changes the picture calls this. */
  readonly requestFrame = (): void => {
    this.isOutdated = true;
  };

  /** Asks for the next frame of an ornament's motion; gives the time to draw it at. */
  animate(): number {
    if (prefersStillness()) return 0;
    this.isAnimating = true;
    return this.ts;
  }

  createMesh(geometry: Geometry): GlobeMesh {
    return new GlobeMesh(this.glo, geometry);
  }

  /** Begins a pass, which owes nothing to the one before it. Null when the program can't be built. */
  use(sources: ShaderSources, blend: BlendMode, defines?: readonly string[]): ShaderProgram | null {
    const { gl } = this;
    if (blend === 'off') gl.disable(gl.BLEND);
    else {
      const [source, target] = blendFactors[blend];
      gl.enable(gl.BLEND);
      gl.blendFunc(gl[source], gl[target]);
    }
    return this.shaders.use(sources, defines);
  }

  bindCanvas(): void {
    this.glo.bindFramebuffer(null);
    this.gl.viewport(0, 0, ...this.size);
  }

  /** `rect` holds the texture's first and last corner in clip space. */
  drawRect(texture: Texture2D, rect: readonly number[], blend: BlendMode, alpha = 1): void {
    const program = this.use(shRect2D, blend)?.set({ sTex: texture, uRect: rect, uAlpha: alpha });
    if (program) this.unitSquare.render(program);
  }

  /** A part of the frame that fails costs only itself, and is reported once. */
  guard(part: string, draw: () => void): void {
    try {
      draw();
    } catch (error) {
      if (!this.failedParts.has(part)) errors.logError('globe', `Could not draw the ${part}`, error);
      this.failedParts.add(part);
    }
  }

  release(): void {
    this.unitSquare.release();
    this.texMan.release();
  }
}
