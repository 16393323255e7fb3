/*
 * Puts the picture together from the stages of the static parts, the current overlay and the one
 * before it, drawn by two scenes that fade into each other. `update` moves the camera, picks the
 * scene and advances the faders; `draw` then reads the opacities this leaves and paints the stages
 * by `rIndex`. A new overlay pushes the current one into the old place, where it stays until it
 * has faded or the next one arrives. Changes ask for a frame through `requestFrame`.
 */
import { EventManager, type LatLon, map, type StandIn, store } from '@kovraCore';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { developerSwitches, getPromoControls } from '../engine/switches';
import { MarkerPane } from '../markers/MarkerPane';
import { fetchReadout, type Readout } from '../markers/PickerReadout';
import { sampleData } from '../markers/PickerSampler';
import { StarSky } from '../sky/StarSky';
import { CapAlertAreas } from '../warnings/CapAlertAreas';
import { ColorMapPainter } from '../weather/ColorMapPainter';
import type { GlobeOverlay } from '../weather/GlobeOverlay';
import { GlobeSceneZooms } from '../zoom/GlobeSceneZooms';
import { Fader } from './Fader';
import { GlobeSceneStatic } from './GlobeSceneStatic';
import { getAlpha, type RenderStage, StaticVisualizer, Visualizer, weatherIndex } from './Visualizer';

/**
 * `update` and `release` must use the same key, so that the one can clear what the other has set.
 */
const loaderKey = 'globeView';
const spaceColor = [0.05, 0.07, 0.15, 1] as const;

/** Two limits, so that a globe of just that size does not change to and fro. */
export const wantsZoomedScene = (scale: number, isZoomed: boolean): boolean =>
  isZoomed ? scale >= 1.5 : scale > 1.75;

/** One of the two ways to draw the globe, with its share in the picture: of the weather, and of maps and names. */
const withFaders = <Scene>(scene: Scene) => ({
  scene,
  instant: Fader.newDefault(),
  slow: Fader.newIoOutSame(),
});

/** Decides in every frame what is drawn, and in which order. */
export class GlobeScene {
  readonly markers: MarkerPane;
  readonly visualizerStatic = new StaticVisualizer();
  private readonly painter: ColorMapPainter;
  private readonly sky: StarSky;
  private readonly warnings: CapAlertAreas;
  private readonly whole: ReturnType<typeof withFaders<GlobeSceneStatic>>;
  private readonly zoomed: ReturnType<typeof withFaders<GlobeSceneZooms>>;
  private visualizer: Visualizer | undefined;
  /** That of the overlay before, while it can be seen. */
  private visualizerOld: Visualizer | undefined;
  private isZoomed = false;
  private readonly events = new EventManager();

  constructor(
    private readonly renderer: GlobeRenderer,
    container: HTMLElement,
    /** Tells which overlays may still be drawn. */
    private readonly standIn: StandIn,
  ) {
    // Both scenes share this painter, so it has to exist before them.
    this.painter = new ColorMapPainter(renderer);
    this.sky = new StarSky(renderer);
    this.warnings = new CapAlertAreas(renderer);
    this.whole = withFaders(new GlobeSceneStatic(renderer, this.painter));
    this.zoomed = withFaders(
      new GlobeSceneZooms(renderer, this.painter, (overlay, alpha) =>
        this.whole.scene.drawColorMap(overlay, alpha),
      ),
    );
    // Matches `isZoomed` being false at the start. `chooseScene` acts only on a change, so without
    // this neither scene would become visible until the globe is zoomed in.
    this.whole.instant.setFadeIn(true, 1);
    this.whole.slow.setFadeIn(true, 1);
    this.markers = new MarkerPane(renderer, container, (place) => this.read(place));

    const { events } = this;
    for (const key of [
      'graticule',
      'particles',
      'promoControls',
      'latlon',
      'capDisplay',
      'visibility',
    ] as const) {
      events.addStoreListener(key, renderer.requestFrame);
    }
    events.addStoreListener('particlesAnim', () => this.startParticles());
    events.addBroadcastListener('metricChanged', renderer.requestFrame);
    events.addBroadcastListener('redrawLayers', () => this.painter.markForReload());
  }

  /** The scene owns the overlay from now on. */
  onGlobeOverlayLoaded(overlay: GlobeOverlay): void {
    // There is room for one old overlay only. If A is still fading out while B is shown and C
    // arrives, A is released here, B becomes the old one and C the current one.
    this.dropOldOverlay();
    const old = (this.visualizerOld = this.visualizer);
    old?.startFadeOut(this.standIn.getRemainingMs(old.overlay.wish));
    old?.overlay.stop();
    this.visualizer = new Visualizer(overlay);
    this.visualizerStatic.update(overlay);
    this.zoomed.scene.addOverlay(overlay);
    // Reads both visualizers, so it has to follow their exchange.
    this.startParticles();
  }

