/*
 * Compiles and links shader pairs and wraps the result with an id, a name and the means to use and
 * destroy it. The usual path starts both compilations, links at once and looks at the single
 * shaders only if the link fails, so that good programs cost one wait. Failures become `GlError`s
 * that gather the logs and driver details, and the outermost step adds the program's name.
 */
import { type Gl } from './Gl';
import { GlError } from './GlError';

const excerptLength = 255;

/** The name that a shader source gives itself: `// file: x`, a block comment of the same form, or `#define FILE "x"`. */
function findFileName(source: string): string | undefined {
  // The forms are tried in this order and the first match wins, wherever it stands in the source.
  // `// file: blur.frag` gives `blur.frag`.
  const match =
    /\/\/[ \t]*file:([^\n]*)/i.exec(source) ??
    /\/\*\s*file:([\s\S]*?)\*\//i.exec(source) ??
    /#define\s+FILE\s+"([^"]*)"/i.exec(source);
  return match?.[1]!.trim();
}

const getExcerpt = (source: string) =>
  source.length > excerptLength ? `${source.slice(0, excerptLength)}...` : source;

/** Without a look at the outcome, which would wait for the GPU. */
function startCompiling(gl: Gl, source: string, type: number): WebGLShader {
  const shader = gl.createShader(type);
  if (!shader) throw new GlError('Failed to create shader object');
  gl.shaderSource(shader, source);
  gl.compileShader(shader);
  return shader;
}

function checkShader(gl: Gl, shader: WebGLShader, source: string, type: number): void {
  // Asking for the status waits until the compilation is done. The value is kept as it came,
  // because a lost context can give null instead of false.
  const compileStatus: unknown = gl.getShaderParameter(shader, gl.COMPILE_STATUS);
  if (compileStatus) return;
  const fileName = findFileName(source);
  const contextLost = gl.isContextLost();
  const additionalInfo: Record<string, unknown> = {
    filename: fileName ?? 'unknown',
    shaderLog: gl.getShaderInfoLog(shader) || 'No error log provided by driver',
    compileStatus: String(compileStatus),
    contextLost: String(contextLost),
    shaderSource: fileName === undefined ? getExcerpt(source) : '',
  };
  // A lost context answers such queries with nothing useful, so they are left out.
  if (!contextLost) {
    additionalInfo.lastGlError = String(gl.getError());
    additionalInfo.glVersion = gl.getParameter(gl.VERSION);
    additionalInfo.glslVersion = gl.getParameter(gl.SHADING_LANGUAGE_VERSION);
    additionalInfo.renderer = gl.getParameter(gl.RENDERER);
  }
  // The shader is gone once this throws; callers must not use it again.
  gl.deleteShader(shader);
  const kind = type === gl.VERTEX_SHADER ? 'VERTEX' : 'FRAGMENT';
  throw new GlError(`${kind} shader compilation failed`, { additionalInfo, emitToElastic: true });
}

/**
 * Waits for the outcome straight away, unlike `constructWithSources`, which puts the check off
 * until a link has failed.
 */
export function createShaderFromSource(gl: Gl, source: string, type: number): WebGLShader {
  const shader = startCompiling(gl, source, type);
  checkShader(gl, shader, source, type);
  return shader;
}

export function createShaderProgram(gl: Gl, vertex: WebGLShader, fragment: WebGLShader): WebGLProgram {
  const program = gl.createProgram();
  if (!program) throw new GlError('Failed to create program');
  gl.attachShader(program, vertex);
  gl.attachShader(program, fragment);
  gl.linkProgram(program);
  // The first point where the code waits for the GPU when the shaders come from
  // `constructWithSources`.
  if (!gl.getProgramParameter(program, gl.LINK_STATUS)) {
    const programLog = gl.getProgramInfoLog(program);
    throw new GlError('Failed to link shader program', {
      additionalInfo: { programLog },
      emitToElastic: true,
    });
  }
  return program;
}

/**
 * Ids start at 1 and are unique only until `reset` sets the counter back.
 */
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
    // Both are started before anything is asked, which lets the driver work on them side by side.
    const vertex = startCompiling(gl, vertexSource, gl.VERTEX_SHADER);
    const fragment = startCompiling(gl, fragmentSource, gl.FRAGMENT_SHADER);
    try {
      try {
        result.program = createShaderProgram(gl, vertex, fragment);
      } catch (linkError) {
        // A shader that did not compile says more than the link that fails because of it.
        checkShader(gl, vertex, vertexSource, gl.VERTEX_SHADER);
        checkShader(gl, fragment, fragmentSource, gl.FRAGMENT_SHADER);
        // Reached only when both shaders compiled, so the fault lies in how they fit together.
        throw linkError;
      }
    } catch (error) {
      if (!(error instanceof GlError)) throw error;
      const { filename, shaderLog } = error.additionalInfo;
      // Only a compile failure carries `shaderLog`; a link failure has `programLog` and is not
      // printed here.
      if (shaderLog) console.error(`[GlProgram] ${name}: ${String(filename)}`, shaderLog);
      throw new GlError(error.message, {
        cause: error,
        additionalInfo: { ...error.additionalInfo, programName: name },
        emitToElastic: error.emitToElastic,
      });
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
    // A shader marked for deletion lives on while it is attached, hence the detaching first. The
    // list is null on a lost context.
    for (const shader of gl.getAttachedShaders(this.program) ?? []) {
      gl.detachShader(this.program, shader);
      gl.deleteShader(shader);
    }
    gl.deleteProgram(this.program);
    // Makes a second `destroy` do nothing and a later `use` throw.
    this.program = null;
  }
}
