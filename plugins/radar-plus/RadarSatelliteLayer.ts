/*
 * Hands a renderer what the user chooses and what the map shows, and brings the renderer's
 * pictures onto the map. Changes of stores and moves of the map arrive through listeners, which
 * pass on a new scene and ask for a repaint. The engine then calls `prerender` before `render`,
 * and a changed picture is announced from there. A loader supplies the calendar meanwhile, and
 * `destroy` ends all of it for good.
 */
import { EventManager, map, picker, store } from '@kovraCore';
import { derived, get } from 'svelte/store';
import { CalendarLoader, type CalendarSource } from './calendars/CalendarLoader';
import type { FrameCalendar } from './calendars/FrameCalendar';
import type { RadarPlusRenderer, RendererHooks } from './composites/RadarPlusRenderer';
import { getView, repaint } from './mapView';
import type { Gpu } from './gpu/Gpu';
import { picturesLoading, resetProgress, tileProgress } from './player/loadProgress';
import { mapMoving, playAnimation, range, timeBoxDragging, timestamp } from './player/stores';
import type { LayerType } from './player/timelineScale';

export interface LayerKind<Calendar extends FrameCalendar, Renderer> {
  type: LayerType;
  bucket: number;
  source: CalendarSource<Calendar>;
  createRenderer(hooks: RendererHooks): Renderer;
  /** Hears of each new picture. */
  onPicture(): void;
}

/** Radar or satellite on the map, with its calendar, from its creation until it is destroyed. */
export class RadarSatelliteLayer<
  Calendar extends FrameCalendar,
  Renderer extends RadarPlusRenderer<Calendar>,
> {
  readonly renderer: Renderer;
  private readonly id: string;
  private readonly loader: CalendarLoader<Calendar>;
  private readonly events = new EventManager();

  constructor(
    gpu: Gpu,
    private readonly kind: LayerKind<Calendar, Renderer>,
  ) {
    const { type, bucket, source, createRenderer } = kind;
    // Fields are set before the body of the constructor runs, so the arrow function `update`
    // exists by now and keeps its `this` as a listener.
    const { events, update } = this;
    this.id = `webgl-${type}`;
    // `report` reads `this.renderer`, so a renderer must not call `onProgress` while it is still
    // being created.
    this.renderer = gpu.run(() => createRenderer({ repaint, onProgress: () => this.report() }));
    this.loader = new CalendarLoader(source);
    events.addComponentStoreListener(
      derived([playAnimation, range, mapMoving, timeBoxDragging], (choices) => choices),
      update,
    );
    for (const key of ['radsatTimestamp', `${type}Calendar`, 'radSatFlowOn'] as const) {
      events.addStoreListener(key, update);
    }
    events.addMapListener('move', update);
    // These ask only for a new drawing; the scene that `loadScene` passes on does not hold them.
    for (const key of ['satelliteMode', 'satelliteRadarEnabled', 'radarRenderPType'] as const) {
      events.addStoreListener(key, repaint);
    }
    events.addComponentStoreListener(picturesLoading, repaint);
    events.addBroadcastListener('redrawLayers', () => {
      gpu.run(() => this.renderer.onPluginPropertiesReload());
      repaint();
    });
    map.map.addEngineOrderedLayerToBucket(
      {
        id: this.id,
        type: 'custom',
        prerender: () => this.prerender(),
        render: () => this.renderer.render(),
      },
      bucket,
    );
  }

  /** Looks for new frames. */
  refresh(): Promise<void> {
    // Resolves at once, without a second request, while a load is under way.
    return this.loader.refresh();
  }

  /** Also asks at once for what has failed. */
  retry(): Promise<void> {
    this.renderer.forgetFailures();
    this.loadScene();
    return this.refresh();
  }

  /**
   * The listeners go first, since closing the loader publishes null as the calendar, which must
   * not lead back into `update`.
   */
  destroy(): void {
    this.events.removeListeners();
    map.map.removeEngineOrderedLayer(this.id);
    this.loader.close();
    this.renderer.destroy();
    resetProgress(this.kind.type);
  }

  private readonly update = (): void => {
    this.loadScene();
    repaint();
  };

  private loadScene(): void {
    // `preloads` holds only while the animation plays and neither the map nor the time box is
    // being moved; without an animation `playedRange` is null.
    const isPlaying = get(playAnimation);
    this.renderer.onUpdate({
      calendar: this.kind.source.published.get(),
      askedAt: this.loader.askedAt,
      view: getView(),
      ts: timestamp.get(),
      playedRange: isPlaying ? get(range) : null,
      preloads: isPlaying && !get(mapMoving) && !get(timeBoxDragging),
      hasFlow: store.get('radSatFlowOn'),
    });
    this.report();
  }

  private report(): void {
    tileProgress[this.kind.type].set(this.renderer.progress);
  }

  private prerender(): void {
    const { renderer } = this;
    const former = renderer.picture?.shown.version;
    renderer.prerender();
    // Equal versions, or no picture before and after, are no news; a picture that vanishes counts
    // as a change.
    if (renderer.picture?.shown.version === former) return;
    // Listeners may use the GPU, which must wait until the map is drawn.
    queueMicrotask(() => {
      this.kind.onPicture();
      picker.emitter.emit('dataChanged');
    });
  }
}
