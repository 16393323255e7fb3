import { glUtils } from '@kovraCore';
import type { GpuContext } from '@tessera';
import { Program, type Mesh, type ProgramSource, type Uniforms } from './Program';
import { Texture } from './Texture';
import { TexturePool } from './TexturePool';

export type Colour = readonly [red: number, green: number, blue: number, alpha: number];

/** `over` takes straight alpha; `screen` lightens, and never beyond white. */
export type Blending = 'none' | 'over' | 'premultiplied' | 'screen';

/** Makes a texture that is there for as long as the `Gpu` is. */
export type TextureMaker = (gl: GpuContext) => Texture;

const rimPx = 8;

/** Building the programs takes longer than drawing a picture, so a context keeps them for the next player. */
const programsOf = new WeakMap<GpuContext, Map<ProgramSource, Program>>();

/** What the player's layers share on one GPU context; it ends with the context, or with the player. */
export class Gpu {
  readonly texturePool: TexturePool;
  private readonly framebuffer: WebGLFramebuffer;
  private readonly quad: Mesh;
  private readonly programs: Map<ProgramSource, Program>;
  private readonly textures = new Map<TextureMaker, Texture>();
  private pixelReader: glUtils.PixelReader | undefined;

  /** `run` guards work that happens outside the map's own drawing. */
  constructor(
    readonly gl: GpuContext,
    readonly run: <Result>(work: () => Result) => Result,
  ) {
    this.programs = programsOf.get(gl) ?? new Map();
    programsOf.set(gl, this.programs);
    this.texturePool = new TexturePool(gl);
    this.framebuffer = gl.createFramebuffer();
    this.quad = run(() => this.createMesh({ a_pos: 2 }, glUtils.MeshFactory.quadMeshTrianglesVtx));
  }

  /** The caller deletes its buffer. */
  createMesh(layout: Mesh['layout'], vertices: Float32Array | Uint16Array): Mesh {
    const { gl } = this;
    const buffer = gl.createBuffer();
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
    gl.bufferData(gl.ARRAY_BUFFER, vertices, gl.STATIC_DRAW);
    const vertexCount = vertices.length / Object.values(layout).reduce((a, b) => a + b);
    return { buffer, layout, isShort: vertices instanceof Uint16Array, vertexCount };
  }

  getTexture(make: TextureMaker): Texture {
    if (!this.textures.has(make)) this.textures.set(make, make(this.gl));
    return this.textures.get(make)!;
  }

  /** What is drawn from now on goes into the texture, or without one onto the map. */
  setTarget(target: Texture | null, blending: Blending = 'none', clearColour?: Colour): void {
    const { gl } = this;
    gl.bindFramebuffer(gl.FRAMEBUFFER, target && this.framebuffer);
    if (target)
      gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, target.handle, 0);
    gl.viewport(0, 0, target?.width ?? gl.drawingBufferWidth, target?.height ?? gl.drawingBufferHeight);
    for (const feature of [gl.DEPTH_TEST, gl.STENCIL_TEST, gl.CULL_FACE, gl.BLEND]) gl.disable(feature);
    gl.colorMask(true, true, true, true);
    if (clearColour) {
      gl.clearColor(...clearColour);
      gl.clear(gl.COLOR_BUFFER_BIT);
    }
    if (blending === 'none') return;
    gl.enable(gl.BLEND);
    if (blending === 'screen') gl.blendFuncSeparate(gl.ONE_MINUS_DST_COLOR, gl.ONE, gl.ONE, gl.ONE);
    else {
      const source = blending === 'over' ? gl.SRC_ALPHA : gl.ONE;
      gl.blendFuncSeparate(source, gl.ONE_MINUS_SRC_ALPHA, gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    }
  }

  /** Clears a square of the target, from its lower left corner on. */
  clear(colour: Colour, x: number, y: number, side: number): void {
    const { gl } = this;
    gl.enable(gl.SCISSOR_TEST);
    gl.scissor(x, y, side, side);
    gl.clearColor(...colour);
    gl.clear(gl.COLOR_BUFFER_BIT);
    gl.disable(gl.SCISSOR_TEST);
  }

  /** Building a program waits for all that the GPU still has to draw, so it is best done before there is any. */
  prepare(source: ProgramSource): void {
    if (this.programs.has(source) || this.gl.isContextLost()) return;
    this.programs.set(source, new Program(this.gl, source));
  }

  draw(source: ProgramSource, uniforms: Uniforms, mesh = this.quad): void {
    this.prepare(source);
    this.programs.get(source)?.draw(uniforms, mesh);
  }

  /** Fills a texture; with `part` (its size, then its corner, as shares) only that and a rim for filters to read. */
  fill(
    target: Texture,
    source: ProgramSource,
    uniforms: Uniforms,
    part: readonly number[] = [1, 1, 0, 0],
  ): void {
    const { gl } = this;
    const [width = 1, height = 1, x = 0, y = 0] = part.map(
      (share, i) => share * (i % 2 ? target.height : target.width),
    );
    this.setTarget(target);
    gl.enable(gl.SCISSOR_TEST);
    gl.scissor(x - rimPx, y - rimPx, width + 2 * rimPx, height + 2 * rimPx);
    this.draw(source, uniforms);
    gl.disable(gl.SCISSOR_TEST);
  }

  /** The bytes of the pixel at a share of a texture's width and height. */
  readPixel({ handle, width, height }: Texture, u: number, v: number, signal?: AbortSignal) {
    this.pixelReader ??= new glUtils.PixelReader(this.gl);
    return this.pixelReader.readPixels(handle, Math.floor(u * width), Math.floor(v * height), 1, 1, signal);
  }

  destroy(): void {
    this.pixelReader?.dispose();
    for (const texture of this.textures.values()) texture.destroy();
    this.texturePool.clear();
    this.gl.deleteBuffer(this.quad.buffer);
    this.gl.deleteFramebuffer(this.framebuffer);
  }
}

/** One pixel with all channels full, for a sampler that has nothing to read yet. */
export const createWhitePixel: TextureMaker = (gl) =>
  new Texture(gl).upload({ data: Uint8Array.of(255, 255, 255, 255), width: 1, height: 1 });
