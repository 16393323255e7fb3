/*
 * Joins vertex, index and instance buffers into something that a program can draw. A mesh is made
 * with its first stream, then `registerShaderGeometryLayout` ties the streams to a program's
 * attributes and records them in a vertex array for that program. `render` binds this vertex
 * array, or sets the attributes itself if there is none, and draws with or without instances.
 * Instance data are kept apart from the vertex arrays' setup and are bound anew for each draw.
 * Buffers that the mesh created are destroyed with it, while those handed in are left alone.
 */
import { GlEnum, isWebGL2, type Gl } from './Gl';
import { GlBuffer, GlBufferType, GlBufferUsage, type BufferData } from './GlBuffer';
import { GlExtension } from './GlExtension';
import { sizeOf } from './glFormats';
import { type GlProgram } from './GlProgram';
import { GlVertexArray } from './GlVertexArray';

/**
 * The order of the entries is the order of the attributes within a vertex, with no space between
 * them; the type is float unless given.
 */
export type VertexLayout = Record<string, { components: number; type?: number }>;
export type InstanceLayout = Record<
  string,
  { components: number; type?: number; divisor: number; offset?: number }
>;

interface Attribute {
  location: number;
  type: number;
  components: number;
}

interface VertexStream {
  buffer: GlBuffer;
  isOwned: boolean;
  attributes: Map<string, Attribute>;
  /** Bytes from one vertex to the next. */
  stride: number;
}

/**
 * The same three calls for both versions of WebGL, so that the drawing code need not ask which one
 * it has.
 */
interface Instancing {
  drawArrays: (mode: number, first: number, count: number, instances: number) => void;
  drawElements: (mode: number, count: number, type: number, offset: number, instances: number) => void;
  setDivisor: (location: number, divisor: number) => void;
}

interface InstanceAttribute extends Attribute {
  divisor: number;
  /** Counted in components, like the stride of the instance data. */
  offset: number;
}

/**
 * Null when a WebGL 1 context lacks the extension.
 */
function createInstancing(gl: Gl): Instancing | null {
  if (isWebGL2(gl)) {
    return {
      drawArrays: (...args) => gl.drawArraysInstanced(...args),
      drawElements: (...args) => gl.drawElementsInstanced(...args),
      setDivisor: (...args) => gl.vertexAttribDivisor(...args),
    };
  }
  const extension = GlExtension.getExtension<ANGLE_instanced_arrays>(gl, 'ANGLE_instanced_arrays');
  return (
    extension && {
      drawArrays: (...args) => extension.drawArraysInstancedANGLE(...args),
      drawElements: (...args) => extension.drawElementsInstancedANGLE(...args),
      setDivisor: (...args) => extension.vertexAttribDivisorANGLE(...args),
    }
  );
}

let lastId = 0;

/** Vertices in one or more streams, with one vertex array for each program that draws them. */
export class GlMesh {
  readonly meshId = ++lastId;
  vertexCount = 0;
  private streams: VertexStream[] = [];
  private indexBuffer: GlBuffer | null = null;
  private ownsIndexBuffer = false;
  /**
   * By program, since the same attribute name may have another location in each.
   */
  private vertexArrays = new Map<number, GlVertexArray>();
  private instancing: Instancing | null = null;
  private instanceBuffer: GlBuffer | null = null;
  private ownsInstanceBuffer = false;
  /**
   * By program as well; strides are counted in components here, unlike the bytes of the vertex
   * streams.
   */
  private instanceLayouts = new Map<number, { attributes: InstanceAttribute[]; stride: number }>();

  constructor(
    gl: Gl,
    vertexData: BufferData | GlBuffer,
    indexData?: Uint16Array | GlBuffer | null,
    dynamic = false,
  ) {
    // Becomes stream 0, the one from which the vertices are counted.
    this.addVertexStream(gl, vertexData, dynamic);
    if (indexData instanceof GlBuffer) {
      // `ownsIndexBuffer` stays false, so `destroy` does not touch it.
      this.indexBuffer = indexData;
    } else if (indexData) {
      this.indexBuffer = new GlBuffer(gl, GlBufferType.INDEX);
      this.indexBuffer.update(gl, indexData, dynamic ? GlBufferUsage.DYNAMIC : GlBufferUsage.STATIC);
      this.ownsIndexBuffer = true;
    }
  }

  static reset(): void {
    lastId = 0;
  }

