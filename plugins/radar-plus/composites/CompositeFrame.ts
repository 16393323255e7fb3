import { StandIn } from '@kovraCore';
import { tilesOverlap } from '@tessera';
import blit from '../gpu/blit.frag.glsl?raw';
import type { Colour, Gpu } from '../gpu/Gpu';
import type { ProgramSource } from '../gpu/Program';
import type { Channels, Texture } from '../gpu/Texture';
import type { LoadProgress } from '../player/loadProgress';
import type { CompositeSyncGroup } from './CompositeSyncGroup';
import { FrameTile } from './FrameTile';
import {
  getAreaOfTile,
  getUvTransform,
  listCells,
  sameTileBounds,
  type Cell,
  type Tile,
  type TileBounds,
  type ZoomSpecification,
} from './tileGeometry';

/** One kind of tiles, such as the radar's echoes or the satellite's motion. */
export interface CompositeParams<Calendar> {
  getUrl(calendar: Calendar, frameTs: number, tile: Tile): string;
  /** Whether a tile that the server lacks may be on its way there. */
  mayFollow(calendar: Calendar, frameTs: number, tile: Tile): boolean;
  getZooms(calendar: Calendar): ZoomSpecification;
  /** How many pixels of the screen a tile is meant to cover. */
  tileSize?: number;
  /** The margin around the view, in tiles. */
  tileKeepBuffer?: number;
  /** Turns a tile's picture, `u_channel0`, into the channels of the composite. */
  preprocessor: ProgramSource;
  channels: Channels;
  /** The side of a preprocessed tile; without it, that of its picture. */
  cellPx?: number;
  /** Its values mean something else at each zoom, so that no tile can stand in for one of another. */
  isBoundToZoom?: boolean;
  /** Stands where a tile is missing. */
  noDataColor: Colour;
  /** Stands where a tile has not come yet, or can't be had; without it, that of missing ones. */
  unknownColor?: Colour;
}

export interface FrameContext {
  gpu: Gpu;
  params: Omit<CompositeParams<never>, 'getUrl' | 'mayFollow' | 'getZooms'>;
  getUrl(frameTs: number, tile: Tile): string;
  mayFollow(frameTs: number, tile: Tile): boolean;
  syncGroup: CompositeSyncGroup;
  /** A tile has arrived or failed, or has kept the others waiting for long enough. */
  onSettled(): void;
}

export const blitProgram = { name: 'radar-plus-blit', fragment: blit };

type PicturedTile = FrameTile & { texture: Texture };

const hasPicture = (tile: FrameTile | undefined): tile is PicturedTile => tile?.texture !== undefined;

let lastVersion = 0;

/** The tiles of one source at one time. What was committed last stays in place while others load. */
export class CompositeFrame {
  /** What can be drawn; a blank frame has turned out to hold nothing. No two commits have the same version. */
  committed: { bounds: TileBounds; isBlank: boolean; version: number } | undefined;
  private readonly tiles = new Map<string, FrameTile>();
  /** The bounds that are loading or loaded, and their tiles. */
  private bounds: TileBounds | undefined;
  private wanted: FrameTile[] = [];
  /** How often some of it has been asked for anew, or let go. */
  private revision = 0;
  private readonly standIn: StandIn;

  constructor(
    readonly frameTimestamp: number,
    private readonly context: FrameContext,
  ) {
    this.standIn = new StandIn(context.onSettled);
    this.standForNothing();
  }

  /** The former picture, or none, still stands in for tiles that are on their way. */
  get isHeldBack(): boolean {
    return this.isLoading && !this.standIn.isCurrent && this.standIn.mayShow();
  }

  get progress(): LoadProgress {
    const count = (...states: FrameTile['state'][]) =>
      this.wanted.filter(({ state }) => states.includes(state)).length;
    return {
      total: this.wanted.length,
      settled: this.wanted.length - count('loading', 'late'),
      late: count('late'),
      hasFailed: count('failed') > 0,
    };
  }

  /** Loads what it lacks of these bounds; its sync group commits it then. */
  load(bounds: TileBounds): void {
    if (sameTileBounds(bounds, this.bounds)) return;
    this.bounds = bounds;
    this.wanted = listCells(bounds).map(({ key, tile }) => {
      if (!this.tiles.has(key)) this.tiles.set(key, this.createTile(tile));
      return this.tiles.get(key)!;
    });
    this.keepTilesOf(bounds, this.committed?.bounds);
    for (const tile of this.wanted) if (tile.state === 'wanted') void tile.load();
    this.standIn.want(this.getKey(bounds));
    this.context.syncGroup.add(this);
  }

  commit(): void {
    const { bounds } = this;
    if (!bounds) return;
    const isBlank = !listCells(bounds).some((cell) => this.findPictures(cell).length);
    if (isBlank && this.isLoading) return;
    this.committed = { bounds, isBlank, version: ++lastVersion };
    this.standIn.show(this.getKey(bounds));
    this.keepTilesOf(bounds);
  }

