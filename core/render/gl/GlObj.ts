/*
 * Wraps one WebGL context with helpers that build programs, textures and buffers and read the
 * error state. An owner either calls `create` with a canvas or sets `context` itself; the other
 * methods read that field and leave the GPU alone while it is null. With the keep flags on, new
 * objects also go into lists, which `release` walks to delete them before it clears the fields. A
 * picture from a URL starts as an empty 1 × 1 texture that is filled once the image has loaded.
 */
import { isWebGLSupported } from '../../foundation/page/isWebGLSupported';
import { unwatchContext, watchContext } from './glContextUtils';
import { runGuarded } from './guard';

type Gl = WebGLRenderingContext;
type Picture = Exclude<TexImageSource, VideoFrame>;

/** One level of a texture: its bytes, null for an empty one, or a picture with a size of its own. */
export type TextureData = ArrayBufferView | Picture | null;

/**
 * The size and format are plain properties that `resizeTexture2D` writes on the texture object,
 * since WebGL 1 offers no way to ask a texture for them.
 */
export type GlObjTexture = WebGLTexture & { _width?: number; _height?: number; _format?: number };

/** A program with the locations of its attributes (`a…`) and uniforms (`u…`, `s…`) by their names. */
export interface ProgramRecord {
  program: WebGLProgram;
  /**
   * The first letter alone tells the two kinds apart. It also keeps a shader's name from
   * overwriting `program` when the locations are spread into the record.
   */
  [attribute: `a${string}`]: number;
  [uniform: `u${string}` | `s${string}`]: WebGLUniformLocation;
}

/** What a shader or program failed with; `full` is the line for the logs. */
export interface ShaderBuildError extends Error {
  contextLost: boolean;
  isVertexShader?: boolean;
  full: string;
}

/**
 * These are property names of the context; `checkGlError` compares the value behind each with the
 * code it got, so their order does not matter.
 */
const errorNames = [
  'NO_ERROR',
  'INVALID_ENUM',
  'INVALID_VALUE',
  'INVALID_OPERATION',
  'INVALID_FRAMEBUFFER_OPERATION',
  'OUT_OF_MEMORY',
  'CONTEXT_LOST_WEBGL',
] as const;

/**
 * Once null and byte views are ruled out, the union leaves only pictures, which take the shorter
 * form of `texImage2D`.
 */
const isPicture = (data: TextureData): data is Picture => data !== null && !ArrayBuffer.isView(data);

/**
 * A GPU context of its own, or one that its owner hands in as `context`, with the raw operations for drawing that
 * does not go through the map's engine.
 */
export class GlObj {
  /**
   * The bytes 0 and 1 read as one 16-bit number give 256 where the low byte comes first and 1
   * where the high byte does.
   */
  static readonly littleEndian = new Int16Array(new Uint8Array([0, 1]).buffer)[0] === 256;
  private static newId = 0;
  private static newGlId = 1;

  id = GlObj.newId++;
  /**
   * Stays 0 until `create` succeeds, as the counter for contexts starts at 1; a context handed in
   * by an owner leaves it at 0.
   */
  glId = 0;
  maxTextureSize = 0;
  framebuffers: WebGLFramebuffer[] = [];
  buffers: WebGLBuffer[] = [];
  shaders: WebGLShader[] = [];
  programs: WebGLProgram[] = [];
  textures: WebGLTexture[] = [];
  canvas: HTMLCanvasElement | null = null;
  context: Gl | null = null;
  name = '';
  isGlError = false;
  lastGlErrorMsg = '';

  /** The flags say which of the objects made here `release` deletes. */
  constructor(
    readonly keepRefs = false,
    readonly keepRefsShaders = false,
  ) {}

  /** 2, 4, 8 and so on: the smallest that holds `size`. */
  static getNextPowerOf2Size(size: number): number {
    // The logarithm of `size - 1` keeps exact powers where they are: 256 gives floor(log2 255) = 7
    // and 2 << 7 = 256, while 257 gives 8 and 512. For 1 the logarithm is −Infinity, which the
    // maximum lifts to 0, so the smallest result is 2.
    return 2 << Math.max(0, Math.floor(Math.log2(size - 1)));
  }