  /** The new stream's number; a buffer that is handed in stays the caller's to destroy. */
  addVertexStream(gl: Gl, data: BufferData | GlBuffer, dynamic = false): number {
    const isOwned = !(data instanceof GlBuffer);
    const buffer = isOwned ? new GlBuffer(gl, GlBufferType.VERTEX) : data;
    if (isOwned) buffer.update(gl, data, dynamic ? GlBufferUsage.DYNAMIC : GlBufferUsage.STATIC);
    // `push` returns the new length, so the first stream gets 1 - 1 = 0.
    return this.streams.push({ buffer, isOwned, attributes: new Map(), stride: 0 }) - 1;
  }

  /** False for a stream whose buffer belongs to somebody else. */
  updateVertexStream(gl: Gl, index: number, data: BufferData): boolean {
    const stream = this.streams[index];
    if (!stream) {
      const count = this.streams.length;
      throw new Error(
        `[GlMesh] Cannot update vertex stream with index ${index}, there are only ${count} streams`,
      );
    }
    if (!stream.isOwned) return false;
    stream.buffer.update(gl, data, GlBufferUsage.DYNAMIC);
    // More or fewer bytes mean another number of vertices; the other streams have no say in it.
    if (index === 0) this.countVertices();
    return true;
  }

  /**
   * Needs a linked program, whose attribute locations are read here. With several streams, call it
   * once for each: every call records all streams registered so far, so the last one leaves a
   * complete vertex array.
   */
  registerShaderGeometryLayout(gl: Gl, program: GlProgram, layout: VertexLayout, index = 0): void {
    const stream = this.streams[index];
    if (!stream) {
      throw new Error(
        `[GlMesh] Cannot set vertex layout for vertex stream ${index}, \n since this mesh contains only ${this.streams.length} vertex streams`,
      );
    }
    // Starts afresh, because a stream remembers just the layout registered last.
    stream.stride = 0;
    stream.attributes.clear();
    for (const [name, { components, type = GlEnum.FLOAT }] of Object.entries(layout)) {
      const location = gl.getAttribLocation(program.program!, name);
      if (location < 0) continue;
      // Three floats and two floats make 3 * 4 + 2 * 4 = 20 bytes from vertex to vertex.
      stream.stride += sizeOf(type) * components;
      stream.attributes.set(name, { location, type, components });
    }
    if (index === 0) this.countVertices();

    // The old vertex array still holds the pointers of the earlier layout.
    this.vertexArrays.get(program.programId)?.destroy(gl);
    this.vertexArrays.delete(program.programId);
    const vertexArray = new GlVertexArray();
    // Without a vertex array there is no entry for the program, and `render` sets the pointers at
    // each draw.
    if (!vertexArray.init(gl)) return;
    vertexArray.bind(gl);
    // While the vertex array is bound, it records the pointers and the index buffer.
    this.bindGeometry(gl);
    vertexArray.unbind(gl);
    this.vertexArrays.set(program.programId, vertexArray);
  }

  initInstancing(gl: Gl): boolean {
    this.instancing ??= createInstancing(gl);
    if (!this.instancing) {
      console.error('[GlMesh] Failed to retrieve "ANGLE_instanced_arrays" extension instanced rendering');
    }
    return this.instancing !== null;
  }

  /** `stride` is counted in components and needed for a buffer that is handed in. */
  setInstanceStream(
    gl: Gl,
    program: GlProgram,
    data: BufferData | GlBuffer,
    layout: InstanceLayout,
    stride?: number,
  ): boolean {
    if (!this.initInstancing(gl)) return false;
    if (data instanceof GlBuffer) {
      // The size of an instance cannot be told from a foreign buffer, so the mesh stays as it was.
      if (!stride) return false;
      // Only a buffer of the mesh's own may be destroyed before its place is taken.
      if (this.ownsInstanceBuffer) this.instanceBuffer?.destroy(gl);
      this.instanceBuffer = data;
      this.ownsInstanceBuffer = false;
    } else {
      // An own buffer is filled again; a new one is made when there is none yet or the present one
      // was handed in, whose content must not be overwritten.
      if (!this.ownsInstanceBuffer) this.instanceBuffer = new GlBuffer(gl, GlBufferType.VERTEX);
      this.ownsInstanceBuffer = true;
      this.instanceBuffer!.update(gl, data);
      // Without a given stride the attributes are taken as packed: 2, 4 and 1 components make 7.
      stride ??= Object.values(layout).reduce((sum, { components }) => sum + components, 0);
    }
    const attributes: InstanceAttribute[] = [];
    let next = 0;
    for (const [name, { components, type = GlEnum.FLOAT, divisor, offset }] of Object.entries(layout)) {
      const location = gl.getAttribLocation(program.program!, name);
      if (location >= 0) attributes.push({ location, type, components, divisor, offset: offset ?? next });
      // Moves on even for an attribute that the program does not use, since its data are still in
      // the buffer. With 2, 4 and 1 components the offsets are 0, 2 and 6, whether or not the
      // second is used.
      next += components;
    }
    this.instanceLayouts.set(program.programId, { attributes, stride });
    return true;
  }

