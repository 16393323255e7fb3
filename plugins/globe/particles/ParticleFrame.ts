import { errors, type ParticlesIdent, store, utils } from '@kovraCore';
import type { Data2d } from '../../shared/map/gl-lib/index';
import { WorkerPool } from '../../shared/map/worker-pool/index';
import type { GlobeMesh, VertexFormat } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { ramp } from '../engine/GlobeUtils';
import { loadFrameTiles } from '../weather/Frame';
import type { GlobeLayer } from '../weather/GlobeLayer';
import { getPP } from './ParticleParams';
import { scalePos, type StreamTile, traceStreamlines } from './streamlines';
import fs from './streams.frag.glsl?raw';
import vs from './streams.vert.glsl?raw';

interface StreamTileMesh extends Omit<StreamTile, 'vertices'> {
  mesh: GlobeMesh;
  alpha: number;
}

const shPrtStreams = { name: 'shPrtStreams', vs, fs };
const format: VertexFormat = [
  ['aPos', 'short', 3],
  ['aEdge', 'byte', 2],
  ['aSide', 'byte', 4],
];
const widthOfType: Record<ParticlesIdent, number> = { wind: 1, waves: 3, currents: 0.8 };
const fadeInMs = 500;
const longestStepMs = 100;

const particlePool = new WorkerPool(
  traceStreamlines,
  () => new Worker(new URL('./particleWorker.ts', import.meta.url), { type: 'module' }),
  1,
);

/** The streaks that run along a flow. Their lines are traced once; only a pattern of light moves over them. */
export class ParticleFrame {
  private readonly tiles: StreamTileMesh[] = [];
  private readonly building = new AbortController();
  private readonly type: ParticlesIdent;
  /** From 0 to 1, again and again. */
  private prtTime = 0;

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly layer: GlobeLayer,
  ) {
    this.type = layer.pars.particlesIdent!;
  }

  /** Takes the vectors away from `dataTiles`; without those it loads its own. */
  async build(dataTiles: Data2d[] | null, onFirstTile: () => void): Promise<void> {
    const { renderer, tiles } = this;
    const { signal } = this.building;
    dataTiles ??= await loadFrameTiles(this.layer, signal, true);
    const vectors = dataTiles.map(({ vecData }) => vecData);
    for (const tile of dataTiles) tile.vecData = undefined;
    const transfer = vectors.flatMap((tile) => tile?.buffer ?? []);
    if (signal.aborted || !transfer.length) return;

    const { dirToCam, width, height } = renderer.control;
    const onStep = ({ vertices, ...tile }: StreamTile) => {
      tiles.push({
        ...tile,
        alpha: 0,
        mesh: renderer.createMesh({ format, primitive: 'TRIANGLE_STRIP', vertices }),
      });
      if (tiles.length === 1) onFirstTile();
      renderer.requestFrame();
    };
    await particlePool
      .processInWorker(
        { vectors, dirToCam, pp: getPP(this.type, Math.min(width, height)) },
        { transfer, signal, onStep },
      )
      .catch((error: unknown) => errors.logError('globe', 'Could not trace the particles', error));
  }

  /** No more tiles come. */
  stop(): void {
    this.building.abort();
  }

  render(alpha: number): void {
    const { renderer, type } = this;
    if (store.get('particlesAnim') === 'off' || !this.tiles.length) return;
    const look = type === 'wind' ? store.get('particles') : undefined;
    const blending = look?.blending || 1;
    const size = ramp(renderer.control.globeSize, 100, 2000);
    const dts = Math.min(renderer.dts, longestStepMs);
    const speed = utils.lerp(0.0014, 0.0008, size) * (4 - 3 * blending) * (look?.velocity || 1);
    // Streaks that stand still show the flow, too.
    if (renderer.animate()) this.prtTime = (this.prtTime + dts * speed) % 1;

    const program = renderer.use(shPrtStreams, 'screen')?.set({
      uPositionStep: 1 / scalePos,
      uHalfWidth: (look?.width || 1) * widthOfType[type] * (0.01 - size ** 0.15 * 0.0093),
      uPhaseScale: (utils.lerp(4, 6, size) / 256) * (6 - 5 * blending),
      uPhaseOffset: 1 - this.prtTime,
    });
    if (!program) return;
    const share = utils.lerp(0.2, 1, size);
    for (const tile of this.tiles) {
      tile.alpha = Math.min(tile.alpha + dts / fadeInMs, 1);
      if (tile.alpha < 1) renderer.requestFrame();
      if (!renderer.camera.checkBoundSphere(tile.pos0, tile.bsRadius)) continue;
      program.set({ uOrigin: tile.pos0, uAlpha: tile.alpha * alpha * (look?.opacity || 1) });
      tile.mesh.render(program, tile.vertsPP * Math.round(tile.sum * share));
    }
  }

  release(): void {
    this.stop();
    for (const { mesh } of this.tiles.splice(0)) mesh.release();
  }
}
