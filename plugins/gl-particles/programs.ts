/*
 * Builds the particle shaders and draws with them over a whole viewport. The table of sources
 * gives both the type of the programs and the loop that compiles them, so names and programs stay
 * in step. Callers choose program, uniforms, target and viewport before `drawScreen`.
 */
import { errors, glUtils } from '@kovraCore';
import move from './shaders/move.frag.glsl?raw';
import particle from './shaders/particle.glsl?raw';
import screen from './shaders/screen.vert.glsl?raw';
import trailFragment from './shaders/trail.frag.glsl?raw';
import trailVertex from './shaders/trail.vert.glsl?raw';
import vectors from './shaders/vectors.frag.glsl?raw';
import way from './shaders/way.frag.glsl?raw';

/**
 * One buffer of corners serves all programs of a context object. The weak key lets the entry go
 * together with that object.
 */
const cornersOfObjects = new WeakMap<glUtils.GlObj, WebGLBuffer>();

/** Runs a program of this module, which is in use already, over the whole viewport. */
export function drawScreen(glObj: glUtils.GlObj, program: glUtils.ProgramRecord): void {
  const gl = glObj.get()!;
  let corners = cornersOfObjects.get(glObj);
  if (!corners) {
    corners = glObj.createBuffer(new Float32Array(glUtils.MeshFactory.quadMeshUniqueVtx))!;
    cornersOfObjects.set(glObj, corners);
  }
  glObj.bindAttribute(corners, program.aCorner!, 2, gl.FLOAT, false, 0, 0);
  gl.drawArrays(gl.TRIANGLE_FAN, 0, 4);
  // An array left enabled would stay so for later draws in the same context, also those of other
  // programs.
  gl.disableVertexAttribArray(program.aCorner!);
}

/**
 * Vertex shader, fragment shader, then defines. `vectorsWithBlueGaps` is the same pair as
 * `vectors`, compiled with one define more.
 */
const sources = {
  vectors: [screen, vectors],
  vectorsWithBlueGaps: [screen, vectors, 'BLUE_MARKS_GAPS'],
  move: [screen, move],
  way: [screen, way],
  trail: [trailVertex, trailFragment],
} as const;

export type Programs = Record<keyof typeof sources, glUtils.ProgramRecord>;

/** Null when the device can't build one of them: then there are no particles. */
export function createPrograms(glObj: glUtils.GlObj): Programs | null {
  try {
    const programs = Object.entries(sources).map(([name, [vertex, fragment, ...defines]]) => [
      name,
      glObj.createProgramObj(
        vertex.replace('#pragma particle', particle),
        fragment.replace('#pragma particle', particle),
        defines,
        `gl-particles-${name}`,
      ),
    ]);
    return Object.fromEntries(programs) as Programs;
  } catch (error) {
    errors.logError('GlParticles', 'Unable to create programObj', error);
    return null;
  }
}
