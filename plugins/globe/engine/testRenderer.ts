import { glUtils } from '@kovraCore';
import { onTestFinished } from 'vitest';
import { GlobeControl } from '../control/GlobeControl';
import { GlobeRenderer } from './GlobeRenderer';
import { radiansPerDegree } from './GlobeUtils';

/** A square canvas on which the test draws single layers, on black, and reads their pixels back. */
export function createTestRenderer(size = 200) {
  const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size });
  const glo = new glUtils.GlObj(true, true);
  const gl = glo.create(canvas, { alpha: false, antialias: false, preserveDrawingBuffer: true }, 'test')!;
  const control = new GlobeControl();
  control.onCanvasChanged(size, size, 1);
  const renderer = new GlobeRenderer(glo, control);
  onTestFinished(() => {
    renderer.release();
    glo.release();
  });

  return {
    renderer,
    /** Lets fades end within a frame. */
    hurry: () => void (renderer.dts = 2000),
    lookAt(lat: number, lon: number, globeSize: number): void {
      control.jumpTo({
        rotation: lon * radiansPerDegree,
        tilt: lat * radiansPerDegree,
        scale: globeSize / size,
      });
      renderer.camera.update(control, size, size);
    },
    /** Gives red, green, blue and alpha of all pixels, from the top row down. */
    draw(drawLayers: () => void): Uint8Array {
      renderer.bindCanvas();
      gl.clearColor(0, 0, 0, 1);
      gl.clear(gl.COLOR_BUFFER_BIT);
      drawLayers();
      const pixels = new Uint8Array(size * size * 4);
      gl.readPixels(0, 0, size, size, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
      const rows = Array.from({ length: size }, (_, row) => [
        ...pixels.subarray(row * size * 4, (row + 1) * size * 4),
      ]);
      return new Uint8Array(rows.reverse().flat());
    },
  };
}

export const getBrightest = (pixels: Uint8Array): number =>
  pixels.reduce((most, byte, index) => (index % 4 < 3 ? Math.max(most, byte) : most), 0);

/** Red, green and blue at a point of a picture that `draw` has given. */
export function readPixel(pixels: Uint8Array, x: number, y: number): number[] {
  const at = 4 * (Math.floor(y) * Math.sqrt(pixels.length / 4) + Math.floor(x));
  return [...pixels.subarray(at, at + 3)];
}
