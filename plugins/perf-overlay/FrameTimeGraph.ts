/*
 * Draws frame times as coloured bars with WebGL. The constructor compiles the program, reserves
 * one buffer for the largest number of samples and fixes the vertex layout. Each draw refills the
 * same array from the newest sample backwards, uploads the part it used and paints it. After
 * destroy the context is lost, so nothing may be drawn any more.
 */
import { glUtils } from '@kovraCore';
import fragmentSource from './bars.frag.glsl?raw';
import vertexSource from './bars.vert.glsl?raw';
import { frameTimeColor, mostSamples } from './FrameTimes';

const barStepPx = 6;
const barWidthPx = 5;
const longestBarMs = 64;
const longestBarShare = 0.75;

/** A vertex is four 16-bit values: x, y, red with green, blue with alpha. */
const valuesPerVertex = 4;
const verticesPerBar = 6;
const full = 65535;

/**
 * A share of 1 would give 65536, which wraps to 0 in 16 bits, so it is cut to 65535.
 */
const toUnits = (share: number) => Math.max(0, Math.min(full, Math.round(share * 65536)));
/**
 * The shader reads the pair as two bytes, the low one first on little-endian machines. Shares 1
 * and 0.5 become 255 + 256 × 128 = 33023.
 */
const packBytes = (low: number, high: number) => Math.round(low * 255) + 256 * Math.round(high * 255);

/** One bar for each frame, in a GPU context of its own: the map's state is never touched. */
export class FrameTimeGraph {
  private readonly gl: WebGLRenderingContext;
  private readonly program: WebGLProgram;
  private readonly buffer: WebGLBuffer;
  private readonly vertices = new Uint16Array(mostSamples * verticesPerBar * valuesPerVertex);

  constructor(private readonly canvas: HTMLCanvasElement) {
    const gl = canvas.getContext('webgl', {
      alpha: true,
      premultipliedAlpha: false,
      antialias: false,
      depth: false,
    });
    if (!gl) throw new Error('Failed to create WebGL context for perf overlay.');
    this.gl = gl;
    const vertex = glUtils.createShaderFromSource(gl, vertexSource, gl.VERTEX_SHADER);
    const fragment = glUtils.createShaderFromSource(gl, fragmentSource, gl.FRAGMENT_SHADER);
    this.program = glUtils.createShaderProgram(gl, vertex, fragment);
    for (const shader of [vertex, fragment]) gl.deleteShader(shader);
    gl.useProgram(this.program);

    this.buffer = gl.createBuffer();
    gl.bindBuffer(gl.ARRAY_BUFFER, this.buffer);
    gl.bufferData(gl.ARRAY_BUFFER, this.vertices.byteLength, gl.STREAM_DRAW);
    for (const [name, size, type, offset] of [
      ['a_pos', 2, gl.UNSIGNED_SHORT, 0],
      ['a_color', 4, gl.UNSIGNED_BYTE, 4],
    ] as const) {
      const location = gl.getAttribLocation(this.program, name);
      gl.enableVertexAttribArray(location);
      // A vertex takes 8 bytes: the position fills the first four, the colour the rest. Both are
      // normalised to the range from 0 to 1.
      gl.vertexAttribPointer(location, size, type, true, 2 * valuesPerVertex, offset);
    }
    gl.clearColor(0, 0, 0, 0.1);
  }

  /** The newest sample, the last, stands at the right edge. */
  draw(samples: readonly number[]): void {
    const { gl, vertices } = this;
    const { width, height } = this.canvas;
    // A canvas 60 pixels wide holds 10 bars. The array has room for mostSamples bars, so callers
    // must not pass more samples than that.
    const barCount = Math.min(samples.length, Math.ceil(width / barStepPx));
    let at = 0;
    for (let bar = 0; bar < barCount; bar++) {
      const ms = samples.at(-1 - bar)!;
      const right = toUnits(1 - (bar * barStepPx) / width);
      const left = toUnits(1 - (bar * barStepPx + barWidthPx) / width);
      const top = toUnits(1 - longestBarShare * Math.min(ms / longestBarMs, 1));
      const [red, green, blue] = frameTimeColor(ms);
      // Two triangles make up the bar. They share the diagonal from the upper left to the lower
      // right corner, and full is the bottom edge.
      const corners = [right, top, right, full, left, top, left, top, right, full, left, full];
      for (let corner = 0; corner < corners.length; corner += 2) {
        vertices[at++] = corners[corner]!;
        vertices[at++] = corners[corner + 1]!;
        vertices[at++] = packBytes(red, green);
        vertices[at++] = packBytes(blue, 1);
      }
    }
    gl.viewport(0, 0, width, height);
    gl.clear(gl.COLOR_BUFFER_BIT);
    // Only the values written in this call are uploaded; older ones further back in the array are
    // neither sent nor drawn.
    gl.bufferSubData(gl.ARRAY_BUFFER, 0, vertices.subarray(0, at));
    gl.drawArrays(gl.TRIANGLES, 0, barCount * verticesPerBar);
  }

  destroy(): void {
    const { gl } = this;
    gl.deleteBuffer(this.buffer);
    gl.deleteProgram(this.program);
    // A page may hold only so many contexts, and the map's must not be the one to go.
    gl.getExtension('WEBGL_lose_context')?.loseContext();
  }
}
