import { onTestFinished } from 'vitest';
import { getGpuContext } from './engine';
import { TesseraMap } from './index';
import type { MapOptions } from './map/mapOptions';

interface TestMapOptions extends Partial<MapOptions> {
  width?: number;
  height?: number;
  /** Leaves the engine no WebGL 2, as on old phones. */
  webGL1?: boolean;
}

/** A map of 400 × 300 pixels for tests; `remove` takes its container along. */
export function showTestMap({
  width = 400,
  height = 300,
  webGL1 = false,
  ...options
}: TestMapOptions = {}): TesseraMap {
  const container = document.body.appendChild(document.createElement('div'));
  container.style.cssText = `position: absolute; top: 0; left: 0; width: ${width}px; height: ${height}px`;
  const { getContext } = HTMLCanvasElement.prototype;
  if (webGL1) {
    HTMLCanvasElement.prototype.getContext = function (
      this: HTMLCanvasElement,
      type: string,
      ...rest: never[]
    ) {
      return type === 'webgl2' ? null : Reflect.apply(getContext, this, [type, ...rest]);
    } as typeof getContext;
  }
  const map = new TesseraMap(container, { center: [50, 15], zoom: 5, zoomControl: false, ...options });
  HTMLCanvasElement.prototype.getContext = getContext;
  const remove = map.remove.bind(map);
  map.remove = () => {
    remove();
    container.remove();
    return map;
  };
  return map;
}

/** A map that takes layers at once and goes with the test. */
export async function showReadyMap(options?: TestMapOptions): Promise<TesseraMap> {
  const map = showTestMap(options);
  onTestFinished(() => void map.remove());
  await map.waitReady();
  return map;
}

export function waitForFrame(map: TesseraMap): Promise<void> {
  return new Promise((resolve) => {
    map.engineMap.once('render', () => resolve());
    map.engineMap.triggerRepaint();
  });
}

/** Red, green, blue and alpha (premultiplied) at points of the view, in the next frame. */
export function readPixels(map: TesseraMap, points: [number, number][]): Promise<number[][]> {
  const { engineMap } = map;
  return new Promise((resolve) => {
    engineMap.once('render', () => {
      const gl = getGpuContext(engineMap);
      const ratio = map.webGLPixelRatio;
      resolve(
        points.map(([x, y]) => {
          const pixel = new Uint8Array(4);
          const row = gl.drawingBufferHeight - 1 - Math.floor(y * ratio);
          gl.readPixels(Math.floor(x * ratio), row, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
          return [...pixel];
        }),
      );
    });
    engineMap.triggerRepaint();
  });
}
