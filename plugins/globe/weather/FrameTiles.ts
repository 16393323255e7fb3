import { type Data2d, LoadState } from '../../shared/map/gl-lib/index';
import { followLoads } from '../engine/followLoads';
import { listWorldTiles } from '../zoom/tileCoords';
import type { GlobeLayer } from './GlobeLayer';

export const frameZoom = 2;

export const isAwaited = ({ state }: Data2d): boolean =>
  state !== LoadState.ready && state !== LoadState.failed;

/** A layer's tiles for the whole Earth, row by row. Each loads until it is there or the server has none. */
export class FrameTiles {
  readonly tiles: readonly Data2d[];
  private readonly life = new AbortController();
  private readonly loads: readonly Promise<unknown>[];

  constructor(
    readonly layer: GlobeLayer,
    readonly hasVectors: boolean,
  ) {
    this.tiles = listWorldTiles(frameZoom).map((tile) => layer.createTile(tile, hasVectors));
    this.loads = this.tiles.map((tile) => tile.loadFromUrl(this.life.signal));
  }

  /** No tile is awaited. */
  get isComplete(): boolean {
    return !this.tiles.some(isAwaited);
  }

  /** See `followLoads`. */
  follow(onChange: () => void, standInMs?: number): void {
    followLoads(this.loads, this.life.signal, onChange, standInMs);
  }

  release(): void {
    this.life.abort();
  }
}
