/*
 * Loads and colours the display tiles of a weather layer. makeTileLayerCache binds an engine
 * TileCache to one set of parameters: for a display tile it works out the address of the covering
 * data tile, waits for that data, renders it into a texture of the tile's own and holds the data
 * token until the tile is deleted. The outcome goes into a debug map by tile key, which
 * getSummaryDebugTileInfo prints as a grid of letters. The address helpers tell how many distinct
 * data tiles a set of display tiles needs.
 */
import { Bounds, type EngineMap, getCoordsKey, getGpuContext, runOnGpu, TileCache } from '@tessera';
import type { FullRenderingParams } from '../control/FullRenderingParams';
import { GlTexture } from '../gl/GlTexture';
import { getEngineMap } from '../map/mapInstance';
import { getTileBounds as getBoundsOfView } from '../map/mapUtils';
import { getDataZoom } from '../control/renderUtils';
import type { DataTileHeader } from './TileLayerUtils';
import { type DataTileToken, tileLayerSource } from '../data-tiles/tileLayerSource';
import { type DataUniforms, type TileCoords, TileLayerPreprocessor } from './TilePreprocessor';

const stateLetters = {
  missing: '-',
  waitingForDataTile: 'W',
  dataTileFailed: 'F',
  dataTileAborted: 'A',
  dataTileInvalid: 'I',
  contextLostDuringProcessing: 'C',
  programRefused: 'P',
  success: 'S',
  deleted: 'D',
} as const;

export type TileDebugState = keyof typeof stateLetters;

export interface TileDebugInfo {
  state: TileDebugState;
  message?: string;
  coords: TileCoords;
}

/**
 * Both variants carry the token, so deleteTile can give the data tile back whether or not there is
 * a picture.
 */
export type DisplayTile =
  | {
      valid: true;
      /** 256 × 256 colours, owned by this tile. */
      tex: GlTexture;
      dataHeader: DataTileHeader;
      dataTex: WebGLTexture;
      coords: TileCoords;
      dataUniforms: DataUniforms;
      _token: DataTileToken;
    }
  | { valid: false; _token: DataTileToken };

export interface TileCacheHandle<Tile> {
  cache: TileCache<Tile>;
  /** What the tiles show. */
  params?: FullRenderingParams;
  destroy: () => void;
}

export interface TileLayerCacheHandle extends TileCacheHandle<DisplayTile> {
  /** What has become of each tile, by its key. */
  debug: Map<string, TileDebugInfo>;
}

const displayTileSize = 256;

/**
 * Both spellings of a placeholder are replaced wherever they occur: '/{z}/<x>/{y}' with x 1, y 2,
 * z 3 becomes '/3/1/2'.
 */
export const applyUrlTemplate = (template: string, { x, y, z }: TileCoords): string =>
  template
    .replace(/<z>|\{z\}/g, String(z))
    .replace(/<x>|\{x\}/g, String(x))
    .replace(/<y>|\{y\}/g, String(y));

/**
 * In degrees, exclusive: a pitch of 19 still gets one zoom for the whole view, a pitch of 20 does
 * not.
 */
const steepPitchDegrees = 20;

/** How the app's tile layers cover the engine's view. */
export const viewOptions = (transform: EngineMap['transform']) => ({
  tileSize: displayTileSize,
  roundZoom: true,
  forceConstantZoom: (transform.pitch || 0) < steepPitchDegrees,
});

/** The data tile that covers a display tile. */
export function getDataTile(params: FullRenderingParams, { x, y, z }: TileCoords): TileCoords {
  const dataZoom = getDataZoom(params, z);
  // With display tile 13/6 at zoom 5 and data zoom 3, the scale is 1/4, and 3.25/1.5 rounds down
  // to data tile 3/1.
  const scale = 2 ** (dataZoom - z);
  return { x: Math.floor(x * scale), y: Math.floor(y * scale), z: dataZoom };
}

export const getDataAddress = (params: FullRenderingParams, coords: TileCoords): string =>
  applyUrlTemplate(params.fullPath, getDataTile(params, coords));

/**
 * Display tiles under the same data tile yield the same address, so the set counts downloads
 * rather than tiles on screen.
 */
export const listDataAddresses = (params: FullRenderingParams, tiles: readonly TileCoords[]): Set<string> =>
  new Set(tiles.map((coords) => getDataAddress(params, coords)));

const manyTiles = 4;

/** One tile of the whole world stands in for many; a few are there as soon as it would be. */
export const isWorldWorthLoading = (addresses: ReadonlySet<string>): boolean => addresses.size >= manyTiles;

