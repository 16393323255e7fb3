import { errors, EventManager, map, overlays, type RenderParams, store } from '@kovraCore';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { getRetryDelayMs } from '../zoom/TileTree';
import { GlobeOverlay } from './GlobeOverlay';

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

/** Follows the user's choice of weather, and hands over the overlay of the newest one when it is ready. */
export class OverlaySwitcher {
  private readonly events = new EventManager();
  private awaited: GlobeOverlay | undefined;
  private shownKey = '';
  private latestRequest = 0;
  private patienceTimer: ReturnType<typeof setTimeout> | undefined;
  /** Overlays in a row that have left the Earth grey. */
  private failures = 0;
  private retryTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly onLoaded: (overlay: GlobeOverlay) => void,
  ) {}

  init(): void {
    const update = () => void this.update();
    this.events.addBroadcastListener('globe-paramsChanged', update);
    // Only this one tells of another step of the forecast within the same hour.
    this.events.addBroadcastListener('redrawFinished', update);
    // One that the globe can't show is about to be replaced.
    if (!overlays[store.get('overlay')].globeNotSupported) update();
  }

  release(): void {
    this.events.removeListeners();
    this.latestRequest++;
    this.setAwaited(undefined);
  }

  /** While time moves, each picture that has begun gets complete before the newest follows: the globe keeps moving. */
  private async update(isPatient = true): Promise<void> {
    const request = ++this.latestRequest;
    const params = fetchParams();
    if (overlays[params.overlay].globeNotSupported && params.overlay !== 'capAlerts') return;
    let overlay: GlobeOverlay;
    try {
      overlay = await GlobeOverlay.create(this.renderer, params, store.get('timestamp'));
    } catch (error) {
      errors.logError('globe', `Could not draw the overlay ${params.overlay}`, error);
      return;
    }
    if (request !== this.latestRequest || overlay.key === this.awaited?.key) return;
    if (overlay.key === this.shownKey) return this.setAwaited(undefined);
    if (isPatient && overlay.keyWithoutTime === this.awaited?.keyWithoutTime) {
      clearTimeout(this.patienceTimer);
      this.patienceTimer = setTimeout(() => void this.update(false), patienceMs);
      return;
    }
    this.setAwaited(overlay);
    await overlay.loadFrame();
    if (overlay !== this.awaited) return;
    const isBehind = this.patienceTimer !== undefined;
    this.awaited = undefined;
    this.shownKey = overlay.hasFailed ? '' : overlay.key;
    this.failures = overlay.hasFailed ? this.failures + 1 : 0;
    this.onLoaded(overlay);
    if (isBehind) return this.update();
    this.setAwaited(undefined);
    if (this.failures) this.retryTimer = setTimeout(() => void this.update(), getRetryDelayMs(this.failures));
  }

  private setAwaited(overlay: GlobeOverlay | undefined): void {
    clearTimeout(this.retryTimer);
    clearTimeout(this.patienceTimer);
    this.patienceTimer = undefined;
    this.awaited?.release();
    this.awaited = overlay;
    map.setTileLayerLoader('globe', overlay !== undefined);
  }
}
