/*
 * Keeps at most one land layer on the map, whichever kinds are switched on. A switch waits for the
 * map, records or withdraws its wish, takes off the layers of other kinds and then adds the wished
 * one if it is missing. Layers taken off stay in the record for the next time.
 */
import type { BaseMapLayer } from './BaseMapLayer';
import { mapTilesRecord } from './baseMap';
import { createLandLayer, type LandLayerKind } from './landLayer';
import { layerOrder, map, whenMapInitialized } from '../map/mapInstance';
import { Wishes } from '../map/Wishes';

const buckets: Record<LandLayerKind, number> = {
  'land-mask': layerOrder.LANDMASK_SEAMASK,
  'sea-mask': layerOrder.LANDMASK_SEAMASK,
  colored: layerOrder.LANDSEA_MASK_COLORED,
};

/** Made on first use and kept. */
const layers = new Map<LandLayerKind, BaseMapLayer>();
const wanted = new Wishes<LandLayerKind>();

/** Whether the last switch turned a mask on. */
export let hasMask = false;

const isOnMap = (layer: BaseMapLayer) => Boolean(map.engineMap.getLayer(layer.id));

function toggle(kind: LandLayerKind, isOn: boolean): void {
  wanted.set(kind, isOn ? kind : undefined);
  const shown = wanted.latest;
  // Switching off a kind that was never made leaves the flag alone.
  if (isOn || layers.has(kind)) hasMask = isOn;
  for (const [otherKind, other] of layers) {
    if (otherKind !== shown && isOnMap(other)) map.removeEngineOrderedLayer(other.id);
  }
  if (!shown) return;
  // The address is read only when a kind is first made; later switches reuse that layer with its
  // old address.
  const layer = layers.get(shown) ?? createLandLayer(mapTilesRecord().landmaskmap, shown);
  layers.set(shown, layer);
  // Switching on a kind that is already shown must not add its id twice.
  if (!isOnMap(layer)) map.addEngineOrderedLayerToBucket(layer, buckets[shown]);
}

const toggleLater = (kind: LandLayerKind, isOn: boolean) => void whenMapInitialized(() => toggle(kind, isOn));

/** Greys out the sea. */
export const toggleLandMask = (isOn: boolean): void => toggleLater('land-mask', isOn);
/** Greys out the land. */
export const toggleSeaMask = (isOn: boolean): void => toggleLater('sea-mask', isOn);
/** Paints land and sea in two colours below the weather. */
export const toggleLandSeaMaskColored = (isOn: boolean): void => toggleLater('colored', isOn);
