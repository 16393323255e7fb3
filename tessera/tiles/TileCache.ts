import { FacadeEvented } from '../base/FacadeEvented';
import { TileCoverageState as State, isParentOfWanted, isWanted } from './TileCoverageState';
import {
  compareTileCoords,
  getCoordsKey,
  parseCoordsKey,
  withKey,
  wrappedCoords,
  type KeyedTileCoords,
  type TileCoords,
  type TileRectangle,
} from './tileCoords';
import { TileQuadTree, type TileQuadTreeNode } from './TileQuadTree';
import { visibilityHash } from './visibilityHash';
import { VisibilityTree, type CoveringOptions, type VisibilityTreeNode } from './VisibilityTree';
import type { EngineCamera } from '../engine';

/** Gives the tile, or null for a tile that can't be had. */
export type TileLoader<Tile> = (
  coords: KeyedTileCoords,
  signal: AbortSignal,
) => Promise<Tile | null | undefined> | Tile | null | undefined;

export type TileAnswer<Tile> =
  { status: 'success'; tile: Tile } | { status: 'failed' } | { status: 'aborted' } | { status: 'disposed' };

/** Which loaded tiles that the view does not want are dropped. */
export type RedundancyMode = 'none' | 'preserveParents' | 'all';

interface TileRequest<Tile> {
  coords: TileCoords;
  resolves: Set<(answer: TileAnswer<Tile>) => void>;
}

const deletionCheckMs = 1000;
const deletedReason = 'tile aborted: tile deleted';

/**
 * Loads the tiles that a view wants, keeps them, drops them some time after they are no longer needed, and tells
 * which to draw while others load. What a tile is, only its owner knows.
 *
 * Fires `tileloaded` and `beforetiledeleted` with `coords` and `tile`, `loadended` after every load, and
 * `alltilesloaded` whenever a load ends and no other is running.
 */
export class TileCache<Tile = unknown> extends FacadeEvented {
  /** How long a tile outlives its use; 0 drops it at once. */
  deleteWaitTimeSeconds = 5;
  autoDeleteRedundantTiles: RedundancyMode = 'preserveParents';
  /** Tiles that are wanted along with those of a view. */
  getCompanions?: (tree: VisibilityTree) => KeyedTileCoords[];

  private readonly _loadTile: TileLoader<Tile>;
  private readonly _beforeTileDeleted?: (coords: KeyedTileCoords, tile: Tile | null) => void;
  private readonly _pendingTiles = new Map<string, AbortController>();
  /** Null for a tile whose load failed; it is not asked for again. */
  private readonly _cachedTiles = new Map<string, Tile | null>();
  private readonly _quadtree = new TileQuadTree<Tile>();
  private readonly _tileRequests = new Map<string, TileRequest<Tile>>();
  /** When each deletion was queued, in seconds. */
  private readonly _deleteQueue = new Map<string, number>();
  /** Runs only while the queue holds something, so that an idle cache costs nothing. */
  private _deleteLoop?: ReturnType<typeof setInterval>;
  private _lastVisibilityTree?: VisibilityTree;
  private _lastVisibilityStateHash?: number;

  /** `beforeTileDeleted` frees what the loader made; the tile is null when its load had failed. */
  constructor(
    loadTile: TileLoader<Tile>,
    beforeTileDeleted?: (coords: KeyedTileCoords, tile: Tile | null) => void,
  ) {
    super();
    this._loadTile = loadTile;
    this._beforeTileDeleted = beforeTileDeleted;
  }

  get pendingTilesCount(): number {
    return this._pendingTiles.size;
  }

  get cachedTilesCount(): number {
    return this._cachedTiles.size;
  }

  get requestedTilesCount(): number {
    return this.cachedTilesCount + this.pendingTilesCount;
  }

  get quadTree(): TileQuadTree<Tile> {
    return this._quadtree;
  }

  /** Whether a tile that the view wants is on its way. */
  get isViewLoading(): boolean {
    const wanted = this._lastVisibilityTree?.desiredTilesCanonical ?? [];
    return this._pendingTiles.size > 0 && wanted.some(({ key }) => this._pendingTiles.has(key));
  }

  get visibilityTree(): VisibilityTree | undefined {
    return this._lastVisibilityTree;
  }

