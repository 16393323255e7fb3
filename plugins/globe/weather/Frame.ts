import {
  channelsOfKind,
  type Data2d,
  type Texture2D,
  type TextureManager,
  tileSize,
} from '../../shared/map/gl-lib/index';
import type { TileSource } from '../markers/PickerSampler';
import { listWorldTiles, type TileCoords } from '../zoom/tileCoords';
import { type FrameTiles, frameZoom, isAwaited } from './FrameTiles';
import type { GlobeLayer } from './GlobeLayer';

const tilesAcross = 2 ** frameZoom;
/** Cells along a side of the mosaic. */
export const mosaicSize = tilesAcross * tileSize;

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
  for (const [index, { x, y }] of listWorldTiles(frameZoom).entries()) {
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
  readonly layer: GlobeLayer;
  hasGaps = true;
  /** Whether nothing more comes: there are no data of what it lacks. */
  isWhole = false;
  /** Rises with every update. */
  version = 0;

  constructor(
    texMan: TextureManager,
    private readonly source: FrameTiles,
  ) {
    this.layer = source.layer;
    this.texture = texMan.newTexture2D({ wrap: 'RE' });
    this.update();
  }

  get zoom(): number {
    return frameZoom;
  }

  /** Shows the tiles that have come. */
  update(): void {
    const { tiles, isComplete } = this.source;
    const channels = channelsOfKind[this.layer.kind];
    const cells = tiles.map((tile) => {
      const pixels = isComplete ? tile.takePixels() : tile.pixels;
      return pixels?.levels[0] as Uint8Array | undefined;
    });
    const levels = [createMosaic(cells, channels)];
    this.texture.setPixels({ levels, sx: mosaicSize, sy: mosaicSize, channels });
    this.hasGaps = tiles.some(({ hasGaps }) => hasGaps);
    this.isWhole = isComplete;
    this.version += 1;
  }

  getPickerData(tile: TileCoords) {
    return this.getTile(tile).pickerData;
  }

  isAwaited(tile: TileCoords): boolean {
    return isAwaited(this.getTile(tile));
  }

  release(): void {
    this.texture.release();
  }

  private getTile({ x, y }: TileCoords): Data2d {
    return this.source.tiles[y * tilesAcross + x]!;
  }
}
