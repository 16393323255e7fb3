/*
 * Gathers the names of the tiles in view and hands them to a texture that draws them. New views
 * and tile changes merely mark the names as outdated; `render` does the work, once the tree is
 * settled or the old names may no longer stand in. A new language loads the tiles again, while
 * switching groups just filters what is there.
 */
import { askPatiently, EventManager, StandIn } from '@kovraCore';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import type { TileCoords } from '../zoom/tileCoords';
import { TileTree } from '../zoom/TileTree';
import { LabelTextureManager } from './LabelTextureManager';
import { followLabelSettings, type Label, loadLabelTile, selectShown } from './labelTiles';

/** The names of a zoomed view. Those on the screen stand in until the next ones are all there. */
export class LabelsController {
  readonly tree: TileTree<Label[]>;
  private readonly events = new EventManager();
  private textures: LabelTextureManager | undefined;
  private isOutdated = false;
  private viewCount = 0;
  private readonly standIn: StandIn;

  constructor(private readonly renderer: GlobeRenderer) {
    const onChange = () => {
      this.isOutdated = true;
      renderer.requestFrame();
    };
    this.standIn = new StandIn(renderer.requestFrame);
    this.tree = new TileTree({
      // A tile that fails for good becomes undefined, which `render` takes as a tile without
      // names.
      load: (tile, signal) => askPatiently(() => loadLabelTile(tile, signal), signal).catch(() => undefined),
      onChange,
    });
    const reload = () => {
      const { tilesInView } = this.tree;
      this.tree.clear();
      this.setView(tilesInView);
    };
    followLabelSettings(this.events, reload, onChange);
  }

  setView(tiles: readonly TileCoords[]): void {
    if (!this.tree.setView(tiles)) return;
    this.isOutdated = true;
    // For the first view, '0' is wanted and shown before '1' is wanted, so the empty screen counts
    // as a finished view.
    if (!this.viewCount) this.showNames();
    this.standIn.want(String(++this.viewCount));
  }

  render(alpha: number): void {
    const { renderer, tree } = this;
    if (this.isOutdated && (tree.isSettled || !this.standIn.mayShow())) {
      this.isOutdated = false;
      // When time has run out on an unsettled tree, the names so far are drawn, but the view is
      // not reported as shown.
      if (tree.isSettled) this.showNames();
      this.textures ??= new LabelTextureManager(renderer, renderer.control.pxRatio > 1 ? 2048 : 1024);
      this.textures.setLabels(selectShown(tree.tilesInView.flatMap((tile) => tree.getValue(tile) ?? [])));
    }
    this.textures?.render(alpha);
  }

  clear(): void {
    this.standIn.release();
    // Back at zero, the next `setView` is treated as a first one again.
    this.viewCount = 0;
    this.tree.clear();
    this.textures?.release();
    this.textures = undefined;
  }

  release(): void {
    this.events.removeListeners();
    this.clear();
  }

  /** Those of the newest view are on the screen; before the first one there are none. */
  private showNames(): void {
    const view = String(this.viewCount);
    this.standIn.want(view);
    this.standIn.show(view);
  }
}
