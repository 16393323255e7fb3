import { createPauses, EventManager, store } from '@kovraCore';
import { derived } from 'svelte/store';
import type { Gpu } from '../gpu/Gpu';
import { repaint } from '../mapView';
import { hasPicture, lightningProgress } from '../player/loadProgress';
import { serverClock } from '../player/ServerClock';
import { radarEnabled, viewKey } from '../player/stores';
import type { Trails } from '../radar/RadarRenderer';
import { LightningFrameStore } from './LightningFrameStore';
import { LightningLayer } from './LightningLayer';
import { fetchStrikeFile } from './LightningLiveFeed';
import { StrikeFiles } from './StrikeFiles';

/** Shows lightning while the user wants it and the page is seen; in between it keeps the strikes and nothing else. */
export class LightningController {
  private readonly frames = new LightningFrameStore(
    new StrikeFiles(fetchStrikeFile),
    serverClock,
    createPauses,
    () => this.onChange(),
  );
  private readonly events = new EventManager();
  private layer: LightningLayer | undefined;

  constructor(gpu: Gpu) {
    const isActive = derived(
      // On a slow line strikes would hold up the picture that they lie on.
      [viewKey('blitzOn'), viewKey('visibility'), hasPicture],
      (reasons) => !reasons.includes(false),
    );
    this.events.addComponentStoreListener(isActive, (isOn) => {
      this.layer?.destroy();
      this.layer = isOn ? gpu.run(() => new LightningLayer(gpu, this.frames, serverClock)) : undefined;
      this.onChange();
    });
    this.events.addComponentStoreListener(radarEnabled, (isOn) => {
      store.set('blitzRenderMode', isOn ? 'normal' : 'satellite');
    });
  }

  get trails(): Trails | undefined {
    return this.layer?.trails;
  }

  /** Asks at once for what has failed. */
  retry(): void {
    this.frames.retry();
  }

  destroy(): void {
    this.events.removeListeners();
    this.layer?.destroy();
    this.layer = undefined;
    this.frames.deallocate();
    this.onChange();
  }

  private onChange(): void {
    lightningProgress.set(this.frames.progress);
    if (this.layer) repaint();
  }
}
