/*
 * Ties the lightning to the map: it chooses the span of strikes to load and draws them within the
 * map's own frames. A change of calendar or range sets the span, and starts or ends the live feed
 * with its timer. That timer moves the flashes on, hands strikes over to their frames and asks for
 * repaints. In a map frame `prerender` gathers the scene and `render` draws from that same scene;
 * without a calendar there is none, and nothing is drawn.
 */
import { EventManager, map, store } from '@kovraCore';
import { derived, get } from 'svelte/store';
import type { Gpu } from '../gpu/Gpu';
import { getView, repaint } from '../mapView';
import { tapLightly } from '../player/haptics';
import type { ServerClock } from '../player/ServerClock';
import { calendar, viewKey } from '../player/stores';
import type { Trails } from '../radar/RadarRenderer';
import type { LightningFrameStore } from './LightningFrameStore';
import { LightningLiveFeed } from './LightningLiveFeed';
import { LightningTrailsRenderer } from './LightningTrailsRenderer';
import { findFlashesInView, LiveStrikesRenderer } from './LiveStrikesRenderer';
import { StrikeFeedback } from './StrikeFeedback';
import { getStrikeLooks } from './strikeLooks';
import { StrikeMeshes } from './StrikeMeshes';
import type { StrikeScene } from './strikeScene';
import { StrikesRenderer } from './StrikesRenderer';
import { ThunderSound } from './ThunderSound';
import { getWindowStart, isLive, lightningTimeWindow } from './timeWindow';

const id = 'webgl-lightning';
const tickMs = 100;
/** Without a flash in view the map is drawn only so often, for the bolts to fade. */
const fadeStepMs = 5000;

const getRange = () => store.get('radarPlusAnimationRange') ?? store.get('radarPlusSegmentRange');
const getShownTs = () => store.get('lastRenderedTimestamp') ?? store.get('radsatTimestamp');

/** Lightning on the map, above radar and satellite, from its creation until it is destroyed. */
export class LightningLayer {
  private readonly meshes: StrikeMeshes;
  private readonly trailsRenderer: LightningTrailsRenderer;
  private readonly strikesRenderer: StrikesRenderer;
  private readonly liveRenderer: LiveStrikesRenderer;
  private readonly feedback = new StrikeFeedback(new ThunderSound(), tapLightly);
  private readonly events = new EventManager();
  /** These two exist only outside the archive. */
  private feed: LightningLiveFeed | undefined;
  private timer: ReturnType<typeof setInterval> | undefined;
  private scene: StrikeScene | undefined;
  private drawnAt = 0;
  /**
   * Asks for one more repaint after the last flash is over; without it that flash could stay on
   * the map until the next fade step.
   */
  private hasDrawnFlashes = false;

  constructor(
    gpu: Gpu,
    private readonly frames: LightningFrameStore,
    private readonly clock: ServerClock,
  ) {
    const { events } = this;
    this.meshes = new StrikeMeshes(gpu);
    this.trailsRenderer = new LightningTrailsRenderer(gpu, this.meshes);
    this.strikesRenderer = new StrikesRenderer(gpu, this.meshes);
    this.liveRenderer = new LiveStrikesRenderer(gpu);

    // Only the calendar is passed on, but a new range gets through as well, since Svelte takes an
    // object for changed whenever it is set. The listener reads the range itself.
    const choices = [calendar, viewKey('radarPlusAnimationRange'), viewKey('radarPlusSegmentRange')] as const;
    events.addComponentStoreListener(
      derived([...choices], ([shown]) => shown),
      (shown) => {
        if (!shown) return;
        // The span comes before the feed, as the store drops strikes while it has no span.
        frames.setSpan(getWindowStart(shown, getRange()), shown.isArchive ? shown.end : undefined);
        this.followPresent(!shown.isArchive);
        repaint();
      },
    );
    events.addStoreListener('lastRenderedTimestamp', repaint);
    // Trails aren't redrawn during a move, so its end needs a frame of its own.
    events.addMapListener('moveend', repaint);
    map.map.addEngineOrderedLayerToBucket(
      { id, type: 'custom', prerender: () => this.prerender(), render: () => this.render() },
      map.layerOrder.RADAR + 1,
    );
  }

  get trails(): Trails | undefined {
    return this.scene && this.trailsRenderer.trails;
  }

  destroy(): void {
    this.events.removeListeners();
    // The feed closes before the store rests. The strikes stay in the store, which isn't this
    // layer's to empty.
    this.followPresent(false);
    this.frames.rest();
    map.map.removeEngineOrderedLayer(id);
    for (const part of [this.feedback, this.meshes, this.trailsRenderer, this.strikesRenderer])
      part.destroy();
  }

  private get isLive(): boolean {
    const shown = get(calendar);
    return shown !== null && isLive(shown, getShownTs());
  }

  private followPresent(isOn: boolean): void {
    if (isOn) {
      // Called again for a new range, this keeps the running stream and timer.
      this.feed ??= new LightningLiveFeed(this.frames, this.clock);
      this.timer ??= setInterval(() => this.tick(), tickMs);
      return;
    }
    this.feed?.close();
    clearInterval(this.timer);
    this.feed = this.timer = undefined;
  }

  private tick(): void {
    const { hotStrikes } = this.frames;
    if (this.isLive && this.scene) {
      const { view, looks } = this.scene;
      this.feedback.announce(hotStrikes.advance(this.clock.now()), view);
      const hasFlashes = this.hasDrawnFlashes || findFlashesInView(hotStrikes.list, view, looks).length > 0;
      if (hasFlashes || performance.now() - this.drawnAt > fadeStepMs) repaint();
    }
    // Runs also while another time is shown: strikes that have grown too old to flash still have
    // to reach their frames. It follows `advance`, so that a strike joins its frame in the tick in
    // which its flash begins.
    this.frames.commitStrikes();
  }

  private prerender(): void {
    const shown = get(calendar);
    this.scene = undefined;
    if (!shown) return;
    const view = getView();
    const window = lightningTimeWindow(shown, getRange(), getShownTs(), this.clock.now());
    const looks = getStrikeLooks(view.zoomEngine + 1, store.get('radarPlusAnimationRange') !== null);
    const frames = this.frames.getFramesInRange(window.startTs, window.endTs);
    this.scene = { view, looks, window, frames };
    // The trails look up these meshes, so they must be up to date first.
    this.meshes.update(view, frames);
    const isMoving = map.map.engineMap.isMoving();
    this.strikesRenderer.prerender(this.scene, isMoving);
    // While the map moves, the trails that are drawn move with it.
    if (!isMoving) this.trailsRenderer.prerender(this.scene);
  }

  private render(): void {
    const { scene } = this;
    if (!scene) return;
    this.drawnAt = performance.now();
    this.strikesRenderer.render(scene);
    // Outside the present the list is empty, which also ends the quick repaints.
    const flashes = findFlashesInView(
      this.isLive ? this.frames.hotStrikes.list : [],
      scene.view,
      scene.looks,
    );
    this.hasDrawnFlashes = flashes.length > 0;
    this.liveRenderer.render(flashes, scene.view, scene.looks);
  }
}