  /** Removes the item's last occurrence and gives the place that it had, or −1. */
  static removeFromArray<Item>(item: Item, list: Item[]): number {
    const index = list.lastIndexOf(item);
    if (index >= 0) list.splice(index, 1);
    return index;
  }

  get gl(): Gl | null {
    return this.context;
  }

  get(): Gl | null {
    return this.context;
  }

  getCanvas(): HTMLCanvasElement | null {
    return this.canvas;
  }

  /**
   * Only forgets; nothing is deleted on the GPU, so `release` calls it last, when the lists have
   * been used.
   */
  reset(): void {
    this.framebuffers = [];
    this.buffers = [];
    this.shaders = [];
    this.programs = [];
    this.textures = [];
    this.context = null;
    this.canvas = null;
    this.glId = 0;
  }

  /** Null where nothing can be drawn; nothing at all when the object has a context already. */
  create(canvas: HTMLCanvasElement, attributes: WebGLContextAttributes, name: string): Gl | null | undefined {
    this.name = name;
    if (!isWebGLSupported()) return null;
    // The canvas alone counts as taken too: after a `getContext` that gave null, further calls
    // return undefined until `reset` has run.
    if (this.context || this.canvas) return undefined;
    this.canvas = canvas;
    // A canvas that already has a context of another type gives null for both names.
    const gl = (canvas.getContext('webgl', attributes) ??
      canvas.getContext('experimental-webgl', attributes)) as Gl | null;
    this.context = gl;
    if (!gl) return null;
    this.glId = GlObj.newGlId++;
    this.maxTextureSize = gl.getParameter(gl.MAX_TEXTURE_SIZE) as number;
    watchContext(gl, `GlObj_${name}`);
    return gl;
  }

  createShader(source: string, isVertex: boolean, name = 'shader'): WebGLShader | null {
    const gl = this.context;
    const shader = gl?.createShader(isVertex ? gl.VERTEX_SHADER : gl.FRAGMENT_SHADER);
    if (!gl || !shader) return null;
    // Kept before compiling, so that `release` also deletes a shader whose compilation fails.
    if (this.keepRefsShaders) this.shaders.push(shader);
    gl.shaderSource(shader, source);
    gl.compileShader(shader);
    if (gl.getShaderParameter(shader, gl.COMPILE_STATUS)) return shader;
    const message = gl.getShaderInfoLog(shader) ?? 'getShaderInfoLog is null';
    // Throws instead of returning null, so null from this method means that there was no context
    // or no shader object, not that the source was bad.
    throw this.createBuildError(message, name, {
      isVertexShader: isVertex,
      full: `ERROR compileShader! name: ${name}; (${isVertex ? 'VS' : 'FS'}); (${this.getGlStatus()}); msg: ${message}`,
    });
  }

  /** Attributes must have names that begin with "a", uniforms with "u" or "s". */
  createProgramObj(
    vertexSource: string,
    fragmentSource: string,
    defines: readonly string[] = [],
    name = 'shader',
  ): ProgramRecord | null {
    const gl = this.context;
    if (!gl) return null;
    const program = gl.createProgram();
    if (!program) {
      const full = `gl.createProgram() is null; name: ${name}; ${this.getGlStatus()}`;
      throw this.createBuildError('gl.createProgram() is null', name, { full });
    }
    if (this.keepRefs) this.programs.push(program);
    // `['INDEX 1']` becomes the line `#define INDEX 1` ahead of both sources. A source therefore
    // can't bring its own `#version`, which has to precede everything but comments and white
    // space.
    const prefix = defines.map((define) => `#define ${define}\n`).join('');
    const vertexShader = this.createShader(prefix + vertexSource, true, name);
    const fragmentShader = this.createShader(prefix + fragmentSource, false, name);
    if (!vertexShader || !fragmentShader) {
      // A source that doesn't compile has thrown already; this is for a shader object that could
      // not be made.
      throw new Error(`vertexShader or fragmentShader is null; name: ${name}`);
    }
    gl.attachShader(program, vertexShader);
    gl.attachShader(program, fragmentShader);
    gl.linkProgram(program);
    if (!gl.getProgramParameter(program, gl.LINK_STATUS)) {
      throw this.createBuildError(gl.getProgramInfoLog(program) ?? 'getProgramInfoLog is null', name, {
        full: `ERROR linkProgram! name: ${name}; ${this.getGlStatus()}`,
      });
    }
    // Locations can be read only after a successful link, which is when they are assigned.
    return { program, ...this.readLocations(gl, program) } as ProgramRecord;
  }

