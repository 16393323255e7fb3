import type { glUtils } from '@kovraCore';
import type { ParticleStyle } from './getParticleStyle';
import { drawScreen, type Programs } from './programs';
import type { VectorField } from './VectorField';
import { isSamePlace, type Placement } from './views';

/** The pool is a square of texels, one for each particle; 16 rows make a block, whose particles have one age. */
export const poolColumns = 256;
export const poolSize = poolColumns ** 2;
const blocks = 16;
const blockRows = poolColumns / blocks;
export const particlesPerBlock = poolSize / blocks;

/** Ticks of 1/60 s: each time another block starts anew, so that one lives for 128 ticks. */
const ticksBetweenBlocks = 8;
const lifeTicks = blocks * ticksBetweenBlocks;

/** Particles that are drawn by one call. */
const chunkSize = 4096;
const chunkColumns = chunkSize / poolColumns;

/** Two steps that spread any number of successive points evenly over a square. */
const spread = [0.7548776662466927, 0.5698402909980532] as const;

/** The parts of a life in which particles appear and vanish, each with the power that bends it. */
const fades = {
  wind: [0.2, 0.9, 0.3, 0.8],
  waves: [0.7, 1.2, 0.3, 1.4],
  currents: [0.2, 1.2, 0.3, 1.4],
} as const;
export type ParticleKind = keyof typeof fades;

/** The opacity of a particle by its age in ticks. */
function getLife(kind: ParticleKind, age: number): number {
  const [inShare, inPower, outShare, outPower] = fades[kind];
  const birth = Math.min(1, Math.max(0, age) / Math.round(inShare * lifeTicks)) ** inPower;
  const death = Math.min(1, (lifeTicks - age) / Math.round(outShare * lifeTicks)) ** outPower;
  return Math.min(birth, death);
}

/** The area that the particles fill and what they move through in it. */
export interface ParticleScene {
  vectors: VectorField;
  /** Where a place in the area is found in the vectors. */
  vectorPlace: Placement;
  /** Canvas pixels. */
  width: number;
  height: number;
  /** The area in parts of the view. */
  scale: readonly [number, number];
}

function createVertices() {
  const vertices = new Uint8Array(chunkSize * 16);
  for (let particle = 0; particle < chunkSize; particle++) {
    // One particle of each block in turn: the first ones are spread over all ages.
    const index = Math.floor(particle / blocks);
    const column = Math.floor(index / blockRows);
    const row = (particle % blocks) * blockRows + (index % blockRows);
    for (let corner = 0; corner < 4; corner++) {
      const at = particle * 16 + corner * 4;
      vertices[at] = column;
      vertices[at + 1] = row;
      vertices[at + 2] = corner >> 1;
      vertices[at + 3] = corner & 1;
    }
  }
  return vertices;
}

function createIndices() {
  const indices = new Uint16Array(chunkSize * 6);
  const corners = [0, 1, 2, 2, 1, 3];
  for (let i = 0; i < indices.length; i++) indices[i] = Math.floor(i / 6) * 4 + corners[i % 6]!;
  return indices;
}

/** The most that the browser makes at once. */
const randomBytesAtOnce = 65_536;

function createNoise() {
  const noise = new Uint8Array(poolSize * 4);
  for (let start = 0; start < noise.length; start += randomBytesAtOnce) {
    crypto.getRandomValues(noise.subarray(start, start + randomBytesAtOnce));
  }
  return noise;
}

interface State {
  texture: WebGLTexture;
  framebuffer: WebGLFramebuffer;
}

/** The particles: where they are, how they move and how old they are. */
export class ParticlePool {
  private current: State;
  private next: State;
  /** How far each particle has come in the time that its trail shows. */
  private readonly ways: State;
  private readonly noise: WebGLTexture;
  private readonly vertices: WebGLBuffer;
  private readonly indices: WebGLBuffer;
  private nextBlock = 0;
  private ticksSinceBlock = 0;
  private seeds = Math.random();

