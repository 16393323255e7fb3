/*
 * Builds and keeps GPU programs for custom layers whose vertex shader needs projection code
 * supplied by the map engine. `getShader` looks up the context, then the variant, and calls
 * `build` only for a pair not seen before. Failures are kept as well as programs. `destroy`
 * forgets everything of one context, so a later `getShader` builds again.
 */
import type { Gl } from './Gl';
import tileVertexSource from '../shaders/tile.vert.glsl?raw';

export { tileVertexSource };

/** What the engine tells custom layers about its projection. */
export interface ProjectionVariantData {
  variantName: string;
  vertexShaderPrelude: string;
  define: string;
}

export interface ShaderVariant {
  program: WebGLProgram;
  uniformLocations: Record<string, WebGLUniformLocation | null>;
  /**
   * Location of `a_pos`, or −1 if the linked program does not use it.
   */
  mainAttribLocation: number;
}

/** The names by which the engine's projection data go to a program. */
export const projectionUniforms = [
  'u_projection_matrix',
  'u_projection_fallback_matrix',
  'u_projection_clipping_plane',
  'u_projection_tile_mercator_coords',
  'u_projection_transition',
];

/**
 * Does not look at the compile status. A faulty shader makes the link fail, and `build` prints its
 * log there.
 */
function compile(gl: Gl, type: number, source: string): WebGLShader | null {
  const shader = gl.createShader(type);
  if (!shader) return null;
  gl.shaderSource(shader, source);
  gl.compileShader(shader);
  return shader;
}

/** One program for each projection of the engine and each set of switches, built on first use. */
export class ShaderVariantCache {
  /**
   * Weak keys let a context be collected even if `destroy` was not called for it.
   */
  private readonly contexts = new WeakMap<Gl, Map<string, ShaderVariant | null>>();

  constructor(
    private readonly vertexSource: string,
    private readonly fragmentSource: string,
    private readonly uniformNames: string[],
  ) {}

  /** Null for a program that does not build; it is reported once and not tried again. */
  getShader(
    gl: Gl,
    {
      projectionVariantData,
      customDefines,
    }: { projectionVariantData: ProjectionVariantData; customDefines: string },
  ): ShaderVariant | null {
    // The prelude and the define are not part of the key, so one `variantName` must stand for the
    // same two texts throughout.
    const key = projectionVariantData.variantName + customDefines;
    const variants = this.contexts.get(gl) ?? new Map<string, ShaderVariant | null>();
    this.contexts.set(gl, variants);
    let variant = variants.get(key);
    // Undefined means not tried yet, null means tried and failed. Testing for falsy values would
    // compile a broken shader again at each call.
    if (variant === undefined) {
      variant = this.build(gl, projectionVariantData, customDefines);
      variants.set(key, variant);
    }
    return variant;
  }

  destroy(gl: Gl): void {
    for (const variant of this.contexts.get(gl)?.values() ?? [])
      if (variant) gl.deleteProgram(variant.program);
    this.contexts.delete(gl);
  }

  private build(gl: Gl, projection: ProjectionVariantData, customDefines: string): ShaderVariant | null {
    const { vertexShaderPrelude, define } = projection;
    // GLSL wants `#version` before everything else, and the prelude and defines must precede the
    // source that uses them. The fragment shader gets only the custom defines.
    const vertexText = ['#version 100', vertexShaderPrelude, define, customDefines, this.vertexSource].join(
      '\n',
    );
    const fragmentText = ['#version 100', customDefines, this.fragmentSource].join('\n');
    const vertexShader = compile(gl, gl.VERTEX_SHADER, vertexText);
    if (!vertexShader) return null;
    const fragmentShader = compile(gl, gl.FRAGMENT_SHADER, fragmentText);
    if (!fragmentShader) {
      gl.deleteShader(vertexShader);
      return null;
    }
    const program = gl.createProgram();
    gl.attachShader(program, vertexShader);
    gl.attachShader(program, fragmentShader);
    gl.linkProgram(program);
    if (!gl.getProgramParameter(program, gl.LINK_STATUS)) {
      // The logs are read before the shaders are deleted below.
      const logs = [program, vertexShader, fragmentShader].map((object) =>
        object === program ? gl.getProgramInfoLog(program) : gl.getShaderInfoLog(object),
      );
      console.error('Program failed to link: ', ...logs);
      console.error('Vertex shader:', vertexText);
      console.error('Fragment shader:', fragmentText);
    }
    // Attached shaders are only marked here; they go away with the program.
    gl.deleteShader(vertexShader);
    gl.deleteShader(fragmentShader);
    if (!gl.getProgramParameter(program, gl.LINK_STATUS)) {
      gl.deleteProgram(program);
      return null;
    }
    // A name that the program does not use gets null, which WebGL ignores when a uniform is set.
    const uniformLocations = Object.fromEntries(
      this.uniformNames.map((name) => [name, gl.getUniformLocation(program, name)]),
    );
    return { program, uniformLocations, mainAttribLocation: gl.getAttribLocation(program, 'a_pos') };
  }
}