  /** Does nothing while the view stays the same, unless forced. */
  update(bounds: TileRectangle, zoom: number, force?: boolean): void;
  update(camera: EngineCamera, options: CoveringOptions, force?: boolean): void;
  update(view: TileRectangle | EngineCamera, second: number | CoveringOptions, force = false): void {
    const hash = visibilityHash(view, second);
    if (!force && hash === this._lastVisibilityStateHash) return;
    this._lastVisibilityStateHash = hash;
    const tree =
      typeof second === 'number'
        ? new VisibilityTree(view as TileRectangle, Math.round(second))
        : new VisibilityTree(view as EngineCamera, second);
    this._lastVisibilityTree = tree;
    const wanted = [...tree.desiredTilesCanonical, ...(this.getCompanions?.(tree) ?? [])];
    this._startLoads(wanted);
    const wantedKeys = new Set(wanted.map(({ key }) => key));
    const unwanted = [...this._pendingTiles.keys()].filter((key) => !wantedKeys.has(key));
    this._deleteTiles(unwanted.map(parseCoordsKey));
    this._deleteRedundantTiles();
  }

  /** Loads the old tiles of the view anew, and those that had failed. Each stays until there is another in its place. */
  renew(isOld: (tile: Tile) => boolean): void {
    for (const coords of this._lastVisibilityTree?.desiredTilesCanonical ?? []) {
      const tile = this._cachedTiles.get(coords.key);
      if (tile === undefined || this._pendingTiles.has(coords.key)) continue;
      if (tile === null || isOld(tile)) void this._load(coords);
    }
  }

  /** Loads and drops tiles without a view. */
  manualUpdate(loads: KeyedTileCoords[], deletes: KeyedTileCoords[]): void {
    this._startLoads(loads);
    this._deleteTiles(deletes);
  }

  getData(coords: TileCoords): Tile | null {
    return this._cachedTiles.get(getCoordsKey(wrappedCoords(coords))) ?? null;
  }

  /** Whether a load of the tile has ended, well or not. */
  hasTile(coords: TileCoords): boolean {
    return this._cachedTiles.has(getCoordsKey(wrappedCoords(coords)));
  }

  forEachTile(callback: (coords: KeyedTileCoords, tile: Tile | null) => void): void {
    for (const [key, tile] of this._cachedTiles) callback(parseCoordsKey(key), tile);
  }

  /** See `TileQuadTree.gatherOrderedRenderable`. */
  getOrderedTilePyramid(
    bounds: TileRectangle,
    z: number,
    parentLevels: number,
    childLevels: number,
  ): KeyedTileCoords[] {
    return this._quadtree.gatherOrderedRenderable(bounds, z, parentLevels, childLevels);
  }

  /**
   * The tiles to draw for a view, coarser ones first. For a missing tile, tiles up to `childLevels` finer stand in,
   * and where they leave gaps, one that is at most `parentLevels` coarser.
   */
  gatherForRendering(
    parentLevels: number,
    childLevels: number,
    tree: VisibilityTree | undefined = this._lastVisibilityTree,
  ): KeyedTileCoords[] {
    const tiles: KeyedTileCoords[] = [];
    /** Gives the coarsest level below the node at which a wanted tile is left uncovered, or Infinity. */
    const gather = (
      node: VisibilityTreeNode,
      loaded: TileQuadTreeNode<Tile> | null,
      wantedLevel: number,
    ): number => {
      const { visibility, z } = node;
      if (!visibility) return Infinity;
      const isParent = isParentOfWanted(visibility);
      const hasData = loaded !== null && loaded.payload !== null;
      const isInReach = isWanted(visibility) || isParent || z - wantedLevel <= childLevels;
      if (hasData && !isParent && isInReach) {
        tiles.push(withKey(node));
        return Infinity;
      }
      if (!isInReach || (!loaded && !isParent)) return z;
      const childWantedLevel = isWanted(visibility) ? z : wantedLevel;
      let uncoveredLevel = Infinity;
      for (let slot = 0; slot < 4; slot++) {
        const child = (tree as VisibilityTree).descendStep(node, slot);
        const level = gather(child, loaded?.children[slot] ?? null, childWantedLevel);
        uncoveredLevel = Math.min(uncoveredLevel, level);
      }
      if (uncoveredLevel === Infinity) return Infinity;
      if (!isParent) return z;
      if (hasData && uncoveredLevel - z <= parentLevels) {
        tiles.push(withKey(node));
        return Infinity;
      }
      return uncoveredLevel;
    };
    for (const root of tree?.roots ?? []) gather(root, this._quadtree.root, 0);
    return tiles.sort(compareTileCoords);
  }

