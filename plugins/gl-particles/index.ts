/*
 * Ties the particle layer, its data source and the animation to the life of a render. A start
 * waits for the map, keeping the newest parameters meanwhile; an end undoes it in either state,
 * waiting or running.
 */
import { EventManager, type FullRenderingParams, map as mapModule } from '@kovraCore';
import * as particleAnimation from './particleAnimation';
import { ParticleDataSource } from './ParticleDataSource';
import { ParticleLayer } from './ParticleLayer';

const layer = new ParticleLayer();
const source = new ParticleDataSource(layer);
const events = new EventManager();
let latestParams: FullRenderingParams;
let isStarted = false;
let cancelStart = () => {};

function start(): void {
  const { map } = mapModule;
  isStarted = true;
  // The layer goes on the map before `enable`, which sets its visibility only if it finds it
  // there.
  map.addEngineOrderedLayerToBucket(layer, layer.lastBucket);
  source.init(latestParams);
  particleAnimation.enable(layer);
  events.addMapListener('move', () => source.update());
  events.addMapListener('zoomstart', particleAnimation.pause);
  events.addMapListener('zoomend', particleAnimation.resume);
  events.addStoreListener('particlesAnim', particleAnimation.toggle);
}

export function onRenderStart(params: FullRenderingParams): boolean {
  if (isStarted) return false;
  latestParams = params;
  // A second call before the map is ready replaces the waiting start, so that `start` doesn't run
  // twice.
  cancelStart();
  cancelStart = mapModule.whenMapInitialized(start);
  return true;
}

export function paramsChanged(params: FullRenderingParams): void {
  latestParams = params;
  if (isStarted) source.paramsChanged(params);
}

export function redraw(): void {}

export function onRenderEnd(): void {
  // An end can come before the map is ready; the waiting start must not add the layer afterwards.
  cancelStart();
  if (!isStarted) return;
  isStarted = false;
  events.removeListeners();
  particleAnimation.suspend();
  source.destroy();
  mapModule.map.removeEngineOrderedLayer(layer.id);
}
