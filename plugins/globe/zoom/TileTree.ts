import { type Bounds, getAncestry, getTileKey, type TileCoords } from './tileCoords';

interface TileSlot<Value> {
  tile: TileCoords;
  value?: Value;
  /** False for a coarse tile that is only kept, since it may stand in. */
  isWanted: boolean;
  loading?: AbortController;
  failures: number;
  loadDelayedTo: number;
}

export interface TileLoader<Value> {
  /** Gives nothing when it fails. */
  load(tile: TileCoords, signal: AbortSignal): Promise<Value | undefined>;
  release?(value: Value): void;
  /** A tile has come or failed. */
  onChange(): void;
  /** How many coarser tiles above each one are loaded to stand in for it. */
  standInLevels?: number;
}

/** An area of the view, and the part of a tile that shows it. */
export interface TileToRender<Value> {
  tile: TileCoords;
  value: Value;
  /** From 0 to 1 in the tile of `value`. */
  part: Bounds;
}

/** The pause after so many failures. */
export const getRetryDelayMs = (failures: number): number =>
  failures <= 1 ? 0 : failures <= 7 ? 1000 * 2 ** failures : 120_000;

/** The tiles of one layer that the view needs, and those above them. */
export class TileTree<Value> {
  tilesInView: readonly TileCoords[] = [];
  private slots = new Map<string, TileSlot<Value>>();

  constructor(private readonly loader: TileLoader<Value>) {}

  /** No tile of the view waits for its first answer. */
  get isSettled(): boolean {
    return this.tilesInView.every((tile) => {
      const { value, failures } = this.slots.get(getTileKey(tile))!;
      return value !== undefined || failures > 0;
    });
  }

  /** Lets go of what has left the view, and tells whether its tiles are others now. */
  setView(tiles: readonly TileCoords[]): boolean {
    if (tiles.map(getTileKey).join() === this.tilesInView.map(getTileKey).join()) return false;
    const before = this.slots;
    const slots = new Map<string, TileSlot<Value>>();
    for (const slot of before.values()) slot.isWanted = false;
    for (const leaf of tiles) {
      for (const tile of getAncestry(leaf).reverse()) {
        const key = getTileKey(tile);
        const slot = slots.get(key) ??
          before.get(key) ?? { tile, isWanted: false, failures: 0, loadDelayedTo: 0 };
        slot.isWanted ||= leaf.z - tile.z <= (this.loader.standInLevels ?? 0);
        slots.set(key, slot);
      }
    }
    for (const [key, { loading, value }] of before) {
      if (slots.has(key)) continue;
      loading?.abort();
      if (value !== undefined) this.loader.release?.(value);
    }
    this.slots = slots;
    this.tilesInView = tiles;
    return true;
  }

  loadDueTiles(): void {
    const now = Date.now();
    for (const slot of this.slots.values()) {
      if (slot.isWanted && slot.value === undefined && !slot.loading && slot.loadDelayedTo <= now)
        void this.load(slot);
    }
  }

  getValue(tile: TileCoords): Value | undefined {
    return this.slots.get(getTileKey(tile))?.value;
  }

  /** Where a tile is missing, its part of a coarser one stands in. */
  getTilesToRender(): TileToRender<Value>[] {
    return this.tilesInView.flatMap((tile) => {
      const source = getAncestry(tile).find((ancestor) => this.getValue(ancestor) !== undefined);
      if (!source) return [];
      const size = 2 ** (source.z - tile.z);
      const [x, y] = [tile.x * size - source.x, tile.y * size - source.y];
      return { tile, value: this.getValue(source)!, part: [x, y, x + size, y + size] };
    });
  }

  clear(): void {
    this.setView([]);
  }

  private async load(slot: TileSlot<Value>): Promise<void> {
    const { loader } = this;
    const { signal } = (slot.loading = new AbortController());
    const value = await loader.load(slot.tile, signal);
    if (signal.aborted) {
      if (value !== undefined) loader.release?.(value);
      return;
    }
    slot.loading = undefined;
    slot.value = value;
    if (value === undefined) slot.loadDelayedTo = Date.now() + getRetryDelayMs(++slot.failures);
    loader.onChange();
  }
}