  update(): void {
    const { renderer, whole, zoomed } = this;
    const { control, camera, dts } = renderer;
    control.updateGlobeMove(dts);
    // In the frame in which the motion ends, `isMoving` is already false; the value from before
    // still asks for one more frame.
    const wasMoving = renderer.isMoving;
    renderer.isMoving = camera.update(control, ...renderer.size);
    // A globe at rest is drawn more finely.
    if (renderer.isMoving || wasMoving) renderer.requestFrame();

    // Comes before the faders are advanced, so that a change of scene starts its fade in this same
    // frame.
    this.chooseScene();
    const stages = this.getSortedStages();
    const faders = [
      whole.instant,
      whole.slow,
      zoomed.instant,
      zoomed.slow,
      ...stages.map(({ fader }) => fader),
    ];
    // Each fader has to be called, even while its opacity stands still, because `update` also
    // counts down its wait.
    for (const fader of faders) if (fader?.update(dts)) renderer.requestFrame();
    // `stages` was gathered earlier and may still hold those of the overlay dropped here; the code
    // below reads only their type, look and opacity.
    if (!this.visualizerOld?.isVisible) this.dropOldOverlay();

    this.warnings.update(stages.some(({ type }) => type === 'capAlerts'));
    const needsLand = stages.some(
      (stage) => stage.type === 'staticMap' && stage.look.startsWith('gray') && stage.fader?.alpha,
    );
    // After the zoomed scene is left it is still kept up to date until both its faders are at 0:
    // `instant` drops after 650 ms, `slow` after 100 + 600 = 700 ms.
    const isZoomedSeen = this.isZoomed || zoomed.instant.alpha + zoomed.slow.alpha > 0;
    renderer.guard('zoomed view', () =>
      isZoomedSeen ? zoomed.scene.update(needsLand) : zoomed.scene.rest(),
    );
    map.setTileLayerLoader(loaderKey, this.isLoading);
  }

  draw(): void {
    const { renderer, visualizer } = this;
    const { gl } = renderer;
    renderer.bindCanvas();
    gl.clearColor(...spaceColor);
    gl.clear(gl.COLOR_BUFFER_BIT);
    // Stages without an overlay, such as those of the static parts, need no permission.
    const stages = this.getSortedStages().filter(
      (stage) => !('overlay' in stage) || this.mayShow(stage.overlay),
    );
    // Only weather at exactly 1 hides the ground. At 0.6 the grey map is still drawn in full right
    // after the sky, and the weather blends over it.
    const isCovered = stages.some((stage) => stage.rIndex === weatherIndex && getAlpha(stage) === 1);
    for (const stage of stages) {
      const alpha = getAlpha(stage);
      if (alpha > 0) renderer.guard(stage.type, () => this.renderStage(stage, alpha));
      // While there is no weather that may be shown, the Earth is grey.
      if (stage.type === 'sky' && !isCovered) this.whole.scene.drawMap('gray', 1);
    }
    const mosaic = visualizer?.overlay.frame?.texture;
    if (mosaic && developerSwitches.displayColorMapTexture !== undefined) {
      renderer.drawRect(mosaic, [-1, 1, 1, -1], 'off');
    }
    this.markers.renderFrame();
  }

  release(): void {
    // The order matters: listeners go first, so that no event reaches a released part, and the old
    // overlay is taken out of the zoomed scene while that still exists. The painter follows the
    // scenes that use it.
    this.events.removeListeners();
    map.setTileLayerLoader(loaderKey, false);
    this.dropOldOverlay();
    const { markers, warnings, sky, zoomed, whole, painter, visualizer } = this;
    for (const part of [markers, warnings, sky, zoomed.scene, whole.scene, painter, visualizer?.overlay])
      part?.release();
  }

  /** The weather in view is not complete. */
  private get isLoading(): boolean {
    const overlay = this.visualizer?.overlay;
    if (!overlay) return false;
    return (
      !this.standIn.isCurrent ||
      overlay.isLoading ||
      this.warnings.isLoading ||
      this.zoomed.scene.isLoading(overlay)
    );
  }

  private mayShow({ wish }: GlobeOverlay): boolean {
    return this.standIn.mayShow(wish);
  }

  /** Among equals, the old overlay's come first. */
  private getSortedStages(): RenderStage[] {
    // `flatMap` makes a new array, so sorting in place leaves the visualizers' own lists alone.
    // The sort is stable: at the same `rIndex` the order of `sets` stands, and the new overlay
    // fades in on top of the old one.
    const sets = [this.visualizerStatic, this.visualizerOld, this.visualizer];
    return sets.flatMap((set) => set?.stages ?? []).sort((a, b) => a.rIndex - b.rIndex);
  }

