/*
 * Compiles a pair of shaders and draws meshes of triangles with them. The constructor asks the
 * linked program for its active uniforms and attributes, and `draw` then matches the caller's
 * values and the mesh's layout to them by name. Buffer, attributes and texture units are set anew
 * for each draw, while target and blending stay as the caller has left them.
 */
import { glUtils } from '@kovraCore';
import type { GpuContext } from '@tessera';
import screenQuad from './screenQuad.vert.glsl?raw';
import { Texture } from './Texture';

/**
 * `Gpu` caches programs by this very object, so a source should be one shared constant; an equal
 * copy would be compiled again.
 */
export interface ProgramSource {
  name: string;
  /** Without it the fragments cover the whole target, with `v_uv` from its lower left corner. */
  vertex?: string;
  fragment: string;
}

export type Uniforms = Record<string, number | boolean | readonly number[] | Texture>;

export interface Mesh {
  buffer: WebGLBuffer;
  /** The attributes in their order, each with its count of numbers. */
  layout: Record<string, number>;
  /** The numbers are of 16 bits and stand for 0 to 1, in place of floats. */
  isShort: boolean;
  vertexCount: number;
}

/**
 * Fragment shaders have no default precision for floats. As this text goes in front, a fragment
 * source can't begin with a `#version` line.
 */
const precision = `#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
`;

/** A program that learns the types of its uniforms from its shaders. */
export class Program {
  private readonly program: glUtils.GlProgram;
  private readonly uniforms = new Map<string, { location: WebGLUniformLocation; type: number }>();
  private readonly attributes = new Map<string, number>();

  constructor(
    private readonly gl: GpuContext,
    { name, vertex = screenQuad, fragment }: ProgramSource,
  ) {
    this.program = glUtils.GlProgram.constructWithSources(gl, vertex, precision + fragment, name);
    const handle = this.program.program!;
    for (let i = gl.getProgramParameter(handle, gl.ACTIVE_UNIFORMS) as number; i--;) {
      const { name: uniform, type } = gl.getActiveUniform(handle, i)!;
      // WebGL reports an array as `name[0]`; callers give the plain name. Uniforms that the
      // shaders don't use are not active, so they need no value.
      this.uniforms.set(uniform.replace('[0]', ''), {
        location: gl.getUniformLocation(handle, uniform)!,
        type,
      });
    }
    for (let i = gl.getProgramParameter(handle, gl.ACTIVE_ATTRIBUTES) as number; i--;) {
      const { name: attribute } = gl.getActiveAttrib(handle, i)!;
      this.attributes.set(attribute, gl.getAttribLocation(handle, attribute));
    }
  }

  draw(uniforms: Uniforms, { buffer, layout, isShort, vertexCount }: Mesh): void {
    const { gl } = this;
    this.program.use(gl);
    this.sendUniforms(uniforms);
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
    const [type, bytes] = isShort ? [gl.UNSIGNED_SHORT, 2] : [gl.FLOAT, 4];
    // The numbers of one vertex lie side by side: `{ a_pos: 2 }` takes 8 bytes as floats, or 4 as
    // shorts.
    const stride = bytes * Object.values(layout).reduce((sum, size) => sum + size);
    let offset = 0;
    for (const [name, size] of Object.entries(layout)) {
      const location = this.attributes.get(name);
      if (location !== undefined) {
        gl.enableVertexAttribArray(location);
        gl.vertexAttribPointer(location, size, type, isShort, stride, offset);
      }
      // Advances even past an attribute the shader doesn't use, or the following ones would read
      // the wrong bytes.
      offset += bytes * size;
    }
    gl.drawArrays(gl.TRIANGLES, 0, vertexCount);
    // Enabled arrays are state of the whole context and would otherwise carry over into whatever
    // is drawn next.
    for (const location of this.attributes.values()) gl.disableVertexAttribArray(location);
  }

  private sendUniforms(values: Uniforms): void {
    const { gl } = this;
    let unit = 0;
    // Goes by what the shader needs, so surplus values are ignored and a missing one throws.
    // Arrays can fill only vec2 and vec4 uniforms, or arrays of these.
    for (const [name, { location, type }] of this.uniforms) {
      const value = values[name];
      if (value === undefined)
        throw new Error(`radar-plus: ${this.program.name} expects a value for ${name}`);
      if (value instanceof Texture) {
        gl.activeTexture(gl.TEXTURE0 + unit);
        value.bind();
        gl.uniform1i(location, unit++);
      } else if (typeof value !== 'object')
        gl[type === gl.FLOAT ? 'uniform1f' : 'uniform1i'](location, +value);
      else gl[type === gl.FLOAT_VEC2 ? 'uniform2fv' : 'uniform4fv'](location, value as number[]);
    }
    // Later binds act on the active unit, so it goes back to the first.
    gl.activeTexture(gl.TEXTURE0);
  }
}
