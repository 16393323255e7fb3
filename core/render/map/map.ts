import { type FacadePointerEvent, getGpuContext, runOnGpu, TesseraMap } from '@tessera';
import { broadcast } from '../../foundation/events/broadcast';
import { replaceClass } from '../../foundation/page/css';
import { showWebGLContextFailure } from '../../foundation/page/isWebGLSupported';
import * as rootScope from '../../foundation/page/rootScope';
import * as singleclick from '../../foundation/events/singleclick';
import type { LatLon } from '../../foundation/settings/StoreValues';
import { store } from '../../foundation/settings/store';
import { nameElement } from '../../foundation/texts/trans';
import { clamp, wrapLongitude } from '../../foundation/utils';
import * as baseMap from '../base-map/baseMap';
import * as cityLabels from '../labels/cityLabels';
import { ClearColorLayer } from '../base-map/ClearColorLayer';
import { clickByKeys } from './clickByKeys';
import { guardContext } from '../gl/guard';
import { watchContext } from '../gl/glContextUtils';
import * as landMasks from '../base-map/landMasks';
import * as ledPlace from './ledPlace';
import { layerOrder, map, markMapInitialized, setMap } from './mapInstance';
import { initGraticule, setMarkerPictures } from './mapMarkers';
import { queryWebGlVersion } from './mapUtils';
import { initMultiTouch } from './multiTouch';
import { emitter } from '../control/renderUtils';
import { startDataTileThread } from '../data-tiles/dataTileThread';
import { defaultZoom, getStartView, type StartPosition } from './startView';
import { simpleTileSource, tileLayerSource } from '../data-tiles/tileLayerSource';

export { mapTilesRecord as getMapTiles } from '../base-map/baseMap';
export { hasMask, toggleLandMask, toggleLandSeaMaskColored, toggleSeaMask } from '../base-map/landMasks';
export { findLedPlace, forgetLedPlace, noteLedPlace } from './ledPlace';
export { layerOrder, map, whenMapInitialized } from './mapInstance';
export { markers } from './mapMarkers';
export { setTileLayerLoader } from './tileLayerLoader';

export interface MapTarget extends LatLon {
  zoom?: number;
  /** Pixels at the top and left that something covers. */
  paddingTop?: number;
  paddingLeft?: number;
}

export interface MapOptions {
  /** Coordinates that the page's address asks for. */
  sharedCoords?: StartPosition | null;
  /** Whether something that the user has opened goes with the present view. */
  isNeeded?: () => boolean;
  /** Whether something lies over a part of the map. */
  isCovered?: () => boolean;
}

const minZoom = 3;
const maxZoom = 16;
const maxZoomInRestrictedCountries = 11;
const restrictedCountries = ['vn', 'in'];
const groundGrey = 146 / 256;
/** A new size costs the GPU a moment, which belongs to the first weather. */
const canvasRefreshMs = 3000;

const isRestricted = (country: string | null) => restrictedCountries.includes(country ?? '');

let lastZoom = 0;
/** Where the zoom under way ends, if a button has begun it. */
let zoomGoal: number | undefined;

export const isGlobeActive = (): boolean => store.get('mapLibrary') === 'globe';

/** Puts the target in the middle of what the paddings leave free. The globe follows, as with the two functions below. */
export function centerMap(target: MapTarget, animate = false): void {
  const { lat, lon, zoom: wantedZoom, paddingTop = 0, paddingLeft = 0 } = target;
  if (isGlobeActive()) {
    const offset = { right: paddingLeft / 2, down: paddingTop / 2 };
    broadcast.emit('globe-center', { lat, lon, zoom: wantedZoom, ...offset });
  }
  const zoom = wantedZoom ? Math.max(minZoom, Math.min(20, wantedZoom)) : map.getZoom();
  const point = map.project([lat, lon], zoom);
  const center =
    paddingTop || paddingLeft
      ? map.unproject([point.x - paddingLeft / 2, point.y - paddingTop / 2], zoom)
      : { lat, lng: lon };
  map.setView(center, zoom, { animate });
  ledPlace.noteLedPlace(target);
}

/** Moves the map up when the point lies less than `margin` pixels above the bottom edge. */
export function ensurePointVisibleY(lat: number, lon: number, margin: number): void {
  // The flat map beneath it may be far away from there.
  if (isGlobeActive()) return void broadcast.emit('globe-reveal', { lat, lon }, margin);
  const hidden = map.latLngToContainerPoint([lat, lon]).y - (map.getSize().y - margin);
  if (hidden > 0) map.panBy([0, hidden], { animate: true, duration: 250 });
  ledPlace.noteLedPlace({ lat, lon });
}

/** Puts the point at the height y of the container, in the middle between left and right. */
export function panToOffset(y: number, lat: number, lon: number, animate = false): void {
  const zoom = map.getZoom();
  if (isGlobeActive()) {
    broadcast.emit('globe-center', { lat, lon, right: 0, down: y - map.getSize().y / 2 });
  }
  const point = map.project([lat, lon], zoom);
  map.setView(map.unproject([point.x, point.y - (y - map.getSize().y / 2)], zoom), zoom, { animate });
}

export function updateMapCoords(): void {
  const { lat, lng } = map.getCenter();
  const zoom = Math.round(map.engineMap.getZoom()) + 1;
  store.set('mapCoords', { source: 'maps', lat, lon: wrapLongitude(lng), zoom });
  if (zoom === lastZoom) return;
  lastZoom = zoom;
  replaceClass(/^zoom\d+$/, `zoom${zoom}`);
}