  /** Waits for a tile that some update loads. Only an abort after the call counts. */
  awaitTile(coords: TileCoords, signal?: AbortSignal): Promise<TileAnswer<Tile>> {
    const canonical = wrappedCoords(coords);
    const key = getCoordsKey(canonical);
    const cached = this._cachedTiles.get(key);
    if (cached !== undefined) return Promise.resolve(toAnswer(cached));
    return new Promise((resolve) => {
      const request = this._tileRequests.get(key) ?? { coords: canonical, resolves: new Set() };
      this._tileRequests.set(key, request);
      const abort = () => {
        request.resolves.delete(answer);
        if (!request.resolves.size && this._tileRequests.get(key) === request) this._tileRequests.delete(key);
        resolve({ status: 'aborted' });
      };
      const answer = (result: TileAnswer<Tile>) => {
        signal?.removeEventListener('abort', abort);
        resolve(result);
      };
      request.resolves.add(answer);
      signal?.addEventListener('abort', abort, { once: true });
    });
  }

  /** Drops a tile at once. The coordinates must be canonical. */
  forceDeleteTile(coords: TileCoords): void {
    const keyed = withKey(coords);
    const { key } = keyed;
    const pending = this._pendingTiles.get(key);
    if (pending) {
      this._pendingTiles.delete(key);
      pending.abort(deletedReason);
    } else if (this._cachedTiles.has(key)) {
      const tile = this._cachedTiles.get(key) ?? null;
      this.fire('beforetiledeleted', { coords: keyed, tile });
      this._beforeTileDeleted?.(keyed, tile);
      this._cachedTiles.delete(key);
      this._quadtree.delete(keyed.x, keyed.y, keyed.z);
    }
    this._deleteQueue.delete(key);
  }

  /** The next update asks again for tiles whose load has failed. */
  forgetFailures(): void {
    for (const [key, tile] of this._cachedTiles) if (tile === null) this.forceDeleteTile(parseCoordsKey(key));
    this._lastVisibilityStateHash = undefined;
  }

  /** Ends all loads; the tiles that are there stay. */
  cancelLoads(): void {
    for (const key of [...this._pendingTiles.keys()]) this.forceDeleteTile(parseCoordsKey(key));
  }

  /** Drops every tile and load; the next update asks for them again. */
  deleteAllTiles(): void {
    for (const key of [...this._pendingTiles.keys(), ...this._cachedTiles.keys()]) {
      this.forceDeleteTile(parseCoordsKey(key));
    }
    this._lastVisibilityStateHash = undefined;
  }

  dispose(): void {
    this.deleteAllTiles();
    const requests = [...this._tileRequests.values()];
    this._tileRequests.clear();
    for (const { resolves } of requests) for (const answer of resolves) answer({ status: 'disposed' });
    this._stopDeleteLoop();
  }

  private _startLoads(tiles: KeyedTileCoords[]): void {
    for (const tile of tiles) {
      if (!this._cachedTiles.has(tile.key) && !this._pendingTiles.has(tile.key)) void this._load(tile);
      this._deleteQueue.delete(tile.key);
    }
  }

  private async _load(coords: KeyedTileCoords): Promise<void> {
    const { key } = coords;
    const controller = new AbortController();
    const { signal } = controller;
    this._pendingTiles.set(key, controller);
    let tile: Tile | null = null;
    try {
      tile = (await this._loadTile(coords, signal)) ?? null;
    } catch (error) {
      if (!signal.aborted) console.error(error);
    }
    if (!signal.aborted) this._keep(coords, tile);
    else if (tile !== null) this._beforeTileDeleted?.(coords, tile);
    this.fire('loadended');
    if (!this._pendingTiles.size) this.fire('alltilesloaded');
  }

