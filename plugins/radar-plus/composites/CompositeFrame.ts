import { errors, type imageFetch } from '@kovraCore';
import blit from '../gpu/blit.frag.glsl?raw';
import type { Colour, Gpu, TextureMaker } from '../gpu/Gpu';
import type { ProgramSource } from '../gpu/Program';
import { Texture, type Channels } from '../gpu/Texture';
import type { LoadProgress } from '../player/loadProgress';
import type { CompositeSyncGroup } from './CompositeSyncGroup';
import { decodeTileImage, releaseTileImage } from './decodeTileImage';
import {
  listCells,
  sameTileBounds,
  tilesOverlap,
  type Tile,
  type TileBounds,
  type ZoomSpecification,
} from './tileGeometry';

/** One kind of tiles, such as the radar's echoes or the satellite's motion. */
export interface CompositeParams<Calendar> {
  getUrl(calendar: Calendar, frameTs: number, tile: Tile): string;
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
  /** Stands where a tile is missing. */
  noDataColor: Colour;
}

export interface FrameContext {
  gpu: Gpu;
  params: Omit<CompositeParams<never>, 'getUrl' | 'getZooms'>;
  getUrl(frameTs: number, tile: Tile): string;
  syncGroup: CompositeSyncGroup;
  /** A tile has arrived or failed. */
  onSettled(): void;
}

interface FrameTile {
  tile: Tile;
  state: 'wanted' | 'loading' | 'loaded' | 'failed';
  /** Stays while a newer picture loads, and when that fails. A loaded tile lacks it where the server has nothing. */
  texture?: Texture;
  controller?: AbortController;
}

export const blitProgram = { name: 'radar-plus-blit', fragment: blit };
const createUploadTexture: TextureMaker = (gl) => new Texture(gl, { filter: gl.NEAREST });

/** A server that is down fails for every tile, so each reason is told once. */
const reported = new Set<string>();

function reportFailure(kind: string, error: Error): void {
  const reason = `${kind} ${String(error.cause ?? error.message)}`;
  if (!reported.has(reason)) errors.logError(kind, error.message, error);
  reported.add(reason);
}

let lastVersion = 0;

/** The tiles of one source at one time. What was committed last stays in place while others load. */
export class CompositeFrame {
  /** What can be drawn; a blank frame has nothing but failed tiles. No two commits have the same version. */
  committed: { bounds: TileBounds; isBlank: boolean; version: number } | undefined;
  private readonly tiles = new Map<string, FrameTile>();
  /** The bounds that are loading or loaded, and their tiles. */
  private bounds: TileBounds | undefined;
  private wanted: FrameTile[] = [];

  constructor(
    readonly frameTimestamp: number,
    private readonly context: FrameContext,
  ) {}

  get isLoading(): boolean {
    return this.wanted.some(({ state }) => state === 'loading');
  }

  get progress(): LoadProgress {
    return {
      total: this.wanted.length,
      settled: this.wanted.filter(({ state }) => state !== 'loading').length,
      hasFailed: this.wanted.some(({ state }) => state === 'failed'),
    };
  }

  /** Loads what it lacks of these bounds; its sync group commits it then. */
  load(bounds: TileBounds): void {
    if (sameTileBounds(bounds, this.bounds)) return;
    this.bounds = bounds;
    this.wanted = listCells(bounds).map(({ key, tile }) => {
      if (!this.tiles.has(key)) this.tiles.set(key, { tile, state: 'wanted' });
      return this.tiles.get(key)!;
    });
    this.keepOnly(bounds, this.committed?.bounds);
    for (const entry of this.wanted) if (entry.state === 'wanted') void this.loadTile(entry);
    this.context.syncGroup.add(this);
  }

  commit(): void {
    const { bounds, committed } = this;
    if (!bounds) return;
    const isBlank = !this.wanted.some(({ state, texture }) => texture || state === 'loaded');
    // A picture of other bounds says more than none.
    if (isBlank && committed && !committed.isBlank) return;
    this.committed = { bounds, isBlank, version: ++lastVersion };
    this.keepOnly(bounds);
  }

