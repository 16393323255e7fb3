import {
  addStepSource,
  askPatiently,
  errors,
  EventManager,
  map,
  overlays,
  type RenderParams,
  renderUtils,
  type StandIn,
  store,
} from '@kovraCore';
import { NewestRun } from '../../shared/state/latest-load/index';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { coverMs } from '../scene/Fader';
import type { GlobeLayer } from './GlobeLayer';
import { findFlow, GlobeOverlay, listFileLoads } from './GlobeOverlay';

const fetchParams = (): RenderParams => ({
  acRange: Math.trunc(store.get('acRange')),
  levelsRange: store.get('levelsRange'),
  isolinesType: store.get('isolinesType'),
  isolinesOn: store.get('isolinesOn'),
  level: store.get('level'),
  overlay: store.get('overlay'),
  product: store.get('product'),
});

interface FollowOptions {
  mayWait?: boolean;
  /** The layer of the particles, where it has been looked for. */
  knownFlow?: Promise<GlobeLayer | undefined>;
}

/**
 * Follows the user's choice of weather, and hands over the overlay of the newest one when it is ready, or in time for
 * the picture before it to be gone when that may no longer stand in.
 */
export class OverlaySwitcher {
  private readonly events = new EventManager();
  private readonly requests = new NewestRun();
  private wishCount = 0;
  private awaited: GlobeOverlay | undefined;
  private shown: GlobeOverlay | undefined;
  /** The newest wish, which differs only by its time, waits until `awaited` is complete. */
  private isNewestWaiting = false;
  private restTimer: ReturnType<typeof setTimeout> | undefined;
  private removeStepSource = () => {};

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly standIn: StandIn,
    private readonly onLoaded: (overlay: GlobeOverlay) => void,
  ) {}

  /** `isBack` after a reload: then the globe can show what it showed before. */
  init(isBack: boolean): void {
    this.events.addBroadcastListener('globe-paramsChanged', this.update);
    // Only this one tells of another step of the forecast within the same hour.
    this.events.addBroadcastListener('redrawFinished', this.update);
    const { standIn } = this;
    this.removeStepSource = addStepSource({
      listLoads: (timestamp) => listFileLoads(fetchParams(), timestamp),
      isBehind: () => !standIn.isCurrent && standIn.mayShow(),
    });
    // The Earth without weather stands in for the first picture.
    standIn.want('');
    standIn.show('');
    // One that the globe can't show is about to be replaced.
    if (isBack || !overlays[store.get('overlay')].globeNotSupported) this.update();
  }

  release(): void {
    this.removeStepSource();
    this.events.removeListeners();
    this.requests.cancel();
    this.setAwaited(undefined);
    this.standIn.release();
  }

  private readonly update = (): void => void this.follow();

  /** `mayWait` lets a picture of another time that has begun get complete first. */
  private async follow({ mayWait = true, knownFlow }: FollowOptions = {}): Promise<void> {
    const signal = this.requests.start();
    const params = fetchParams();
    if (overlays[params.overlay].globeNotSupported && params.overlay !== 'capAlerts') return;
    const { standIn } = this;
    const wish = String(++this.wishCount);
    standIn.want(wish);
    const timestamp = store.get('timestamp');
    const flow = knownFlow ?? findFlow(params, timestamp, signal);
    let overlay: GlobeOverlay;
    try {
      const create = () => GlobeOverlay.create(this.renderer, params, timestamp, flow);
      overlay = await askPatiently(create, signal);
    } catch (error) {
      if (!signal.aborted) errors.logError('globe', `Could not draw the overlay ${params.overlay}`, error);
      return;
    }
    if (signal.aborted) return;
    const { key } = overlay;
    if (!overlay.globeLayerPrt) {
      void flow.then((layer) => {
        if (layer && !signal.aborted) void this.follow({ mayWait, knownFlow: flow });
      });
    }
    if (this.awaited?.key.startsWith(key)) {
      this.awaited.wish = wish;
      return;
    }
    if (this.shown?.key.startsWith(key)) {
      this.show(this.shown, wish);
      return this.setAwaited(undefined);
    }
    if (mayWait && overlay.keyWithoutTime === this.awaited?.keyWithoutTime) this.waitForAwaited();
    else await this.load(overlay, wish);
  }

  private waitForAwaited(): void {
    this.isNewestWaiting = true;
    clearTimeout(this.restTimer);
    this.restTimer = setTimeout(() => void this.follow({ mayWait: false }), renderUtils.restMs);
  }

  private async load(overlay: GlobeOverlay, wish: string): Promise<void> {
    overlay.wish = wish;
    this.setAwaited(overlay);
    await overlay.loadFrame(this.standIn.getRemainingMs(this.shown?.wish ?? '') - coverMs);
    if (overlay !== this.awaited) return;
    this.awaited = undefined;
    this.show(overlay, overlay.wish);
    this.onLoaded(overlay);
    if (this.isNewestWaiting) this.update();
    else this.setAwaited(undefined);
  }

  private show(overlay: GlobeOverlay, wish: string): void {
    overlay.wish = wish;
    this.shown = overlay;
    this.standIn.show(wish);
  }

  private setAwaited(overlay: GlobeOverlay | undefined): void {
    clearTimeout(this.restTimer);
    this.isNewestWaiting = false;
    this.awaited?.release();
    this.awaited = overlay;
    map.setTileLayerLoader('globe', overlay !== undefined);
  }
}
