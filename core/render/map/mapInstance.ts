import type { EngineMap, TesseraMap } from '@tessera';

/** The app's one weather map, from its creation by the module `map` on. */
export let map: TesseraMap;

/** The order of drawing: a higher number is drawn later, that is above. */
export const layerOrder = {
  ALPHA_CLEAR: 50,
  LANDSEA_MASK_COLORED: 100,
  MAIN: 200,
  SATELLITE: 210,
  RADAR: 225,
  PARTICLES: 250,
  LANDMASK_SEAMASK: 300,
  BASE_MAP: 400,
  TOPO_MAP: 401,
  FLIGHT_DANGERS_AREAS: 425,
  PARTICLES_HIGH_ZOOM: 450,
  AIRSPACES: 500,
  WEBGL_POIS: 550,
  HURRICANES: 600,
  ISOLINES: 700,
} as const;

let isInitialized = false;
let waiting: (() => void)[] = [];

export function setMap(newMap: TesseraMap): void {
  map = newMap;
  isInitialized = false;
}

export const getEngineMap = (): EngineMap => map.engineMap;

/**
 * Runs the callback once GPU layers can be added: now, or when the engine has loaded. The answer takes a
 * callback back that has not run yet.
 */
export function whenMapInitialized(callback: () => void): () => void {
  if (isInitialized) {
    callback();
    return () => {};
  }
  waiting.push(callback);
  return () => {
    waiting = waiting.filter((other) => other !== callback);
  };
}

export function markMapInitialized(): void {
  isInitialized = true;
  const callbacks = waiting;
  waiting = [];
  for (const callback of callbacks) callback();
}
