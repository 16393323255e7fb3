import type { GlobeOverlay } from '../weather/GlobeOverlay';
import type { MapLook } from './drawMaps';
import { Fader } from './Fader';

/** A step of the frame. Those of all sets are drawn by rising `rIndex`. */
export type RenderStage = { rIndex: number; fader?: Fader } & (
  | { type: 'sky' | 'graticule' | 'labels' }
  | { type: 'staticMap'; look: MapLook }
  | { type: 'colorMap' | 'capAlerts' | 'particles'; overlay: GlobeOverlay }
);

/** The `rIndex` of the stage that covers the whole Earth. */
export const weatherIndex = 100;

export const getAlpha = ({ fader }: RenderStage): number => fader?.alpha ?? 1;

/** The stages of one overlay. */
export class Visualizer {
  readonly stages: RenderStage[];
  readonly colorFader = Fader.newDefault().setFadeIn(true);
  readonly prtFader = Fader.newParticle().setFadeIn(true);

  constructor(readonly overlay: GlobeOverlay) {
    this.stages = [
      {
        type: overlay.globeLayer ? 'colorMap' : 'capAlerts',
        overlay,
        rIndex: weatherIndex,
        fader: this.colorFader,
      },
    ];
    if (overlay.globeLayerPrt)
      this.stages.push({ type: 'particles', overlay, rIndex: 200, fader: this.prtFader });
  }

  get isVisible(): boolean {
    return this.stages.some((stage) => getAlpha(stage) > 0);
  }

  /** The particles stay until there are new ones, but not for longer than `standInMs`. */
  startFadeOut(standInMs: number): void {
    this.colorFader.setFadeIn(false, 1);
    this.prtFader.endWithin(standInMs);
  }
}

/** The stages that stay while overlays come and go. */
export class StaticVisualizer {
  private readonly landMask = Fader.newGrayland();
  private readonly seaMask = Fader.newGrayland();
  private readonly outdoorMaps = { vavudi: Fader.newStaticMap(), sat: Fader.newStaticMap() };
  private readonly labels = Fader.newDefault().setFadeIn(true, 1);

  readonly stages: RenderStage[] = [
    { type: 'sky', rIndex: 50 },
    { type: 'staticMap', look: 'grayLand', rIndex: 300, fader: this.landMask },
    { type: 'staticMap', look: 'graySea', rIndex: 300, fader: this.seaMask },
    { type: 'staticMap', look: 'darkmap', rIndex: 400 },
    { type: 'staticMap', look: 'vavudi', rIndex: 500, fader: this.outdoorMaps.vavudi },
    { type: 'staticMap', look: 'sat', rIndex: 510, fader: this.outdoorMaps.sat },
    { type: 'graticule', rIndex: 700 },
    { type: 'labels', rIndex: 800, fader: this.labels },
  ];

  /** Lays a map over the weather of the whole globe, or takes it away. The outdoor map has names of its own. */
  updateMaps(outdoorMap?: 'vavudi' | 'sat'): void {
    this.outdoorMaps.vavudi.setFadeIn(outdoorMap === 'vavudi');
    this.outdoorMaps.sat.setFadeIn(outdoorMap === 'sat');
    this.labels.setFadeIn(outdoorMap !== 'vavudi');
  }

  /** Greys out what the overlay has no data for. */
  update({ globeLayer }: GlobeOverlay): void {
    this.landMask.setFadeIn(Boolean(globeLayer?.pars.sea));
    this.seaMask.setFadeIn(Boolean(globeLayer?.pars.landOnly));
  }
}
