import { errors, EventManager, map, overlays, type RenderParams, renderUtils, store } from '@kovraCore';
import { NewestRun } from '../../shared/state/latest-load/index';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { coverMs } from '../scene/Fader';
import type { GlobeLayer } from './GlobeLayer';
import { findFlow, GlobeOverlay } from './GlobeOverlay';

/** Once the user rests at a time, how long the picture of an earlier one may still take. */
const patienceMs = 1000;

const fetchParams = (): RenderParams => ({
  acRange: Math.trunc(store.get('acRange')),
  levelsRange: store.get('levelsRange'),
  isolinesType: store.get('isolinesType'),
  isolinesOn: store.get('isolinesOn'),
  level: store.get('level'),
  overlay: store.get('overlay'),
  product: store.get('product'),
});

/**
 * Follows the user's choice of weather, and hands over the overlay of the newest one when it is ready, or in time for
 * the picture before it to be gone after `longestStandInMs`.
 */
export class OverlaySwitcher {
  private readonly events = new EventManager();
  private readonly requests = new NewestRun();
  private awaited: GlobeOverlay | undefined;
  private shownKey = '';
  private chosenKey = '';
  /** When the newest choice was made. */
  private chosenAt = 0;
  private patienceTimer: ReturnType<typeof setTimeout> | undefined;

  /** `onLoaded` hears, too, for how long the particles of the picture before may still stand in. */
  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly onLoaded: (overlay: GlobeOverlay, standInMs: number) => void,
  ) {}

  init(): void {
    this.events.addBroadcastListener('globe-paramsChanged', this.update);
    // Only this one tells of another step of the forecast within the same hour.
    this.events.addBroadcastListener('redrawFinished', this.update);
    // One that the globe can't show is about to be replaced.
    if (!overlays[store.get('overlay')].globeNotSupported) this.update();
  }

  release(): void {
    this.events.removeListeners();
    this.requests.cancel();
    this.setAwaited(undefined);
  }

  private readonly update = (): void => void this.follow();

  /** While time moves, each picture that has begun gets complete before the newest follows: the globe keeps moving. */
  private async follow(isPatient = true, knownFlow?: Promise<GlobeLayer | undefined>): Promise<void> {
    const signal = this.requests.start();
    const askedAt = Date.now();
    const params = fetchParams();
    if (overlays[params.overlay].globeNotSupported && params.overlay !== 'capAlerts') return;
    const timestamp = store.get('timestamp');
    const flow = knownFlow ?? findFlow(params, timestamp, signal);
    let overlay: GlobeOverlay;
    try {
      overlay = await GlobeOverlay.create(this.renderer, params, timestamp, flow);
    } catch (error) {
      errors.logError('globe', `Could not draw the overlay ${params.overlay}`, error);
      return;
    }
    if (signal.aborted) return;
    const { key } = overlay;
    if (!overlay.globeLayerPrt) {
      void flow.then((layer) => {
        if (layer && !signal.aborted) void this.follow(isPatient, flow);
      });
    }
    if (!this.chosenKey.startsWith(key)) {
      this.chosenKey = key;
      this.chosenAt = askedAt;
    }
    if (this.awaited?.key.startsWith(key)) return;
    if (this.shownKey.startsWith(key)) return this.setAwaited(undefined);
    if (isPatient && overlay.keyWithoutTime === this.awaited?.keyWithoutTime) {
      clearTimeout(this.patienceTimer);
      this.patienceTimer = setTimeout(() => void this.follow(false), patienceMs);
      return;
    }
    this.setAwaited(overlay);
    await overlay.loadFrame(this.getStandInTime() - coverMs);
    if (overlay !== this.awaited) return;
    const isBehind = this.patienceTimer !== undefined;
    this.awaited = undefined;
    this.shownKey = key;
    this.onLoaded(overlay, this.getStandInTime());
    if (isBehind) return this.update();
    this.setAwaited(undefined);
  }

  private getStandInTime(): number {
    return this.chosenAt + renderUtils.longestStandInMs - Date.now();
  }

  private setAwaited(overlay: GlobeOverlay | undefined): void {
    clearTimeout(this.patienceTimer);
    this.patienceTimer = undefined;
    this.awaited?.release();
    this.awaited = overlay;
    map.setTileLayerLoader('globe', overlay !== undefined);
  }
}