  /** The next `load` asks again for the tiles under the changed ones. */
  setDirty(changed: readonly Tile[]): void {
    this.forget(({ tile }) => changed.some((other) => tilesOverlap(tile, other)));
  }

  forgetFailures(): void {
    this.forget(({ state }) => state === 'failed' || state === 'late');
  }

  stopLoading(): void {
    this.forget(({ isAsking }) => isAsking);
  }

  /** Lets go of a picture of other bounds than these, but for the tiles that both share; without bounds, of all. */
  release(bounds?: TileBounds): void {
    if (!this.tiles.size || sameTileBounds(bounds, this.committed?.bounds)) return;
    this.committed = undefined;
    this.unsetBounds();
    this.standForNothing();
    this.keepOnly(bounds ? listCells(bounds).map(({ key }) => this.tiles.get(key)) : []);
  }

  /** Joins the committed tiles in a texture of just their size, north at the top. Yields those without an answer. */
  renderComposite(target: Texture): Tile[] {
    const { gpu, params } = this.context;
    const { bounds } = this.committed!;
    const cells = listCells(bounds).map((cell) => ({ cell, pictures: this.findPictures(cell) }));
    const side = Math.max(
      1,
      ...cells.flatMap(({ pictures }) => pictures.map(({ texture }) => texture.width)),
    );
    const [width, height] = [
      side * (bounds.right - bounds.left + 1),
      side * (bounds.bottom - bounds.top + 1),
    ];
    gpu.setTarget(target.resize({ width, height, channels: params.channels }), 'none', params.noDataColor);
    for (const { cell, pictures } of cells) {
      if (params.unknownColor && this.tiles.get(cell.key)?.state !== 'missing')
        gpu.clear(params.unknownColor, cell.column * side, cell.row * side, side);
      for (const { tile, texture } of pictures) {
        const [whole, picture] = [getAreaOfTile(cell.tile), getAreaOfTile(tile)];
        const part = tile.z > cell.tile.z ? picture : whole;
        const [share, , x, y] = getUvTransform(part, whole);
        gpu.gl.viewport((cell.column + x) * side, (cell.row + y) * side, share * side, share * side);
        gpu.draw(blitProgram, { u_channel0: texture, u_part: getUvTransform(part, picture) });
      }
    }
    const isAnswered = ({ key }: Cell) => ['loaded', 'missing'].includes(this.tiles.get(key)?.state ?? '');
    return cells.filter(({ cell }) => !isAnswered(cell)).map(({ cell }) => cell.tile);
  }

  /** Some tiles are worth waiting for. */
  private get isLoading(): boolean {
    return this.wanted.some(({ state }) => state === 'loading');
  }

  private getKey({ z, left, top, right, bottom }: TileBounds): string {
    return [this.revision, z, left, top, right, bottom].join('/');
  }

  private standForNothing(): void {
    this.standIn.want('nothing');
    this.standIn.show('nothing');
    this.standIn.release();
  }

  private createTile(tile: Tile): FrameTile {
    const { syncGroup, onSettled } = this.context;
    return new FrameTile(tile, this.frameTimestamp, this.context, () => {
      syncGroup.add(this);
      onSettled();
    });
  }

  /** The tiles that show a cell: its own or, until there is an answer for that, those of other zooms, the finest last. */
  private findPictures({ key, tile }: Cell): PicturedTile[] {
    const own = this.tiles.get(key);
    if (own?.texture || own?.state === 'missing' || this.context.params.isBoundToZoom) {
      return [own].filter(hasPicture);
    }
    return [...this.tiles.values()]
      .filter(hasPicture)
      .filter((other) => tilesOverlap(other.tile, tile))
      .sort((a, b) => a.tile.z - b.tile.z);
  }

  /** Keeps all that shows these bounds. */
  private keepTilesOf(...kept: (TileBounds | undefined)[]): void {
    const cells = kept.flatMap((bounds) => (bounds ? listCells(bounds) : []));
    this.keepOnly(cells.flatMap((cell) => [this.tiles.get(cell.key), ...this.findPictures(cell)]));
  }

  private keepOnly(kept: (FrameTile | undefined)[]): void {
    const keys = new Set(kept);
    for (const [key, tile] of this.tiles) {
      if (keys.has(tile)) continue;
      tile.destroy();
      this.tiles.delete(key);
    }
  }

  private forget(isConcerned: (tile: FrameTile) => boolean): void {
    for (const tile of this.tiles.values()) {
      if (!isConcerned(tile)) continue;
      tile.forget();
      this.unsetBounds();
    }
  }

  private unsetBounds(): void {
    this.bounds = undefined;
    this.wanted = [];
    this.revision++;
    this.context.syncGroup.delete(this);
  }
}
