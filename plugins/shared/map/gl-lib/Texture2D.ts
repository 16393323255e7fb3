import type { glUtils } from '@kovraCore';
import type { Pixels } from './Data2d';

type Gl = WebGLRenderingContext;

/** Minifying and magnifying filter. */
const filters = {
  NN: ['NEAREST', 'NEAREST'],
  LL: ['LINEAR', 'LINEAR'],
  LLN: ['LINEAR_MIPMAP_NEAREST', 'LINEAR'],
  LLL: ['LINEAR_MIPMAP_LINEAR', 'LINEAR'],
  NLL: ['NEAREST_MIPMAP_LINEAR', 'LINEAR'],
} as const;

/** Across and down. */
const wraps = {
  EE: ['CLAMP_TO_EDGE', 'CLAMP_TO_EDGE'],
  RE: ['REPEAT', 'CLAMP_TO_EDGE'],
  RR: ['REPEAT', 'REPEAT'],
} as const;

/** Of two channels a shader finds the second one in alpha. */
const formats = ['LUMINANCE', 'LUMINANCE_ALPHA', 'RGB', 'RGBA'] as const;

export interface TexturePars {
  /** With a code of three letters, smaller copies are made unless the pixels bring them. */
  filter?: keyof typeof filters;
  wrap?: keyof typeof wraps;
}

/** A texture that may still wait for its pixels. `TextureManager` makes them. */
export class Texture2D {
  glTexture: WebGLTexture | null = null;
  width = 0;
  height = 0;
  /** Tells whether the pixels have come. */
  loaded = Promise.resolve(true);
  private readonly life = new AbortController();
  private pars: Required<TexturePars>;

  constructor(
    private readonly glo: glUtils.GlObj,
    { filter = 'LL', wrap = 'EE' }: TexturePars,
  ) {
    this.pars = { filter, wrap };
  }

  /** Aborted by `release`. */
  get signal(): AbortSignal {
    return this.life.signal;
  }

  get isReady(): boolean {
    return this.glTexture !== null;
  }

  /** Keeps no copy, and closes bitmaps. A released texture takes nothing. */
  setPixels({ levels, sx, sy, channels }: Pixels): void {
    const { glo } = this;
    const { gl } = glo;
    if (gl && !this.signal.aborted) {
      const format = gl[formats[channels - 1]!];
      const data = levels.length > 1 ? levels : levels[0]!;
      const genMips = this.pars.filter.length === 3;
      // A canvas has its colours multiplied by alpha, and keeps them so.
      gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, levels[0] instanceof HTMLCanvasElement);
      this.glTexture = this.glTexture
        ? glo.resizeTexture2D(this.glTexture, data, sx, sy, format, genMips)
        : glo.createTexture2D(gl.NEAREST, gl.NEAREST, gl.CLAMP_TO_EDGE, data, sx, sy, format, genMips);
      this.width = sx;
      this.height = sy;
      this.applyPars(gl);
    }
    for (const level of levels) if (level instanceof ImageBitmap) level.close();
  }

  setPars({ filter = this.pars.filter, wrap = this.pars.wrap }: TexturePars): void {
    if (filter === this.pars.filter && wrap === this.pars.wrap) return;
    this.pars = { filter, wrap };
    if (this.glo.gl && this.glTexture) this.applyPars(this.glo.gl);
  }

  release(): void {
    this.life.abort();
    if (this.glTexture) this.glo.deleteTexture2D(this.glTexture);
    this.glTexture = null;
  }

  private applyPars(gl: Gl): void {
    const [min, mag] = filters[this.pars.filter];
    const [across, down] = wraps[this.pars.wrap];
    gl.bindTexture(gl.TEXTURE_2D, this.glTexture);
    this.glo.setBindedTexture2DParams(gl[min], gl[mag], gl[across], gl[down]);
  }
}
