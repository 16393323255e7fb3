/*
 * Offers the same calls for vertex array objects on both WebGL generations by testing the context
 * each time. `init` has to succeed before `bind`, which throws when there is no object.
 */
import { isWebGL2, type Gl } from './Gl';
import { GlExtension } from './GlExtension';

const extensionName = 'OES_vertex_array_object';
const getExtension = (gl: Gl) => GlExtension.getExtension<OES_vertex_array_object>(gl, extensionName);

function requireExtension(gl: Gl): OES_vertex_array_object {
  const extension = getExtension(gl);
  if (!extension) throw new Error(`[GlVertexArray] Failed to retrieve "${extensionName}" extension`);
  return extension;
}

let lastId = 0;

/** A vertex array object, native in WebGL 2 and by extension in WebGL 1. */
export class GlVertexArray {
  readonly vaoId = ++lastId;
  vao: WebGLVertexArrayObject | null = null;

  static reset(): void {
    lastId = 0;
  }

  /**
   * Null when WebGL 1 lacks the extension, so that `init` answers false instead of throwing.
   */
  static create(gl: Gl): WebGLVertexArrayObject | null {
    return (isWebGL2(gl) ? gl.createVertexArray() : getExtension(gl)?.createVertexArrayOES()) ?? null;
  }

  init(gl: Gl): boolean {
    this.vao = GlVertexArray.create(gl);
    return this.vao !== null;
  }

  bind(gl: Gl): void {
    if (!this.vao) throw new Error('[GlVertexArray] VAO object is undefined/null');
    if (isWebGL2(gl)) gl.bindVertexArray(this.vao);
    else requireExtension(gl).bindVertexArrayOES(this.vao);
  }

  unbind(gl: Gl): void {
    if (isWebGL2(gl)) gl.bindVertexArray(null);
    else requireExtension(gl).bindVertexArrayOES(null);
  }

  destroy(gl: Gl): void {
    if (isWebGL2(gl)) {
      // Clears the current binding, even if another vertex array was bound.
      gl.bindVertexArray(null);
      gl.deleteVertexArray(this.vao);
    } else {
      // Unlike `bind`, this tolerates a missing extension, since without it there is nothing to
      // delete.
      const extension = getExtension(gl);
      extension?.bindVertexArrayOES(null);
      extension?.deleteVertexArrayOES(this.vao);
    }
    // From here on `bind` throws until `init` is called again.
    this.vao = null;
  }
}
