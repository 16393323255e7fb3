import type { CustomLayerInterface } from 'maplibre-gl';
import type { Gl } from '../gl/Gl';

/** Gives each frame an opaque ground before the other layers draw. */
export class ClearColorLayer implements CustomLayerInterface {
  readonly type = 'custom';

  constructor(
    readonly id: string,
    readonly clearColor: [red: number, green: number, blue: number, alpha: number] = [0.5, 0.5, 0.5, 1],
  ) {}

  render(gl: Gl): void {
    gl.colorMask(true, true, true, true);
    gl.clearColor(...this.clearColor);
    gl.clear(gl.COLOR_BUFFER_BIT);
  }
}
