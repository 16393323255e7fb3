import { LngLatBounds, getGpuContext, MercatorCoordinate } from '@tessera';
import { contextKind } from '../gl/contextKind';
import { isWebGL2, type Size } from '../gl/Gl';
import { getEngineMap } from './mapInstance';

export { contextKind as utils };
export { findControlBoxes } from '../labels/findControlBoxes';

export const ENGINE_TILE_SIZE = 512;
export const tilePaddingSize = 0.25;

/** Tiles from one corner to the other, both included. */
export interface TileBounds {
  min: Size;
  max: Size;
}

interface GeoBounds {
  getSouthWest(): { lat: number; lng: number };
  getNorthEast(): { lat: number; lng: number };
}

/** Records which generation of GPU context the engine draws with; only known once the engine has loaded. */
export function queryWebGlVersion(): void {
  contextKind.isWebGl2 = isWebGL2(getGpuContext(getEngineMap()));
  contextKind.context = contextKind.isWebGl2 ? 'WGL2' : 'WGL1';
}

export const lngToTileX = (lng: number, zoom: number): number => Math.floor(2 ** zoom * (lng / 360 + 0.5));

export function latToTileY(lat: number, zoom: number, keepFraction = false): number {
  const sine = Math.sin((lat * Math.PI) / 180);
  const y = 2 ** zoom * (0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI));
  return keepFraction ? y : Math.floor(y);
}

const tileXToLng = (x: number, zoom: number): number => (x / 2 ** zoom - 0.5) * 360;

/** The latitude of the row's north edge. */
const tileYToLat = (y: number, zoom: number): number =>
  ((Math.PI / 2 - 2 * Math.atan(Math.exp(-2 * Math.PI * (0.5 - y / 2 ** zoom)))) * 180) / Math.PI;

/** The engine's zoom as a whole number, at most `cap`; a cap of 0 counts as none. */
export function getSafeZoom(offset = 0, cap?: number): number {
  const zoom = Math.round(getEngineMap().getZoom() + offset);
  return cap ? Math.min(zoom, cap) : zoom;
}

/** The copies of the world in view: 0 is the main one, −1 the one west of it. */
export function getWorldVisibleRectOffsets(): number[] {
  const { min, max } = lngLatBoundsToMercator(getEngineMap().getBounds());
  const first = Math.floor(min.x);
  return Array.from({ length: Math.floor(max.x) - first + 1 }, (_, i) => first + i);
}

/** `min` is the south-west corner, so it has the larger y. */
export const lngLatBoundsToMercator = (
  bounds: LngLatBounds,
): { min: MercatorCoordinate; max: MercatorCoordinate } => ({
  min: MercatorCoordinate.fromLngLat(bounds.getSouthWest()),
  max: MercatorCoordinate.fromLngLat(bounds.getNorthEast()),
});

export function geoBoundsToEngineBounds(bounds: GeoBounds): [[number, number], [number, number]] {
  const southWest = bounds.getSouthWest();
  const northEast = bounds.getNorthEast();
  return [
    [southWest.lng, southWest.lat],
    [northEast.lng, northEast.lat],
  ];
}

/** `min` is the south-west corner, so it has the larger row. */
export function latLonBounds2TileBounds(bounds: LngLatBounds | TileBounds, zoom: number): TileBounds {
  const [west, south, east, north] =
    'min' in bounds
      ? [bounds.min.x, bounds.min.y, bounds.max.x, bounds.max.y]
      : [bounds.getWest(), bounds.getSouth(), bounds.getEast(), bounds.getNorth()];
  return {
    min: { x: lngToTileX(west, zoom), y: latToTileY(south, zoom) },
    max: { x: lngToTileX(east, zoom), y: latToTileY(north, zoom) },
  };
}

/** The outer edges of the tiles. */
export const tileBoundsToLatLonBounds = ({ min, max }: TileBounds, zoom: number): LngLatBounds =>
  new LngLatBounds(
    [tileXToLng(min.x, zoom), tileYToLat(max.y + 1, zoom)],
    [tileXToLng(max.x + 1, zoom), tileYToLat(min.y, zoom)],
  );

export const tileSizeToZoomOffset = (tileSize: number): number => Math.log2(ENGINE_TILE_SIZE / tileSize);

export function createPlaceholderImageCanvas(isNoData: boolean, color = 'red'): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = isNoData ? 256 : 1;
  const context = canvas.getContext('2d');
  if (!context) throw new Error('Failed to get 2D context');
  context.fillStyle = isNoData ? '#888' : color;
  context.fillRect(0, 0, canvas.width, canvas.height);
  if (isNoData) {
    context.fillStyle = context.strokeStyle = '#BBB';
    context.fillText('No data!', 14, 22);
    context.strokeRect(3, 3, 250, 250);
  }
  return canvas;
}

export async function createPlaceholderImage(isNoData: boolean, color?: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = createPlaceholderImageCanvas(isNoData, color).toDataURL('image/png');
  await image.decode();
  return image;
}

/** The tiles of a whole zoom under the screen's corners; columns run on into the copies of the world. */
export function getTileBounds(engineMap = getEngineMap(), zoom = Math.ceil(engineMap.getZoom())): TileBounds {
  const { width, height } = engineMap.transform;
  const topLeft = engineMap.unproject([0, 0]);
  const bottomRight = engineMap.unproject([width, height]);
  const clampRow = (row: number) => Math.max(0, Math.min(2 ** zoom - 1, row));
  return {
    min: { x: lngToTileX(topLeft.lng, zoom), y: clampRow(latToTileY(topLeft.lat, zoom)) },
    max: { x: lngToTileX(bottomRight.lng, zoom), y: clampRow(latToTileY(bottomRight.lat, zoom)) },
  };
}
