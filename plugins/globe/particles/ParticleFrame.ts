/*
 * Draws moving streaks along a flow. News from the tile source starts a trace in a worker, which
 * hands back streamlines tile by tile; these become meshes that are kept by the middle of their
 * tile. `render` fades the meshes in and shifts a phase over them, so the animation needs no new
 * geometry. `stop` ends the supply but leaves what is there to be drawn, while `release` frees the
 * meshes too.
 */
import { errors, type ParticlesIdent, store, utils } from '@kovraCore';
import { WorkerPool } from '../../shared/map/worker-pool/index';
import { NewestRun } from '../../shared/state/latest-load/index';
import type { GlobeMesh, VertexFormat } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { ramp } from '../engine/GlobeUtils';
import type { FrameTiles } from '../weather/FrameTiles';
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
/**
 * Twelve bytes a vertex. The three shorts are the offset from the tile's `pos0` in steps of 1 /
 * `scalePos`; `uOrigin` and `uPositionStep` turn them back into a position.
 */
const format: VertexFormat = [
  ['aPos', 'short', 3],
  ['aEdge', 'byte', 2],
  ['aSide', 'byte', 4],
];
const widthOfType: Record<ParticlesIdent, number> = { wind: 1, waves: 3, currents: 0.8 };
const fadeInMs = 500;
/**
 * After a pause the next frame counts as 100 ms at most, so the pattern does not leap and a fade
 * gains no more than 0.2 at once.
 */
const longestStepMs = 100;

const particlePool = new WorkerPool(
  traceStreamlines,
  () => new Worker(new URL('./particleWorker.ts', import.meta.url), { type: 'module' }),
  1,
);

/** The streaks that run along a flow. Their lines are traced once; only a pattern of light moves over them. */
export class ParticleFrame {
  /** By their middle. */
  private readonly tiles = new Map<string, StreamTileMesh>();
  private readonly traces = new NewestRun();
  private readonly type: ParticlesIdent;
  /** From 0 to 1, again and again. */
  private prtTime = 0;

  /** `source` holds the flow of `layer`. Without `standInMs` a part of it is shown only when the rest is late. */
  constructor(
    private readonly renderer: GlobeRenderer,
    layer: GlobeLayer,
    readonly source: FrameTiles,
    private readonly onFirstTile: () => void,
    standInMs?: number,
  ) {
    // The layer must have a `particlesIdent`; nothing here checks it.
    this.type = layer.pars.particlesIdent!;
    source.follow(() => void this.trace(), standInMs);
  }

  /** No more tiles come. */
  stop(): void {
    this.source.release();
    this.traces.cancel();
  }

  render(alpha: number): void {
    const { renderer, type } = this;
    if (store.get('particlesAnim') === 'off' || !this.tiles.size) return;
    // The user's settings apply to wind alone. For other flows, and for a setting of 0, the `||`
    // defaults below take over.
    const look = type === 'wind' ? store.get('particles') : undefined;
    const blending = look?.blending || 1;
    const size = ramp(renderer.control.globeSize, 100, 2000);
    const dts = Math.min(renderer.dts, longestStepMs);
    // Phase per millisecond. With blending and velocity at 1, a cycle takes about 1 / 0.0014 = 714
    // ms on a small globe and 1250 ms on a large one; a blending of 0.5 makes it 2.5 times as
    // fast.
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
    // A small globe shows a fifth of the lines: 10 of a tile's 50.
    const share = utils.lerp(0.2, 1, size);
    for (const tile of this.tiles.values()) {
      // Comes before the check of visibility, so a tile out of sight goes on fading in and is not
      // faint when it turns into view.
      tile.alpha = Math.min(tile.alpha + dts / fadeInMs, 1);
      // With the animation at rest, nothing else here would ask for the frames that the fade
      // needs.
      if (tile.alpha < 1) renderer.requestFrame();
      if (!renderer.camera.checkBoundSphere(tile.pos0, tile.bsRadius)) continue;
      program.set({ uOrigin: tile.pos0, uAlpha: tile.alpha * alpha * (look?.opacity || 1) });
      // Rounding the lines, not the vertices, ends the strip at the end of a line.
      tile.mesh.render(program, tile.vertsPP * Math.round(tile.sum * share));
    }
  }

  release(): void {
    // Tracing ends first, since a late `onStep` would put a new mesh into the emptied map.
    this.stop();
    for (const { mesh } of this.tiles.values()) mesh.release();
    this.tiles.clear();
  }

  /** Begins anew when more of the flow has come: streamlines run from one of its tiles to the next. */
  private async trace(): Promise<void> {
    const { renderer, source, tiles, type } = this;
    const vectors = source.tiles.map(({ vecData }) => vecData);
    // Without any vectors yet, the lines from an earlier trace stay.
    if (!vectors.some(Boolean)) return;
    const transfer: Transferable[] = [];
    // A transferred buffer can no longer be read on this side, so the vectors move to the worker
    // only when no later trace will need them. Until then they are copied. `vectors` already holds
    // the arrays, so clearing the field loses nothing.
    if (source.isComplete) {
      // Nobody else needs them.
      for (const tile of source.tiles) {
        if (tile.vecData) transfer.push(tile.vecData.buffer);
        tile.vecData = undefined;
      }
    }

    const { dirToCam, width, height } = renderer.control;
    const onStep = ({ vertices, ...tile }: StreamTile) => {
      const key = [...tile.pos0].join();
      // A tile traced anew takes over the alpha of its former mesh, so it does not fade in again
      // from nothing.
      const former = tiles.get(key);
      former?.mesh.release();
      const mesh = renderer.createMesh({ format, primitive: 'TRIANGLE_STRIP', vertices });
      tiles.set(key, { ...tile, alpha: former?.alpha ?? 0, mesh });
      if (tiles.size === 1) this.onFirstTile();
      renderer.requestFrame();
    };
    // A failure is only logged; tiles that have arrived by then remain and are drawn.
    await particlePool
      .processInWorker(
        { vectors, dirToCam, pp: getPP(type, Math.min(width, height)) },
        { transfer, signal: this.traces.start(), onStep },
      )
      .catch((error: unknown) => errors.logError('globe', 'Could not trace the particles', error));
  }
}
