/*
 * Draws a list of meshes with one shader program and keeps that program's uniforms. Uniforms are
 * registered after the program is built, and changes only mark a record as dirty; the next
 * `render` sends the marked ones, binds the textures and then draws. Plain uniforms and textures
 * live in separate maps, because textures are bound anew on each render while plain values stay in
 * the program.
 */
import { GlEnum, type Gl } from './Gl';
import { GlError, logErrorWebGL } from './GlError';
import { type GlMesh } from './GlMesh';
import { GlProgram } from './GlProgram';
import { GlTexture } from './GlTexture';

export enum GlslDataType {
  Int = 0,
  Texture = 1,
  FVec4 = 2,
  Mat4 = 3,
  FVec2 = 4,
  Float = 5,
  FVec3 = 6,
  FloatArray = 7,
  FVec4Array = 8,
}

export type UniformValue =
  | number
  | boolean
  | ArrayLike<number>
  | { x: number; y: number; z?: number; w?: number }
  | GlTexture
  | WebGLTexture;

export interface UniformRecord {
  uniformId: string;
  uniformLocation: WebGLUniformLocation;
  glDataType: GlslDataType;
  /**
   * A function is called when the value is needed: for a plain uniform only while its record is
   * dirty, for a texture on each render that draws.
   */
  value: UniformValue | null | (() => UniformValue | null);
}

export interface Vector4 {
  x: number;
  y: number;
  z: number;
  w: number;
}

/** The texture unit that a sampler's name asks for: the digits that follow its first "l", as in `u_channel0`. */
function getNumberedUnit(name: string): number | null {
  // `u_channel0` splits into `u_channe` and `0`, giving unit 0. `u_color1` leaves `or1` after its
  // first "l", which is no number, so it counts as unnumbered.
  const unit = parseInt(name.split('l')[1] ?? '', 10);
  return Number.isNaN(unit) ? null : unit;
}

const getValue = ({ value }: UniformRecord) => (typeof value === 'function' ? value() : value);

let lastId = 0;

/** Draws meshes with one program and a set of uniforms that are sent when they change. */
export class GlRenderer {
  readonly rendererId = ++lastId;
  readonly meshes: GlMesh[] = [];
  readonly uniforms = new Map<string, UniformRecord>();
  readonly uniformTextures = new Map<string, UniformRecord>();
  /**
   * A set, so several updates between two renders lead to one send with the latest value.
   */
  readonly dirtyUniforms = new Set<UniformRecord>();
  renderReady = false;
  clearColor: Vector4 | null = null;
  private program: GlProgram | null = null;

  constructor(readonly ident: string) {}

  static reset(): void {
    lastId = 0;
  }

  /** A shader that does not build is reported and leaves a renderer that draws nothing. */
  initFromSources(gl: Gl, vertexSource: string, fragmentSource: string): void {
    const name = `${this.ident}-${this.rendererId}-program`;
    try {
      this.program = GlProgram.constructWithSources(gl, vertexSource, fragmentSource, name);
      this.renderReady = true;
    } catch (error) {
      // Only build failures are absorbed; anything else is logged and passed on to the caller.
      if (!(error instanceof GlError)) {
        console.error(error);
        throw error;
      }
      logErrorWebGL(this.ident, error);
    }
  }

  getAttachedShader(): GlProgram | null {
    return this.program;
  }

  /** False for a name that the program does not use. */
  registerUniformRecord(
    gl: Gl,
    name: string,
    type: GlslDataType,
    value: UniformRecord['value'] = null,
  ): boolean {
    const program = this.program?.program;
    // `initFromSources` has to come first, and after a failed build this throws as well.
    if (!program) throw new Error('Shader program is not initialized yet');
    const uniformLocation = gl.getUniformLocation(program, name);
    if (!uniformLocation) return false;
    const record = { uniformId: name, uniformLocation, glDataType: type, value };
    (type === GlslDataType.Texture ? this.uniformTextures : this.uniforms).set(name, record);
    this.dirtyUniforms.add(record);
    return true;
  }

  isUniformRecordRegistered(name: string): boolean {
    return this.uniforms.has(name) || this.uniformTextures.has(name);
  }

  updateUniformValue(name: string, value: UniformRecord['value']): void {
    const record = this.uniforms.get(name) ?? this.uniformTextures.get(name);
    // A name that was never registered, or that the program doesn't use, is ignored without a
    // sign.
    if (!record) return;
    record.value = value;
    this.dirtyUniforms.add(record);
  }

  addMesh(mesh: GlMesh): void {
    this.meshes.push(mesh);
  }

