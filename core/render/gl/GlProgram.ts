import { type Gl } from './Gl';
import { GlError } from './GlError';

const excerptLength = 255;

/** The name that a shader source gives itself: `// file: x`, a block comment of the same form, or `#define FILE "x"`. */
function findFileName(source: string): string | undefined {
  const match =
    /\/\/[ \t]*file:([^\n]*)/i.exec(source) ??
    /\/\*\s*file:([\s\S]*?)\*\//i.exec(source) ??
    /#define\s+FILE\s+"([^"]*)"/i.exec(source);
  return match?.[1]!.trim();
}

const getExcerpt = (source: string) =>
  source.length > excerptLength ? `${source.slice(0, excerptLength)}...` : source;

export function createShaderFromSource(gl: Gl, source: string, type: number): WebGLShader {
  const shader = gl.createShader(type);
  if (!shader) throw new GlError('Failed to create shader object');
  gl.shaderSource(shader, source);
  gl.compileShader(shader);
  const compileStatus: unknown = gl.getShaderParameter(shader, gl.COMPILE_STATUS);
  if (compileStatus) return shader;

  const fileName = findFileName(source);
  const contextLost = gl.isContextLost();
  const additionalInfo: Record<string, unknown> = {
    filename: fileName ?? 'unknown',
    shaderLog: gl.getShaderInfoLog(shader) || 'No error log provided by driver',
    compileStatus: String(compileStatus),
    contextLost: String(contextLost),
    shaderSource: fileName === undefined ? getExcerpt(source) : '',
  };
  if (!contextLost) {
    additionalInfo.lastGlError = String(gl.getError());
    additionalInfo.glVersion = gl.getParameter(gl.VERSION);
    additionalInfo.glslVersion = gl.getParameter(gl.SHADING_LANGUAGE_VERSION);
    additionalInfo.renderer = gl.getParameter(gl.RENDERER);
  }
  gl.deleteShader(shader);
  const kind = type === gl.VERTEX_SHADER ? 'VERTEX' : 'FRAGMENT';
  throw new GlError(`${kind} shader compilation failed`, { additionalInfo, emitToElastic: true });
}

export function createShaderProgram(gl: Gl, vertex: WebGLShader, fragment: WebGLShader): WebGLProgram {
  const program = gl.createProgram();
  if (!program) throw new GlError('Failed to create program');
  gl.attachShader(program, vertex);
  gl.attachShader(program, fragment);
  gl.linkProgram(program);
  if (!gl.getProgramParameter(program, gl.LINK_STATUS)) {
    const programLog = gl.getProgramInfoLog(program);
    throw new GlError('Failed to link shader program', {
      additionalInfo: { programLog },
      emitToElastic: true,
    });
  }
  return program;
}

let lastId = 0;

export class GlProgram {
  readonly programId = ++lastId;
  program: WebGLProgram | null = null;

  constructor(readonly name = '') {}

  static reset(): void {
    lastId = 0;
  }

  static constructWithSources(gl: Gl, vertexSource: string, fragmentSource: string, name = ''): GlProgram {
    const result = new GlProgram(name);
    const rethrow = (error: unknown): never => {
      if (!(error instanceof GlError)) throw error;
      throw new GlError(error.message, {
        cause: error,
        additionalInfo: { ...error.additionalInfo, programName: name },
        emitToElastic: error.emitToElastic,
      });
    };
    const shaders: WebGLShader[] = [];
    try {
      shaders.push(createShaderFromSource(gl, vertexSource, gl.VERTEX_SHADER));
      shaders.push(createShaderFromSource(gl, fragmentSource, gl.FRAGMENT_SHADER));
    } catch (error) {
      for (const shader of shaders) gl.deleteShader(shader);
      if (error instanceof GlError) {
        console.error(`[GlProgram] ${name}: ${String(error.additionalInfo.filename)}`);
        console.error(error.additionalInfo.shaderLog);
      }
      return rethrow(error);
    }
    try {
      result.program = createShaderProgram(gl, shaders[0]!, shaders[1]!);
    } catch (error) {
      return rethrow(error);
    }
    return result;
  }

  use(gl: Gl): void {
    if (!this.program) throw new Error('Shader program does not exist');
    gl.useProgram(this.program);
  }

  getProgram(): WebGLProgram | null {
    return this.program;
  }

  destroy(gl: Gl): void {
    if (!this.program) return;
    for (const shader of gl.getAttachedShaders(this.program) ?? []) {
      gl.detachShader(this.program, shader);
      gl.deleteShader(shader);
    }
    gl.deleteProgram(this.program);
    this.program = null;
  }
}
