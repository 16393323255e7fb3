import { EventManager } from '@kovraCore';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { listWorldTiles } from '../zoom/tileCoords';
import { LabelTextureManager, leastGlobeSize } from './LabelTextureManager';
import { followLabelSettings, type Label, loadLabelTile, selectShown } from './labelTiles';

const zoom = 4;
const textureSize = 2048;
/** Enough requests to be quick, and few enough that those of the weather get in between. */
const atOnce = 12;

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
    if (!this.loading && renderer.control.globeSize > leastGlobeSize) void this.load();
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
    this.fade = 0;
    this.renderer.requestFrame();
  }

  private async load(): Promise<void> {
    const { signal } = (this.loading = new AbortController());
    const waiting = listWorldTiles(zoom).entries();
    const tiles: Label[][] = [];
    const work = async () => {
      for (const [index, tile] of waiting) {
        if (!signal.aborted) tiles[index] = (await loadLabelTile(tile, signal)) ?? [];
      }
    };
    await Promise.all(Array.from({ length: atOnce }, work));
    if (signal.aborted) return;
    this.labels = tiles.flat();
    this.textures = new LabelTextureManager(this.renderer, textureSize);
    this.textures.setLabels(selectShown(this.labels));
    this.renderer.requestFrame();
  }
}
