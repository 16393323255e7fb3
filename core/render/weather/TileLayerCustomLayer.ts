import { type EngineMap, getCoordsKey, getGpuContext, wrappedCoords } from '@tessera';
import type { CustomLayerInterface, CustomRenderMethodInput } from 'maplibre-gl';
import { colors } from '../../catalogue/colors';
import { broadcast } from '../../foundation/events/broadcast';
import { store } from '../../foundation/settings/store';
import { tileLayerSource } from '../data-tiles/tileLayerSource';
import { EventManager } from '../map/EventManager';
import { leavePoorLineToScreens } from '../map/firstWeather';
import type { FullRenderingParams } from '../control/FullRenderingParams';
import type { Gl } from '../gl/Gl';
import { map, setTileLayerLoader } from '../map/map';
import { OverlayTileRenderer, type OverlayVariant } from './OverlayTileRenderer';
import { loadPatternTextures, type PatternTextures } from './patternTextures';
import { emitter } from '../control/renderUtils';
import { SwitchableTileCache } from './SwitchableTileCache';
import {
  type DisplayTile,
  getDataAddress,
  isWorldWorthLoading,
  listDataAddresses,
  makeTileLayerCache,
  type TileLayerCacheHandle,
} from './tileHelpers';
import { createGradientObject, type GradientObject } from './TileLayerUtils';
import { prepareAllPrograms, type TileCoords } from './TilePreprocessor';

const loaderKey = 'tileLayer';
const fallbackLevels = 20;
/** After so long without a change or move, the surroundings of the view are loaded, too. */
const restMs = 500;
/** How much coarser they are. */
const levelsAround = 3;
const corners = [
  [-1, -1],
  [1, -1],
  [-1, 1],
  [1, 1],
] as const;

const variants: Record<string, OverlayVariant> = { ccl: 'CCL', clouds: 'CLOUDS', rain: 'RAIN' };

/** The weather in its colours, as a layer of the map's engine. */
export class TileLayerCustomLayer implements CustomLayerInterface {
  readonly type = 'custom';
  readonly eventManager = new EventManager();
  private static textures: PatternTextures | null = null;
  private static programsBuild: Promise<void> | null = null;
  private latestParams: FullRenderingParams;
  private _switchableCache: SwitchableTileCache<DisplayTile> | null = null;
  private latestCache: TileLayerCacheHandle | null = null;
  /** Ends once the view is complete, or another picture is asked for. */
  private worldLoad = new AbortController();
  private restTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly renderers = new Map<OverlayVariant, OverlayTileRenderer>();
  private cloudsGradient: GradientObject | null = null;
  private isCloudsGradientDirty = true;
  private hasSea = false;
  private landOnly = false;
  private engineMap: EngineMap | null = null;

  constructor(
    readonly id: string,
    params: FullRenderingParams,
  ) {
    this.latestParams = { ...params };
    this.buildCache();
  }

  get switchableCache(): SwitchableTileCache<DisplayTile> | null {
    return this._switchableCache;
  }

  onAdd(engineMap: EngineMap): void {
    this.engineMap = engineMap;
    this.eventManager.addEngineListener(engineMap, 'move', () => {
      this._switchableCache?.update(map);
    });
    // A short move loads nothing, but leaves the surroundings to be dropped.
    this.eventManager.addEngineListener(engineMap, 'moveend', this.loadSurroundingsAtRest);
    this.eventManager.addStoreListener('animation', this.loadSurroundingsAtRest);
  }

  onRemove(_engineMap: EngineMap, gl: Gl): void {
    clearTimeout(this.restTimer);
    this.worldLoad.abort();
    this.latestCache = null;
    for (const renderer of this.renderers.values()) renderer.destroy(gl);
    this.renderers.clear();
    if (this.cloudsGradient) gl.deleteTexture(this.cloudsGradient.texture);
    this.cloudsGradient = null;
    this.eventManager.removeListeners();
    this._switchableCache?.dispose();
    this._switchableCache = null;
    this.hasSea = false;
    this.landOnly = false;
    emitter.emit('toggleSeaMask', false);
    emitter.emit('toggleLandMask', false);
    this.engineMap = null;
  }

  /** A change that needs the same tiles builds nothing anew, unless it is forced. */
  paramsChanged(params: FullRenderingParams, force = false): void {
    this.isCloudsGradientDirty = true;
    const previous = this.latestParams;
    if (!force && params.fullPath === previous.fullPath && params.layer === previous.layer) return;
    this.latestParams = { ...params };
    this.buildCache();
  }

