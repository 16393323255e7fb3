import {
  type EngineMap,
  getCoordsKey,
  getGpuContext,
  runOnGpu,
  TileCache,
  type VisibilityTree,
} from '@tessera';
import type { CustomLayerInterface, CustomRenderMethodInput } from 'maplibre-gl';
import { onReturn } from '../../foundation/events/onReturn';
import type { Gl } from '../gl/Gl';
import baseMapFragmentSource from '../shaders/baseMap.frag.glsl?raw';
import { leavePoorLineToScreens } from '../map/firstWeather';
import { setTileLayerLoader } from '../map/tileLayerLoader';
import { projectionUniforms, ShaderVariantCache, tileVertexSource } from '../gl/ShaderVariantCache';
import { drawTiles } from '../weather/tileDrawing';
import { applyUrlTemplate, viewOptions } from '../weather/tileHelpers';
import { type PlainTileToken, simpleTileSource } from '../data-tiles/tileLayerSource';
import type { TileCoords } from '../weather/TilePreprocessor';

/** The tiles x0 ≤ x < x1 and y0 ≤ y < y1 at a zoom. */
export type PatchRectangle = [x0: number, y0: number, x1: number, y1: number, zoom: number];

export interface TileDef {
  url: string;
  /** Address of the tiles inside the patch. */
  patchUrl?: string;
  patch?: PatchRectangle;
}

/** Each definition under the last tile zoom that it serves. */
export type TileDefs = Record<number, TileDef>;

export interface BaseMapLayerOptions {
  url: string;
  tileDefs?: TileDefs;
  variant?: 'default' | 'landMask' | 'seaMask' | 'coloredLandSea';
  /** Tile zooms that are loaded. */
  minZoomSource: number;
  maxZoomSource: number;
  /** Engine zooms outside which nothing is drawn. */
  minZoomDisplay?: number;
  maxZoomDisplay?: number;
  /** Shown in its place, and so asked for before all else. */
  replacesWeather?: boolean;
}

const variantDefines = {
  default: ['PARENT'],
  landMask: ['PARENT', 'MASK'],
  seaMask: ['PARENT', 'MASK', 'SEA'],
  coloredLandSea: ['PARENT', 'COLORED'],
};

const parentLevels = 6;
const childLevels = 2;
/** How much coarser the tiles are that stand in for those of a mask. */
const levelsOfMask = 3;

/** A pixel that either mask greys out. */
const halfCovered = new Uint8Array(4).fill(128);

function createVeil(gl: Gl): WebGLTexture {
  const texture = gl.createTexture();
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST);
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, 1, 1, 0, gl.RGBA, gl.UNSIGNED_BYTE, halfCovered);
  return texture;
}

function convertPatch([x0, y0, x1, y1, patchZoom]: PatchRectangle, zoom: number): PatchRectangle {
  const scale = 2 ** (zoom - patchZoom);
  const convert = (index: number) => Math.floor(index * scale);
  return [convert(x0), convert(y0), convert(x1), convert(y1), zoom];
}

/** One definition for every tile zoom from 0 up to the highest key. */
export function prepareTileDefs(tileDefs: TileDefs): TileDef[] {
  const prepared: TileDef[] = [];
  const lastZooms = Object.keys(tileDefs).map(Number);
  for (const lastZoom of lastZooms.sort((a, b) => a - b)) {
    const { url, patchUrl, patch } = tileDefs[lastZoom]!;
    for (let zoom = prepared.length; zoom <= lastZoom; zoom++) {
      prepared.push({ url, patchUrl, patch: patch && convertPatch(patch, zoom) });
    }
  }
  return prepared;
}

export function getTileUrl({ url, patchUrl, patch }: TileDef, coords: TileCoords): string {
  if (!patch || !patchUrl) return applyUrlTemplate(url, coords);
  const [x0, y0, x1, y1] = patch;
  const isInPatch = coords.x >= x0 && coords.x < x1 && coords.y >= y0 && coords.y < y1;
  return applyUrlTemplate(isInPatch ? patchUrl : url, coords);
}

/** Coarser tiles stand in for those of a mask that are late. */
function listCoarseTiles({ desiredTilesCanonical }: VisibilityTree) {
  const coarse = new Map<string, TileCoords & { key: string }>();
  for (const { x, y, z } of desiredTilesCanonical) {
    const level = Math.max(0, z - levelsOfMask);
    const coords = { x: x >> (z - level), y: y >> (z - level), z: level };
    const key = getCoordsKey(coords);
    coarse.set(key, { ...coords, key });
  }
  return [...coarse.values()];
}

/** Draws plain picture tiles: the base map, and the masks that are made of the land's tiles. */
export class BaseMapLayer implements CustomLayerInterface {
  readonly type = 'custom';
  private static readonly shaders = new ShaderVariantCache(tileVertexSource, baseMapFragmentSource, [
    ...projectionUniforms,
    'u_tex',
  ]);
  private readonly options: BaseMapLayerOptions;
  private readonly defines: string;
  private engineMap: EngineMap | null = null;
  private cache: TileCache<PlainTileToken> | null = null;
  /** Covers what a mask does not know yet: weather let through there would pass for real, such as waves on land. */
  private veil: WebGLTexture | null = null;
  private hasBegun = false;
  private stopRetrying = () => {};