  render(gl: Gl, mode: number = GlEnum.TRIANGLES, instances = 0): void {
    if (!this.renderReady || !this.meshes.length || !this.program) return;
    // Uniform calls write to the current program, so this has to precede both sending and binding.
    this.program.use(gl);
    this.sendDirtyUniforms(gl);
    this.bindTextures(gl);
    for (const mesh of this.meshes) mesh.render(gl, this.program, mode, instances);
    gl.useProgram(null);
  }

  setClearColor(color: Vector4): void {
    this.clearColor = color;
  }

  clear(gl: Gl): void {
    // Transparent black until a colour has been set.
    const { x, y, z, w } = this.clearColor ?? { x: 0, y: 0, z: 0, w: 0 };
    gl.clearColor(x, y, z, w);
    gl.clear(gl.COLOR_BUFFER_BIT);
  }

  destroy(gl: Gl): void {
    for (const mesh of this.meshes) mesh.destroy(gl);
    this.meshes.length = 0;
    this.program?.destroy(gl);
    this.program = null;
    this.renderReady = false;
    // The records hold locations that belong to the destroyed program, so they can't outlive it.
    this.uniforms.clear();
    this.uniformTextures.clear();
    this.dirtyUniforms.clear();
  }

  private sendDirtyUniforms(gl: Gl): void {
    for (const record of this.dirtyUniforms) {
      const value = getValue(record);
      // Such a record is still dropped from the set below; it is tried again only after another
      // `updateUniformValue`.
      if (value === null || value === undefined) continue;
      sendUniform(gl, record, value);
    }
    this.dirtyUniforms.clear();
  }

  private bindTextures(gl: Gl): void {
    const records = [...this.uniformTextures.values()];
    const taken = new Set<number>();
    const bind = (record: UniformRecord, unit: number) => {
      // The unit is claimed even when there is no texture yet, so the others don't move into it.
      taken.add(unit);
      const value = getValue(record);
      if (!value) return;
      gl.activeTexture(gl.TEXTURE0 + unit);
      if (value instanceof GlTexture) value.bind(gl);
      else gl.bindTexture(gl.TEXTURE_2D, value as WebGLTexture);
    };
    const unnumbered: UniformRecord[] = [];
    // Numbered samplers go first, since their units are fixed; the rest fill the gaps. With
    // `u_channel1`, `u_picture` and `u_mask`, the first takes unit 1, then `u_picture` gets 0 and
    // `u_mask` gets 2.
    for (const record of records) {
      const unit = getNumberedUnit(record.uniformId);
      if (unit === null) unnumbered.push(record);
      else bind(record, unit);
    }
    let unit = 0;
    for (const record of unnumbered) {
      while (taken.has(unit)) unit++;
      // Sent on each render, as the free unit depends on which other samplers are registered.
      gl.uniform1i(record.uniformLocation, unit);
      bind(record, unit);
    }
    // Later code that binds a texture without choosing a unit then works on unit 0.
    gl.activeTexture(gl.TEXTURE0);
  }
}

function sendUniform(gl: Gl, record: UniformRecord, value: UniformValue): void {
  const { uniformLocation: location, glDataType, uniformId } = record;
  if (glDataType === GlslDataType.Texture) {
    const unit = getNumberedUnit(uniformId);
    // An unnumbered sampler gets its unit in `bindTextures` instead.
    if (unit !== null) gl.uniform1i(location, unit);
    return;
  }
  // Vectors given as objects are flattened in the order their properties were created, so `{ x: 1,
  // y: 2 }` becomes [1, 2]; they must hold x, y, z, w in that order and nothing else. Arrays pass
  // through unchanged.
  const numbers = (
    typeof value === 'object' && 'y' in value ? new Float32Array(Object.values(value)) : value
  ) as Float32Array;
  switch (glDataType) {
    case GlslDataType.Float:
      // `Number` also turns booleans into 1 and 0.
      return gl.uniform1f(location, Number(value));
    case GlslDataType.Int:
      return gl.uniform1i(location, Number(value));
    case GlslDataType.FVec2:
      return gl.uniform2fv(location, numbers);
    case GlslDataType.FVec3:
      return gl.uniform3fv(location, numbers);
    case GlslDataType.FVec4:
    // One call serves both, as the length gives the count: eight numbers fill two vectors.
    case GlslDataType.FVec4Array:
      return gl.uniform4fv(location, numbers);
    case GlslDataType.FloatArray:
      return gl.uniform1fv(location, numbers);
    case GlslDataType.Mat4:
      // WebGL 1 accepts only false for the transpose flag, so matrices have to come in column by
      // column.
      return gl.uniformMatrix4fv(location, false, numbers);
  }
}
