/*
 * Chooses, loads and draws the map, weather and label tiles for a close view of the globe.
 * `update` works out from the camera which tiles are in view and hands them to the trees, which
 * then load what is due; the draw methods use what the trees hold by then. Each weather frame has
 * its own `DataTileRenderer`, kept from `addOverlay` to `removeOverlay`. `isCurrent` ties this
 * together: whatever makes the trees outdated clears it, and the next `update` fills them again.
 */
import { map, utils } from '@kovraCore';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import type { ShaderProgram } from '../engine/ShaderRegistry';
import { developerSwitches } from '../engine/switches';
import { LabelsController } from '../labels/LabelsController';
import type { TileSource } from '../markers/PickerSampler';
import type { MapLook } from '../scene/drawMaps';
import { createPolarCaps } from '../scene/GlobeModel';
import { SphereMesh } from '../scene/SphereMesh';
import type { CellTexture, ColorMapPainter } from '../weather/ColorMapPainter';
import type { Frame } from '../weather/Frame';
import type { GlobeOverlay } from '../weather/GlobeOverlay';
import { DataTileRenderer, type MergedTiles } from './DataTileRenderer';
import { RasterTileLayer } from './RasterTileLayer';
import { getTileKey, type TileCoords } from './tileCoords';
import { TileGridMeshCache } from './TileGridMeshCache';
import { ViewFrustum } from './ViewFrustum';

/**
 * Caps the map tiles, and through them the label tiles, however near the camera comes.
 */
const lastTileZoom = 11;
const firstLabelZoom = 4;
const weatherGrid = [128, 48] as const;

/**
 * Switches itself off before printing, so that setting the switch gives one list and not one for
 * every frame drawn.
 */
function printOnce(
  name: `log${'Dark' | 'Color'}MapTreeStructureGeneration`,
  tiles: readonly TileCoords[],
): void {
  if (!developerSwitches[name]) return;
  developerSwitches[name] = false;
  console.info(name, tiles.map(getTileKey));
}

/** Draws a globe that is larger than the screen from the tiles in view. */
export class GlobeSceneZooms {
  /**
   * Shared by both raster layers and the weather, so it is released here and not by any of them.
   */
  private readonly grids: TileGridMeshCache;
  private readonly darkMap: RasterTileLayer;
  private readonly landMask: RasterTileLayer;
  private readonly labels: LabelsController;
  /**
   * Keyed by the frame object itself, so an overlay must still have the same frames when it is
   * removed.
   */
  private readonly colorMaps = new Map<Frame, DataTileRenderer>();
  private readonly polarCaps: SphereMesh[];
  /** The trees hold the tiles of the camera's view. */
  private isCurrent = false;
  private hasLand = false;

