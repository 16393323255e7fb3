/*
 * Puts one custom layer on the map and hands it the parameters and time to draw. `open` waits for
 * the base renderer and then for the map before it creates the layer. Changes during that wait are
 * kept in `latest`, from which the first update is made. `close` ends a wait that is still running
 * and takes the layer off the map.
 */
import type { LayerIdent } from '../../catalogue/layers';
import type { RenderParams } from '../../foundation/events/busEvents';
import { FlightDangersCustomLayer } from './FlightDangersCustomLayer';
import { layerOrder, map, whenMapInitialized } from '../map/mapInstance';
import { Renderer, type RendererOptions } from '../control/Renderer';
import { tileLayerInterpolator } from '../data-tiles/tileInterpolator';

/** Draws where thunderstorms, icing and turbulence wait for aircraft. */
export class FlightDangersRenderer extends Renderer {
  private layer: FlightDangersCustomLayer | null = null;
  private cancelCreation = () => {};
  /** What the map shall show; time may move on while the layer still waits for the map. */
  private latest: [params: RenderParams, timestamp: number] | null = null;

  constructor(options: RendererOptions) {
    super({ ...options, interpolator: tileLayerInterpolator });
  }

  override async open(ident: LayerIdent, params: RenderParams, timestamp: number): Promise<void> {
    this.latest = [params, timestamp];
    await super.open(ident, params, timestamp);
    if (!this.isOpen) return;
    // Ends the wait of an earlier `open`, so that just one callback is left to add the layer.
    this.cancelCreation();
    await new Promise<void>((resolve) => {
      const cancel = whenMapInitialized(() => {
        this.layer ??= new FlightDangersCustomLayer(this.ident);
        if (!map.engineMap.getLayer(this.ident)) {
          map.addEngineOrderedLayerToBucket(this.layer, layerOrder.FLIGHT_DANGERS_AREAS);
        }
        resolve();
      });
      // A cancelled callback no longer resolves the promise, so this must do it, or the waiting
      // `open` would never finish. After `close` there is no layer, and the update is skipped.
      this.cancelCreation = () => {
        cancel();
        resolve();
      };
    });
    await this.layer?.update(...this.latest);
  }

  override close(nextRenderers: readonly string[] = []): void {
    super.close(nextRenderers);
    this.cancelCreation();
    if (this.layer) map.removeEngineOrderedLayer(this.layer.id);
    this.layer = null;
  }

  override async paramsChanged(_ident: LayerIdent, params: RenderParams, timestamp: number): Promise<void> {
    this.latest = [params, timestamp];
    await this.layer?.update(params, timestamp);
  }
}
