/*
 * Wraps a GL buffer together with the size of its last data, which draw calls and vertex counts
 * need. The target is fixed at creation, because WebGL does not let a buffer change between index
 * and vertex data.
 */
import { GlEnum, type Gl } from './Gl';

export const GlBufferType = { VERTEX: GlEnum.ARRAY_BUFFER, INDEX: GlEnum.ELEMENT_ARRAY_BUFFER } as const;
export const GlBufferUsage = { STATIC: GlEnum.STATIC_DRAW, DYNAMIC: GlEnum.DYNAMIC_DRAW } as const;

export type BufferData = Float32Array | Uint16Array | Int16Array | Uint8Array;

let lastId = 0;

export class GlBuffer {
  readonly bufferId = ++lastId;
  readonly buffer: WebGLBuffer;
  /** Elements of the last data. */
  length = 0;
  /**
   * Both sizes are 0 until the first `update`.
   */
  byteLength = 0;

  constructor(
    gl: Gl,
    readonly type: number = GlBufferType.VERTEX,
  ) {
    const buffer = gl.createBuffer();
    if (!buffer) throw new Error('[GlBuffer] - failed to create WebGL buffer');
    this.buffer = buffer;
  }

  static reset(): void {
    lastId = 0;
  }

  /**
   * Replaces the whole content and leaves nothing bound to the target. The index binding is part
   * of a vertex array, so update index buffers while no vertex array is bound.
   */
  update(gl: Gl, data: BufferData, usage: number = GlBufferUsage.STATIC): void {
    this.bind(gl);
    gl.bufferData(this.type, data, usage);
    this.unbind(gl);
    this.length = data.length;
    this.byteLength = data.byteLength;
  }

  bind(gl: Gl): void {
    gl.bindBuffer(this.type, this.buffer);
  }

  unbind(gl: Gl): void {
    gl.bindBuffer(this.type, null);
  }

  destroy(gl: Gl): void {
    gl.deleteBuffer(this.buffer);
  }
}