  bindAttribute(
    buffer: WebGLBuffer,
    location: number,
    size: number,
    type: number,
    normalised: boolean,
    stride: number,
    offset: number,
  ): void {
    const gl = this.context;
    if (!gl) return;
    // `vertexAttribPointer` ties the attribute to the buffer bound at that moment, so the binding
    // has to come first. Stride and offset are in bytes.
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
    gl.enableVertexAttribArray(location);
    gl.vertexAttribPointer(location, size, type, normalised, stride, offset);
  }

  async textureFromUrlPromise<Key>(
    key: Key,
    url: string,
    minFilter: number,
    magFilter: number,
    wrap: number,
    mipmap = false,
  ): Promise<[Key, GlObjTexture | null]> {
    // Without a context the texture is null; the picture is still loaded, and the promise then
    // resolves with the key and null.
    const texture = this.createTexture2D(minFilter, magFilter, wrap, null, 1, 1);
    await this.fillFromUrl(texture, url, mipmap);
    return [key, texture];
  }

  /** Gives the texture at once; its picture follows. */
  createTextureFromBase64(
    minFilter: number,
    magFilter: number,
    wrap: number,
    dataUrl: string,
    mipmap = false,
  ): GlObjTexture | null {
    const texture = this.createTexture2D(minFilter, magFilter, wrap, null, 1, 1);
    // The caller has its texture already and no promise to watch, so a failed load is only logged
    // and the texture keeps its single empty pixel.
    this.fillFromUrl(texture, dataUrl, mipmap).catch(console.error);
    return texture;
  }

  createTexture2D(
    minFilter: number,
    magFilter: number,
    wrap: number,
    data: TextureData | TextureData[],
    width: number,
    height: number,
    format?: number,
    mipmap = false,
  ): GlObjTexture | null {
    const gl = this.context;
    const texture = gl?.createTexture();
    if (!gl || !texture) return null;
    if (this.keepRefs) this.textures.push(texture);
    gl.bindTexture(gl.TEXTURE_2D, texture);
    // The parameters go to whichever texture is bound, hence the bind just before.
    this.setBindedTexture2DParams(minFilter, magFilter, wrap);
    return this.resizeTexture2D(texture, data, width, height, format, mipmap);
  }

  /** A list holds the levels from the full size down. */
  resizeTexture2D(
    texture: GlObjTexture,
    data: TextureData | TextureData[],
    width: number,
    height: number,
    format?: number,
    mipmap = false,
  ): GlObjTexture {
    const gl = this.context;
    if (!gl) return texture;
    const pixelFormat = format ?? gl.RGBA;
    // Records the size passed in, also for a picture, whose upload uses its own dimensions;
    // callers have to pass matching numbers.
    Object.assign(texture, { _width: width, _height: height, _format: pixelFormat });
    gl.bindTexture(gl.TEXTURE_2D, texture);
    const upload = (level: number, pixels: TextureData, x: number, y: number) => {
      // The short form takes the size from the picture; bytes or null need it spelled out, and
      // null reserves zeroed pixels.
      if (isPicture(pixels)) {
        gl.texImage2D(gl.TEXTURE_2D, level, pixelFormat, pixelFormat, gl.UNSIGNED_BYTE, pixels);
      } else {
        gl.texImage2D(gl.TEXTURE_2D, level, pixelFormat, x, y, 0, pixelFormat, gl.UNSIGNED_BYTE, pixels);
      }
    };
    if (Array.isArray(data)) {
      let [x, y] = [width, height];
      data.forEach((pixels, level) => {
        gl.pixelStorei(gl.UNPACK_ALIGNMENT, x > 4 ? 4 : 1);
        upload(level, pixels, x, y);
        // Each side is halved and rounded down but never below 1: from 8 by 2 the levels are 8 ×
        // 2, 4 × 1, 2 × 1 and 1 × 1. A list has to follow these sizes.
        x = Math.max(1, x >> 1);
        y = Math.max(1, y >> 1);
      });
    } else {
      upload(0, data, width, height);
      // Only for a single level; with a list the flag has no effect. WebGL 1 demands sides that
      // are powers of two here and otherwise raises INVALID_OPERATION.
      if (mipmap) gl.generateMipmap(gl.TEXTURE_2D);
    }
    // Leaves the active unit without a texture, so a caller has to bind again before drawing or
    // setting parameters.
    gl.bindTexture(gl.TEXTURE_2D, null);
    return texture;
  }