  render(gl: Gl, renderArguments: CustomRenderMethodInput): void {
    if (!this._switchableCache || !this.engineMap) return;
    const { textures } = TileLayerCustomLayer;
    const variant = (textures && variants[this.shownParams.overlay]) ?? 'DEFAULT';
    if (variant === 'CLOUDS' && (this.isCloudsGradientDirty || !this.cloudsGradient)) {
      if (this.cloudsGradient) gl.deleteTexture(this.cloudsGradient.texture);
      this.cloudsGradient = createGradientObject(gl, colors.rainClouds);
      this.isCloudsGradientDirty = false;
    }
    let renderer = this.renderers.get(variant);
    if (!renderer) {
      renderer = new OverlayTileRenderer(gl, variant);
      this.renderers.set(variant, renderer);
    }
    renderer.renderTiles(
      gl,
      renderArguments,
      this.engineMap,
      this._switchableCache,
      this.cloudsGradient,
      textures,
    );
  }

  private readonly repaint = (): void => void map.engineMap.triggerRepaint();

  /** Most overlays have no patterns: for them the pictures follow the first weather. */
  private loadTextures(): void {
    TileLayerCustomLayer.textures ??= loadPatternTextures(getGpuContext(map.engineMap), this.repaint);
  }

  /** Of the picture on the screen, not of the choice. */
  private get shownParams(): FullRenderingParams {
    return this._switchableCache?.currentCache.params ?? this.latestParams;
  }

  private buildCache(): void {
    // The app starts afresh when the context is back.
    if (getGpuContext(map.engineMap).isContextLost()) return;
    const params = this.latestParams;
    if (params.overlay in variants) this.loadTextures();
    const handle = makeTileLayerCache(params);
    this.latestCache = handle;
    this.worldLoad.abort();
    handle.cache.once('alltilesloaded', () => {
      this.worldLoad.abort();
      this.loadTextures();
      TileLayerCustomLayer.programsBuild ??= prepareAllPrograms(getGpuContext(map.engineMap));
      this.repaint();
      broadcast.emit('redrawFinished', params);
    });
    handle.cache.on('alltilesloaded', this.loadSurroundingsAtRest);
    handle.cache.on('tileloaded', () => {
      // The tiles of the next picture are not seen before it takes over.
      if (this._switchableCache?.currentCache === handle) this.repaint();
    });

    if (this._switchableCache) {
      this._switchableCache.setCache(handle);
      return;
    }
    const switchable = new SwitchableTileCache(handle, 1, fallbackLevels, fallbackLevels);
    switchable.onSwitch = () => {
      this.updateMasks();
      this.repaint();
    };
    switchable.onLoading = (isLoading) => setTileLayerLoader(loaderKey, isLoading);
    this._switchableCache = switchable;
    switchable.update(map);
    const tiles = handle.cache.visibilityTree?.desiredTilesCanonical ?? [];
    if (isWorldWorthLoading(listDataAddresses(params, tiles))) void this.loadWorld(handle);
    this.updateMasks();
  }

  /** One tile of the whole world comes before the many of the view, and stands in for them. A move does not drop it. */
  private async loadWorld({ cache, params }: TileLayerCacheHandle): Promise<void> {
    const world = { x: 0, y: 0, z: 0 };
    const { signal } = (this.worldLoad = new AbortController());
    const token = await tileLayerSource.get(getDataAddress(params!, world), signal).catch(() => null);
    if (!token) return;
    if (!signal.aborted) cache.manualUpdate([{ ...world, key: getCoordsKey(world) }], []);
    tileLayerSource.free(token);
  }

  private readonly loadSurroundingsAtRest = (): void => {
    clearTimeout(this.restTimer);
    this.restTimer = setTimeout(() => {
      void leavePoorLineToScreens().then(() => this.loadSurroundings());
    }, restMs);
  };

  /** Coarse tiles fill the rim of the view when the map zooms out or moves on, until those of the new view are there. */
  private loadSurroundings(): void {
    const cache = this.latestCache?.cache;
    // The view comes first, and that of the next hour.
    if (store.get('animation')) return;
    if (!cache || cache.pendingTilesCount || this._switchableCache?.isSwitching) return;
    const around = new Map<string, TileCoords & { key: string }>();
    for (const { x, y, z } of cache.visibilityTree?.desiredTilesCanonical ?? []) {
      const level = z - levelsAround;
      const lastRow = 2 ** level - 1;
      // One tile beyond those in view, so that an edge between coarse tiles never lies close.
      for (const [east, south] of corners) {
        const row = (y + south) >> levelsAround;
        if (level < 0 || row < 0 || row > lastRow) continue;
        const coords = wrappedCoords({ x: (x + east) >> levelsAround, y: row, z: level });
        const key = getCoordsKey(coords);
        around.set(key, { ...coords, key });
      }
    }
    cache.manualUpdate([...around.values()], []);
  }

  private updateMasks(): void {
    const { sea = false, landOnly = false } = this.shownParams;
    if (sea !== this.hasSea) {
      this.hasSea = sea;
      emitter.emit('toggleSeaMask', sea);
    }
    if (landOnly !== this.landOnly) {
      this.landOnly = landOnly;
      emitter.emit('toggleLandMask', landOnly);
    }
  }
}
