/*
 * Passes the params of the colour overlays to a single engine layer that all TileLayer instances
 * share. Opening and changing both go through apply, which updates that layer or has it created
 * once the map is ready. The module variables hold the layer and the params that wait for it, so
 * clearing or closing one renderer affects the others as well.
 */
import { type LayerIdent, layers } from '../../catalogue/layers';
import { broadcast } from '../../foundation/events/broadcast';
import { addOrUpdateBasemap } from '../base-map/baseMap';
import type { FullRenderingParams } from '../control/FullRenderingParams';
import { layerOrder, map, whenMapInitialized } from '../map/map';
import { Renderer, type RendererOptions } from '../control/Renderer';
import { tileLayerInterpolator } from '../data-tiles/tileInterpolator';
import { TileLayerCustomLayer } from './TileLayerCustomLayer';

/**
 * Filled by the constructor, so a renderer counts only once it has been constructed.
 */
const tileRenderers = new Set<string>();

/** All renderers of this class draw into one layer, so that the picture stays while one hands over to another. */
let sharedLayer: TileLayerCustomLayer | null = null;
/**
 * Not null exactly while a creation waits for the map.
 */
let pendingParams: FullRenderingParams | null = null;
let cancelCreation = () => {};

function createSharedLayer(id: string, params: FullRenderingParams): void {
  const isPending = pendingParams !== null;
  pendingParams = params;
  // A further call while one waits only swaps the params: one layer is made, with the newest
  // params but the id of the first caller.
  if (isPending) return;
  cancelCreation = whenMapInitialized(() => {
    const params = pendingParams!;
    pendingParams = null;
    sharedLayer = new TileLayerCustomLayer(id, params);
    map.addEngineOrderedLayerToBucket(sharedLayer, layerOrder.MAIN);
    addOrUpdateBasemap();
  });
}

function removeSharedLayer(): void {
  // Without this, a creation that still waits would add the layer after its removal.
  cancelCreation();
  pendingParams = null;
  if (sharedLayer) map.removeEngineOrderedLayer(sharedLayer.id);
  sharedLayer = null;
}

/** Lets the layer begin with a picture whose announcement still waits; the announcement then finds it under way. */
export function showAhead(params: FullRenderingParams): void {
  const { renderer } = layers[params.layer as LayerIdent];
  if (tileRenderers.has(renderer)) sharedLayer?.paramsChanged(params);
}

/** Draws the overlays that are fields of colour. */
export class TileLayer extends Renderer {
  private lastUsedMapParams: FullRenderingParams | null = null;

  constructor(options: RendererOptions) {
    super({ ...options, interpolator: tileLayerInterpolator });
    tileRenderers.add(options.ident);
  }

  override onopen(params?: FullRenderingParams): void {
    this.apply(params, true);
  }

  protected override onchange(params?: FullRenderingParams): void {
    this.apply(params, false);
  }

  protected override onclear(): void {
    tileLayerInterpolator.paramsChanged(null);
    removeSharedLayer();
  }

  override close(nextRenderers: readonly string[] = []): void {
    super.close(nextRenderers);
    // The layer stays if another tile renderer follows, so its picture can remain until the new
    // one is ready.
    if (!nextRenderers.some((ident) => tileRenderers.has(ident))) removeSharedLayer();
  }

  override redraw(): void {
    // Forced, because paramsChanged ignores params with the same path and layer. The old time of
    // asking is dropped, as it belongs to the earlier request.
    if (this.lastUsedMapParams)
      sharedLayer?.paramsChanged({ ...this.lastUsedMapParams, askedAt: undefined }, true);
  }

  private apply(params: FullRenderingParams | undefined, force: boolean): void {
    if (!params) throw new Error('[TileLayer] No render params supplied');
    // Radar and satellite have no data tiles.
    if (!params.refTime) return;
    // Reached only with a refTime; otherwise the layer and the last used params stay as they were.
    tileLayerInterpolator.paramsChanged(params);
    this.lastUsedMapParams = params;
    if (sharedLayer) sharedLayer.paramsChanged(params, force);
    else createSharedLayer(this.ident, params);
    broadcast.emit('tileLayerParamsChanged', params);
  }
}