  deleteTexture2D(texture: WebGLTexture): void {
    // Taken off the list so that `release` does not come across it again; harmless when references
    // are not kept.
    GlObj.removeFromArray(texture, this.textures);
    this.context?.deleteTexture(texture);
  }

  bindTexture2D(texture: WebGLTexture | null, unit = 0, location?: WebGLUniformLocation | null): void {
    const gl = this.context;
    if (!gl) return;
    gl.activeTexture(gl.TEXTURE0 + unit);
    gl.bindTexture(gl.TEXTURE_2D, texture);
    // Writes to the program in use, so that program has to be made current before this call. The
    // sampler gets the unit's index, not the `TEXTURE0` constant.
    if (location) gl.uniform1i(location, unit);
  }

  setBindedTexture2DParams(minFilter: number, magFilter: number, wrapS: number, wrapT = wrapS): void {
    const gl = this.context;
    if (!gl) return;
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, minFilter);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, magFilter);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, wrapS);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, wrapT);
  }

  createBuffer(data: BufferSource): WebGLBuffer | null {
    return this.createFilledBuffer(data, this.context?.ARRAY_BUFFER);
  }

  createIndexBuffer(data: BufferSource): WebGLBuffer | null {
    return this.createFilledBuffer(data, this.context?.ELEMENT_ARRAY_BUFFER);
  }

  setBufferData(buffer: WebGLBuffer, data: BufferSource): void {
    const gl = this.context;
    if (!gl) return;
    // Replaces the whole contents. Meant for buffers from `createBuffer`: WebGL refuses to bind
    // one to `ARRAY_BUFFER` after it has served as an index buffer.
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
    gl.bufferData(gl.ARRAY_BUFFER, data, gl.STATIC_DRAW);
  }

  bindFramebuffer(framebuffer: WebGLFramebuffer | null, texture?: WebGLTexture | null): void {
    const gl = this.context;
    if (!gl) return;
    gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
    // Without a texture the attachment stays as it was. With null for the framebuffer, pass none:
    // the canvas's own framebuffer accepts no attachments.
    if (!texture) return;
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, 0);
  }

  /** Deletes what was made here and forgets the context; `create` can make a new one afterwards. */
  release(): void {
    const gl = this.context;
    if (gl) {
      // Only `create` sets the canvas and starts the watch, so a context that an owner handed in
      // is left alone here.
      if (this.canvas) unwatchContext(gl);
      gl.flush();
      gl.finish();
      // `isTexture` and its kin are false for objects deleted elsewhere in the meantime, which are
      // thus skipped.
      for (const texture of this.textures) if (gl.isTexture(texture)) gl.deleteTexture(texture);
      for (const program of this.programs) if (gl.isProgram(program)) gl.deleteProgram(program);
      for (const shader of this.shaders) if (gl.isShader(shader)) gl.deleteShader(shader);
      for (const buffer of this.buffers) if (gl.isBuffer(buffer)) gl.deleteBuffer(buffer);
      for (const framebuffer of this.framebuffers) {
        if (gl.isFramebuffer(framebuffer)) gl.deleteFramebuffer(framebuffer);
      }
    }
    this.reset();
  }

  checkGlError(): boolean {
    const gl = this.context;
    // Reading the error also clears it, so a second call right after usually reports none. A
    // missing context counts as code 0.
    const code = gl?.getError() ?? 0;
    this.isGlError = code !== 0;
    let status = 'no error.';
    if (!gl) status = 'gl is null!';
    else if (gl.isContextLost()) status = 'GL CONTEXT LOST!';
    else if (this.isGlError) {
      const name = errorNames.find((errorName) => gl[errorName] === code);
      status = `${name} (code: ${code})!; contextLost: ${gl.isContextLost()}`;
    }
    this.lastGlErrorMsg = `GL CONTEXT STATUS: ${status}`;
    return this.isGlError;
  }

  getGlStatus(): string {
    // Has the side effect of taking the pending error from the context, so a later `checkGlError`
    // no longer sees it.
    this.checkGlError();
    return this.lastGlErrorMsg;
  }

  private createBuildError(message: string, name: string, details: Partial<ShaderBuildError>): Error {
    const contextLost = Boolean(this.context?.isContextLost());
    // The given name replaces the usual "Error" as the error's `name`, so logs show the shader's
    // name in its place.
    return Object.assign(new Error(message), { contextLost, name, ...details });
  }

  private readLocations(gl: Gl, program: WebGLProgram): Record<string, number | WebGLUniformLocation | null> {
    const locations: Record<string, number | WebGLUniformLocation | null> = {};
    // Only attributes that the linked program really uses are counted; one that is declared but
    // unused gets no entry and escapes the check of its name.
    const attributes = gl.getProgramParameter(program, gl.ACTIVE_ATTRIBUTES) as number;
    for (let i = 0; i < attributes; i++) {
      const { name } = gl.getActiveAttrib(program, i)!;
      if (!name.startsWith('a')) throw new Error(`Invalid attribute name "${name}"`);
      locations[name] = gl.getAttribLocation(program, name);
    }
    const uniforms = gl.getProgramParameter(program, gl.ACTIVE_UNIFORMS) as number;
    for (let i = 0; i < uniforms; i++) {
      // An array is listed as `uColors[0]`; cutting at the bracket stores it as `uColors`, whose
      // location is that of the first element.
      const name = gl.getActiveUniform(program, i)!.name.replace(/\[.*/, '');
      if (!/^[us]/.test(name)) throw new Error(`Invalid uniform name "${name}"`);
      locations[name] = gl.getUniformLocation(program, name);
    }
    return locations;
  }

  private createFilledBuffer(data: BufferSource, target: number | undefined): WebGLBuffer | null {
    const gl = this.context;
    const buffer = gl?.createBuffer();
    // The target is read from the context by the callers and is undefined exactly when there is no
    // context.
    if (!gl || !buffer || target === undefined) return null;
    if (this.keepRefs) this.buffers.push(buffer);
    gl.bindBuffer(target, buffer);
    gl.bufferData(target, data, gl.STATIC_DRAW);
    return buffer;
  }

  /** Fails when the picture can't be had, so that nobody waits for it in vain. */
  private async fillFromUrl(texture: GlObjTexture | null, url: string, mipmap: boolean): Promise<void> {
    const image = new Image();
    // Has to be set before `src`: the image is then requested with CORS, without which WebGL
    // refuses pixels from another origin.
    image.crossOrigin = 'anonymous';
    await new Promise((resolve, reject) => {
      image.onload = resolve;
      image.onerror = () => reject(new Error(`GlObj: the picture ${url.slice(0, 200)} could not be loaded`));
      image.src = url;
    });
    // Read anew after the wait, since `release` may have cleared the context while the picture was
    // loading; the picture is then dropped without an error.
    const gl = this.context;
    if (!gl || !texture) return;
    const { naturalWidth, naturalHeight } = image;
    runGuarded(gl, () =>
      this.resizeTexture2D(texture, image, naturalWidth, naturalHeight, undefined, mipmap),
    );
  }
}