  /**
   * Refuses a buffer that was handed in, and keeps the layouts, so new data must be arranged like
   * the old.
   */
  updateInstanceStream(gl: Gl, data: BufferData): boolean {
    if (!this.instanceBuffer || !this.ownsInstanceBuffer) return false;
    this.instanceBuffer.update(gl, data, GlBufferUsage.DYNAMIC);
    return true;
  }

  hasInstanceStream(): boolean {
    return this.instanceBuffer !== null;
  }

  /**
   * `instances` matters only with an instance stream; otherwise the mesh is drawn once.
   */
  render(gl: Gl, program: GlProgram, mode: number = GlEnum.TRIANGLES, instances = 1): void {
    const layout = this.instanceLayouts.get(program.programId);
    // Once there are instance data, a program without a layout for them draws nothing.
    if (this.instanceBuffer && !layout) return;
    const vertexArray = this.vertexArrays.get(program.programId);
    if (vertexArray) vertexArray.bind(gl);
    else this.bindGeometry(gl);

    if (this.instanceBuffer) this.drawInstances(gl, layout!, mode, instances);
    else if (this.indexBuffer) gl.drawElements(mode, this.indexBuffer.length, GlEnum.UNSIGNED_SHORT, 0);
    else gl.drawArrays(mode, 0, this.vertexCount);

    // Keeps later bindings of other meshes out of this vertex array.
    vertexArray?.unbind(gl);
  }

  destroy(gl: Gl): void {
    for (const { buffer, isOwned, attributes } of this.streams) {
      if (isOwned) buffer.destroy(gl);
      attributes.clear();
    }
    if (this.ownsIndexBuffer) this.indexBuffer?.destroy(gl);
    if (this.ownsInstanceBuffer) this.instanceBuffer?.destroy(gl);
    for (const vertexArray of this.vertexArrays.values()) vertexArray.destroy(gl);
    this.vertexArrays.clear();
    this.instanceLayouts.clear();
  }

  /**
   * Without a registered layout the stride is 0 and so is the count. With 20 bytes per vertex, a
   * buffer of 80 bytes holds 4.
   */
  private countVertices(): void {
    const { buffer, stride } = this.streams[0]!;
    this.vertexCount = stride ? buffer.byteLength / stride : 0;
  }

  /**
   * Sets the pointers of all streams, either into the bound vertex array or, without one, for the
   * draw that follows.
   */
  private bindGeometry(gl: Gl): void {
    for (const { buffer, attributes, stride } of this.streams) {
      buffer.bind(gl);
      // Begins at 0 for each stream: three floats and then two floats lie at bytes 0 and 12.
      let offset = 0;
      for (const { location, components, type } of attributes.values()) {
        gl.enableVertexAttribArray(location);
        gl.vertexAttribPointer(location, components, type, false, stride, offset);
        offset += components * sizeOf(type);
      }
    }
    // Must stay bound: unbinding it here would also take it out of the vertex array that is being
    // recorded.
    this.indexBuffer?.bind(gl);
  }

  /**
   * Relies on `setInstanceStream`, which sets up `instancing` before it stores a buffer or a
   * layout.
   */
  private drawInstances(
    gl: Gl,
    { attributes, stride }: { attributes: InstanceAttribute[]; stride: number },
    mode: number,
    instances: number,
  ): void {
    const { drawArrays, drawElements, setDivisor } = this.instancing!;
    this.instanceBuffer!.bind(gl);
    for (const { location, components, type, divisor, offset } of attributes) {
      const size = sizeOf(type);
      gl.enableVertexAttribArray(location);
      // Turns components into bytes with the attribute's own size: for floats, a stride of 7 and
      // an offset of 2 become 28 and 8. Attributes that share a buffer therefore need types of
      // equal size.
      gl.vertexAttribPointer(location, components, type, false, stride * size, offset * size);
      setDivisor(location, divisor);
    }
    if (this.indexBuffer) {
      drawElements(mode, this.indexBuffer.length, GlEnum.UNSIGNED_SHORT, 0, instances);
    } else {
      drawArrays(mode, 0, this.vertexCount, instances);
    }
    // A divisor stays with its location. Without a vertex array, the next mesh to use that
    // location would step through its vertices once per instance.
    for (const { location } of attributes) setDivisor(location, 0);
    this.instanceBuffer!.unbind(gl);
  }
}
