/*
 * Ties the loader of the lines to the map while isolines are on. Each start or change of
 * parameters goes to the loader, which calls `show` when its lines change; `show` hands them to
 * the canvas layer or, by broadcast, to the globe. `onRenderEnd` undoes what `onRenderStart` set
 * up, but keeps the layer object for the next start.
 */
import {
  broadcast,
  cityLabels,
  EventManager,
  type FullRenderingParams,
  map as mapModule,
  onReturn,
  store,
} from '@kovraCore';
import { IsolinesLayer } from './IsolinesLayer';
import { IsolinesLoader } from './IsolinesLoader';

const minuteMs = 60_000;

const events = new EventManager();
const loader = new IsolinesLoader(show);
let layer: IsolinesLayer | null = null;
let cancelListening = () => {};
let stopRetrying = () => {};

/** Satellite and radar show the past: lines of the forecast fade in over the pictures of the last half hour. */
function updateOpacity(): void {
  if (!layer || mapModule.isGlobeActive()) return;
  const isOfPast = ['satellite', 'radar'].includes(store.get('overlay'));
  const age = Date.now() - store.get('timestamp');
  layer.options.opacity = isOfPast ? Math.max(0, Math.min(1, (30 * minuteMs - age) / (15 * minuteMs))) : 1;
  mapModule.map.engineMap.triggerRepaint();
}

/** Hands the lines to the map that is active now. */
function show(): void {
  updateOpacity();
  const data = loader.current;
  if (mapModule.isGlobeActive()) broadcast.emit('globe-isolines', data);
  else if (data) layer?.newData(data);
  else layer?.clear();
}

export function onRenderStart(params: FullRenderingParams): void {
  layer ??= new IsolinesLayer({ bucketId: mapModule.layerOrder.ISOLINES, forceNativePixelRatio: true });
  layer.addTo(mapModule.map);
  document.body.classList.add('onisolines');
  // The loader stays silent here, as its lines are the same; drawing them again formats the values
  // anew.
  events.addBroadcastListener('metricChanged', show);
  events.addStoreListener('mapLibrary', show);
  events.addStoreListener('timestamp', updateOpacity);
  events.addStoreListener('overlay', updateOpacity);
  stopRetrying = onReturn(loader.retry);
  cancelListening = mapModule.whenMapInitialized(() => {
    events.addEngineListener(cityLabels.cityLabels, 'labelsArranged', () => layer?.makeRoom());
  });
  updateOpacity();
  void loader.load(params);
}

export function paramsChanged(params: FullRenderingParams): void {
  void loader.load(params);
}

export function onRenderEnd(): void {
  // Comes before `removeListeners`, as a callback that ran afterwards would add a listener that
  // nobody removes.
  cancelListening();
  stopRetrying();
  events.removeListeners();
  loader.clear();
  layer?.remove();
  layer?.clear();
  if (mapModule.isGlobeActive()) broadcast.emit('globe-isolines', null);
  document.body.classList.remove('onisolines');
}
