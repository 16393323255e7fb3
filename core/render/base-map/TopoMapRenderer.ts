import { store } from '../../foundation/settings/store';
import { BaseMapLayer } from './BaseMapLayer';
import * as baseMap from './baseMap';
import { layerOrder, map, whenMapInitialized } from '../map/mapInstance';
import { type PickerValues, Renderer } from '../control/Renderer';

/** An answer all the same: without one, readers would go on showing the weather of the former overlay. */
const readNothing = async (): Promise<PickerValues> => [NaN, NaN, NaN];

/** Shows a detailed map in place of the weather: paths and peaks, ski runs or pictures from above. */
export class TopoMapRenderer extends Renderer {
  private baseLayer: BaseMapLayer | null = null;
  private cancelInsertion = () => {};

  override async open(): Promise<void> {
    this.isOpen = true;
    this.interpolator = { createFun: (callback) => callback(readNothing, readNothing) };
    baseMap.removeBasemap();
    this.addOrUpdateBaseLayer();
    store.on('map', this.addOrUpdateBaseLayer, this);
  }

  override close(nextRenderers: readonly string[] = []): void {
    super.close(nextRenderers);
    this.removeBaseLayer();
    store.off('map', this.addOrUpdateBaseLayer, this);
    baseMap.addOrUpdateBasemap();
  }

  addOrUpdateBaseLayer(): void {
    this.removeBaseLayer();
    const variant = store.get('map');
    const layer = new BaseMapLayer(this.ident, {
      url: baseMap.mapTilesRecord()[variant],
      variant: 'default',
      minZoomSource: 0,
      maxZoomSource: 16,
      replacesWeather: true,
    });
    document.body.dataset.map = variant;
    this.cancelInsertion = whenMapInitialized(() => {
      this.baseLayer = layer;
      map.addEngineOrderedLayerToBucket(layer, layerOrder.TOPO_MAP);
    });
  }

  removeBaseLayer(): void {
    this.cancelInsertion();
    if (this.baseLayer) map.removeEngineOrderedLayer(this.baseLayer.id);
    this.baseLayer = null;
  }
}
