import { clearEngineStencil, type EngineMap, VisibilityTree } from '@tessera';
import type { CustomLayerInterface, CustomRenderMethodInput } from 'maplibre-gl';
import type { RenderParams } from '../../foundation/events/busEvents';
import * as trans from '../../foundation/texts/trans';
import { createTextPattern } from '../weather/createTextPattern';
import { EventManager } from '../map/EventManager';
import { type DangerTile, type DangerTiles, FlightDangersCache } from './FlightDangersCache';
import type { Gl } from '../gl/Gl';
import { runGuarded } from '../gl/guard';
import type { GlTexture } from '../gl/GlTexture';
import { projectionUniforms, ShaderVariantCache, tileVertexSource } from '../gl/ShaderVariantCache';
import fragmentSource from '../shaders/flightDangers.frag.glsl?raw';
import { addStepSource } from '../control/tilesAhead';
import { loadPattern } from '../weather/patternTextures';
import { drawTileMeshes } from '../weather/tileDrawing';
import { viewOptions } from '../weather/tileHelpers';

const highestEngineZoom = 10;
/** Cells of a pattern along a tile of the view; after five tiles every pattern begins anew. */
const patternCells = 16;
const patternTiles = 5;

const shaders = new ShaderVariantCache(tileVertexSource, fragmentSource, [
  ...projectionUniforms,
  'u_tex_danger',
  'u_tex_pattern',
  'u_cells',
  'u_pattern',
]);

type Danger = 'THUNDER' | 'TURBULENCE' | 'ICING';
/** What an area shows; `UNKNOWN` keeps one without data from passing for one without danger. */
type Sign = Danger | 'UNKNOWN';
/** `NO_DATA` are the words for unknown areas of which there are no data; those that load have none. */
type PatternName = Sign | 'NO_DATA';

interface Pattern {
  texture: GlTexture;
  /** Repetitions in a cell. */
  scale: readonly [number, number];
}

/** All that the passes of a frame share. */
interface Frame {
  gl: Gl;
  engineMap: EngineMap;
  renderArguments: CustomRenderMethodInput;
  /** Patterns are as large on tiles of other zooms. */
  zoom: number;
}

/** Areas of danger with symbols or words, above the base map. */
export class FlightDangersCustomLayer implements CustomLayerInterface {
  readonly type = 'custom';
  private readonly events = new EventManager();
  private readonly caches: Record<Danger, FlightDangersCache> = {
    THUNDER: new FlightDangersCache('flightDangers'),
    TURBULENCE: new FlightDangersCache('flightDangersTurbulence'),
    ICING: new FlightDangersCache('flightDangersIcing'),
  };
  private patterns: Record<PatternName, Pattern> | null = null;
  private engineMap: EngineMap | null = null;
  /** Ends when the layer leaves the map. */
  private life = new AbortController();

  constructor(readonly id: string) {}

  /** One danger without data does not hide the others. */
  async update(params: RenderParams, timestamp: number): Promise<void> {
    const updates = Object.values(this.caches).map((cache) => cache.update(params, timestamp));
    const failed = (await Promise.allSettled(updates)).find(({ status }) => status === 'rejected');
    if (failed) throw (failed as PromiseRejectedResult).reason;
  }

  onAdd(engineMap: EngineMap, gl: Gl): void {
    this.engineMap = engineMap;
    this.events.addEngineListener(engineMap, 'move', () => {
      for (const cache of Object.values(this.caches)) cache.updateMapView();
    });
    this.life = new AbortController();
    const { signal } = this.life;
    const removeSource = addStepSource({
      listLoads: (timestamp) => Object.values(this.caches).map((cache) => cache.listLoads(timestamp)),
    });
    signal.addEventListener('abort', removeSource);
    const patterns: Record<PatternName, Pattern> = runGuarded(gl, () => ({
      // An area without its symbols still tells of the danger.
      THUNDER: createTextPattern(gl, ''),
      TURBULENCE: createTextPattern(gl, 'TURB'),
      ICING: createTextPattern(gl, 'ICING'),
      UNKNOWN: createTextPattern(gl, ''),
      NO_DATA: createTextPattern(gl, trans.t.AVAL_NO_DATA),
    }));
    this.patterns = patterns;
    void loadPattern(gl, 'ptype2_v4', signal).then((texture) => {
      if (!texture) return;
      patterns.THUNDER.texture.destroy(gl);
      patterns.THUNDER = { texture, scale: [1, 1] };
      engineMap.triggerRepaint();
    });
  }