  /** `drawWhole` draws an overlay that has no finer tiles than those of its frame. */
  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly painter: ColorMapPainter,
    private readonly drawWhole: (overlay: GlobeOverlay, alpha: number) => void,
  ) {
    const { graymap, landmaskmap } = map.getMapTiles();
    this.grids = new TileGridMeshCache(renderer);
    this.darkMap = new RasterTileLayer(renderer, this.grids, graymap);
    this.landMask = new RasterTileLayer(renderer, this.grids, landmaskmap);
    this.labels = new LabelsController(renderer);
    this.polarCaps = createPolarCaps().map((cap) => new SphereMesh(renderer, cap));
  }

  /**
   * Needs an overlay whose `loadFrame` has ended, as `frames` is empty before. Clearing
   * `isCurrent` gives the new renderers their tiles at the next `update`, even if the camera
   * rests.
   */
  addOverlay(overlay: GlobeOverlay): void {
    for (const frame of overlay.frames) this.colorMaps.set(frame, new DataTileRenderer(this.renderer, frame));
    this.isCurrent = false;
  }

  removeOverlay(overlay: GlobeOverlay): void {
    for (const frame of overlay.frames) {
      this.colorMaps.get(frame)?.release();
      this.colorMaps.delete(frame);
    }
  }

  getTileSource({ frame }: GlobeOverlay): TileSource | undefined {
    return frame && this.colorMaps.get(frame);
  }

  /**
   * The comparison with `false` makes a frame without a renderer count as loaded.
   */
  isLoading({ frames }: GlobeOverlay): boolean {
    return frames.some((frame) => this.colorMaps.get(frame)?.tree.isSettled === false);
  }

  /** In every frame in which it can be seen. */
  update(hasLand: boolean): void {
    // With `fixMVP` on, movement no longer changes the choice of tiles, but a new overlay or
    // another `hasLand` still does.
    const hasMoved = this.renderer.isMoving && !developerSwitches.fixMVP;
    if (hasMoved || !this.isCurrent || hasLand !== this.hasLand) this.updateTrees(hasLand);
    // Runs even when the view is unchanged, since tiles chosen earlier may become due only now.
    for (const { tree } of [...this.colorMaps.values(), this.darkMap, this.landMask, this.labels])
      tree.loadDueTiles();
  }

  /** Out of sight it holds no tiles. */
  rest(): void {
    // The weather renderers stay in `colorMaps` and only drop their contents. Without this reset,
    // an `update` with a resting camera would leave them empty.
    this.isCurrent = false;
    for (const colorMap of this.colorMaps.values()) colorMap.release();
    for (const { tree } of [this.darkMap, this.landMask]) tree.clear();
    this.labels.clear();
  }

  drawMap(look: MapLook, alpha: number): void {
    // These two have no tiles here.
    if (look === 'sat' || look === 'vavudi') return;
    (look === 'darkmap' ? this.darkMap : this.landMask).render(look, alpha);
  }

  drawColorMap(overlay: GlobeOverlay, alpha: number): void {
    const { painter, renderer } = this;
    const { frame, dangerFrames, hasWholeDangers } = overlay;
    // Frames without merged tiles drop out of the list, which is why the lengths are compared
    // below.
    const [merged, ...mergedDangers] = overlay.frames.flatMap(
      (frame) => this.colorMaps.get(frame)?.getMergedTiles() ?? [],
    );
    // Finer tiles are used for the whole overlay or not at all: with three dangers of which two
    // have merged tiles, everything is drawn from the whole Earth's frames.
    if (!frame || !merged || mergedDangers.length < dangerFrames.length)
      return this.drawWhole(overlay, alpha);
    const drawCaps = (program: ShaderProgram | null) => {
      if (program) for (const cap of this.polarCaps) cap.render(program);
    };
    const drawTiles = (program: ShaderProgram | null, { bounds, part }: MergedTiles) =>
      program && this.grids.getMesh(...weatherGrid).render(program.set({ uXYRange: bounds, uTCRange: part }));
    // The caps take the texture of the whole Earth, and the grid takes the merged one, placed by
    // `bounds` on the globe and by `part` in the texture.
    drawCaps(painter.use(frame.layer, frame, 'sphere', alpha));
    drawTiles(painter.use(frame.layer, merged, 'tile', alpha), merged);
    if (mergedDangers.length) {
      const getTexture = ({ texture }: CellTexture) => texture;
      drawCaps(painter.dangers.use(dangerFrames.map(getTexture), hasWholeDangers, 'sphere', alpha));
      // One mesh is drawn for all dangers with the bounds of the first, so their merged textures
      // have to cover the same area.
      drawTiles(
        painter.dangers.use(mergedDangers.map(getTexture), hasWholeDangers, 'tile', alpha),
        mergedDangers[0]!,
      );
    }
    if (developerSwitches.displayCompositeTexture) renderer.drawRect(merged.texture, [-1, 1, 1, -1], 'off');
  }

  drawLabels(alpha: number): void {
    this.labels.render(alpha);
  }

  /**
   * `rest` comes first, as it also frees the textures of the weather renderers; the meshes and
   * labels follow.
   */
  release(): void {
    this.rest();
    for (const part of [this.labels, this.grids, ...this.polarCaps]) part.release();
  }

  private updateTrees(hasLand: boolean): void {
    const { camera, control } = this.renderer;
    const frustum = new ViewFrustum(camera.matMVP);
    /** The zoom at which the flat map is as large as the globe is there. */
    const getZoomAt = (lat: number) =>
      Math.log2(Math.PI * control.globeSize * Math.max(0.1, Math.cos(lat))) - 8;
    // With a `globeSize` of 2608, the equator is about 8192 pixels long, or 2 to the power of 13,
    // which gives zoom 5. At 60° the cosine halves that, giving zoom 4. So one view can mix zooms,
    // with coarser tiles towards the poles; the lower limit of 0.1 stops this decline near them.
    const getTileZoom = (y: number) => Math.min(Math.round(getZoomAt(utils.unitYToLatRad(y))), lastTileZoom);

    const mapTiles = frustum.findTiles(getTileZoom);
    this.darkMap.tree.setView(mapTiles);
    // An empty view lets the mask go without tiles while no land is wanted.
    this.landMask.tree.setView(hasLand ? mapTiles : []);
    // Labels use tiles one zoom coarser than the map, but no coarser than 4: map zoom 7 gives 6,
    // and map zoom 3 gives 4.
    this.labels.setView(frustum.findTiles((y) => Math.max(getTileZoom(y) - 1, firstLabelZoom)));
    printOnce('logDarkMapTreeStructureGeneration', mapTiles);
    for (const colorMap of this.colorMaps.values()) {
      // Weather gets a single zoom for the whole view, unlike the map, because its tiles are
      // merged into one texture. It is passed unrounded, and `updateTree` rounds and limits it.
      colorMap.updateTree(frustum, getZoomAt(control.tilt));
      printOnce('logColorMapTreeStructureGeneration', colorMap.tree.tilesInView);
    }
    this.isCurrent = true;
    this.hasLand = hasLand;
  }
}
