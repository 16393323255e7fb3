/*
 * Holds the tiles of one danger and sorts the tiles in view into known, awaited and missing ones
 * for whoever draws them. `update` gives each request a number, finds the full parameters and
 * loads a new set of tiles only when their path differs from the last. The number is wanted at
 * once, but shown when the set it belongs to is the current one, so `listTiles` can tell an old
 * picture from the one asked for. Loading and switching sets report back through the callbacks set
 * in `loadTiles`, which end in a repaint or a new check of wholeness.
 */
import type { RenderParams } from '../../foundation/events/busEvents';
import { askPatiently } from '../../foundation/network/askPatiently';
import { createFullRenderingParams, type FullRenderingParams } from '../control/renderUtils';
import { StandIn } from '../control/StandIn';
import { listTileLoads, type TileLoad } from '../control/tilesAhead';
import { map, setTileLayerLoader } from '../map/map';
import { SwitchableTileCache } from '../weather/SwitchableTileCache';
import { type DisplayTile, makeTileLayerCache, type TileLayerCacheHandle } from '../weather/tileHelpers';
import type { TileCoords } from '../weather/TilePreprocessor';
import { findGaps } from './findGaps';
import { type DangerIdent, setAwaited } from './missingDangers';

/**
 * Gaps carry coordinates alone; `tile` is set for known ones.
 */
export interface DangerTile {
  coords: TileCoords;
  tile?: DisplayTile & { valid: true };
}

export interface DangerTiles {
  known: DangerTile[];
  /** Where the data are still to come. */
  awaited: DangerTile[];
  /** Where there are none. */
  missing: DangerTile[];
}

const repaint = () => void map.engineMap.triggerRepaint();

/** The tiles of one danger at the levels that the user chose. */
export class FlightDangersCache {
  private tiles: SwitchableTileCache<DisplayTile> | null = null;
  private path = '';
  private changeId = 0;
  private request = new AbortController();
  private newest: TileLayerCacheHandle | undefined;
  /** To which change of time, model or levels each set of tiles belongs. */
  private readonly changes = new WeakMap<object, string>();
  /**
   * Compares the number of the wanted change with that of the set on display.
   */
  private readonly picture = new StandIn(repaint);
  /** A picture with gaps may stand in for a whole one: until they are missed, they are left blank. */
  private readonly wholeness = new StandIn(repaint);
  private isLoading = false;
  private latest: RenderParams | undefined;

  constructor(private readonly ident: DangerIdent) {
    this.wholeness.want('whole');
    this.wholeness.show('whole');
  }

  /** The newest update wins, in whatever order they find their data. It asks a busy server until it knows. */
  async update(params: RenderParams, timestamp: number): Promise<void> {
    const change = String(++this.changeId);
    this.latest = params;
    this.picture.want(change);
    this.checkWholeness();
    // The earlier call finds its signal aborted after the wait and returns, so a late answer
    // cannot replace newer tiles.
    this.request.abort();
    const { signal } = (this.request = new AbortController());
    const find = () => createFullRenderingParams(this.ident, params, timestamp);
    const full = await askPatiently(find, signal).catch((error: unknown) => {
      if (!signal.aborted) throw error;
    });
    if (!full || signal.aborted) return;
    // With an equal path the loaded set is kept, and just its number moves on.
    if (!this.newest || full.fullPath !== this.path) this.loadTiles(full);
    // The number belongs to the newest set, which need not be the current one yet. If change 1
    // loaded set A and change 2 loads set B, A keeps "1" until the switch, while "2" is already
    // wanted.
    this.changes.set(this.newest!, change);
    this.showTiles();
  }

  /** What has to be there before another time can be drawn. */
  async listLoads(timestamp: number): Promise<TileLoad[]> {
    if (!this.latest) return [];
    return listTileLoads(await createFullRenderingParams(this.ident, this.latest, timestamp));
  }

  updateMapView(): void {
    this.tiles?.update(map);
  }

  listTiles(inView: readonly TileCoords[]): DangerTiles {
    const { wholeness } = this;
    // Without a picture that may be shown, nothing is known or missing, and the whole view counts
    // as awaited.
    const tiles = this.picture.mayShow() ? this.tiles : null;
    const known = (tiles?.getRenderableCoords() ?? []).flatMap((coords) => {
      const tile = tiles!.getTile(coords);
      return tile?.valid ? [{ coords, tile }] : [];
    });
    const coverage = known.map(({ coords }) => coords);
    // A tile that the set has, but without valid content, is missing. One that it does not have
    // may still come.
    const isMissing = (tile: TileCoords) => tiles?.hasTile(tile) === true && !tiles.getTile(tile)?.valid;
    const listGaps = (wanted: readonly TileCoords[]) =>
      wanted.flatMap((tile) => findGaps(tile, coverage)).map((coords) => ({ coords }));
    const mayBeBlank = !wholeness.isCurrent && wholeness.mayShow();
    return {
      known,
      awaited: mayBeBlank ? [] : listGaps(inView.filter((tile) => !isMissing(tile))),
      missing: listGaps(inView.filter(isMissing)),
    };
  }

  dispose(): void {
    this.request.abort();
    // `path` keeps its value, so it is the empty `newest` that makes a later update load again,
    // even for the same path.
    this.newest = undefined;
    this.tiles?.dispose();
    this.tiles = null;
    this.picture.release();
    this.wholeness.release();
  }

  private loadTiles(full: FullRenderingParams): void {
    this.path = full.fullPath;
    const handle = (this.newest = makeTileLayerCache(full));
    handle.cache.on('loadended', repaint);
    if (this.tiles) {
      this.tiles.setCache(handle);
    } else {
      this.tiles = new SwitchableTileCache(handle, 1, 2, 2);
      this.tiles.onSwitch = () => this.showTiles();
      this.tiles.onLoading = (isLoading) => {
        setTileLayerLoader(this.ident, isLoading);
        setAwaited(this, this.ident, isLoading);
        this.isLoading = isLoading;
        this.checkWholeness();
      };
    }
    this.updateMapView();
  }

  private showTiles(): void {
    // Asks for the current set, not the newest: until the switch, the old number is the honest
    // answer.
    const change = this.tiles && this.changes.get(this.tiles.currentCache);
    if (change) this.picture.show(change);
    this.checkWholeness();
    repaint();
  }

  /**
   * The constructor shows "whole" and nothing else is shown later, so wanting "awaited" is what
   * marks the picture as incomplete.
   */
  private checkWholeness(): void {
    const isWhole = this.picture.isCurrent && !this.isLoading;
    this.wholeness.want(isWhole ? 'whole' : 'awaited');
  }
}
