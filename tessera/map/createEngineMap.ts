import { Map as MapLibreMap, type ErrorEvent, type MapOptions as EngineOptions } from 'maplibre-gl';
import { hideSky, ignoreCallsWithoutStyle, keepGesturesWhileResized, type EngineMap } from '../engine';
import { prepareEngineWorkers } from './engineWorker';
import type { MapOptions } from './mapOptions';
import { toEngineCoordinate } from '../geometry/engineCoordinates';
import { zoomToEngine } from '../geometry/zoomUnits';

export function createEngineMap(container: HTMLElement | string, options: MapOptions): EngineMap {
  const engineOptions: EngineOptions = {
    container,
    keyboard: options.keyboard,
    dragRotate: false,
    pitchWithRotate: false,
    touchPitch: false,
    minPitch: 0,
    maxPitch: 0,
    doubleClickZoom: options.doubleClickZoom,
    scrollZoom: options.scrollWheelZoom,
    dragPan: options.dragging,
    touchZoomRotate: options.touchZoom,
  };
  // Keys without a value would replace the engine's defaults.
  if (options.minZoom != null) engineOptions.minZoom = zoomToEngine(options.minZoom);
  if (options.maxZoom != null) engineOptions.maxZoom = zoomToEngine(options.maxZoom);
  if (options.zoom != null) {
    engineOptions.zoom = zoomToEngine(options.zoom);
    if (options.center) engineOptions.center = toEngineCoordinate(options.center);
  }
  if (!options.attributionControl) engineOptions.attributionControl = false;
  if (options.fadeDuration != null) engineOptions.fadeDuration = options.fadeDuration;
  prepareEngineWorkers();
  const map = new MapLibreMap(engineOptions) as EngineMap;
  // An empty style: it is there at once, while one among the options comes a frame later.
  map.setProjection({ type: 'mercator' });
  hideSky(map);
  ignoreCallsWithoutStyle(map);
  keepGesturesWhileResized(map);
  map.touchZoomRotate.disableRotation();
  map.keyboard.disableRotation();
  reportErrors(map);
  followPixelRatio(map);
  return map;
}

/** The engine follows the size of its element, which another screen with finer pixels leaves as it is. */
function followPixelRatio(map: EngineMap): void {
  const query = matchMedia(`(resolution: ${devicePixelRatio}dppx)`);
  const onChange = () => {
    map.resize();
    followPixelRatio(map);
  };
  query.addEventListener('change', onChange, { once: true });
  map.once('remove', () => query.removeEventListener('change', onChange));
}

/** A source whose server is down fails for every tile of every view; one line about it is enough. */
function reportErrors(map: EngineMap): void {
  const reportedSources = new Set<string>();
  map.on('error', ({ error, tile, sourceId }: ErrorEvent & { tile?: unknown; sourceId?: string }) => {
    if (!tile) {
      console.error(error);
    } else if (!reportedSources.has(sourceId ?? '')) {
      reportedSources.add(sourceId ?? '');
      console.warn(`tessera: tiles of the source "${sourceId}" are missing (${error.message})`);
    }
  });
}
