import { glUtils } from '@kovraCore';
import type { ShaderProgram } from './ShaderRegistry';

const { GlObj } = glUtils;

const componentTypes = {
  byte: { size: 1, glType: 'UNSIGNED_BYTE' },
  short: { size: 2, glType: 'SHORT' },
  float: { size: 4, glType: 'FLOAT' },
} as const;

/** The attributes of a vertex in their order. Shaders get whole numbers as they are, not normalised. */
export type VertexFormat = readonly (readonly [
  name: `a${string}`,
  type: keyof typeof componentTypes,
  count: number,
])[];

export type Primitive = 'TRIANGLES' | 'TRIANGLE_STRIP' | 'LINES' | 'POINTS';

export interface Geometry {
  format: VertexFormat;
  primitive: Primitive;
  vertices: Uint8Array<ArrayBuffer>;
  /** Only for meshes of at most 65,536 vertices. */
  indices?: readonly number[];
}

const getStride = (format: VertexFormat) =>
  format.reduce((sum, [, type, count]) => sum + componentTypes[type].size * count, 0);

/** Collects vertices, as many as there may be. */
export class MeshBuilder {
  vertexCount = 0;
  private bytes = new Uint8Array(4096);
  private view = new DataView(this.bytes.buffer);
  private readonly stride: number;
  private readonly sizes: number[];

  constructor(
    private readonly format: VertexFormat,
    private readonly primitive: Primitive = 'TRIANGLES',
  ) {
    this.stride = getStride(format);
    this.sizes = format.flatMap(([, type, count]) => Array<number>(count).fill(componentTypes[type].size));
  }

  /** One value for each component; those left out at the end are 0. */
  addVertex(...values: number[]): void {
    let at = this.vertexCount++ * this.stride;
    if (at + this.stride > this.bytes.length) this.grow();
    for (let i = 0; i < values.length; i++) {
      const size = this.sizes[i]!;
      if (size === 4) this.view.setFloat32(at, values[i]!, GlObj.littleEndian);
      else if (size === 2) this.view.setInt16(at, Math.round(values[i]!), GlObj.littleEndian);
      else this.view.setUint8(at, Math.round(values[i]!));
      at += size;
    }
  }

  /** Two triangles; `getVertex` is asked for corners whose `x` and `y` are 0 or 1. */
  addQuad(getVertex: (x: number, y: number) => number[]): void {
    for (const corner of [0, 1, 2, 2, 1, 3]) this.addVertex(...getVertex(corner & 1, corner >> 1));
  }

  finish(indices?: readonly number[]): Geometry {
    const { format, primitive, bytes, vertexCount, stride } = this;
    return { format, primitive, vertices: bytes.subarray(0, vertexCount * stride), indices };
  }

  private grow(): void {
    const bytes = new Uint8Array(2 * this.bytes.length);
    bytes.set(this.bytes);
    this.bytes = bytes;
    this.view = new DataView(bytes.buffer);
  }
}

/** A grid of so many cells; `getVertex` is asked for the points between them. */
export function createGrid(
  format: VertexFormat,
  columns: number,
  rows: number,
  getVertex: (column: number, row: number) => number[],
): Geometry {
  const builder = new MeshBuilder(format);
  const indices: number[] = [];
  for (let row = 0; row <= rows; row++) {
    for (let column = 0; column <= columns; column++) {
      const [here, below] = [builder.vertexCount, builder.vertexCount + columns + 1];
      builder.addVertex(...getVertex(column, row));
      if (row < rows && column < columns) indices.push(here, below, here + 1, here + 1, below, below + 1);
    }
  }
  return builder.finish(indices);
}

/** Geometry on the GPU. */
export class GlobeMesh {
  private readonly format: VertexFormat;
  private readonly primitive: Primitive;
  private readonly stride: number;
  private readonly count: number;
  private vertexBuffer: WebGLBuffer | null;
  private indexBuffer: WebGLBuffer | null;

  constructor(
    private readonly glo: glUtils.GlObj,
    { format, primitive, vertices, indices }: Geometry,
  ) {
    this.format = format;
    this.primitive = primitive;
    this.stride = getStride(format);
    this.count = indices?.length ?? vertices.length / this.stride;
    this.vertexBuffer = this.count ? glo.createBuffer(vertices) : null;
    this.indexBuffer = indices ? glo.createIndexBuffer(new Uint16Array(indices)) : null;
  }

  /** Draws `count` vertices or indices from `first` on. */
  render({ locations }: ShaderProgram, count = this.count, first = 0): void {
    const { glo, vertexBuffer, indexBuffer } = this;
    const { gl } = glo;
    if (!gl || !vertexBuffer) return;
    const enabled: number[] = [];
    let offset = 0;
    for (const [name, type, components] of this.format) {
      const { size, glType } = componentTypes[type];
      const location = locations[name];
      if (location !== undefined) {
        glo.bindAttribute(vertexBuffer, location, components, gl[glType], false, this.stride, offset);
        enabled.push(location);
      }
      offset += size * components;
    }
    if (indexBuffer) {
      gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, indexBuffer);
      gl.drawElements(gl[this.primitive], count, gl.UNSIGNED_SHORT, 2 * first);
    } else {
      gl.drawArrays(gl[this.primitive], first, count);
    }
    // An attribute that stays enabled after its buffer is deleted makes the context refuse every draw.
    for (const location of enabled) gl.disableVertexAttribArray(location);
  }

  release(): void {
    for (const buffer of [this.vertexBuffer, this.indexBuffer]) {
      if (!buffer) continue;
      GlObj.removeFromArray(buffer, this.glo.buffers);
      this.glo.gl?.deleteBuffer(buffer);
    }
    this.vertexBuffer = this.indexBuffer = null;
  }
}
