import type { TesseraMap, TileCache, VisibilityTree } from '@tessera';
import { Bounds } from '@tessera';
import type { FullRenderingParams } from '../control/FullRenderingParams';
import { restMs } from '../control/renderUtils';
import { StandIn } from '../control/StandIn';
import { type TileCacheHandle, viewOptions } from './tileHelpers';
import type { TileCoords } from './TilePreprocessor';

type Transform = TesseraMap['engineMap']['transform'];

/** Where some tiles have come, the others follow in about the time that those took, but at least this, or not at all. */
const shortestGapMs = 1000;

/** Whether the pictures differ in nothing but the time. */
function isOtherTime(a?: FullRenderingParams, b?: FullRenderingParams): boolean {
  if (!a || !b) return false;
  const withoutTime = ({ fullPath, path }: FullRenderingParams) => fullPath.replace(`/${path}/`, '/');
  return a.layer === b.layer && a.path !== b.path && withoutTime(a) === withoutTime(b);
}

/**
 * Keeps the tiles of the last picture on the screen until all tiles of the next one are there, or no more of them come,
 * but never for longer than a picture may stand in for what is asked for: then the next one shows with the tiles that it
 * has. A cache that is handed over belongs to it: it destroys the cache when it is replaced.
 */
export class SwitchableTileCache<Tile> {
  /** Runs after every switch. */
  onSwitch: (() => void) | null = null;
  /** Hears whether tiles of the newest picture that the view wants are still on their way. */
  onLoading: ((isLoading: boolean) => void) | null = null;
  private isLoading = false;
  private nextHandle: TileCacheHandle<Tile> | null = null;
  /** The newest picture, while that of an earlier time gets complete. */
  private waitingHandle: TileCacheHandle<Tile> | null = null;
  private pendingSwitch: (() => void) | null = null;
  private restTimer: ReturnType<typeof setTimeout> | undefined;
  private gapTimer: ReturnType<typeof setTimeout> | undefined;
  /** When the loads that are under way began. */
  private begunAt = performance.now();
  /** What has not come yet of the picture under way is not worth waiting for. */
  private hasGap = false;
  private readonly standIn = new StandIn(() => this.endStandIn());
  private readonly keys = new WeakMap<TileCacheHandle<Tile>, string>();
  private keyCount = 0;
  private lastTransform: Transform | null = null;
  private _lastBounds = new Bounds([0, 0], [0, 0]);
  private _lastZoom = 0;

  constructor(
    private currentHandle: TileCacheHandle<Tile>,
    readonly keepBuffer = 0,
    private readonly lowerZoomLimit = 0,
    private readonly higherZoomLimit = 0,
  ) {
    this.want(currentHandle);
    this.standIn.show(this.getKey(currentHandle));
    this.follow(currentHandle);
  }

  get currentCache(): TileCacheHandle<Tile> {
    return this.currentHandle;
  }

