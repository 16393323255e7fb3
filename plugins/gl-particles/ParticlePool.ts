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

const fades = {
  wind: [0.2, 0.9, 0.3, 0.8],
  waves: [0.7, 1.2, 0.3, 1.4],
  currents: [0.2, 1.2, 0.3, 1.4],
} as const;
export type ParticleKind = keyof typeof fades;

/** The opacity of a particle by its age in ticks. */
export function getOpacity(kind: ParticleKind, age: number): number {
  const [inShare, inPower, outShare, outPower] = fades[kind];
  const fadeIn = Math.round(inShare * lifeTicks);
  const fadeOut = Math.round(outShare * lifeTicks);
  if (age < fadeIn) return (age / fadeIn) ** inPower;
  return Math.min(1, (lifeTicks - age) / fadeOut) ** outPower;
}

function createVertices() {
  const vertices = new Uint8Array(chunkSize * 16);
  for (let particle = 0; particle < chunkSize; particle++) {
    // One particle of each block in turn: the first ones are spread over all ages.
    const index = Math.floor(particle / blocks);
    const column = Math.floor(index / blockRows);
    const row = (particle % blocks) * blockRows + (index % blockRows);
    for (const [corner, at] of [
      [0, 0],
      [1, 0],
      [1, 1],
      [0, 1],
    ].entries()) {
      vertices.set([column, row, ...at], particle * 16 + corner * 4);
    }
  }
  return vertices;
}

const createIndices = () =>
  Uint16Array.from({ length: chunkSize * 6 }, (_, i) => Math.floor(i / 6) * 4 + [0, 1, 2, 0, 2, 3][i % 6]!);

const createNoise = () => Uint8Array.from({ length: poolSize * 4 }, () => Math.random() * 256);

interface State {
  texture: WebGLTexture;
  framebuffer: WebGLFramebuffer;
}

/** The particles: where they are, how they move and how old they are. */
export class ParticlePool {
  private current: State;
  private next: State;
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
    const filter = gl.NEAREST;
    this.noise = glObj.createTexture2D(filter, filter, gl.REPEAT, createNoise(), poolColumns, poolColumns)!;
    this.vertices = glObj.createBuffer(createVertices())!;
    this.indices = glObj.createIndexBuffer(createIndices())!;
  }

  /** Moves all particles on by some ticks; `step` is what one at full speed covers, in parts of the view. */
  move(
    ticks: number,
    { columns, countPerBlock }: ParticleStyle,
    vectors: VectorField,
    vectorPlace: Placement,
    step: readonly [number, number],
    oldView: Placement,
  ): void {
    const gl = this.glObj.get()!;
    this.ticksSinceBlock += ticks;
    if (this.ticksSinceBlock >= ticksBetweenBlocks) {
      this.ticksSinceBlock %= ticksBetweenBlocks;
      this.seed(this.nextBlock, countPerBlock);
      this.nextBlock = (this.nextBlock + 1) % blocks;
    }

    const program = this.programs.move;
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.next.framebuffer);
    gl.viewport(0, 0, columns, poolColumns);
    gl.disable(gl.BLEND);
    gl.useProgram(program.program);
    this.bindInputs(program, vectors, vectorPlace, step);
    this.glObj.bindTexture2D(this.noise, 2, program.sNoise);
    const shift = () => Math.floor(Math.random() * poolColumns) / poolColumns;
    gl.uniform2f(program.uNoiseShift!, shift(), shift());
    gl.uniform1i(program.uHasViewMoved!, isSamePlace(oldView) ? 0 : 1);
    gl.uniform4fv(program.uOldView!, oldView);
    drawScreen(this.glObj, program);
    [this.current, this.next] = [this.next, this.current];
  }

  /** Draws the way that each particle made in this frame. */
  draw(
    kind: ParticleKind,
    style: ParticleStyle,
    vectors: VectorField,
    vectorPlace: Placement,
    step: readonly [number, number],
    canvas: { width: number; height: number },
    extraLength: number,
  ): void {
    const gl = this.glObj.get()!;
    const program = this.programs.draw;
    gl.useProgram(program.program);
    this.bindInputs(program, vectors, vectorPlace, step);
    gl.uniform2f(program.uPixel!, 1 / canvas.width, 1 / canvas.height);
    gl.uniform1f(program.uHalfWidth!, (style.width + 1) / 2);
    gl.uniform1f(program.uHalfLength!, extraLength / 2);
    gl.uniform1f(program.uSoftEdge!, Math.max(1, 0.8 * style.width));
    gl.uniform1fv(program.uOpacity!, this.getOpacities(kind));
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, this.indices);
    this.glObj.bindAttribute(this.vertices, program.aParticle!, 4, gl.UNSIGNED_BYTE, false, 0, 0);
    const count = style.countPerBlock * blocks;
    for (let first = 0; first < count; first += chunkSize) {
      gl.uniform1f(program.uFirstColumn!, (first / chunkSize) * chunkColumns);
      gl.drawElements(gl.TRIANGLES, Math.min(count - first, chunkSize) * 6, gl.UNSIGNED_SHORT, 0);
    }
    gl.disableVertexAttribArray(program.aParticle!);
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, null);
  }

  private getOpacities(kind: ParticleKind): number[] {
    return Array.from({ length: blocks }, (_, block) => {
      const blocksSince = (this.nextBlock - 1 - block + blocks) % blocks;
      return getOpacity(kind, blocksSince * ticksBetweenBlocks + this.ticksSinceBlock);
    });
  }

  private bindInputs(
    program: glUtils.ProgramRecord,
    vectors: VectorField,
    vectorPlace: Placement,
    step: readonly [number, number],
  ): void {
    const gl = this.glObj.get()!;
    this.glObj.bindTexture2D(this.current.texture, 0, program.sState);
    this.glObj.bindTexture2D(vectors.texture, 1, program.sVectors);
    gl.uniform4fv(program.uVectorPlace!, vectorPlace);
    gl.uniform2fv(program.uStep!, step);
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