  constructor(
    readonly id: string,
    options: BaseMapLayerOptions,
  ) {
    this.options = structuredClone(options);
    const defines = variantDefines[options.variant ?? 'default'];
    this.defines = defines.map((name) => `#define ${name}\n`).join('');
  }

  onAdd(engineMap: EngineMap): void {
    this.engineMap = engineMap;
    const { tileDefs, url, minZoomSource, maxZoomSource } = this.options;
    const definitions = tileDefs && prepareTileDefs(tileDefs);
    const repaint = () => engineMap.triggerRepaint();

    this.cache = new TileCache<PlainTileToken>(
      async (coords, signal) => {
        if (coords.z < minZoomSource || coords.z > maxZoomSource) return null;
        const token = await simpleTileSource.get(
          getTileUrl(definitions?.[coords.z] ?? { url }, coords),
          signal,
        );
        repaint();
        if (token.value.valid) return token;
        // Coarser tiles stand in only for one that is not there.
        simpleTileSource.free(token);
        return null;
      },
      (_coords, token) => {
        if (token) simpleTileSource.free(token);
        repaint();
      },
    );
    if (this.options.variant) this.cache.getCompanions = listCoarseTiles;
    // What was refused, such as to a user whose session had ended, may be given now.
    this.stopRetrying = onReturn(() => {
      this.cache?.forgetFailures();
      if (this.hasBegun) this.updateCache();
    });
    if (this.isMask) {
      this.veil = runOnGpu(engineMap, createVeil);
      this.cache.on('loadended', this.tellLoading);
    }
    engineMap.once('render', this.begin);
    repaint();
  }

  onRemove(engineMap: EngineMap): void {
    engineMap.off('move', this.updateCache);
    engineMap.off('render', this.begin);
    this.stopRetrying();
    this.hasBegun = false;
    this.cache?.off();
    this.cache?.dispose();
    this.cache = null;
    getGpuContext(engineMap).deleteTexture(this.veil);
    this.veil = null;
    setTileLayerLoader(this.id, false);
    this.engineMap = null;
  }

  render(gl: Gl, renderArguments: CustomRenderMethodInput): void {
    const { cache, engineMap, options } = this;
    if (!cache || !engineMap) return;
    const zoom = engineMap.getZoom();
    const { minZoomDisplay = -Infinity, maxZoomDisplay = Infinity } = options;
    if (zoom < minZoomDisplay || zoom > maxZoomDisplay) return;
    const tiles: { coords: TileCoords; tile: WebGLTexture }[] = cache
      .gatherForRendering(parentLevels, childLevels)
      .reverse()
      .flatMap((coords) => {
        const tile = cache.getData(coords)?.value.tex;
        return tile ? [{ coords, tile }] : [];
      });
    if (this.veil) tiles.push(...this.listUnknown(cache, this.veil));
    // The first frames of a start have none, and building the program would hold up the weather.
    if (!tiles.length) return;
    const shader = BaseMapLayer.shaders.getShader(gl, {
      projectionVariantData: renderArguments.shaderData,
      customDefines: this.defines,
    });
    if (!shader) return;
    gl.enable(gl.BLEND);
    gl.blendEquation(gl.FUNC_ADD);
    // The frame itself stays opaque, else the page would shine through.
    gl.blendFuncSeparate(gl.SRC_ALPHA, gl.ONE_MINUS_SRC_ALPHA, gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    gl.useProgram(shader.program);
    gl.uniform1i(shader.uniformLocations.u_tex!, 0);
    gl.activeTexture(gl.TEXTURE0);
    drawTiles({
      gl,
      engineMap,
      shader,
      tiles,
      renderArguments,
      prepare: (texture) => gl.bindTexture(gl.TEXTURE_2D, texture),
    });
  }

  /** With the first frame: what asks for weather meanwhile, as the start does, gets the first connections. */
  private readonly begin = async (): Promise<void> => {
    const { engineMap } = this;
    if (!this.isMask && !this.options.replacesWeather) await leavePoorLineToScreens();
    // It may have been taken away meanwhile, or even been put back.
    if (!engineMap || this.engineMap !== engineMap || this.hasBegun) return;
    this.hasBegun = true;
    engineMap.on('move', this.updateCache);
    this.updateCache();
  };

  private readonly updateCache = (): void => {
    const { cache, engineMap } = this;
    if (!cache || !engineMap) return;
    const { minZoomSource: minzoom, maxZoomSource: maxzoom } = this.options;
    const { transform } = engineMap;
    cache.update(transform, { ...viewOptions(transform), minzoom, maxzoom });
    if (this.isMask) this.tellLoading();
  };

  private get isMask(): boolean {
    return this.defines.includes('MASK');
  }

  private readonly tellLoading = (): void => setTileLayerLoader(this.id, this.cache?.isViewLoading ?? false);

  private listUnknown(cache: TileCache<PlainTileToken>, tile: WebGLTexture) {
    const wanted = cache.visibilityTree?.desiredTiles ?? [];
    return wanted.filter((coords) => !cache.getData(coords)).map((coords) => ({ coords, tile }));
  }
}