  /** Whether a next picture is on its way. */
  get isSwitching(): boolean {
    return this.nextHandle !== null || this.waitingHandle !== null;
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
    if (handle === this.nextHandle || handle === this.waitingHandle) {
      throw new Error(
        'SwitchableTileCache: bad usage: tried to switch to a cache that is already being set up as the next cache.',
      );
    }
    this.want(handle);
    this.waitingHandle?.destroy();
    this.waitingHandle = handle;
    clearTimeout(this.restTimer);
    if (this.isWorthCompleting(handle)) {
      this.restTimer = setTimeout(this.loadNewest, restMs);
      this.checkLoading();
    } else {
      this.loadNewest();
    }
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

  /** None once the picture may no longer stand in for the one that is asked for. */
  getRenderableCoords(): TileCoords[] {
    if (!this.standIn.mayShow()) return [];
    const tree: VisibilityTree | undefined = this.nextHandle?.cache.visibilityTree ?? undefined;
    return this.currentHandle.cache.gatherForRendering(this.lowerZoomLimit, this.higherZoomLimit, tree);
  }

  getRenderableCoordsLegacy(): TileCoords[] {
    if (!this.standIn.mayShow()) return [];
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
    return this.newestHandle.cache.awaitTile(coords, signal);
  }

  dispose(): void {
    clearTimeout(this.restTimer);
    clearTimeout(this.gapTimer);
    this.standIn.release();
    this.pendingSwitch = null;
    this.waitingHandle?.destroy();
    this.nextHandle?.destroy();
    this.waitingHandle = this.nextHandle = null;
    this.currentHandle.destroy();
    this.setLoading(false);
  }

  private get newestHandle(): TileCacheHandle<Tile> {
    return this.waitingHandle ?? this.nextHandle ?? this.currentHandle;
  }

  private getKey = (handle: TileCacheHandle<Tile>): string => this.keys.get(handle)!;

  private want(handle: TileCacheHandle<Tile>): void {
    const key = String(++this.keyCount);
    this.keys.set(handle, key);
    this.standIn.want(key, handle.params?.askedAt);
  }

  /**
   * Whether a picture is under way that may still show, and differs from the newest one only by its time. While time
   * moves on, it gets complete before the newest one follows, so that the map keeps moving.
   */
  private isWorthCompleting({ params }: TileCacheHandle<Tile>): boolean {
    const underWay = this.nextHandle ?? this.currentHandle;
    return (
      !this.hasGap &&
      (underWay === this.nextHandle || underWay.cache.isViewLoading) &&
      isOtherTime(underWay.params, params) &&
      this.standIn.mayShow(this.getKey(underWay))
    );
  }

  /** Begins with the newest picture, if that still waits, in place of the one under way. */
  private readonly loadNewest = (): void => {
    const handle = this.waitingHandle;
    if (!handle) return;
    clearTimeout(this.restTimer);
    clearTimeout(this.gapTimer);
    this.hasGap = false;
    this.waitingHandle = null;
    this.nextHandle?.destroy();
    // Nobody waits any more for what the picture on the screen still lacks.
    this.currentHandle.cache.cancelLoads();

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
      this.standIn.show(this.getKey(handle));
      previous.destroy();
      this.onSwitch?.();
      if (!handle.cache.isViewLoading) this.loadNewest();
    };
    this.pendingSwitch = switchNow;
    this.nextHandle = handle;
    handle.cache.once('alltilesloaded', switchNow);
    this.follow(handle);
    this.updateCache();
  };

  /** No more tiles come of the picture under way: it shows as it is, and the newest one follows. */
  private readonly acceptGaps = (): void => {
    this.hasGap = true;
    this.forceSwitch();
    this.loadNewest();
  };

  /** What shows has to go: the newest picture that has begun takes its place, unless its own time is over, too. */
  private endStandIn(): void {
    if (!this.nextHandle || !this.standIn.mayShow(this.getKey(this.nextHandle))) this.loadNewest();
    this.forceSwitch();
  }

  private follow({ cache }: TileCacheHandle<Tile>): void {
    cache.on('tileloaded', () => {
      this.hasGap = false;
      clearTimeout(this.gapTimer);
      const gapMs = Math.max(2 * (performance.now() - this.begunAt), shortestGapMs);
      this.gapTimer = setTimeout(this.acceptGaps, gapMs);
    });
    cache.on('loadended', () => {
      // After a forced switch the picture gets complete on the screen.
      if (!this.nextHandle && !this.currentHandle.cache.isViewLoading) this.loadNewest();
      this.checkLoading();
    });
  }

  private readonly checkLoading = (): void =>
    this.setLoading(this.waitingHandle !== null || this.newestHandle.cache.isViewLoading);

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
    if (!cache.isViewLoading) this.begunAt = performance.now();
    cache.update(transform, viewOptions(transform));
    this.checkLoading();
  }
}
