import * as rootScope from '../../foundation/page/rootScope';
import { servers } from '../../foundation/network/servers';
import { store } from '../../foundation/settings/store';
import { BaseMapLayer, type BaseMapLayerOptions, type PatchRectangle, type TileDefs } from './BaseMapLayer';
import { getEngineMap, layerOrder, map, whenMapInitialized } from '../map/mapInstance';
import { Wishes } from '../map/Wishes';

export const baseMapLayerId = 'raster-basemap';
/** The last tile zoom of the dark map. */
export const grayMapZoomEnd = 11;

/** Tiles of the app's own, so that the first picture needs no server. */
const ownTiles = 'tiles/{z}/{x}/{y}.png';
const lastOwnZoom = 6;
const lastOrthophotoZoom = 13;
/** From this zoom of the engine on the base map is opaque. */
const streetZoom = 10.5;

/** Where India wants its borders drawn as it sees them. */
const indiaPatch: PatchRectangle = [44, 24, 50, 28, 6];

let layer: BaseMapLayer | null = null;
let isLayerOnMap = false;
/** What the layer was built from. */
let identity = '';
let cancelInsertion = () => {};
/** In which place of the order of drawing the base map is wanted at a zoom of the engine. */
const places = new Wishes<(zoom: number) => number>();
let bucket: number = layerOrder.BASE_MAP;

/** Addresses of all picture tiles; `country` has a map of its own. */
export function mapTilesRecord(country?: string | null) {
  const retina = rootScope.isRetina ? '-retina' : '';
  const tiles = (path: string) => `${servers.tiles}/tiles/v11.2/${path}/{z}/{x}/{y}.png`;
  const pictures = (kind: string, size: string) =>
    `${servers.tiles}/v1/maptiles/${kind}/${size}/{z}/{x}/{y}/?lang=en`;
  const countryDarkMap = tiles(`${country}/darkmap${retina}`);
  const countrySimpleMap = tiles(`${country}/simple${retina}`);
  return {
    graymap: tiles(`darkmap${retina}`),
    simplemap: tiles(`simple${retina}`),
    landmaskmap: tiles('grayland'),
    graymapPatch5: countryDarkMap,
    graymapPatch11: countryDarkMap,
    simplemapPatch5: countrySimpleMap,
    simplemapPatch9: countrySimpleMap,
    vavudi: pictures('outdoor', rootScope.isRetina ? '256%402x' : '256'),
    winter: pictures('winter', '256'),
    satLocal: `${servers.tiles}/tiles/ortho/v1.0/{z}/{z}-{x}-{y}.jpg`,
    sat: `${servers.dataNode}/maptile/2.1/maptile/newest/satellite.day/{z}/{x}/{y}/256/jpg?token2=${store.get('userToken')}`,
  };
}

function createTileDefs(maxZoom: number): TileDefs {
  const variant = store.get('map');
  const hasThickBorders = store.get('showThickBorders');
  const isIndia = store.get('usedLang') === 'hi' || store.get('country') === 'in';
  const tiles = mapTilesRecord(isIndia ? 'in' : null);

  const definitions: TileDefs = { [maxZoom]: { url: tiles[variant] ?? tiles.vavudi } };
  if (variant === 'sat') definitions[lastOrthophotoZoom] = { url: tiles.satLocal };

  if (isIndia) {
    const patch = indiaPatch;
    definitions[grayMapZoomEnd] = { url: tiles.graymap, patchUrl: tiles.graymapPatch11, patch };
    definitions[5] = { url: hasThickBorders ? tiles.simplemapPatch5 : tiles.graymapPatch5 };
    if (hasThickBorders) definitions[9] = { url: tiles.simplemap, patchUrl: tiles.simplemapPatch9, patch };
  } else {
    definitions[grayMapZoomEnd] = { url: tiles.graymap };
    if (hasThickBorders) definitions[9] = { url: tiles.simplemap };
    else definitions[lastOwnZoom] = { url: ownTiles };
  }
  return definitions;
}

/** Builds the base map from the settings, unless it shows the same tiles already. */
export function addOrUpdateBasemap(): void {
  const maxZoom = map.getMaxZoom() + 1;
  const options: BaseMapLayerOptions = {
    minZoomSource: map.getMinZoom(),
    maxZoomSource: maxZoom,
    maxZoomDisplay: maxZoom + 1,
    url: mapTilesRecord().graymap,
    tileDefs: createTileDefs(maxZoom),
  };
  document.body.dataset.map = store.get('map');
  // The same tiles again would only make the map blink.
  const newIdentity = JSON.stringify(options);
  if (layer && newIdentity === identity) return;

  removeBasemap();
  identity = newIdentity;
  const newLayer = new BaseMapLayer(baseMapLayerId, options);
  layer = newLayer;
  cancelInsertion = whenMapInitialized(() => {
    map.addEngineOrderedLayerToBucket(newLayer, bucket);
    isLayerOnMap = true;
  });
}

/** Follows a changed setting, unless another map has taken its place. */
export function updateBasemap(): void {
  if (layer) addOrUpdateBasemap();
}

export function removeBasemap(): void {
  cancelInsertion();
  if (layer && isLayerOnMap) map.removeEngineOrderedLayer(layer.id);
  layer = null;
  isLayerOnMap = false;
}

/** Puts the base map where the layers on the map need it at the present zoom. */
export function placeBasemap(): void {
  const wanted = places.latest?.(getEngineMap().getZoom()) ?? layerOrder.BASE_MAP;
  if (wanted === bucket) return;
  bucket = wanted;
  if (layer && isLayerOnMap) map.moveEngineOrderedLayerToBucket(layer.id, bucket);
}

/** Where the base map shows opaque streets, it lies in this place for as long as that layer is on the map, until `null`. */
export function layStreetsBelow(layerIdent: string, newBucket: number | null): void {
  const { BASE_MAP } = layerOrder;
  places.set(
    layerIdent,
    newBucket === null ? undefined : (zoom) => (zoom < streetZoom ? BASE_MAP : newBucket),
  );
  placeBasemap();
}

/** Moves the base map to another place in the order of drawing, also for later rebuilds, until it is put back. */
export function reorderBasemapLayer(newBucket: number): void {
  places.set('reordered', newBucket === layerOrder.BASE_MAP ? undefined : () => newBucket);
  placeBasemap();
}