  constructor(
    private readonly glObj: glUtils.GlObj,
    private readonly programs: Programs,
  ) {
    const gl = glObj.get()!;
    this.current = this.createState(createNoise());
    this.next = this.createState(null);
    this.ways = this.createState(null);
    const filter = gl.NEAREST;
    this.noise = glObj.createTexture2D(filter, filter, gl.REPEAT, createNoise(), poolColumns, poolColumns)!;
    this.vertices = glObj.createBuffer(createVertices())!;
    this.indices = glObj.createIndexBuffer(createIndices())!;
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, null);
  }

  /** Moves all particles on by some ticks. `oldArea` is where the area of the last move lies in the present one. */
  move(ticks: number, style: ParticleStyle, scene: ParticleScene, oldArea: Placement): void {
    const gl = this.glObj.get()!;
    this.ticksSinceBlock += ticks;
    if (this.ticksSinceBlock >= ticksBetweenBlocks) {
      this.ticksSinceBlock %= ticksBetweenBlocks;
      this.seed(this.nextBlock, style.countPerBlock);
      this.nextBlock = (this.nextBlock + 1) % blocks;
    }

    gl.disable(gl.BLEND);
    const { move, way } = this.programs;
    this.startPass(move, this.next, style, scene, ticks);
    this.glObj.bindTexture2D(this.noise, 2, move.sNoise);
    const shift = () => Math.floor(Math.random() * poolColumns) / poolColumns;
    gl.uniform2f(move.uNoiseShift!, shift(), shift());
    gl.uniform1i(move.uHasAreaMoved!, isSamePlace(oldArea) ? 0 : 1);
    gl.uniform4fv(move.uOldArea!, oldArea);
    drawScreen(this.glObj, move);
    [this.current, this.next] = [this.next, this.current];

    this.startPass(way, this.ways, style, scene, style.trailTicks);
    drawScreen(this.glObj, way);
  }

  /** Draws the trails over what is in the present framebuffer; `alpha` shows all of them less. */
  draw(
    kind: ParticleKind,
    style: ParticleStyle,
    scene: ParticleScene,
    extraLength: number,
    alpha: number,
  ): void {
    const gl = this.glObj.get()!;
    const program = this.programs.trail;
    gl.disable(gl.DEPTH_TEST);
    gl.disable(gl.CULL_FACE);
    gl.enable(gl.BLEND);
    gl.blendEquation(gl.FUNC_ADD);
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    gl.useProgram(program.program);
    this.bindScene(program, scene);
    this.glObj.bindTexture2D(this.ways.texture, 2, program.sWays);
    gl.uniform2f(program.uAreaPixels!, scene.width, scene.height);
    gl.uniform2fv(program.uScale!, scene.scale);
    gl.uniform1f(program.uHalfWidth!, (style.width + 1) / 2);
    gl.uniform1f(program.uHalfLength!, extraLength / 2);
    gl.uniform1f(program.uSoftEdge!, Math.max(1, 0.8 * style.width));
    gl.uniform1f(program.uFade!, Math.log2(style.fadeScale) * style.trailTicks);
    gl.uniform4fv(
      program.uColor!,
      style.color.map((part) => part * alpha),
    );
    gl.uniform2fv(program.uLives!, this.getLives(kind, style.trailTicks));

    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, this.indices);
    this.glObj.bindAttribute(this.vertices, program.aTrail!, 4, gl.UNSIGNED_BYTE, false, 0, 0);
    const count = style.countPerBlock * blocks;
    for (let first = 0; first < count; first += chunkSize) {
      gl.uniform1f(program.uFirstColumn!, (first / chunkSize) * chunkColumns);
      gl.drawElements(gl.TRIANGLES, Math.min(count - first, chunkSize) * 6, gl.UNSIGNED_SHORT, 0);
    }
    gl.disableVertexAttribArray(program.aTrail!);
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, null);
  }

  /** For each block, the opacity that its trails have at the tail and at the head. */
  private getLives(kind: ParticleKind, trailTicks: number): number[] {
    return Array.from({ length: blocks }, (_, block) => {
      const blocksSince = (this.nextBlock - 1 - block + blocks) % blocks;
      const age = blocksSince * ticksBetweenBlocks + this.ticksSinceBlock;
      return [getLife(kind, age - trailTicks), getLife(kind, age)];
    }).flat();
  }

  /** Runs a program over the particles that are in use; one at full speed moves by `ticks` in it. */
  private startPass(
    program: glUtils.ProgramRecord,
    target: State,
    style: ParticleStyle,
    scene: ParticleScene,
    ticks: number,
  ): void {
    const gl = this.glObj.get()!;
    gl.bindFramebuffer(gl.FRAMEBUFFER, target.framebuffer);
    gl.viewport(0, 0, style.columns, poolColumns);
    gl.useProgram(program.program);
    this.bindScene(program, scene);
    const distance = (style.speed / 60) * ticks;
    gl.uniform2f(program.uStep!, distance / scene.width, distance / scene.height);
  }

  private bindScene(program: glUtils.ProgramRecord, { vectors, vectorPlace }: ParticleScene): void {
    this.glObj.bindTexture2D(this.current.texture, 0, program.sState);
    this.glObj.bindTexture2D(vectors.texture, 1, program.sVectors);
    this.glObj.get()!.uniform4fv(program.uVectorPlace!, vectorPlace);
  }

  /** Gives the block's particles new places, which fill the gaps between those of the blocks before. */
  private seed(block: number, count: number): void {
    const gl = this.glObj.get()!;
    const columns = Math.ceil(count / blockRows);
    const texels = new Uint8Array(columns * blockRows * 4);
    const jitter = 1.5 / Math.sqrt(count * blocks);
    for (let particle = 0; particle < count; particle++) {
      const texel = ((particle % blockRows) * columns + Math.floor(particle / blockRows)) * 4;
      this.seeds++;
      spread.forEach((step, axis) => {
        const place = (this.seeds * step + Math.random() * jitter) % 1;
        const steps = Math.floor(place * 65_536);
        texels[texel + axis] = steps >> 8;
        texels[texel + 2 + axis] = Math.max(1, steps & 255);
      });
    }
    gl.activeTexture(gl.TEXTURE0);
    gl.bindTexture(gl.TEXTURE_2D, this.current.texture);
    const format = [gl.RGBA, gl.UNSIGNED_BYTE] as const;
    gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, block * blockRows, columns, blockRows, ...format, texels);
  }

  private createState(places: Uint8Array | null): State {
    const gl = this.glObj.get()!;
    const filter = gl.NEAREST;
    const size = [poolColumns, poolColumns] as const;
    const texture = this.glObj.createTexture2D(filter, filter, gl.CLAMP_TO_EDGE, places, ...size)!;
    const framebuffer = gl.createFramebuffer()!;
    this.glObj.bindFramebuffer(framebuffer, texture);
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    return { texture, framebuffer };
  }
}
