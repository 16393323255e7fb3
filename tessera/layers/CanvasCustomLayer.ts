import fragmentSource from './canvasLayer.frag.glsl?raw';
import vertexSource from './canvasLayer.vert.glsl?raw';
import type { CustomLayerInterface } from 'maplibre-gl';
import type { GpuContext } from '../engine';

/** Left, top, right and bottom, in clip space or from 0 to 1 in the picture. */
export type Rectangle = [number, number, number, number];

/** What the engine's layer asks of the facade layer in each frame. */
export interface CanvasPicture {
  /** The canvas, when it has been drawn anew since the last frame. */
  takeNewPicture(): HTMLCanvasElement | null;
  /** Where to draw it, if at all, in clip space. */
  getClipRectangle(): Rectangle | null;
  /** The parts of it outside of which it is clear. */
  getPaintedParts(): readonly Rectangle[];
  getOpacity(): number;
}

interface GpuObjects {
  program: WebGLProgram;
  corners: WebGLBuffer;
  texture: WebGLTexture;
  cornerLocation: number;
  rectangleLocation: WebGLUniformLocation | null;
  paintedLocation: WebGLUniformLocation | null;
  opacityLocation: WebGLUniformLocation | null;
}

/** Draws a canvas as textured rectangles in the engine's frame. */
export class CanvasCustomLayer implements CustomLayerInterface {
  readonly type = 'custom';
  readonly renderingMode = '2d';
  private _gpu: GpuObjects | null = null;
  private _hasPicture = false;

  constructor(
    readonly id: string,
    private readonly _picture: CanvasPicture,
  ) {}

  get texture(): WebGLTexture | null {
    return this._gpu?.texture ?? null;
  }

  onAdd(_map: unknown, gl: GpuContext): void {
    this._gpu = createGpuObjects(gl);
  }

  onRemove(_map: unknown, gl: GpuContext): void {
    if (!this._gpu) return;
    gl.deleteProgram(this._gpu.program);
    gl.deleteBuffer(this._gpu.corners);
    gl.deleteTexture(this._gpu.texture);
    this._gpu = null;
  }

  prerender(gl: GpuContext): void {
    const canvas = this._picture.takeNewPicture();
    if (!canvas || !this._gpu) return;
    gl.bindTexture(gl.TEXTURE_2D, this._gpu.texture);
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, canvas);
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, false);
    gl.bindTexture(gl.TEXTURE_2D, null);
    this._hasPicture = true;
  }

  render(gl: GpuContext): void {
    const rectangle = this._picture.getClipRectangle();
    if (!rectangle || !this._gpu || !this._hasPicture) return;
    const { program, corners, texture, cornerLocation } = this._gpu;
    gl.useProgram(program);
    gl.uniform4f(this._gpu.rectangleLocation, ...rectangle);
    gl.uniform1f(this._gpu.opacityLocation, this._picture.getOpacity());
    gl.activeTexture(gl.TEXTURE0);
    gl.bindTexture(gl.TEXTURE_2D, texture);
    gl.bindBuffer(gl.ARRAY_BUFFER, corners);
    gl.enableVertexAttribArray(cornerLocation);
    gl.vertexAttribPointer(cornerLocation, 2, gl.BYTE, false, 0, 0);
    gl.disable(gl.DEPTH_TEST);
    gl.disable(gl.STENCIL_TEST);
    gl.enable(gl.BLEND);
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    for (const part of this._picture.getPaintedParts()) {
      gl.uniform4f(this._gpu.paintedLocation, ...part);
      gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
    }
    gl.disableVertexAttribArray(cornerLocation);
    gl.bindTexture(gl.TEXTURE_2D, null);
  }
}

function createGpuObjects(gl: GpuContext): GpuObjects {
  const program = createProgram(gl);
  const corners = gl.createBuffer();
  gl.bindBuffer(gl.ARRAY_BUFFER, corners);
  gl.bufferData(gl.ARRAY_BUFFER, new Int8Array([0, 0, 1, 0, 0, 1, 1, 1]), gl.STATIC_DRAW);
  const texture = gl.createTexture();
  if (!texture || !corners) throw new Error('Failed to create WebGL texture.');
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.LINEAR);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
  gl.bindTexture(gl.TEXTURE_2D, null);
  return {
    program,
    corners,
    texture,
    cornerLocation: gl.getAttribLocation(program, 'a_corner'),
    rectangleLocation: gl.getUniformLocation(program, 'u_rectangle'),
    paintedLocation: gl.getUniformLocation(program, 'u_painted'),
    opacityLocation: gl.getUniformLocation(program, 'u_opacity'),
  };
}

function createProgram(gl: GpuContext): WebGLProgram {
  const program = gl.createProgram() as WebGLProgram;
  for (const [type, source] of [
    [gl.VERTEX_SHADER, vertexSource],
    [gl.FRAGMENT_SHADER, fragmentSource],
  ] as const) {
    const shader = gl.createShader(type) as WebGLShader;
    gl.shaderSource(shader, source);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
    gl.deleteShader(shader);
  }
  gl.linkProgram(program);
  if (!gl.getProgramParameter(program, gl.LINK_STATUS) && !gl.isContextLost()) {
    throw new Error(`tessera: the program "canvasLayer" failed to link: ${gl.getProgramInfoLog(program)}`);
  }
  return program;
}
