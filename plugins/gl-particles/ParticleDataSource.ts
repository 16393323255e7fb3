/*
 * Keeps a cache of data tiles for the view and passes the valid ones to a ParticleLayer. It needs
 * init first, which builds the cache; later, update follows the map and paramsChanged swaps in a
 * cache for other data. Loaded tiles, cache switches and map updates all lead to handOver, which
 * compares a key with the last one and calls the layer only on a difference.
 */
import {
  type FullRenderingParams,
  map as mapModule,
  renderUtils,
  SwitchableTileCache,
  tileHelpers,
  tileLayerSource,
} from '@kovraCore';
import { TileCache } from '@tessera';
import type { ParticleLayer } from './ParticleLayer';
import { particleSettings } from './ParticleSettings';
import type { VectorTile } from './VectorField';

type Tile = tileLayerSource.DataTileToken;

/** Grid points along a display tile of 256 pixels that make a difference to the eye. */
const pointsPerDisplayTile = 64;

function makeParticleTileCache(params: FullRenderingParams): tileHelpers.TileCacheHandle<Tile> {
  const source = tileLayerSource.tileLayerSource;
  const cache = new TileCache<Tile>(
    async ({ x, y, z }, signal) => {
      const dataTile = tileHelpers.getDataTile(params, { x, y, z });
      try {
        return await source.get(tileHelpers.applyUrlTemplate(params.fullPath, dataTile), signal);
      } catch (error) {
        // An aborted load counts as a tile without data; other errors go on to the cache.
        if ((error as Error).message === 'Aborted.') return null;
        throw error;
      }
    },
    (_coords, tile) => tile && source.free(tile),
  );
  return {
    cache,
    params,
    destroy() {
      cache.off();
      cache.dispose();
    },
  };
}

/** Hands the vectors of the view to the particle layer: data tiles, which it shares with the colours of the weather. */
export class ParticleDataSource {
  private cache: SwitchableTileCache<Tile> | null = null;
  /** Their tiles may still load. */
  private latestParams: FullRenderingParams | null = null;
  private lastHandover = '';

  constructor(private readonly layer: ParticleLayer) {}

  init(params: FullRenderingParams): void {
    this.latestParams = params;
    // Without this reset, a new start with the same tiles would hand over nothing.
    this.lastHandover = '';
    const cache = new SwitchableTileCache(this.makeCache(params), 1);
    cache.onSwitch = () => this.handOver();
    cache.onLoading = (isLoading) => mapModule.setTileLayerLoader('particles', isLoading);
    this.cache = cache;
    this.update();
  }

  /** Follows the map. */
  update(): void {
    this.cache?.update(mapModule.map);
    // A move may need no new tile, so no load event would report the changed view.
    this.handOver();
  }

  paramsChanged(params: FullRenderingParams): void {
    const previous = this.latestParams;
    this.latestParams = params;
    // With the same path and overlay the tiles stay valid, so the work is reported as done at
    // once.
    if (previous?.fullPath === params.fullPath && previous.overlay === params.overlay) {
      renderUtils.emitter.emit('rendered', 'particles');
    } else {
      this.cache?.setCache(this.makeCache(params));
    }
  }

  destroy(): void {
    this.cache?.dispose();
    this.cache = null;
  }

  private makeCache(params: FullRenderingParams): tileHelpers.TileCacheHandle<Tile> {
    const handle = makeParticleTileCache(params);
    handle.cache.on('tileloaded', () => {
      // Tiles of a cache that is not yet in use wait for onSwitch.
      if (this.cache?.currentCache === handle) this.handOver();
    });
    return handle;
  }

  /** The layer builds its picture of the vectors anew only when it gets other tiles. */
  private handOver(): void {
    const { cache } = this;
    // The parameters come from the cache in use, not from latestParams, so that they fit its
    // tiles.
    const params = cache?.currentCache.params;
    if (!cache || !params) return;
    const zoom = cache.lastZoom;
    const dataZoom = renderUtils.getDataZoom(params, zoom);
    // The key is the data tile, so display tiles that share one add it only once.
    const tiles = new Map<string, VectorTile>();
    for (const coords of cache.getRenderableCoords()) {
      const data = cache.getTile(coords)?.value;
      // Tiles of another zoom are left out, because one resolution holds for the whole handover.
      if (!data?.valid || coords.z !== zoom) continue;
      const { x, y } = tileHelpers.getDataTile(params, coords);
      tiles.set(`${x}/${y}`, { x, y, header: data.header, tex: data.tex });
    }
    // Sorting makes the key independent of the order in which the cache lists its tiles.
    const handover = `${params.fullPath} ${dataZoom} ${zoom} ${[...tiles.keys()].sort().join()}`;
    if (handover === this.lastHandover) return;
    this.lastHandover = handover;
    // The resolution is in points per data tile: at zoom 5 with data of zoom 3 it is 64 × 2² =
    // 256.
    this.layer.setNewWindData({
      tiles: [...tiles.values()],
      zoom: dataZoom,
      resolution: pointsPerDisplayTile * 2 ** (zoom - dataZoom),
      params,
      settings: particleSettings[params.particlesIdent ?? 'wind'],
    });
  }
}
