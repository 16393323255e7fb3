/*
 * Draws picture tiles from a URL template onto the globe. The tile tree loads and releases the
 * textures and requests a frame as they come; rendering draws whatever the tree holds by then.
 * Setting the view and starting the loads is left to the caller.
 */
import { tileHelpers } from '@kovraCore';
import { Data2d, type Texture2D } from '../../shared/map/gl-lib/index';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { type MapLook, useMapProgram } from '../scene/drawMaps';
import { getTileBounds } from './tileCoords';
import type { TileGridMeshCache } from './TileGridMeshCache';
import { TileTree } from './TileTree';

const cellsPerTile = 8;
const mostColumns = 256;

/** A map of picture tiles on the zoomed globe. */
export class RasterTileLayer {
  readonly tree: TileTree<Texture2D>;

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly grids: TileGridMeshCache,
    urlTemplate: string,
  ) {
    this.tree = new TileTree({
      async load(tile, signal) {
        const url = tileHelpers.applyUrlTemplate(urlTemplate, tile);
        const { pixels } = await new Data2d(url, { premultiply: true }).loadFromUrl(signal);
        // Undefined settles the tile without a value, so a coarser one is drawn in its place.
        return pixels ? renderer.texMan.textureFromPixels(pixels) : undefined;
      },
      release: (texture) => texture.release(),
      onChange: renderer.requestFrame,
      standInLevels: 2,
    });
  }

  render(look: MapLook, alpha: number): void {
    const program = useMapProgram(this.renderer, look, 'tile', alpha);
    if (!program) return;
    const tiles = this.tree.getTilesToRender();
    // The zoom is that of the area, not of a texture standing in. For areas of zoom 3 and 5, the
    // coarser gets 8 * 2 ** 2 = 32 columns and the finer 8.
    const finestZoom = Math.max(...tiles.map(({ tile }) => tile.z));
    for (const { tile, value, part } of tiles) {
      // All tiles have their vertices on the same meridians, so that those of two zooms meet without cracks.
      const columns = Math.min(cellsPerTile * 2 ** (finestZoom - tile.z), mostColumns);
      program.set({ sTex: value, uXYRange: getTileBounds(tile), uTCRange: part });
      this.grids.getMesh(columns, cellsPerTile).render(program);
    }
  }
}