/** Display tiles of one set of parameters: each one is coloured once, when its data tile has arrived. */
export function makeTileLayerCache(params: FullRenderingParams): TileLayerCacheHandle {
  const engineMap = getEngineMap();
  const gl = getGpuContext(engineMap);
  /** Many a picture is overtaken before it loads. Null if the device refuses the program of its layer. */
  let preprocessor: TileLayerPreprocessor | null | undefined;
  // Undefined means not tried yet, null means tried and refused. A refusal is therefore logged
  // once and not repeated for each tile.
  const prepare = () => {
    try {
      return runOnGpu(engineMap, () => new TileLayerPreprocessor(gl, params));
    } catch (error) {
      console.error(error);
      return null;
    }
  };
  const debug = new Map<string, TileDebugInfo>();
  // A later state replaces the earlier one of the same tile, and deleted tiles keep their entry.
  const note = (coords: TileCoords, state: TileDebugState, message?: string) =>
    void debug.set(getCoordsKey(coords), { state, message, coords });

  async function loadTile({ x, y, z }: TileCoords, signal: AbortSignal): Promise<DisplayTile | null> {
    const coords = { x, y, z };
    const url = getDataAddress(params, coords);
    let token: DataTileToken;
    // The request goes out before the program is built, so the first tile's download and the
    // preparation overlap.
    const request = tileLayerSource.get(url, signal);
    if (preprocessor === undefined) preprocessor = prepare();
    try {
      token = await request;
    } catch (error) {
      const { message } = error as Error;
      // An abort is told from a failure by its message alone. It ends as null, whereas other
      // errors are passed on to the cache.
      if (message === 'Aborted.') {
        note(coords, 'dataTileAborted', 'Abort caught in tile cache.');
        return null;
      }
      const text = `Exception caught in tile cache: ${String(error)} Message: ${message}`;
      note(coords, 'dataTileFailed', text);
      throw error;
    }
    const data = token.value;
    if (!data.valid) {
      note(coords, 'dataTileInvalid', `DataTile: ${data._debugMessage}`);
      return { valid: false, _token: token };
    }
    // No GPU work on a lost context. The token travels with the invalid tile and is freed when
    // that is deleted.
    if (gl.isContextLost()) {
      note(coords, 'contextLostDuringProcessing', 'Lost WebGL context in tile cache.');
      return { valid: false, _token: token };
    }
    // The abort may come after the data has arrived. Null carries no token and deleteTile skips
    // it, so the token has to be freed here.
    if (signal.aborted) {
      tileLayerSource.free(token);
      note(coords, 'dataTileAborted', 'Abort caught in tile cache.');
      return null;
    }
    // The constant keeps its non-null type inside the callback below, which the reassigned
    // variable would not.
    const colours = preprocessor;
    if (!colours) {
      note(coords, 'programRefused');
      return { valid: false, _token: token };
    }
    const { header: dataHeader, tex: dataTex } = data;
    const [tex, dataUniforms] = runOnGpu(engineMap, () => {
      const texture = new GlTexture(gl);
      texture.create(gl, displayTileSize, displayTileSize);
      return [texture, colours.preRenderToTexture(coords, dataTex, dataHeader, texture)] as const;
    });
    note(coords, 'success');
    return { valid: true, tex, dataHeader, dataTex, coords, dataUniforms, _token: token };
  }

  // Only the coloured texture is destroyed here; the data texture belongs to the data tile behind
  // the token. The token is freed even when the context is lost.
  function deleteTile(coords: TileCoords, tile: DisplayTile | null): void {
    if (!tile) return;
    if (tile.valid && !gl.isContextLost()) tile.tex.destroy(gl);
    note(coords, 'deleted');
    tileLayerSource.free(tile._token);
  }

  const cache = new TileCache<DisplayTile>(loadTile, deleteTile);
  return {
    cache,
    params,
    debug,
    // The cache goes first, then the preprocessor its tiles were coloured with. There is none if
    // no tile was ever asked for or the program was refused.
    destroy() {
      cache.off();
      cache.dispose();
      if (!gl.isContextLost()) preprocessor?.destroy();
    },
  };
}

/**
 * A fractional zoom is rounded up by default: 3.2 gives the bounds at zoom 4.
 */
export function getTileBounds(engineMap: EngineMap, zoom: number = Math.ceil(engineMap.getZoom())): Bounds {
  const { min, max } = getBoundsOfView(engineMap, zoom);
  return new Bounds([min.x, min.y], [max.x, max.y]);
}

/** One letter for each tile of the grid, with a legend and what the tiles had to say. */
export function getSummaryDebugTileInfo(
  { min, max }: { min: { x: number; y: number }; max: { x: number; y: number } },
  zoom: number,
  debug: Map<string, TileDebugInfo>,
): string {
  const legend = Object.entries(stateLetters).map(([state, letter]) => `${letter}: ${state}\n`);
  let grid = '';
  let messages = '';
  // Both ends are included: x from 2 to 4 gives three letters in a row. A tile without an entry
  // shows as '-'.
  for (let y = min.y; y <= max.y; y++) {
    for (let x = min.x; x <= max.x; x++) {
      const key = getCoordsKey({ x, y, z: zoom });
      const info = debug.get(key);
      grid += stateLetters[info?.state ?? 'missing'];
      if (info?.message) messages += `${key}: ${info.state}: ${info.message}\n`;
    }
    grid += '\n';
  }
  return `Legend:\n${legend.join('')}\n${grid}\n${messages}`;
}
