import { renderUtils, utils } from '@kovraCore';
import { type PickerData, type Texture2D, tileSize } from '../../shared/map/gl-lib/index';
import { Framebuffer } from '../engine/Framebuffer';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { nextPowerOfTwo } from '../engine/GlobeUtils';
import fs from '../engine/rect.frag.glsl?raw';
import type { TileSource } from '../markers/PickerSampler';
import { type CellTexture, isBlendable } from '../weather/ColorMapPainter';
import type { Frame } from '../weather/Frame';
import { frameZoom } from '../weather/FrameTiles';
import vs from './merge.vert.glsl?raw';
import { type Bounds, getCoveredBounds, getTileBounds, type TileCoords } from './tileCoords';
import { TileTree } from './TileTree';
import type { ViewFrustum } from './ViewFrustum';

interface DataTile {
  texture: Texture2D;
  pickerData: PickerData | undefined;
  hasGaps: boolean;
}

/** The cells of the view in one texture. */
export interface MergedTiles extends CellTexture {
  /** Of the view's tiles; the east edge may be beyond 1. */
  bounds: Bounds;
  /** What they take of the texture. */
  part: Bounds;
}

const shTileMerger = { name: 'shTileMerger', vs, fs };
/** Beyond it the texture takes more memory than its detail is worth. */
const largestTexture = 4096;

/** With an east edge beyond 1 where they run across 180°. */
function getUnwrappedBounds(tiles: readonly TileCoords[]): Bounds {
  const [x0, y0, x1, y1] = getCoveredBounds(tiles);
  return [x0, y0, x1 > x0 ? x1 : x1 + 1, y1];
}

/** The tiles of the view at the finest zoom up to `wanted` at which they fit into one texture. */
export function findDataTiles(frustum: ViewFrustum, wanted: number, maxTextureSize: number): TileCoords[] {
  for (let zoom = wanted; zoom > frameZoom; zoom--) {
    const tiles = frustum.findTiles(() => zoom);
    const [x0, y0, x1, y1] = getUnwrappedBounds(tiles);
    if (Math.max(x1 - x0, y1 - y0) * 2 ** zoom * tileSize <= maxTextureSize) return tiles;
  }
  return [];
}

/** The weather of a zoomed view. Its tiles are joined in one texture, so that they are interpolated without seams. */
export class DataTileRenderer implements TileSource {
  readonly tree: TileTree<DataTile>;
  private framebuffer: Framebuffer | undefined;
  private merged: MergedTiles | undefined;
  /** The version of the frame beneath them. */
  private mergedVersion = 0;

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly frame: Frame,
  ) {
    this.tree = new TileTree({
      async load(tile, signal) {
        const { pixels, pickerData, hasGaps } = await frame.layer.createTile(tile).loadFromUrl(signal);
        return pixels
          ? { texture: renderer.texMan.textureFromPixels(pixels), pickerData, hasGaps }
          : undefined;
      },
      release: ({ texture }) => texture.release(),
      onChange: () => {
        this.merged = undefined;
        renderer.requestFrame();
      },
    });
  }

  get zoom(): number {
    return this.tree.tilesInView[0]?.z ?? frameZoom;
  }

  getPickerData(tile: TileCoords): PickerData | undefined {
    return this.tree.getValue(tile)?.pickerData;
  }

  isAwaited(tile: TileCoords): boolean {
    return this.tree.isAwaited(tile);
  }

  /** `mapZoom` is that of a flat map which shows the middle of the view as large. */
  updateTree(frustum: ViewFrustum, mapZoom: number): void {
    const wanted = renderUtils.getDataZoom(this.frame.layer.pars, utils.clamp(Math.round(mapZoom), 3, 20));
    const tiles = findDataTiles(frustum, wanted, Math.min(largestTexture, this.renderer.glo.maxTextureSize));
    if (this.tree.setView(tiles)) this.merged = undefined;
  }

  /** Nothing where the whole Earth's frame is as fine as the data get. */
  getMergedTiles(): MergedTiles | undefined {
    const { tree, frame } = this;
    if (!tree.tilesInView.length) return undefined;
    if (this.mergedVersion !== frame.version) this.merged = undefined;
    this.mergedVersion = frame.version;
    return (this.merged ??= this.mergeTiles());
  }

  /** Holds nothing afterwards, until the next view. */
  release(): void {
    this.tree.clear();
    this.framebuffer?.release();
    this.framebuffer = this.merged = undefined;
  }

  /** The whole Earth's frame lies beneath, and shows where a tile is missing. */
  private mergeTiles(): MergedTiles {
    const { renderer, frame, tree } = this;
    const bounds = getUnwrappedBounds(tree.tilesInView);
    const [x0, y0, x1, y1] = bounds;
    const worldSize = tileSize * 2 ** this.zoom;
    const [width, height] = [nextPowerOfTwo((x1 - x0) * worldSize), nextPowerOfTwo((y1 - y0) * worldSize)];
    const [spanX, spanY] = [width / worldSize, height / worldSize];
    const tiles = tree.getTilesToRender();
    const framebuffer = (this.framebuffer ??= new Framebuffer(renderer));

    framebuffer.paint(width, height, () => {
      const program = renderer.use(shTileMerger, 'off')?.set({ uAlpha: 1 });
      if (!program) return;
      const draw = ({ texture, hasGaps }: CellTexture, rect: Bounds, part: Bounds) => {
        texture.setPars({ filter: isBlendable(frame.layer, hasGaps) ? 'LL' : 'NN' });
        const targetCells = ((rect[2] - rect[0]) * width) / (part[2] - part[0]);
        const shift = 0.5 / texture.width - 0.5 / targetCells;
        renderer.unitSquare.render(
          program.set({ sTex: texture, uRect: rect, uPart: part, uShift: [shift, shift] }),
        );
      };
      draw(frame, [0, 0, 1, 1], [x0, y0, x0 + spanX, y0 + spanY]);
      for (const { tile, value, part } of tiles) {
        const [west, north, east, south] = getTileBounds(tile);
        const left = west < x0 ? x0 - 1 : x0;
        draw(
          value,
          [(west - left) / spanX, (north - y0) / spanY, (east - left) / spanX, (south - y0) / spanY],
          part,
        );
      }
    });
    const { texture } = framebuffer;
    texture.setPars({ wrap: width === worldSize ? 'RE' : 'EE' });
    const hasGaps = frame.hasGaps || tiles.some(({ value }) => value.hasGaps);
    return { texture, hasGaps, bounds, part: [0, 0, (x1 - x0) / spanX, (y1 - y0) / spanY] };
  }
}
