import { layers, type Overlay, overlays, type RenderParams, store } from '@kovraCore';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { ParticleFrame } from '../particles/ParticleFrame';
import { Frame, loadFrameTiles } from './Frame';
import { GlobeLayer } from './GlobeLayer';

const showsParticles = () => store.get('particlesAnim') !== 'off';

/** The globe's picture of one overlay at one time. It holds nothing until `loadFrame`. */
export class GlobeOverlay {
  frame: Frame | undefined;
  prtFrame: ParticleFrame | undefined;
  private readonly life = new AbortController();

  private constructor(
    private readonly renderer: GlobeRenderer,
    readonly overlayObj: Overlay,
    /** The warnings have none. */
    readonly globeLayer: GlobeLayer | undefined,
    readonly globeLayerPrt: GlobeLayer | undefined,
  ) {}

  /** Fails when the product has no data. */
  static async create(
    renderer: GlobeRenderer,
    params: RenderParams,
    timestamp: number,
  ): Promise<GlobeOverlay> {
    const overlay: Overlay = overlays[params.overlay];
    const colored = overlay.layers?.find((ident) => layers[ident].c);
    const particles = overlay.layers?.find((ident) => layers[ident].renderer === 'particles');
    const [globeLayer, globeLayerPrt] = await Promise.all([
      colored && GlobeLayer.create(colored, params, timestamp),
      // They may be of another product, which the colours can do without.
      particles && GlobeLayer.create(particles, params, timestamp).catch(() => undefined),
    ]);
    return new GlobeOverlay(renderer, overlay, globeLayer, globeLayerPrt);
  }

  /** Equal for overlays that look the same. */
  get key(): string {
    return [this.overlayObj.ident, this.globeLayer?.pars.fullPath, this.globeLayerPrt?.pars.fullPath].join(
      ' ',
    );
  }

  /** Equal for overlays that differ at most in their time. */
  get keyWithoutTime(): string {
    const pars = this.globeLayer?.pars;
    return `${this.overlayObj.ident} ${pars?.fullPath.replace(`/${pars.path}/wm_grid`, '')}`;
  }

  /** No tile has come. Some may well be missing: a regional model has only a few. */
  get hasFailed(): boolean {
    return this.frame?.tiles.every(({ pickerData }) => !pickerData) ?? false;
  }

  /** Ends when every tile has come or failed. */
  async loadFrame(): Promise<void> {
    const { globeLayer, globeLayerPrt, life } = this;
    if (!globeLayer) return;
    const carriesFlow = globeLayer.pars.fullPath === globeLayerPrt?.pars.fullPath && showsParticles();
    const tiles = await loadFrameTiles(globeLayer, life.signal, carriesFlow);
    if (!life.signal.aborted) this.frame = new Frame(this.renderer.texMan, globeLayer, tiles);
  }

  /** Tells whether it has begun to make some. */
  startParticles(onFirstTile: () => void): boolean {
    const { globeLayerPrt, frame } = this;
    if (!globeLayerPrt || this.prtFrame || !showsParticles()) return false;
    this.prtFrame = new ParticleFrame(this.renderer, globeLayerPrt);
    void this.prtFrame.build(frame?.tiles.some(({ vecData }) => vecData) ? frame.tiles : null, onFirstTile);
    return true;
  }

  release(): void {
    this.life.abort();
    this.frame?.release();
    this.prtFrame?.release();
  }
}
