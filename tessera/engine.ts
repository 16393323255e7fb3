import { createTileMesh, Point, type LngLat, type LngLatBounds, type MapLibreMap } from 'maplibre-gl';
import type { EngineZoom } from './geometry/zoomUnits';

/**
 * The engine's map. Its zooms are marked as engine units, so that they don't pass for the facade's.
 * What the engine does not document is called in this file only.
 */
export type EngineMap = {
  getZoom(): EngineZoom;
  getMinZoom(): EngineZoom;
  getMaxZoom(): EngineZoom;
} & MapLibreMap;

/** What the engine map's `transform` is; it changes with every move. */
export type EngineCamera = EngineMap['transform'];

/** Whether layers and sources can be added. */
export function hasStyle(map: EngineMap): boolean {
  return Boolean((map.style as { _loaded?: boolean } | undefined)?._loaded);
}

/** Spares every frame the sky, which the engine draws behind the map even where nothing of it can be seen. */
export function hideSky({ painter }: EngineMap): void {
  painter.drawFunctions = { ...painter.drawFunctions, sky: () => undefined };
}

const styleMethods = [
  ...([
    'addLayer',
    'moveLayer',
    'removeLayer',
    'getLayer',
    'addSource',
    'removeSource',
    'getSource',
  ] as const),
  ...(['setLayoutProperty', 'getLayoutProperty', 'setPaintProperty'] as const),
  // Layers ask for one more frame while the engine takes them down.
  ...(['_render'] as const),
];

/**
 * While the GPU context is lost, the engine has no style and fails at every question about a layer. Here such calls
 * do nothing, so that the app goes on until the context is back.
 */
export function ignoreCallsWithoutStyle(map: EngineMap): void {
  for (const name of styleMethods) {
    const call = map[name] as (...args: unknown[]) => unknown;
    Object.assign(map, {
      [name]: (...args: unknown[]) => ((map.style as unknown) ? call.apply(map, args) : undefined),
    });
  }
}

/**
 * The engine would end the drag or pinch that is under way when the map gets another height, as it does when a browser's bar
 * comes or goes. Not on a screen that is turned, where the fingers are somewhere else then.
 */
export function keepGesturesWhileResized(map: EngineMap): void {
  const state = map as unknown as { _moving?: boolean };
  const { resize, stop } = map;
  map.resize = (...args) => {
    if (map.getContainer().clientWidth !== getViewSize(map).width) return resize.apply(map, args);
    const { _moving: isAnimated } = state;
    // It stops a map that no animation moves, and says that it has moved and come to rest.
    state._moving = map.isMoving();
    map.stop = () => map;
    try {
      return resize.apply(map, args);
    } finally {
      state._moving = isAnimated;
      map.stop = stop;
    }
  };
}

/** Size in page pixels. */
export function getViewSize(map: EngineMap): { width: number; height: number } {
  const { width, height } = map.transform;
  return { width, height };
}

/** The camera nearest to the present one that shows nothing outside the bounds. */
export function constrainCamera(map: EngineMap, bounds: LngLatBounds): { center: LngLat; zoom: EngineZoom } {
  const camera = map.transform.clone();
  camera.setMaxBounds(bounds);
  return { center: camera.center, zoom: camera.zoom };
}

/** The engine's tiles of a source. */
export function getTileStore(map: EngineMap, sourceId: string) {
  return map.style.tileManagers[sourceId];
}

/** Drops the tiles of a source, which the engine would show until new ones have come. */
export function clearTiles(map: EngineMap, sourceId: string): void {
  const store = getTileStore(map, sourceId);
  if (!store) throw new Error(`Tile cache ${sourceId} does not exist`);
  store.clearTiles();
}

/** The view of a camera that is neither pitched nor turned, in world widths. */
export function getCameraView(camera: EngineCamera) {
  const { width, height, zoom, maxZoom, tileSize, renderWorldCopies: hasWorldCopies } = camera;
  const { x: left, y: top } = camera.screenPointToMercatorCoordinate(new Point(0, 0));
  const { x: right, y: bottom } = camera.screenPointToMercatorCoordinate(new Point(width, height));
  return { area: { left, top, right, bottom }, zoom, maxZoom, tileSize, hasWorldCopies };
}