  onRemove(_engineMap: EngineMap, gl: Gl): void {
    this.events.removeListeners();
    this.life.abort();
    for (const cache of Object.values(this.caches)) cache.dispose();
    for (const { texture } of Object.values(this.patterns ?? {})) texture.destroy(gl);
    this.patterns = null;
    this.engineMap = null;
  }

  render(gl: Gl, renderArguments: CustomRenderMethodInput): void {
    const { engineMap } = this;
    if (!engineMap || engineMap.getZoom() > highestEngineZoom) return;
    gl.disable(gl.DEPTH_TEST);
    gl.disable(gl.CULL_FACE);
    gl.enable(gl.STENCIL_TEST);
    gl.stencilMask(0xff);
    gl.clearStencil(0);
    gl.clear(gl.STENCIL_BUFFER_BIT);
    const { caches } = this;
    const { transform } = engineMap;
    const { desiredTiles } = new VisibilityTree(transform, viewOptions(transform));
    const [thunder, turbulence, icing] = [caches.THUNDER, caches.TURBULENCE, caches.ICING].map((cache) =>
      cache.listTiles(desiredTiles),
    ) as [DangerTiles, DangerTiles, DangerTiles];
    const frame: Frame = { gl, engineMap, renderArguments, zoom: desiredTiles[0]?.z ?? 0 };
    const draw = (sign: Sign, tiles: DangerTile[], pattern: PatternName = sign) =>
      this.drawSign(sign, tiles, frame, this.patterns?.[pattern]);
    // Where a thunderstorm is, the other dangers stay out of its picture.
    gl.stencilFunc(gl.ALWAYS, 1, 0xff);
    gl.stencilOp(gl.KEEP, gl.KEEP, gl.REPLACE);
    draw('THUNDER', thunder.known);
    gl.stencilFunc(gl.EQUAL, 2, 1);
    draw('TURBULENCE', turbulence.known);
    draw('ICING', icing.known);
    // A danger that is known stays clear to read, and one sign is enough where several are unknown.
    gl.stencilFunc(gl.EQUAL, 0, 0xff);
    gl.stencilOp(gl.KEEP, gl.KEEP, gl.INCR);
    draw('UNKNOWN', [...thunder.awaited, ...turbulence.awaited, ...icing.awaited]);
    draw('UNKNOWN', [...thunder.missing, ...turbulence.missing, ...icing.missing], 'NO_DATA');
    clearEngineStencil(engineMap);
  }

  private drawSign(sign: Sign, tiles: DangerTile[], frame: Frame, pattern: Pattern | undefined): void {
    const { gl, engineMap, renderArguments } = frame;
    if (!pattern) return;
    const shader = shaders.getShader(gl, {
      projectionVariantData: renderArguments.shaderData,
      customDefines: `#define ${sign}\n`,
    });
    if (!shader) return;
    if (!tiles.length) return;
    const { uniformLocations } = shader;
    gl.useProgram(shader.program);
    gl.uniform1i(uniformLocations.u_tex_danger!, 0);
    gl.uniform1i(uniformLocations.u_tex_pattern!, 1);
    gl.activeTexture(gl.TEXTURE1);
    gl.bindTexture(gl.TEXTURE_2D, pattern.texture.texture);
    gl.activeTexture(gl.TEXTURE0);
    const prepare = ({ coords, tile }: DangerTile) => {
      const cells = patternCells * 2 ** (frame.zoom - coords.z);
      const offset = [coords.x, coords.y].map((index) => (cells * index) % (patternCells * patternTiles));
      gl.uniform1f(uniformLocations.u_cells!, cells);
      gl.uniform4f(uniformLocations.u_pattern!, offset[0]!, offset[1]!, ...pattern.scale);
      if (tile) gl.bindTexture(gl.TEXTURE_2D, tile.tex.texture);
    };
    const drawn = tiles.map((tile) => ({ coords: tile.coords, tile }));
    drawTileMeshes({ gl, engineMap, shader, tiles: drawn, renderArguments, prepare });
  }
}
