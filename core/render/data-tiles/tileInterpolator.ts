import { type EngineMap, getGpuContext } from '@tessera';
import { latDegToYUnit, lonDegToXUnit } from '../../foundation/utils';
import type { FullRenderingParams } from '../control/FullRenderingParams';
import { PixelReader } from '../gl/PixelReader';
import { getEngineMap } from '../map/mapInstance';
import type { Interpolator, LatLonSampler, PickerValues, PixelSampler } from '../control/Renderer';
import { getDataZoom } from '../control/renderUtils';
import { applyUrlTemplate } from '../weather/tileHelpers';
import { tileLayerZoomBounds } from '../weather/TileLayerUtils';
import { type DataTileToken, tileLayerSource } from './tileLayerSource';

type DataTile = DataTileToken['value'];

interface PendingLoad {
  controller: AbortController;
  dataZoom: number;
  params: FullRenderingParams;
}

const cellsPerTile = 256;
/** Cells along a side of what is read from the GPU at once: a moving point needs many of them. */
const cellsPerBlock = 32;
const pointsPerBlock = cellsPerBlock + 1;
const lowestEmptyBlue = 192;

/** The zoom of the tiles that the weather layer shows. */
export function getDisplayZoom(engineZoom: number): number {
  const { x: lowest, y: end } = tileLayerZoomBounds;
  return Math.round(Math.max(lowest, Math.min(end - 1, engineZoom))) + 1;
}

/**
 * Reads the value of the weather layer at a point, from the tiles that the layer has loaded for itself. The answer is
 * null where the layer has no value, and undefined when the map has moved on to other tiles meanwhile.
 */
export class TileLayerInterpolator implements Interpolator {
  private engineMap: EngineMap | null = null;
  private reader: PixelReader | null = null;
  private latestParams: FullRenderingParams | null = null;
  private readonly pendingLoads = new Set<PendingLoad>();
  /** Pieces of the data grid; they go with their tile. */
  private blocks = new WeakMap<DataTile, Map<number, Promise<Uint8Array | null>>>();

  init(engineMap: EngineMap): void {
    this.engineMap = engineMap;
    this.reader = new PixelReader(getGpuContext(engineMap));
    engineMap.on('zoomend', this.endOutdatedLoads);
  }

  /** The layer shows other data from now on, or none. */
  paramsChanged(params: FullRenderingParams | null): void {
    this.latestParams = params;
    this.endLoads((load) => load.params.fullPath !== params?.fullPath);
    this.endOutdatedLoads();
  }

  createFun(callback: Parameters<Interpolator['createFun']>[0]): void {
    const byLatLon: LatLonSampler = ({ lat, lon }, controller, params) =>
      this.sampleAtMercator(lonDegToXUnit(lon), latDegToYUnit(lat), controller, params);
    const byPixel: PixelSampler = (x, y, controller, params) => {
      const worldSize = cellsPerTile * 2 ** (this.engineMap!.getZoom() + 1);
      return this.sampleAtMercator(x / worldSize, y / worldSize, controller, params);
    };
    callback(byLatLon, byPixel);
  }

  /** `x` and `y` are in widths of the world from its north-west corner; copies of the world count. */
  async sampleAtMercator(
    x: number,
    y: number,
    controller?: AbortController | null,
    params: FullRenderingParams | null = this.latestParams,
  ): Promise<PickerValues | null | undefined> {
    params ??= this.latestParams;
    if (!this.engineMap || !params?.fullPath || !(y >= 0 && y < 1)) return null;
    const dataZoom = this.getDataZoom(params);
    const column = (x - Math.floor(x)) * 2 ** dataZoom;
    const row = y * 2 ** dataZoom;
    const tile = { x: Math.floor(column), y: Math.floor(row), z: dataZoom };
    const url = applyUrlTemplate(params.fullPath, tile);
    const token = await this.awaitTile(url, {
      controller: controller ?? new AbortController(),
      dataZoom,
      params,
    });
    if (!token) return undefined;
    try {
      return await this.readValues(token.value, column - tile.x, row - tile.y, params);
    } finally {
      tileLayerSource.free(token);
    }
  }

  destroy(): void {
    this.engineMap?.off('zoomend', this.endOutdatedLoads);
    this.endLoads(() => true);
    this.blocks = new WeakMap();
    this.reader?.dispose();
    this.reader = null;
    this.engineMap = null;
  }