/** Presses that follow each other quickly add up, but not beyond what the map shows: there the next one back counts. */
function zoomBy(step: number): void {
  const goal = clamp((zoomGoal ?? map.getZoom()) + step, map.getMinZoom() + 1, map.getMaxZoom() + 1);
  map.setZoom(goal, { animate: true });
  // Without animation it is there already.
  zoomGoal = map._animatingZoom ? goal : undefined;
}

function restrictZoomOnce(): void {
  store.once('country', (country) => {
    if (!isRestricted(country)) return;
    map.setMaxZoom(maxZoomInRestrictedCountries - 1);
    baseMap.updateBasemap();
  });
}

function initializeEngine(): void {
  const { engineMap } = map;
  const ground = new ClearColorLayer('alpha_clear', [groundGrey, groundGrey, groundGrey, 1]);
  map.addEngineOrderedLayerToBucket(ground, layerOrder.ALPHA_CLEAR);
  queryWebGlVersion();
  watchContext(getGpuContext(engineMap), 'map');
  initMultiTouch(engineMap.getCanvasContainer());
  nameElement(engineMap.getCanvas(), 'MAP');
  clickByKeys(engineMap.getCanvas());
  emitter.on('contextRestored', (tag) => {
    if (tag === 'map') location.reload();
  });
  cityLabels.init();
  markMapInitialized();

  setTimeout(refreshCanvasSize, canvasRefreshMs);
}

/** Some web views keep a canvas of the wrong size until its element changes once. */
function refreshCanvasSize(): void {
  const { engineMap } = map;
  const { style } = engineMap.getContainer();
  const { height } = style;
  style.height = `calc(${height || '100%'} - 1px)`;
  engineMap.once('render', () => (style.height = height));
}

function createMap(center: [lat: number, lon: number], zoom: number): TesseraMap {
  const element = document.querySelector<HTMLElement>('#tessera-map')!;
  try {
    return new TesseraMap(element, {
      center,
      zoom,
      minZoom,
      maxZoom: isRestricted(store.get('country')) ? maxZoomInRestrictedCountries : maxZoom,
      attributionControl: false,
      zoomControl: false,
      maxCanvasRatio: 2,
      // The engine has no labels to fade here, but would go on drawing frames for as long as that takes.
      fadeDuration: 0,
    });
  } catch (error) {
    // The start goes on without a map, and an empty page would not tell why.
    if (/webgl/i.test(String(error))) showWebGLContextFailure('Failed to initialize WebGL.');
    throw error;
  }
}

/** What is known of the user's place: a guess by the clock, that of their network's address, the device's own word. */
const sourcesByWorth = ['fallback', 'api', 'gps'];

/**
 * A map that starts where the user only may be goes on to where they turn out to be, unless they have gone somewhere
 * else by then.
 */
function followUser(source: string, isNeeded: () => boolean): void {
  let worth = sourcesByWorth.indexOf(source);
  let view: ledPlace.MapView | undefined = ledPlace.readView();
  const listener: number = broadcast.on('newLocation', (found) => {
    const foundWorth = sourcesByWorth.indexOf(found.source);
    const isWanted = found.source !== 'gps' || store.get('startUp') !== 'ip';
    if (foundWorth <= worth || !isWanted) return;
    // Nobody has asked for the view of a mere guess.
    const isKept = worth > 0 && isNeeded();
    worth = foundWorth;
    if (isKept || (view && !ledPlace.isAtView(view))) {
      broadcast.off(listener);
      return;
    }
    view = undefined;
    map.engineMap.once('moveend', () => (view = ledPlace.readView()));
    // While the weather loads, a flight would load that of its way.
    const isDrawn = !store.get('tileLayerLoaderPresent');
    map.setView(found, store.get('startUpZoom') ?? defaultZoom, { animate: isDrawn });
  });
}

/** Creates the app's map on the page's map element. */
export function init({
  sharedCoords = null,
  isNeeded = () => false,
  isCovered = () => false,
}: MapOptions = {}): void {
  ledPlace.init(isCovered);
  startDataTileThread();
  setMarkerPictures();
  const { position, zoom } = getStartView(sharedCoords);
  setMap(createMap([Number(position.lat), Number(position.lon)], zoom));
  const { engineMap } = map;
  guardContext(getGpuContext(engineMap), (work) => runOnGpu(engineMap, work));
  tileLayerSource.init(map);
  simpleTileSource.init(engineMap);
  if (sourcesByWorth.includes(position.source!)) followUser(position.source!, isNeeded);
  updateMapCoords();
  initGraticule();

  // A globe over it tells where it is itself.
  engineMap.on('moveend', () => isGlobeActive() || updateMapCoords());
  map.on('click', (event) => singleclick.opener(event as FacadePointerEvent));
  map.on('contextmenu', (event) => {
    const { latlng, containerPoint } = event as FacadePointerEvent;
    if (rootScope.isMobileOrTablet) return;
    const { lat, lng } = latlng;
    broadcast.emit('rqstOpen', 'contextmenu', { lat, lon: wrapLongitude(lng), containerPoint });
  });
  engineMap.on('zoomend', () => (zoomGoal = undefined));
  broadcast.on('tessera-zoomIn', () => zoomBy(1));
  broadcast.on('tessera-zoomOut', () => zoomBy(-1));
  store.on('map', baseMap.updateBasemap);
  store.on('usedLang', baseMap.updateBasemap);
  store.on('showThickBorders', baseMap.updateBasemap);
  engineMap.on('zoom', baseMap.placeBasemap);
  emitter.on('toggleSeaMask', landMasks.toggleSeaMask);
  emitter.on('toggleLandMask', landMasks.toggleLandMask);
  emitter.on('toggleLandSeaMaskColored', landMasks.toggleLandSeaMaskColored);
  restrictZoomOnce();
  initializeEngine();
  baseMap.addOrUpdateBasemap();
}
