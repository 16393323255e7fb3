import type { BaseMapLayer } from './BaseMapLayer';
import { mapTilesRecord } from './baseMap';
import { createLandLayer, type LandLayerKind } from './landLayer';
import { layerOrder, map, whenMapInitialized } from '../map/mapInstance';

const buckets: Record<LandLayerKind, number> = {
  'land-mask': layerOrder.LANDMASK_SEAMASK,
  'sea-mask': layerOrder.LANDMASK_SEAMASK,
  colored: layerOrder.LANDSEA_MASK_COLORED,
};

/** Made on first use and kept. */
const layers = new Map<LandLayerKind, BaseMapLayer>();

/** Whether the last switch turned a mask on. */
export let hasMask = false;

const isOnMap = (layer: BaseMapLayer) => Boolean(map.engineMap.getLayer(layer.id));

function toggle(kind: LandLayerKind, isOn: boolean): void {
  const known = layers.get(kind);
  if (!isOn) {
    if (!known) return;
    if (isOnMap(known)) map.removeEngineOrderedLayer(known.id);
    hasMask = false;
    return;
  }
  for (const [otherKind, other] of layers) {
    if (otherKind !== kind && isOnMap(other)) map.removeEngineOrderedLayer(other.id);
  }
  const layer = known ?? createLandLayer(mapTilesRecord().landmaskmap, kind);
  layers.set(kind, layer);
  if (!isOnMap(layer)) map.addEngineOrderedLayerToBucket(layer, buckets[kind]);
  hasMask = true;
}

const toggleLater = (kind: LandLayerKind, isOn: boolean) => void whenMapInitialized(() => toggle(kind, isOn));

/** Greys out the sea. */
export const toggleLandMask = (isOn: boolean): void => toggleLater('land-mask', isOn);
/** Greys out the land. */
export const toggleSeaMask = (isOn: boolean): void => toggleLater('sea-mask', isOn);
/** Paints land and sea in two colours below the weather. */
export const toggleLandSeaMaskColored = (isOn: boolean): void => toggleLater('colored', isOn);
