import type { FullRenderingParams } from './FullRenderingParams';
import type { Interpolator } from './Renderer';

/** Reads the value of the weather layer at a point. */
export class TileLayerInterpolator implements Interpolator {
  paramsChanged(_params: FullRenderingParams): void {}

  createFun(callback: Parameters<Interpolator['createFun']>[0]): void {
    callback(
      async () => null,
      async () => null,
    );
  }
}

export const tileLayerInterpolator = new TileLayerInterpolator();
