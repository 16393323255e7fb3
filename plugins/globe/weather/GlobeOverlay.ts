import {
  askPatiently,
  type LayerIdent,
  layers,
  missingDangers,
  type Overlay,
  overlays,
  type RenderParams,
  store,
  utils,
} from '@kovraCore';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { ParticleFrame } from '../particles/ParticleFrame';
import { listWorldTiles } from '../zoom/tileCoords';
import { loadFileAhead } from './filesAhead';
import { Frame } from './Frame';
import { FrameTiles, frameZoom } from './FrameTiles';
import { GlobeLayer } from './GlobeLayer';

/** How long the colours wait until it is known where the particles are. */
const flowPatienceMs = 500;
/** Areas over the colours, in the order that `DangerPainter` takes them. */
const dangers: missingDangers.DangerIdent[] = [
  'flightDangers',
  'flightDangersTurbulence',
  'flightDangersIcing',
];

const showsParticles = () => store.get('particlesAnim') !== 'off';

/** The layers of an overlay by how the globe draws them. */
function sortLayers({ layers: idents = [] }: Overlay) {
  return {
    colored: idents.find((ident) => layers[ident].c),
    particles: idents.find((ident) => layers[ident].renderer === 'particles'),
    dangers: idents.includes(dangers[0]!) ? dangers : [],
  };
}

/** The layer of an overlay's particles, if it has any. They may be of another product, which may take long to answer. */
export async function findFlow(
  params: RenderParams,
  timestamp: number,
  signal: AbortSignal,
): Promise<GlobeLayer | undefined> {
  const { particles } = sortLayers(overlays[params.overlay]);
  if (!particles) return undefined;
  return askPatiently(() => GlobeLayer.create(particles, params, timestamp), signal).catch(() => undefined);
}

/** Fetches each file that the globe needs of a time, in a list for each layer. */
export function listFileLoads(params: RenderParams, timestamp: number) {
  const { colored, particles, dangers } = sortLayers(overlays[params.overlay]);
  const idents = [colored, ...dangers, showsParticles() ? particles : undefined].filter(
    (ident) => ident !== undefined,
  );
  /** Colours and particles may share their files. */
  const listed = new Set<string>();
  return idents.map(async (ident) => {
    const layer = await GlobeLayer.create(ident, params, timestamp);
    const urls = listWorldTiles(frameZoom)
      .map((tile) => layer.getUrl(tile))
      .filter((url) => !listed.has(url));
    for (const url of urls) listed.add(url);
    return urls.map((url) => (signal: AbortSignal) => loadFileAhead(url, signal));
  });
}

/** The globe's picture of one overlay at one time. It holds nothing until `loadFrame`. */
export class GlobeOverlay {
  /** The wish of `OverlaySwitcher` that it fulfils. */
  wish = '';
  frame: Frame | undefined;
  /** None, or one for each danger. */
  dangerFrames: readonly Frame[] = [];
  prtFrame: ParticleFrame | undefined;
  private tiles: FrameTiles | undefined;
  private dangerTiles: FrameTiles[] = [];
  private readonly madeFrames: Frame[] = [];

  private constructor(
    private readonly renderer: GlobeRenderer,
    readonly overlayObj: Overlay,
    /** The warnings have none. */
    readonly globeLayer: GlobeLayer | undefined,
    private readonly dangerLayers: GlobeLayer[],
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
    const { colored, dangers } = sortLayers(overlay);
    const create = (ident: LayerIdent) => GlobeLayer.create(ident, params, timestamp);
    const globeLayer = colored && (await create(colored));
    const dangerLayers = await Promise.all(dangers.map(create));
    const globeLayerPrt = await Promise.race([flow, utils.wait(flowPatienceMs).then(() => undefined)]);
    return new GlobeOverlay(renderer, overlay, globeLayer, dangerLayers, globeLayerPrt);
  }

  /** Equal for overlays that look the same. While the particles are not known, that of the whole picture begins with it. */
  get key(): string {
    const drawn = [this.globeLayer, ...this.dangerLayers, this.globeLayerPrt];
    return [this.overlayObj.ident, ...drawn.map((layer) => layer?.pars.fullPath)].join(' ');
  }

  /** Equal for overlays that differ at most in their time. */
  get keyWithoutTime(): string {
    const paths = [this.globeLayer, ...this.dangerLayers].map((layer) =>
      layer?.pars.fullPath.replace(`/${layer.pars.path}/wm_grid`, ''),
    );
    return [this.overlayObj.ident, ...paths].join(' ');
  }

  /** All that is drawn of the weather's fields. */
  get frames(): Frame[] {
    return [this.frame, ...this.dangerFrames].filter((frame) => frame !== undefined);
  }

  get hasWholeDangers(): boolean {
    return this.dangerFrames.every(({ isWhole }) => isWhole);
  }

  /** Something is still to be added to the picture. */
  get isLoading(): boolean {
    const sources = [this.tiles, ...this.dangerTiles, this.prtFrame?.source];
    return sources.some((source) => source && !source.isComplete);
  }

  /** Ends when the picture is complete, or after `patienceMs` with what there is of it. The rest is added as it comes. */
  async loadFrame(patienceMs: number): Promise<void> {
    const { globeLayer, globeLayerPrt, dangerLayers } = this;
    if (!globeLayer) return;
    const carriesFlow = globeLayer.pars.fullPath === globeLayerPrt?.pars.fullPath && showsParticles();
    this.tiles = new FrameTiles(globeLayer, carriesFlow);
    this.dangerTiles = dangerLayers.map((layer) => new FrameTiles(layer, false));
    this.tellAwaited();
    [this.frame, ...this.dangerFrames] = await Promise.all(
      [this.tiles, ...this.dangerTiles].map((tiles) => this.createFrame(tiles, patienceMs)),
    );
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
    for (const tiles of [this.tiles, ...this.dangerTiles]) tiles?.release();
    this.tellAwaited(false);
    this.prtFrame?.stop();
  }

  release(): void {
    this.stop();
    for (const frame of this.madeFrames) frame.release();
    this.prtFrame?.release();
  }

  private createFrame(tiles: FrameTiles, patienceMs: number): Promise<Frame> {
    const { renderer } = this;
    return new Promise((resolve) => {
      let frame: Frame | undefined;
      const update = () => {
        if (frame) frame.update();
        else {
          frame = new Frame(renderer.texMan, tiles);
          this.madeFrames.push(frame);
          resolve(frame);
        }
        this.tellAwaited();
        renderer.requestFrame();
      };
      tiles.follow(update, patienceMs);
    });
  }

  private tellAwaited(isLoading = true): void {
    for (const [index, tiles] of this.dangerTiles.entries()) {
      missingDangers.setAwaited(tiles, dangers[index]!, isLoading && !tiles.isComplete);
    }
  }
}