/** Everything on which the view of a camera depends. */
export function getCameraNumbers(camera: EngineCamera): number[] {
  const { top = 0, right = 0, bottom = 0, left = 0 } = camera.padding;
  return [
    ...[camera.fov, camera.roll, camera.pitch, camera.width, camera.height, camera.zoom, camera.maxZoom],
    ...[camera.tileSize, camera.renderWorldCopies ? 1 : 0, camera.center.lng, camera.center.lat],
    ...[camera.elevation, camera.cameraToCenterDistance, camera.worldSize, camera.bearing],
    ...[camera.pixelsPerMeter, camera.nearZ, camera.farZ, camera.minZoom, top, right, bottom, left],
  ];
}

export type GpuContext = WebGLRenderingContext | WebGL2RenderingContext;

/** A tile in a copy of the world: `x` may lie outside 0 to 2^z − 1. */
interface UnwrappedTile {
  x: number;
  y: number;
  z: number;
}

export interface TileProjection {
  mainMatrix: Float32Array;
  fallbackMatrix: Float32Array;
  clippingPlane: [number, number, number, number];
  tileMercatorCoords: [number, number, number, number];
  projectionTransition: number;
}

export interface EngineTileMesh {
  /** Two signed 16-bit numbers a vertex, 0 to 8192 across the tile. */
  vertices: ArrayBuffer;
  /** Triangles as unsigned 16-bit numbers. */
  indices: ArrayBuffer;
}

export const getGpuContext = (engineMap: EngineMap): GpuContext => engineMap.painter.context.gl;

export function isWebGL2(gl: GpuContext): gl is WebGL2RenderingContext {
  return typeof WebGL2RenderingContext !== 'undefined' && gl instanceof WebGL2RenderingContext;
}

/**
 * Runs GPU work outside a custom layer's own calls. The engine remembers the state that it has set, so it has to
 * learn that this work changed it; else the map goes black or garbled.
 */
export function runOnGpu<Result>(engineMap: EngineMap, work: (gl: GpuContext) => Result): Result {
  const { painter } = engineMap;
  const { context } = painter;
  painter.setCustomLayerDefaults();
  try {
    return work(context.gl);
  } finally {
    context.setDirty();
    context.bindFramebuffer.set(null);
    painter.setBaseState();
  }
}

/** The engine draws its clipping masks anew after a custom layer has used the stencil buffer. */
export const clearEngineStencil = (engineMap: EngineMap): void => engineMap.painter.clearStencil();

/** Into how many parts a side of a tile is divided, so that it can bend with the projection. */
export const getTileGranularity = (engineMap: EngineMap, zoom: number): number =>
  engineMap.style?.projection?.subdivisionGranularity.tile.getGranularityForZoomLevel(zoom) ?? 1;

export function createEngineTileMesh(
  granularity: number,
  { borders, north, south }: { borders: boolean; north: boolean; south: boolean },
): EngineTileMesh {
  return createTileMesh(
    { granularity, generateBorders: borders, extendToNorthPole: north, extendToSouthPole: south },
    '16bit',
  );
}

/** `aligned` puts the tile's pixels on those of the screen, for pictures that stand still. */
export function getTileProjection(
  engineMap: EngineMap,
  { x, y, z }: UnwrappedTile,
  aligned = false,
): TileProjection {
  const worldSize = 2 ** z;
  const wrap = Math.floor(x / worldSize);
  const tile = { wrap, overscaledZ: z, canonical: { x: x - wrap * worldSize, y, z } };
  type Params = Parameters<typeof engineMap.transform.getProjectionData>[0];
  return engineMap.transform.getProjectionData({
    overscaledTileID: tile as unknown as Params['overscaledTileID'],
    aligned,
    applyGlobeMatrix: true,
  }) as unknown as TileProjection;
}
