import type { TesseraMap, TileCache, VisibilityTree } from '@tessera';
import { Bounds } from '@tessera';
import { longestStandInMs } from '../control/renderUtils';
import { type TileCacheHandle, viewOptions } from './tileHelpers';
import type { TileCoords } from './TilePreprocessor';

type Transform = TesseraMap['engineMap']['transform'];

/**
 * Keeps the tiles of the last picture on the screen until all tiles of the next one are there, but not for longer than
 * `longestStandInMs`: then those that still load are gaps. A cache that is handed over belongs to it: it destroys the
 * cache when it is replaced.
 */
export class SwitchableTileCache<Tile> {
  /** Runs after every switch. */
  onSwitch: (() => void) | null = null;
  /** Hears whether tiles of the newest picture that the view wants are still on their way. */
  onLoading: ((isLoading: boolean) => void) | null = null;
  private isLoading = false;
  private nextHandle: TileCacheHandle<Tile> | null = null;
  private pendingSwitch: (() => void) | null = null;
  private forceTimer: ReturnType<typeof setTimeout> | undefined;
  private lastTransform: Transform | null = null;
  private _lastBounds = new Bounds([0, 0], [0, 0]);
  private _lastZoom = 0;

  constructor(
    private currentHandle: TileCacheHandle<Tile>,
    readonly keepBuffer = 0,
    private readonly lowerZoomLimit = 0,
    private readonly higherZoomLimit = 0,
  ) {
    currentHandle.cache.on('loadended', this.checkLoading);
  }

  get currentCache(): TileCacheHandle<Tile> {
    return this.currentHandle;
  }

  /** Whether a next picture is on its way. */
  get isSwitching(): boolean {
    return this.nextHandle !== null;
  }

  get lastBounds(): Bounds {
    return this._lastBounds;
  }

  get lastZoom(): number {
    return this._lastZoom;
  }

  setCache(handle: TileCacheHandle<Tile>): void {
    if (handle === this.currentHandle) {
      throw new Error(
        'SwitchableTileCache: bad usage: tried to switch to a cache that is already used as the current cache.',
      );
    }
    if (handle === this.nextHandle) {
      throw new Error(
        'SwitchableTileCache: bad usage: tried to switch to a cache that is already being set up as the next cache.',
      );
    }
    this.pendingSwitch = null;
    this.nextHandle?.destroy();

    let hasSwitched = false;
    const switchNow = () => {
      if (hasSwitched) {
        throw new Error(
          'SwitchableTileCache: attempted to switch to a cache that was already switched to being the main cache. This should never happen.',
        );
      }
      hasSwitched = true;
      this.pendingSwitch = null;
      this.checkReadiness(handle);
      const previous = this.currentHandle;
      this.currentHandle = handle;
      this.nextHandle = null;
      previous.destroy();
      this.onSwitch?.();
    };
    this.pendingSwitch = switchNow;
    this.nextHandle = handle;
    clearTimeout(this.forceTimer);
    this.forceTimer = setTimeout(() => this.forceSwitch(), longestStandInMs);
    handle.cache.once('alltilesloaded', switchNow);
    handle.cache.on('loadended', this.checkLoading);
    this.updateCache();
  }

  /** Shows the next picture with the tiles that it has so far. */
  forceSwitch(): void {
    const { pendingSwitch, nextHandle } = this;
    if (!pendingSwitch || !nextHandle) return;
    nextHandle.cache.off('alltilesloaded', pendingSwitch);
    pendingSwitch();
  }

  update(map: TesseraMap): void {
    const zoom = Math.round(map.getZoom());
    const { min, max } = map.getTileBounds(zoom);
    const buffer = this.keepBuffer;
    this._lastBounds = new Bounds(
      [min.x - buffer, Math.max(0, min.y - buffer)],
      [max.x + buffer, Math.min(2 ** zoom - 1, max.y + buffer)],
    );
    this._lastZoom = zoom;
    this.lastTransform = map.engineMap.transform;
    this.updateCache();
  }

  getRenderableCoords(): TileCoords[] {
    const tree: VisibilityTree | undefined = this.nextHandle?.cache.visibilityTree ?? undefined;
    return this.currentHandle.cache.gatherForRendering(this.lowerZoomLimit, this.higherZoomLimit, tree);
  }

  getRenderableCoordsLegacy(): TileCoords[] {
    return this.currentHandle.cache.getOrderedTilePyramid(
      this._lastBounds,
      this._lastZoom,
      this.lowerZoomLimit,
      this.higherZoomLimit,
    );
  }

  getTile(coords: TileCoords): Tile | null {
    return this.currentHandle.cache.getData(coords);
  }

  hasTile(coords: TileCoords): boolean {
    return this.currentHandle.cache.hasTile(coords);
  }

  /** Waits for the tile of the newest picture. */
  awaitTile(coords: TileCoords, signal?: AbortSignal): ReturnType<TileCache<Tile>['awaitTile']> {
    return (this.nextHandle ?? this.currentHandle).cache.awaitTile(coords, signal);
  }

  dispose(): void {
    clearTimeout(this.forceTimer);
    this.pendingSwitch = null;
    this.nextHandle?.destroy();
    this.nextHandle = null;
    this.currentHandle.destroy();
    this.setLoading(false);
  }

  private readonly checkLoading = (): void =>
    this.setLoading((this.nextHandle ?? this.currentHandle).cache.isViewLoading);

  private setLoading(isLoading: boolean): void {
    if (isLoading === this.isLoading) return;
    this.isLoading = isLoading;
    this.onLoading?.(isLoading);
  }

  private checkReadiness(handle: TileCacheHandle<Tile>): void {
    const readyMessage =
      "SwitchableTileCache: 'alltilesloaded' event fired on a cache that should be ready to be switched, but this cache is ";
    if (this.nextHandle !== handle) {
      throw new Error(`${readyMessage}no longer assigned as the next one. This state should never happen.`);
    }
    if (this.currentHandle === handle) {
      throw new Error(`${readyMessage}already the current cache. This state should never happen.`);
    }
  }

  private updateCache(): void {
    const transform = this.lastTransform;
    if (!transform) return;
    const { cache } = this.nextHandle ?? this.currentHandle;
    cache.update(transform, viewOptions(transform));
    this.checkLoading();
  }
}
