import type { LayerIdent } from '../../catalogue/layers';
import type { RenderParams } from '../../foundation/events/busEvents';
import { clampLevelsRange } from '../control/clampLevelsRange';
import { map } from '../map/mapInstance';
import { createFullRenderingParams } from '../control/renderUtils';
import { SwitchableTileCache } from '../weather/SwitchableTileCache';
import { type DisplayTile, makeTileLayerCache } from '../weather/tileHelpers';

/** The tiles of one danger at the levels that the user chose. */
export class FlightDangersCache {
  private tiles: SwitchableTileCache<DisplayTile> | null = null;
  private shownPath = '';
  private changeId = 0;

  constructor(
    private readonly ident: LayerIdent,
    private readonly onLoading: (isLoading: boolean) => void = () => {},
  ) {}

  get cache(): SwitchableTileCache<DisplayTile> | null {
    return this.tiles;
  }

  /** The newest update wins, in whatever order they find their data. */
  async update(params: RenderParams, timestamp: number): Promise<void> {
    const change = ++this.changeId;
    const levelsRange = clampLevelsRange(this.ident, params.levelsRange);
    const full = await createFullRenderingParams(this.ident, { ...params, levelsRange }, timestamp);
    if (change !== this.changeId || full.fullPath === this.shownPath) return;
    this.shownPath = full.fullPath;
    const handle = makeTileLayerCache(full);
    const repaint = () => void map.engineMap.triggerRepaint();
    handle.cache.on('tileloaded', repaint);
    handle.cache.once('alltilesloaded', () => {
      if (full.fullPath === this.shownPath) this.onLoading(false);
    });
    this.onLoading(true);
    if (this.tiles) {
      this.tiles.setCache(handle);
    } else {
      this.tiles = new SwitchableTileCache(handle, 1, 2, 2);
      this.tiles.onSwitch = repaint;
    }
    this.updateMapView();
  }

  updateMapView(): void {
    this.tiles?.update(map);
  }

  dispose(): void {
    this.changeId++;
    this.shownPath = '';
    this.tiles?.dispose();
    this.tiles = null;
    this.onLoading(false);
  }
}