  private _keep(coords: KeyedTileCoords, tile: Tile | null): void {
    const { x, y, z, key } = coords;
    const former = this._cachedTiles.get(key) ?? null;
    this._pendingTiles.delete(key);
    if (tile === null && former !== null) return;
    if (former !== null) this._beforeTileDeleted?.(coords, former);
    this._cachedTiles.set(key, tile);
    if (tile !== null) this._quadtree.set(x, y, z, tile);
    const request = this._tileRequests.get(key);
    this._tileRequests.delete(key);
    for (const answer of request?.resolves ?? []) answer(toAnswer(tile));
    if (tile !== null) {
      this.fire('tileloaded', { coords, tile });
      this._deleteRedundantTiles(coords);
    }
  }

  /** Drops the tiles after the grace time; loads end at once. */
  private _deleteTiles(tiles: KeyedTileCoords[]): void {
    const now = getSeconds();
    for (const tile of tiles) {
      if (this._pendingTiles.has(tile.key) || this.deleteWaitTimeSeconds <= 0) this.forceDeleteTile(tile);
      else if (!this._deleteQueue.has(tile.key)) this._deleteQueue.set(tile.key, now);
    }
    if (this._deleteQueue.size)
      this._deleteLoop ??= setInterval(() => this._deleteQueuedTiles(), deletionCheckMs);
  }

  private _deleteQueuedTiles(): void {
    const latest = getSeconds() - this.deleteWaitTimeSeconds;
    for (const [key, queued] of this._deleteQueue) {
      if (queued <= latest) this.forceDeleteTile(parseCoordsKey(key));
    }
    if (!this._deleteQueue.size) this._stopDeleteLoop();
  }

  private _stopDeleteLoop(): void {
    clearInterval(this._deleteLoop);
    this._deleteLoop = undefined;
  }

  /** After a load only the branches that the loaded tile can have changed are walked. */
  private _deleteRedundantTiles(loaded?: TileCoords): void {
    const mode = this.autoDeleteRedundantTiles;
    const tree = this._lastVisibilityTree;
    if (mode === 'none' || !tree) return;
    const hash = this._lastVisibilityStateHash ?? 0;
    const redundant: KeyedTileCoords[] = [];

    const collectBelow = (node: TileQuadTreeNode<Tile>) => {
      for (const child of node.children) {
        if (!child) continue;
        if (this._cachedTiles.has(child.key)) redundant.push(child);
        collectBelow(child);
      }
    };
    /** Whether loaded tiles cover all that the view wants of the node's area. */
    const isCovered = (
      node: TileQuadTreeNode<Tile>,
      union: VisibilityTreeNode | null | undefined,
    ): boolean => {
      const isCached = this._cachedTiles.has(node.key);
      if (loaded && node.flags?.visibilityHash === hash && isBeside(node, loaded)) {
        return node.flags.allCovered || isCached;
      }
      delete node.flags;
      if (!union?.visibility) {
        if (isCached) redundant.push(node);
        collectBelow(node);
        return true;
      }
      if (isWanted(union.visibility)) {
        // What is below a wanted tile stands in for it until it is there.
        if (isCached) collectBelow(node);
        return isCached;
      }
      let allCovered = true;
      for (let slot = 0; slot < 4; slot++) {
        const child = node.children[slot];
        const unionChild = union.children[slot];
        const isChildCovered = child
          ? isCovered(child, unionChild)
          : (unionChild?.visibility ?? State.NotVisible) === State.NotVisible;
        allCovered &&= isChildCovered;
      }
      node.flags = { allCovered, visibilityHash: hash };
      if (mode === 'all' && isCached && allCovered) redundant.push(node);
      return allCovered || isCached;
    };
    isCovered(this._quadtree.root, tree.canonicalUnionRoot);
    this._deleteTiles(redundant);
  }
}

function toAnswer<Tile>(tile: Tile | null): TileAnswer<Tile> {
  return tile === null ? { status: 'failed' } : { status: 'success', tile };
}

function getSeconds(): number {
  return performance.now() / 1000;
}

/** Whether the node is no deeper than the tile, and neither the tile nor an ancestor of it. */
function isBeside(node: TileCoords, tile: TileCoords): boolean {
  const shift = tile.z - node.z;
  return shift >= 0 && (tile.x >> shift !== node.x || tile.y >> shift !== node.y);
}
