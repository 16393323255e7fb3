import { errors, type glUtils } from '@kovraCore';
import { Texture2D } from '../../shared/map/gl-lib/index';
import vertexPrelude from './globe.glsl?raw';
import type { GlobeCamera } from './GlobeCamera';

/** The sources of a program; the layer that draws with it keeps them. */
export interface ShaderSources {
  name: string;
  vs: string;
  fs: string;
}

/** Numbers, vectors and 4 × 4 matrices by their length. A texture that is not there reads as black. */
export type Uniforms = Record<`u${string}` | `s${string}`, number | ArrayLike<number> | Texture2D | null>;

/** A program in use. */
export class ShaderProgram {
  private readonly samplers: string[];

  constructor(
    private readonly glo: glUtils.GlObj,
    readonly locations: glUtils.ProgramRecord,
  ) {
    this.samplers = Object.keys(locations).filter((name) => name.startsWith('s'));
  }

  /** Names that this variant does not have are passed over. */
  set(uniforms: Uniforms): this {
    const gl = this.glo.gl!;
    for (const [name, value] of Object.entries(uniforms)) {
      const location = this.locations[name as keyof Uniforms];
      if (!location) continue;
      if (value === null || value instanceof Texture2D) {
        this.glo.bindTexture2D(value?.glTexture ?? null, this.samplers.indexOf(name), location);
      } else if (typeof value === 'number') gl.uniform1f(location, value);
      else if (value.length === 16) gl.uniformMatrix4fv(location, false, value as number[]);
      else gl[`uniform${value.length as 2 | 3 | 4}fv`](location, value as number[]);
    }
    return this;
  }
}

/** Builds each variant of a program when it is first needed. The context deletes them. */
export class ShaderRegistry {
  private readonly programs = new Map<string, ShaderProgram | null>();

  constructor(
    private readonly glo: glUtils.GlObj,
    private readonly camera: GlobeCamera,
  ) {}

  /** Activates the program, with the camera's uniforms set. Null when it can't be built, which is reported once. */
  use(sources: ShaderSources, defines: readonly string[] = []): ShaderProgram | null {
    const key = [sources.name, ...defines.toSorted()].join(' ');
    if (!this.programs.has(key)) this.programs.set(key, this.compile(sources, defines));
    const program = this.programs.get(key);
    if (!program) return null;
    this.glo.gl!.useProgram(program.locations.program);
    return program.set({ uMatMVP: this.camera.matMVP, uDirToCam: this.camera.dirToCam });
  }

  private compile({ name, vs, fs }: ShaderSources, defines: readonly string[]): ShaderProgram | null {
    try {
      const locations = this.glo.createProgramObj(
        vertexPrelude + vs,
        `precision highp float;\n${fs}`,
        defines,
        name,
      );
      return locations && new ShaderProgram(this.glo, locations);
    } catch (error) {
      errors.logError('globe', `Compile shader '${name}' error`, error);
      return null;
    }
  }
}