  private chooseScene(): void {
    // With `??` a switch set to false counts as well and forces the whole globe; only an unset one
    // leaves the choice to the scale.
    const isZoomed =
      developerSwitches.forceUseGlobeZoomRenderer ??
      wantsZoomedScene(this.renderer.control.scale, this.isZoomed);
    if (isZoomed === this.isZoomed) return;
    this.isZoomed = isZoomed;
    // `isZoomed` has to be set by now, since `getScenes` takes its order from it.
    const [leaving, coming] = this.getScenes();
    for (const pace of ['instant', 'slow'] as const) {
      // Opacities are set outright, so turning back in the middle of a fade starts a full new one.
      // For `instant`, the coming scene rises from 50 to 650 ms while the leaving one stays whole,
      // and then goes at once; for `slow`, both change side by side.
      leaving[pace].setFadeIn(false, 1);
      coming[pace].setFadeIn(true, 0);
    }
  }

  /** The one in use is the last. */
  private getScenes() {
    return this.isZoomed ? ([this.whole, this.zoomed] as const) : ([this.zoomed, this.whole] as const);
  }

  private renderStage(stage: RenderStage, alpha: number): void {
    // Draws the leaving scene first and the coming one over it, and skips a scene at 0. With a
    // stage at 0.5 and the coming scene at 0.4, the leaving one is drawn at 0.5 while it is still
    // whole, then the other at 0.2.
    const drawInScenes = (
      pace: 'instant' | 'slow',
      draw: (scene: GlobeSceneStatic | GlobeSceneZooms, alpha: number) => void,
    ) => {
      for (const { scene, [pace]: fader } of this.getScenes())
        if (fader.alpha > 0) draw(scene, alpha * fader.alpha);
    };
    switch (stage.type) {
      case 'sky':
        if (!this.isZoomed && getPromoControls().showStars) this.sky.render();
        return;
      case 'colorMap':
        return drawInScenes('instant', (scene, share) => scene.drawColorMap(stage.overlay, share));
      case 'capAlerts':
        // The alerts lie on the whole globe's grey map, even while the zoomed scene is in use.
        this.whole.scene.drawMap('gray', alpha);
        return this.warnings.render(alpha);
      case 'particles':
        return stage.overlay.prtFrame?.render(alpha);
      case 'staticMap':
        return drawInScenes('slow', (scene, share) => scene.drawMap(stage.look, share));
      case 'graticule':
        if (store.get('graticule')) this.whole.scene.drawGraticule();
        return;
      case 'labels':
        // The first weather does not wait behind the many files of the names.
        if (this.visualizer && getPromoControls().showLabels) {
          drawInScenes('slow', (scene, share) => scene.drawLabels(share));
        }
    }
  }

  /** The old overlay's particles go on until there are new ones to take their place. */
  private startParticles(): void {
    const { visualizer, visualizerOld } = this;
    // Holds on to the two visualizers of this call, so that a late callback does not touch
    // overlays that have come since. Ending the wait on both lets the new particles fade in just
    // as the old ones fade out.
    const handOver = () => {
      if (visualizer) visualizer.prtFader.wait = 0;
      if (visualizerOld) visualizerOld.prtFader.wait = 0;
    };
    // Without an overlay, or if it starts no particles, the old ones need not wait for successors.
    if (!visualizer?.overlay.startParticles(handOver)) handOver();
    this.renderer.requestFrame();
  }

  private dropOldOverlay(): void {
    const overlay = this.visualizerOld?.overlay;
    if (!overlay) return;
    // Cleared first, so a second call finds nothing to release; the zoomed scene then lets go of
    // the overlay before it is freed.
    this.visualizerOld = undefined;
    this.zoomed.scene.removeOverlay(overlay);
    overlay.release();
  }

  /** What the picture shows at a place; null while there is none. */
  private read(place: LatLon): Readout | null {
    const overlay = this.visualizer?.overlay;
    // The same rule as in `draw`, so no values are read from weather that is kept out of the
    // picture.
    if (!overlay || !this.mayShow(overlay)) return null;
    const { frame } = overlay;
    const fine = this.isZoomed ? this.zoomed.scene.getTileSource(overlay) : undefined;
    // The zoomed tiles, where there are any, go ahead of the frame in the list. Without a frame
    // the values are null, but the overlay still gets a readout.
    const values = frame ? sampleData(frame.layer, place, fine ? [fine, frame] : [frame]) : null;
    return fetchReadout(overlay.overlayObj, values);
  }
}
