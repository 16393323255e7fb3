import { createPauses, EventManager } from '@kovraCore';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { listWorldTiles, type TileCoords } from '../zoom/tileCoords';
import { LabelTextureManager, leastGlobeSize } from './LabelTextureManager';
import { followLabelSettings, type Label, loadLabelTile, selectShown } from './labelTiles';

const zoom = 4;
const textureSize = 2048;
/** Enough requests to be quick, and few enough that those of the weather get in between. */
const atOnce = 12;
/** Names that come in between wait for each other, since all are laid out anew. */
const batchMs = 3000;

/** The names of the whole Earth. They are loaded when the globe is first large enough for them. */
export class StaticLabelSet {
  private readonly events = new EventManager();
  private loading: AbortController | undefined;
  private labels: Label[] = [];
  private textures: LabelTextureManager | undefined;
  private fade = 0;

  constructor(private readonly renderer: GlobeRenderer) {
    followLabelSettings(
      this.events,
      () => this.forget(),
      () => this.textures?.setLabels(selectShown(this.labels)),
    );
  }

  render(alpha: number): void {
    const { renderer, textures } = this;
    if (!this.loading && renderer.control.globeSize > leastGlobeSize) {
      this.loading = new AbortController();
      void this.load(this.loading.signal);
    }
    if (!textures) return;
    this.fade = Math.min(1, this.fade + 2 * renderer.blendingStep);
    if (this.fade < 1) renderer.requestFrame();
    textures.render(alpha * this.fade);
  }

  release(): void {
    this.events.removeListeners();
    this.forget();
  }

  private forget(): void {
    this.loading?.abort();
    this.textures?.release();
    this.loading = this.textures = undefined;
    this.labels = [];
    this.fade = 0;
    this.renderer.requestFrame();
  }

  /** The names of tiles that fail follow when these have come after all. */
  private async load(signal: AbortSignal): Promise<void> {
    const pause = createPauses(signal);
    let tiles = await this.loadOnce(listWorldTiles(zoom), signal);
    while (tiles.length && !signal.aborted) {
      await pause();
      tiles = await this.loadOnce(tiles, signal);
    }
  }

  /** Gives the tiles that have failed. */
  private async loadOnce(tiles: TileCoords[], signal: AbortSignal): Promise<TileCoords[]> {
    const waiting = tiles.values();
    const failed: TileCoords[] = [];
    const found: Label[] = [];
    const showFound = () => void (found.length && !signal.aborted && this.add(found.splice(0)));
    // A tile that keeps its answer back does not keep back the others.
    const timer = setInterval(showFound, batchMs);
    const work = async () => {
      for (const tile of waiting) {
        if (signal.aborted) return;
        await loadLabelTile(tile, signal).then(
          (labels) => found.push(...labels),
          () => failed.push(tile),
        );
      }
    };
    await Promise.all(Array.from({ length: atOnce }, work));
    clearInterval(timer);
    showFound();
    return failed;
  }

  private add(labels: Label[]): void {
    this.labels = [...this.labels, ...labels];
    this.textures ??= new LabelTextureManager(this.renderer, textureSize);
    this.textures.setLabels(selectShown(this.labels));
    this.renderer.requestFrame();
  }
}
