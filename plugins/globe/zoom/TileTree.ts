import { type Bounds, getAncestry, getTileKey, type TileCoords } from './tileCoords';

interface TileSlot<Value> {
  tile: TileCoords;
  value?: Value;
  /** False for a coarse tile that is only kept, since it may stand in. */
  isWanted: boolean;
  /** Aborts when the tile leaves the view. */
  life: AbortController;
  state: 'new' | 'loading' | 'settled';
}

export interface TileLoader<Value> {
  /** Gives nothing when there is none; until it knows it asks. */
  load(tile: TileCoords, signal: AbortSignal): Promise<Value | undefined>;
  release?(value: Value): void;
  /** A tile has come, or there is none. */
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

/** The tiles of one layer that the view needs, and those above them. */
export class TileTree<Value> {
  tilesInView: readonly TileCoords[] = [];
  private slots = new Map<string, TileSlot<Value>>();

  constructor(private readonly loader: TileLoader<Value>) {}

  /** No tile of the view is awaited. */
  get isSettled(): boolean {
    return !this.tilesInView.some((tile) => this.isAwaited(tile));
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
          before.get(key) ?? { tile, isWanted: false, life: new AbortController(), state: 'new' };
        slot.isWanted ||= leaf.z - tile.z <= (this.loader.standInLevels ?? 0);
        slots.set(key, slot);
      }
    }
    for (const [key, { life, value }] of before) {
      if (slots.has(key)) continue;
      life.abort();
      if (value !== undefined) this.loader.release?.(value);
    }
    this.slots = slots;
    this.tilesInView = tiles;
    return true;
  }

  loadDueTiles(): void {
    for (const slot of this.slots.values()) if (slot.isWanted && slot.state === 'new') void this.load(slot);
  }

  /** Asks for all tiles once more; each shows until its newer one has come. */
  renew(): void {
    for (const slot of this.slots.values()) if (slot.state === 'settled') slot.state = 'new';
    this.loader.onChange();
  }

  isAwaited(tile: TileCoords): boolean {
    const state = this.slots.get(getTileKey(tile))?.state;
    return state === 'new' || state === 'loading';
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
    const { signal } = slot.life;
    slot.state = 'loading';
    const value = await loader.load(slot.tile, signal);
    if (signal.aborted) {
      if (value !== undefined) loader.release?.(value);
      return;
    }
    if (slot.value !== undefined) loader.release?.(slot.value);
    slot.state = 'settled';
    slot.value = value;
    loader.onChange();
  }
}
