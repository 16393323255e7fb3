import { askPatiently, layers, type Overlay, overlays, type RenderParams, store, utils } from '@kovraCore';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { ParticleFrame } from '../particles/ParticleFrame';
import { Frame } from './Frame';
import { FrameTiles } from './FrameTiles';
import { GlobeLayer } from './GlobeLayer';

/** How long the colours wait until it is known where the particles are. */
const flowPatienceMs = 500;

const showsParticles = () => store.get('particlesAnim') !== 'off';

/** The layer of an overlay's particles, if it has any. They may be of another product, which may take long to answer. */
export async function findFlow(
  params: RenderParams,
  timestamp: number,
  signal: AbortSignal,
): Promise<GlobeLayer | undefined> {
  const idents = (overlays[params.overlay] as Overlay).layers;
  const particles = idents?.find((ident) => layers[ident].renderer === 'particles');
  if (!particles) return undefined;
  return askPatiently(() => GlobeLayer.create(particles, params, timestamp), signal).catch(() => undefined);
}

/** The globe's picture of one overlay at one time. It holds nothing until `loadFrame`. */
export class GlobeOverlay {
  frame: Frame | undefined;
  prtFrame: ParticleFrame | undefined;
  private tiles: FrameTiles | undefined;

  private constructor(
    private readonly renderer: GlobeRenderer,
    readonly overlayObj: Overlay,
    /** The warnings have none. */
    readonly globeLayer: GlobeLayer | undefined,
    readonly globeLayerPrt: GlobeLayer | undefined,
  ) {}

  /** Fails when the product has no data. Without particles when `flow` is not found in time. */
  static async create(
    renderer: GlobeRenderer,
    params: RenderParams,
    timestamp: number,
    flow: Promise<GlobeLayer | undefined>,
  ): Promise<GlobeOverlay> {
    const overlay: Overlay = overlays[params.overlay];
    const colored = overlay.layers?.find((ident) => layers[ident].c);
    const globeLayer = colored && (await GlobeLayer.create(colored, params, timestamp));
    const globeLayerPrt = await Promise.race([flow, utils.wait(flowPatienceMs).then(() => undefined)]);
    return new GlobeOverlay(renderer, overlay, globeLayer, globeLayerPrt);
  }

  /** Equal for overlays that look the same. While the particles are not known, that of the whole picture begins with it. */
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

  /** Something is still to be added to the picture. */
  get isLoading(): boolean {
    return [this.tiles, this.prtFrame?.source].some((source) => source && !source.isComplete);
  }

  /** Ends when the picture is complete, or after `standInMs` with what there is of it. The rest is added as it comes. */
  async loadFrame(standInMs: number): Promise<void> {
    const { globeLayer, globeLayerPrt, renderer } = this;
    if (!globeLayer) return;
    const carriesFlow = globeLayer.pars.fullPath === globeLayerPrt?.pars.fullPath && showsParticles();
    const tiles = (this.tiles = new FrameTiles(globeLayer, carriesFlow));
    await new Promise<void>((resolve) => {
      const update = () => {
        if (this.frame) this.frame.update();
        else this.frame = new Frame(renderer.texMan, tiles);
        renderer.requestFrame();
        resolve();
      };
      tiles.follow(update, standInMs);
    });
  }

  /** Tells whether it has begun to make some. */
  startParticles(onFirstTile: () => void): boolean {
    const { renderer, globeLayerPrt, tiles } = this;
    if (!globeLayerPrt || this.prtFrame || !showsParticles()) return false;
    this.prtFrame = tiles?.hasVectors
      ? // The colours have waited for them.
        new ParticleFrame(renderer, globeLayerPrt, tiles, onFirstTile, 0)
      : new ParticleFrame(renderer, globeLayerPrt, new FrameTiles(globeLayerPrt, true), onFirstTile);
    return true;
  }

  /** Nothing more is added. */
  stop(): void {
    this.tiles?.release();
    this.prtFrame?.stop();
  }

  release(): void {
    this.stop();
    this.frame?.release();
    this.prtFrame?.release();
  }
}