  private getDataZoom(params: FullRenderingParams): number {
    return getDataZoom(params, getDisplayZoom(this.engineMap!.getZoom()));
  }

  private async awaitTile(url: string, load: PendingLoad): Promise<DataTileToken | null> {
    this.pendingLoads.add(load);
    try {
      return await tileLayerSource.awaitTile(url, load.controller.signal);
    } catch {
      return null;
    } finally {
      this.pendingLoads.delete(load);
    }
  }

  /** The layer will not load tiles of a zoom that it no longer shows. */
  private readonly endOutdatedLoads = (): void =>
    this.endLoads(({ params, dataZoom }) => this.getDataZoom(params) !== dataZoom);

  private endLoads(isOutdated: (load: PendingLoad) => boolean): void {
    for (const load of [...this.pendingLoads]) {
      if (!isOutdated(load)) continue;
      this.pendingLoads.delete(load);
      load.controller.abort();
    }
  }

  /** `x` and `y` are the place in the tile, from 0 to 1. */
  private async readValues(
    tile: DataTile,
    x: number,
    y: number,
    params: FullRenderingParams,
  ): Promise<PickerValues | null> {
    if (!tile.valid) return null;
    const [column, row] = [Math.floor(x * cellsPerTile), Math.floor(y * cellsPerTile)];
    const block = await this.getBlock(tile, column, row);
    if (!block) return null;
    const first = (column % cellsPerBlock) + (row % cellsPerBlock) * pointsPerBlock;
    const corners = [first, first + 1, first + pointsPerBlock, first + pointsPerBlock + 1].map((index) =>
      block.subarray(index * 4, index * 4 + 4),
    );
    // The picture of some layers, such as waves, minds alpha without the flag.
    const hasAlpha = params.PNGtransparency || params.shaderDefines?.includes('PNG');
    const isEmpty = ([, , blue, alpha]: Uint8Array) =>
      (params.JPGtransparency && blue! >= lowestEmptyBlue) || (hasAlpha && alpha === 0);
    if (corners.some(isEmpty)) return null;

    const { header } = tile;
    const [u, v] = [x * cellsPerTile - column, y * cellsPerTile - row];
    const weights = [(1 - u) * (1 - v), u * (1 - v), (1 - u) * v, u * v];
    const nearest = (u < 0.5 ? 0 : 1) + (v < 0.5 ? 0 : 2);
    const channels = [
      { min: header.decoderRmin, step: header.decoderRstep, transform: params.transformR },
      { min: header.decoderGmin, step: header.decoderGstep, transform: params.transformG },
      { min: header.decoderBmin, step: header.decoderBstep, transform: params.transformB },
    ];
    return channels.map(({ min, step, transform }, channel) => {
      const decode = (corner: Uint8Array) => {
        const value = min + corner[channel]! * step;
        return transform ? transform(value) : value;
      };
      // Between two classes there is no third one.
      if (channel === 1 && params.interpolateNearestG) return decode(corners[nearest]!);
      return corners.reduce((sum, corner, index) => sum + weights[index]! * decode(corner), 0);
    }) as PickerValues;
  }

  /** The piece of the grid with that cell. What could not be read is asked for again next time. */
  private async getBlock(
    tile: DataTile & { valid: true },
    column: number,
    row: number,
  ): Promise<Uint8Array | null> {
    const blocks = this.blocks.get(tile) ?? new Map<number, Promise<Uint8Array | null>>();
    this.blocks.set(tile, blocks);
    const [blockX, blockY] = [Math.floor(column / cellsPerBlock), Math.floor(row / cellsPerBlock)];
    const key = blockX + blockY * cellsPerTile;
    let reading = blocks.get(key);
    if (!reading && this.reader) {
      const corner = [blockX * cellsPerBlock, blockY * cellsPerBlock] as const;
      reading = this.reader.readPixels(tile.tex, ...corner, pointsPerBlock, pointsPerBlock);
      blocks.set(key, reading);
    }
    const block = (await reading) ?? null;
    if (!block) blocks.delete(key);
    return block;
  }
}

export const tileLayerInterpolator = new TileLayerInterpolator();

export const init = (): void => tileLayerInterpolator.init(getEngineMap());