  /** The next `load` asks again for the tiles under the changed ones. */
  setDirty(changed: readonly Tile[]): void {
    this.forget(({ tile }) => changed.some((other) => tilesOverlap(tile, other)));
  }

  forgetFailures(): void {
    this.forget(({ state }) => state === 'failed');
  }

  stopLoading(): void {
    this.forget(({ state }) => state === 'loading');
  }

  /** Lets go of a picture of other bounds than these, but for the tiles that both share; without bounds, of all. */
  release(bounds?: TileBounds): void {
    if (!this.tiles.size || sameTileBounds(bounds, this.committed?.bounds)) return;
    this.committed = undefined;
    this.unsetBounds();
    this.keepOnly(bounds);
  }

  /** Joins the committed tiles in a texture of just their size, north at the top. */
  renderComposite(target: Texture): void {
    const { gpu, params } = this.context;
    const { bounds } = this.committed!;
    const cells = listCells(bounds).map((cell) => ({ ...cell, texture: this.tiles.get(cell.key)?.texture }));
    const side = cells.find(({ texture }) => texture)?.texture!.width ?? 1;
    const [width, height] = [
      side * (bounds.right - bounds.left + 1),
      side * (bounds.bottom - bounds.top + 1),
    ];
    gpu.setTarget(target.resize({ width, height, channels: params.channels }), 'none', params.noDataColor);
    for (const { column, row, texture } of cells) {
      if (!texture) continue;
      gpu.gl.viewport(column * side, row * side, side, side);
      gpu.draw(blitProgram, { u_channel0: texture });
    }
  }

  private forget(isConcerned: (entry: FrameTile) => boolean): void {
    for (const entry of this.tiles.values()) {
      if (!isConcerned(entry)) continue;
      entry.controller?.abort();
      entry.state = 'wanted';
      this.unsetBounds();
    }
  }

  private unsetBounds(): void {
    this.bounds = undefined;
    this.wanted = [];
    this.context.syncGroup.delete(this);
  }

  private keepOnly(...kept: (TileBounds | undefined)[]): void {
    const keys = new Set(kept.flatMap((bounds) => (bounds ? listCells(bounds) : [])).map(({ key }) => key));
    for (const [key, { controller, texture }] of this.tiles) {
      if (keys.has(key)) continue;
      controller?.abort();
      if (texture) this.context.gpu.texturePool.returnTexture(texture);
      this.tiles.delete(key);
    }
  }

  private async loadTile(entry: FrameTile): Promise<void> {
    const { params, getUrl, onSettled } = this.context;
    const { signal } = (entry.controller = new AbortController());
    entry.state = 'loading';
    try {
      const image = await decodeTileImage(getUrl(this.frameTimestamp, entry.tile), { signal });
      if (signal.aborted) return releaseTileImage(image);
      this.adoptImage(entry, image);
      entry.state = 'loaded';
    } catch (error) {
      if (signal.aborted) return;
      entry.state = 'failed';
      reportFailure(params.preprocessor.name, error as Error);
    }
    entry.controller = undefined;
    onSettled();
  }

  private adoptImage(entry: FrameTile, image: imageFetch.DecodedImage | null): void {
    const { gpu } = this.context;
    if (!image) {
      if (entry.texture) gpu.texturePool.returnTexture(entry.texture);
      entry.texture = undefined;
      return;
    }
    try {
      gpu.run(() => this.preprocess(entry, image));
    } finally {
      releaseTileImage(image);
    }
  }

  private preprocess(entry: FrameTile, image: imageFetch.DecodedImage): void {
    const { gpu, params } = this.context;
    const { cellPx = image.width, channels, preprocessor } = params;
    const picture = gpu.getTexture(createUploadTexture).upload(image);
    entry.texture ??= gpu.texturePool.getTexture({ width: cellPx, height: cellPx, channels });
    gpu.setTarget(entry.texture);
    gpu.draw(preprocessor, { u_channel0: picture });
  }
}
