import { EventManager, store } from '@kovraCore';
import { derived } from 'svelte/store';
import type { Gpu } from '../gpu/Gpu';
import { repaint } from '../mapView';
import { serverClock } from '../player/ServerClock';
import { radarEnabled, viewKey } from '../player/stores';
import type { Trails } from '../radar/RadarRenderer';
import { LightningFrameStore } from './LightningFrameStore';
import { LightningLayer } from './LightningLayer';
import { createStrikeFetcher } from './LightningLiveFeed';
import { StrikeFiles } from './StrikeFiles';

/** Shows lightning while the user wants it and the page is seen; in between it keeps the strikes and nothing else. */
export class LightningController {
  private readonly life = new AbortController();
  private readonly files = new StrikeFiles(createStrikeFetcher(this.life.signal));
  private readonly frames = new LightningFrameStore(this.files, serverClock, () => {
    if (this.layer) repaint();
  });
  private readonly events = new EventManager();
  private layer: LightningLayer | undefined;

  constructor(gpu: Gpu) {
    const isActive = derived([viewKey('blitzOn'), viewKey('visibility')], ([isOn, isSeen]) => isOn && isSeen);
    this.events.addComponentStoreListener(isActive, (isOn) => {
      this.layer?.destroy();
      this.layer = isOn ? gpu.run(() => new LightningLayer(gpu, this.frames, serverClock)) : undefined;
    });
    this.events.addComponentStoreListener(radarEnabled, (isOn) => {
      store.set('blitzRenderMode', isOn ? 'normal' : 'satellite');
    });
  }

  get trails(): Trails | undefined {
    return this.layer?.trails;
  }

  destroy(): void {
    this.life.abort();
    this.events.removeListeners();
    this.layer?.destroy();
    this.layer = undefined;
    this.frames.deallocate();
  }
}
