import { EventManager } from '@kovraCore';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { listWorldTiles } from '../zoom/tileCoords';
import { getRetryDelayMs } from '../zoom/TileTree';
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
  private retryTimer: ReturnType<typeof setTimeout> | undefined;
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
    clearTimeout(this.retryTimer);
    this.textures?.release();
    this.loading = this.textures = undefined;
    this.labels = [];
    this.fade = 0;
    this.renderer.requestFrame();
  }

  /** The names of tiles that fail follow when these have come after all. */
  private async load(signal: AbortSignal, tiles = listWorldTiles(zoom), failures = 1): Promise<void> {
    const waiting = tiles.entries();
    const answers: (Label[] | undefined)[] = [];
    const work = async () => {
      for (const [index, tile] of waiting) {
        if (!signal.aborted) answers[index] = await loadLabelTile(tile, signal);
      }
    };
    await Promise.all(Array.from({ length: atOnce }, work));
    if (signal.aborted) return;
    const failed = tiles.filter((_, index) => !answers[index]);
    if (failed.length) {
      const retry = () => void this.load(signal, failed, failures + 1);
      this.retryTimer = setTimeout(retry, getRetryDelayMs(failures));
    }
    const found = answers.flatMap((labels) => labels ?? []);
    if (!found.length) return;
    this.labels = [...this.labels, ...found];
    this.textures ??= new LabelTextureManager(this.renderer, textureSize);
    this.textures.setLabels(selectShown(this.labels));
    this.renderer.requestFrame();
  }
}
