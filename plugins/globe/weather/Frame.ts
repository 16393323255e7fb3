import {
  channelsOfKind,
  type Data2d,
  type Texture2D,
  type TextureManager,
  tileSize,
} from '../../shared/map/gl-lib/index';
import type { TileSource } from '../markers/PickerSampler';
import { listWorldTiles, type TileCoords } from '../zoom/tileCoords';
import type { GlobeLayer } from './GlobeLayer';

export const frameZoom = 2;
const tilesAcross = 2 ** frameZoom;
/** Cells along a side of the mosaic. */
export const mosaicSize = tilesAcross * tileSize;

const frameTiles = listWorldTiles(frameZoom);

/** The tiles of the whole Earth, row by row; those that failed are empty. */
export const loadFrameTiles = (
  layer: GlobeLayer,
  signal: AbortSignal,
  withVectors: boolean,
): Promise<Data2d[]> => Promise.all(frameTiles.map((tile) => layer.loadTile(tile, signal, withVectors)));

/** All meridians meet in the pole, so its row holds one value: the middle one of the row beside it. */
function levelPole(mosaic: Uint8Array, channels: number, poleRow: number, nextRow: number): void {
  const getOffset = (row: number, column: number) => (row * mosaicSize + column) * channels;
  const values = new Uint8Array(mosaicSize).map((_, column) => mosaic[getOffset(nextRow, column)]!).sort();
  for (let column = 0; column < mosaicSize; column++)
    mosaic[getOffset(poleRow, column)] = values[mosaicSize / 2]!;
}

/** Joins the cells of a frame's tiles; a missing tile has no data. */
export function createMosaic(tiles: (Uint8Array | undefined)[], channels: number): Uint8Array {
  const mosaic = new Uint8Array(mosaicSize ** 2 * channels);
  const rowBytes = tileSize * channels;
  for (const [index, { x, y }] of frameTiles.entries()) {
    const cells = tiles[index];
    for (let row = 0; cells && row < tileSize; row++) {
      const at = ((y * tileSize + row) * tilesAcross + x) * rowBytes;
      mosaic.set(cells.subarray(row * rowBytes, (row + 1) * rowBytes), at);
    }
  }
  levelPole(mosaic, channels, 0, 1);
  levelPole(mosaic, channels, mosaicSize - 1, mosaicSize - 2);
  return mosaic;
}

/** A layer's weather for the whole Earth, in one texture of the Mercator map. */
export class Frame implements TileSource {
  readonly texture: Texture2D;
  readonly hasGaps: boolean;

  constructor(
    texMan: TextureManager,
    readonly layer: GlobeLayer,
    readonly tiles: Data2d[],
  ) {
    const channels = channelsOfKind[layer.kind];
    const cells = tiles.map((tile) => tile.takePixels()?.levels[0] as Uint8Array | undefined);
    const pixels = { levels: [createMosaic(cells, channels)], sx: mosaicSize, sy: mosaicSize, channels };
    this.texture = texMan.textureFromPixels(pixels, { wrap: 'RE' });
    this.hasGaps = tiles.some(({ hasGaps }) => hasGaps);
  }

  get zoom(): number {
    return frameZoom;
  }

  getPickerData({ x, y }: TileCoords) {
    return this.tiles[y * tilesAcross + x]?.pickerData;
  }

  release(): void {
    this.texture.release();
  }
}
