/*
 * Builds one mesh of quads for a track and draws it with icons from a shared texture. Making a
 * mesh reserves a cell of the texture for each icon address and starts the download of those not
 * met before. A picture that arrives is painted into a canvas, and the next draw uploads that
 * canvas before it renders. A mesh holds only the positions of its cells, so it can be made before
 * its icons are there and needs no rebuilding when they come.
 */
import {
  parseColor,
  stormIconSize,
  stormIconUrl,
  type TrackLabel,
  type TrackLabelKind,
} from '../../shared/hazards/storm-model/index';
import { Data2d, type Texture2D } from '../../shared/map/gl-lib/index';
import { type GlobeMesh, MeshBuilder } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import { placeToDir } from '../engine/GlobeUtils';
import fs from './trackIcon.frag.glsl?raw';
import vs from './trackIcon.vert.glsl?raw';

const shTrackIcon = { name: 'shStormTrackIcon', vs, fs };
const outlineColors: Record<TrackLabelKind, number[]> = {
  forecast: parseColor('#9d0300', 'RGBA256'),
  history: [255, 255, 255],
  latest: [255, 255, 255],
};
/** Layout pixels around an icon for its outline and shadow. */
const margin = 3;
/** Texels of an icon, and icons in a row of the texture, which has room for every kind there is. */
const cellSize = 64;
const cellsAcross = 8;

/** The icons on the points of tracks. They lie flat on the globe and share a texture, so one call draws a whole track. */
export class TrackIcons {
  private readonly context: CanvasRenderingContext2D;
  private readonly texture: Texture2D;
  /**
   * By address. The next free cell follows from the size of the map, so an entry must not be
   * deleted: two icons would then get the same cell.
   */
  private readonly cells = new Map<string, readonly [x: number, y: number]>();
  /**
   * True while the canvas holds a picture that the texture lacks.
   */
  private isOutdated = false;

  constructor(private readonly renderer: GlobeRenderer) {
    const size = cellSize * cellsAcross;
    const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size });
    this.context = canvas.getContext('2d', { willReadFrequently: true })!;
    this.texture = renderer.texMan.newTexture2D({ filter: 'LLL' });
  }

  createMesh(points: readonly (TrackLabel & { category: number })[], hemisphere: 'nh' | 'sh'): GlobeMesh {
    const builder = new MeshBuilder([
      ['aPoint', 'float', 3],
      ['aCorner', 'float', 2],
      ['aSize', 'float', 1],
      ['aCell', 'float', 2],
      ['aOutline', 'byte', 4],
    ]);
    for (const { rec, type, category } of points) {
      const cell = this.getCell(stormIconUrl(hemisphere, type, category));
      const size = stormIconSize(category);
      // The values follow the order of the attributes above: 3 + 2 + 1 + 2 + 4 numbers for a
      // corner. The corner is stretched from 0…1 to -1…1, so that the point is the middle of the
      // icon.
      builder.addQuad((x, y) => [
        ...placeToDir(rec),
        ...[2 * x - 1, 2 * y - 1],
        size,
        ...cell,
        ...outlineColors[type],
      ]);
    }
    return this.renderer.createMesh(builder.finish());
  }

  draw(mesh: GlobeMesh, scale: number, alpha: number): void {
    const { renderer, texture } = this;
    // Uploading here, not when an icon arrives, lets several icons that come between two frames
    // share one upload.
    if (this.isOutdated) {
      this.isOutdated = false;
      const { canvas } = this.context;
      texture.setPixels({ levels: [canvas], sx: canvas.width, sy: canvas.height, channels: 4 });
    }
    const program = texture.isReady && renderer.use(shTrackIcon, 'premultiplied');
    if (!program) return;
    program.set({ sTex: texture, uCell: 1 / cellsAcross, uEdge: 0.5 / cellSize, uAlpha: alpha });
    mesh.render(program.set({ uPixel: scale / renderer.control.globeSize, uMargin: margin }));
  }

  release(): void {
    this.texture.release();
  }

  private getCell(url: string): readonly [x: number, y: number] {
    const known = this.cells.get(url);
    if (known) return known;
    const index = this.cells.size;
    const cell = [index % cellsAcross, Math.floor(index / cellsAcross)] as const;
    // Stored before the download starts, so further points with the same icon find the cell and
    // load nothing. The eleventh address has index 10 and gets the cell [2, 1].
    this.cells.set(url, cell);
    void this.loadIcon(url, cell);
    return cell;
  }

  private async loadIcon(url: string, [x, y]: readonly [number, number]): Promise<void> {
    const { signal } = this.texture;
    const { pixels } = await new Data2d(url, { premultiply: true }).loadFromUrl(signal);
    const picture = pixels?.levels[0];
    // Without a bitmap the cell stays clear, and its address is not asked for again.
    if (!(picture instanceof ImageBitmap)) return;
    // The texture may have been given up during the download. Then nothing is painted and no frame
    // requested, but the bitmap is still closed below to free its memory.
    if (!signal.aborted) {
      this.context.drawImage(picture, x * cellSize, y * cellSize, cellSize, cellSize);
      this.isOutdated = true;
      this.renderer.requestFrame();
    }
    picture.close();
  }
}
