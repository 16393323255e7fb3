import { clearEngineStencil, type EngineMap } from '@tessera';
import type { CustomLayerInterface, CustomRenderMethodInput } from 'maplibre-gl';
import type { RenderParams } from '../../foundation/events/busEvents';
import * as trans from '../../foundation/texts/trans';
import { createTextPattern } from '../weather/createTextPattern';
import { EventManager } from '../map/EventManager';
import { type DangerTile, type DangerTiles, FlightDangersCache } from './FlightDangersCache';
import type { Gl } from '../gl/Gl';
import { runGuarded } from '../gl/guard';
import { GlTexture } from '../gl/GlTexture';
import { projectionUniforms, ShaderVariantCache, tileVertexSource } from '../gl/ShaderVariantCache';
import fragmentSource from '../shaders/flightDangers.frag.glsl?raw';
import { drawTileMeshes } from '../weather/tileDrawing';

const highestEngineZoom = 10;
/** Cells of a pattern along a tile; after five tiles every pattern begins anew. */
const patternCells = 16;
const patternTiles = 5;

const shaders = new ShaderVariantCache(tileVertexSource, fragmentSource, [
  ...projectionUniforms,
  'u_tex_danger',
  'u_tex_pattern',
  'u_pattern',
]);

type Danger = 'THUNDER' | 'TURBULENCE' | 'ICING';
/** What an area shows; `UNKNOWN` keeps one without data from passing for one without danger. */
type Sign = Danger | 'UNKNOWN';

interface Pattern {
  texture: GlTexture;
  /** Repetitions in a cell. */
  scale: readonly [number, number];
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
  private patterns: Partial<Record<Sign, Pattern>> | null = null;
  private engineMap: EngineMap | null = null;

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
    const patterns: Partial<Record<Sign, Pattern>> = runGuarded(gl, () => ({
      TURBULENCE: createTextPattern(gl, 'TURB'),
      ICING: createTextPattern(gl, 'ICING'),
      UNKNOWN: createTextPattern(gl, trans.t.AVAL_NO_DATA),
    }));
    this.patterns = patterns;
    GlTexture.createFromUrl(gl, '/img/textures/ptype2_v4.png').then(
      (texture) => {
        if (this.patterns !== patterns) return texture.destroy(gl);
        runGuarded(gl, () => texture.bind(gl, gl.REPEAT, gl.LINEAR));
        patterns.THUNDER = { texture, scale: [1, 1] };
        engineMap.triggerRepaint();
      },
      (error) => console.error('The pattern of thunderstorms could not be loaded:', error),
    );
  }

  onRemove(_engineMap: EngineMap, gl: Gl): void {
    this.events.removeListeners();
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
    const [thunder, turbulence, icing] = [caches.THUNDER, caches.TURBULENCE, caches.ICING].map((cache) =>
      cache.listTiles(),
    ) as [DangerTiles, DangerTiles, DangerTiles];
    const draw = (sign: Sign, tiles: DangerTile[]) =>
      this.drawSign(sign, tiles, gl, engineMap, renderArguments);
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
    draw('UNKNOWN', [...thunder.unknown, ...turbulence.unknown, ...icing.unknown]);
    clearEngineStencil(engineMap);
  }

  private drawSign(
    sign: Sign,
    tiles: DangerTile[],
    gl: Gl,
    engineMap: EngineMap,
    renderArguments: CustomRenderMethodInput,
  ): void {
    const pattern = this.patterns?.[sign];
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
      const offset = [coords.x, coords.y].map((index) => patternCells * (index % patternTiles));
      gl.uniform4f(uniformLocations.u_pattern!, offset[0]!, offset[1]!, ...pattern.scale);
      if (tile) gl.bindTexture(gl.TEXTURE_2D, tile.tex.texture);
    };
    const drawn = tiles.map((tile) => ({ coords: tile.coords, tile }));
    drawTileMeshes({ gl, engineMap, shader, tiles: drawn, renderArguments, prepare });
  }
}
