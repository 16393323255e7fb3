import { askPatiently, EventManager, renderUtils } from '@kovraCore';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import type { TileCoords } from '../zoom/tileCoords';
import { TileTree } from '../zoom/TileTree';
import { LabelTextureManager } from './LabelTextureManager';
import { followLabelSettings, type Label, loadLabelTile, selectShown } from './labelTiles';

/** The names of a zoomed view. Those on the screen stay until the next ones are all there, or late. */
export class LabelsController {
  readonly tree: TileTree<Label[]>;
  private readonly events = new EventManager();
  private textures: LabelTextureManager | undefined;
  private isOutdated = false;
  /** Runs while those on the screen may stay. */
  private standInTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly renderer: GlobeRenderer) {
    const onChange = () => {
      this.isOutdated = true;
      renderer.requestFrame();
    };
    this.tree = new TileTree({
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
    clearTimeout(this.standInTimer);
    this.standInTimer = setTimeout(() => {
      this.standInTimer = undefined;
      this.renderer.requestFrame();
    }, renderUtils.longestStandInMs);
  }

  render(alpha: number): void {
    const { renderer, tree } = this;
    if (this.isOutdated && (tree.isSettled || !this.standInTimer)) {
      this.isOutdated = false;
      this.textures ??= new LabelTextureManager(renderer, renderer.control.pxRatio > 1 ? 2048 : 1024);
      this.textures.setLabels(selectShown(tree.tilesInView.flatMap((tile) => tree.getValue(tile) ?? [])));
    }
    this.textures?.render(alpha);
  }

  clear(): void {
    clearTimeout(this.standInTimer);
    this.standInTimer = undefined;
    this.tree.clear();
    this.textures?.release();
    this.textures = undefined;
  }

  release(): void {
    this.events.removeListeners();
    this.clear();
  }
}
