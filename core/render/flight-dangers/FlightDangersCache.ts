import { tilesOverlap } from '@tessera';
import type { LayerIdent } from '../../catalogue/layers';
import type { RenderParams } from '../../foundation/events/busEvents';
import { clampLevelsRange } from '../control/clampLevelsRange';
import { createFullRenderingParams, longestStandInMs } from '../control/renderUtils';
import { map, setTileLayerLoader } from '../map/map';
import { SwitchableTileCache } from '../weather/SwitchableTileCache';
import { type DisplayTile, makeTileLayerCache } from '../weather/tileHelpers';
import type { TileCoords } from '../weather/TilePreprocessor';

export interface DangerTile {
  coords: TileCoords;
  tile?: DisplayTile & { valid: true };
}

export interface DangerTiles {
  known: DangerTile[];
  /** Those of the view where nobody can tell whether there is danger. */
  unknown: DangerTile[];
}

const repaint = () => void map.engineMap.triggerRepaint();

/** The tiles of one danger at the levels that the user chose. */
export class FlightDangersCache {
  private tiles: SwitchableTileCache<DisplayTile> | null = null;
  private shownPath = '';
  private changeId = 0;
  /** Runs while tiles are on their way that are not yet missed. */
  private patienceTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly ident: LayerIdent) {}

  /** The newest update wins, in whatever order they find their data. */
  async update(params: RenderParams, timestamp: number): Promise<void> {
    const change = ++this.changeId;
    const levelsRange = clampLevelsRange(this.ident, params.levelsRange);
    const full = await createFullRenderingParams(this.ident, { ...params, levelsRange }, timestamp);
    if (change !== this.changeId || full.fullPath === this.shownPath) return;
    this.shownPath = full.fullPath;
    const handle = makeTileLayerCache(full);
    handle.cache.on('loadended', repaint);
    if (this.tiles) {
      this.tiles.setCache(handle);
    } else {
      this.tiles = new SwitchableTileCache(handle, 1, 2, 2);
      this.tiles.onSwitch = repaint;
      this.tiles.onLoading = (isLoading) => this.setLoading(isLoading);
    }
    this.updateMapView();
  }

  updateMapView(): void {
    this.tiles?.update(map);
  }

  listTiles(): DangerTiles {
    const { tiles } = this;
    if (!tiles) return { known: [], unknown: [] };
    const known = tiles.getRenderableCoords().flatMap((coords) => {
      const tile = tiles.getTile(coords);
      return tile?.valid ? [{ coords, tile }] : [];
    });
    const isPatient = tiles.isSwitching || this.patienceTimer !== undefined;
    const wanted = (!isPatient && tiles.currentCache.cache.visibilityTree?.desiredTiles) || [];
    const isUnknown = (tile: TileCoords) => !known.some(({ coords }) => tilesOverlap(coords, tile));
    return { known, unknown: wanted.filter(isUnknown).map((coords) => ({ coords })) };
  }

  dispose(): void {
    this.changeId++;
    this.shownPath = '';
    this.tiles?.dispose();
    this.tiles = null;
  }

  private setLoading(isLoading: boolean): void {
    setTileLayerLoader(this.ident, isLoading);
    clearTimeout(this.patienceTimer);
    this.patienceTimer = undefined;
    if (!isLoading) return;
    this.patienceTimer = setTimeout(() => {
      this.patienceTimer = undefined;
      repaint();
    }, longestStandInMs);
  }
}
