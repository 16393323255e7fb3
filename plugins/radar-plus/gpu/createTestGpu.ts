import { onTestFinished } from 'vitest';
import { Gpu } from './Gpu';

export const contextKinds = ['webgl2', 'webgl'] as const;

/** For tests: a square canvas in place of the map. `draw` gives the reader of what was drawn on a ground. */
export function createTestGpu(kind: (typeof contextKinds)[number], side: number) {
  const canvas = Object.assign(document.createElement('canvas'), { width: side, height: side });
  const gl = canvas.getContext(kind, { antialias: false }) as WebGLRenderingContext;
  const gpu = new Gpu(gl, (work) => work());
  onTestFinished(() => gl.getExtension('WEBGL_lose_context')?.loseContext());

  function draw(layer: { prerender(): void; render(): void }) {
    layer.prerender();
    gpu.setTarget(null, 'none', [0, 0, 0, 0]);
    layer.render();
    const bytes = new Uint8Array(side * side * 4);
    gl.readPixels(0, 0, side, side, gl.RGBA, gl.UNSIGNED_BYTE, bytes);
    if (gl.getError()) throw new Error('The GPU has refused a call');
    /** From the upper left corner. */
    return (x: number, y: number) => {
      const at = 4 * ((side - 1 - Math.floor(y)) * side + Math.floor(x));
      return [...bytes.subarray(at, at + 4)] as [number, number, number, number];
    };
  }

  return { gpu, draw };
}
