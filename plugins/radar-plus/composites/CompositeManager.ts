import type { Gpu } from '../gpu/Gpu';
import { Texture } from '../gpu/Texture';
import { addProgress, type LoadProgress } from '../player/loadProgress';
import { CompositeFrame, type CompositeParams, type FrameContext } from './CompositeFrame';
import type { CompositeSyncGroup } from './CompositeSyncGroup';
import {
  getAreaOfTiles,
  getVisibleTileBounds,
  resolveTileZoom,
  sameTileBounds,
  type Area,
  type Tile,
  type TileBounds,
  type UvTransform,
  type View,
} from './tileGeometry';

/** A frame as one texture, which its tiles fill to the edges. */
export interface Composite {
  frameTimestamp: number;
  texture: Texture;
  area: Area;
  tileZoom: number;
  /** Of a picture that is made for one drawing of the map only this part is there. */
  part?: UvTransform;
  /** Tells its content from that of any other composite. */
  version: number;
  /** Those of which nobody knows yet whether they hold anything. */
  unknownTiles: readonly Tile[];
}

const slotCount = 2;
/** Frames that keep their tiles though nobody waits for them: as many as the longest animation has. */
const keptFrames = 26;

/** The frames of one source. Only the last two that were asked for are joined into composites. */
export class CompositeManager<Calendar> {
  private readonly frames = new Map<number, CompositeFrame>();
  private readonly context: FrameContext;
  /** The one that was used last comes last. */
  private slots: Composite[] = [];
  private wanted: CompositeFrame[] = [];
  private bounds: TileBounds | undefined;

  constructor(
    readonly params: CompositeParams<Calendar>,
    private readonly getCalendar: () => Calendar,
    shared: { gpu: Gpu; syncGroup: CompositeSyncGroup; onSettled: () => void },
  ) {
    this.context = {
      ...shared,
      params,
      getUrl: (frameTs, tile) => params.getUrl(getCalendar(), frameTs, tile),
      mayFollow: (frameTs, tile) => params.mayFollow(getCalendar(), frameTs, tile),
    };
  }

  get progress(): LoadProgress {
    return addProgress(this.wanted.map((frame) => frame.progress));
  }

  /** Whether nothing that is worth waiting for is on its way for these times. */
  hasSettled(times: readonly number[]): boolean {
    const { total, settled, late } = addProgress(
      times.map((ts) => this.frames.get(ts)?.progress ?? { total: 1, settled: 0, late: 0, hasFailed: false }),
    );
    return settled + late === total;
  }

  /** Wants the frames of these times for a view, and no others. The caller loads them in the order of its choice. */
  want(
    times: readonly number[],
    view: View,
    hasMargin = true,
  ): { frame: CompositeFrame; bounds: TileBounds }[] {
    const { getZooms, tileSize, tileKeepBuffer } = this.params;
    const zoom = resolveTileZoom(getZooms(this.getCalendar()), view.zoomEngine, tileSize);
    const bounds = getVisibleTileBounds(view, zoom, hasMargin ? tileKeepBuffer : 0);
    const wanted = times.map((ts) => this.frames.get(ts) ?? new CompositeFrame(ts, this.context));
    const isSame =
      wanted.length === this.wanted.length && wanted.every((frame) => this.wanted.includes(frame));
    const hasChanged = !isSame || !sameTileBounds(bounds, this.bounds);
    this.bounds = bounds;
    this.wanted = wanted;
    for (const frame of wanted) {
      this.frames.delete(frame.frameTimestamp);
      this.frames.set(frame.frameTimestamp, frame);
    }
    if (hasChanged) this.releaseUnwanted();
    return wanted.map((frame) => ({ frame, bounds }));
  }

  /** Drops the frames of all other times. */
  updateTimestampArray(times: readonly number[]): void {
    for (const frame of this.frames.values()) if (!times.includes(frame.frameTimestamp)) this.drop(frame);
  }

  setDirty(frameTs: number, changed: readonly Tile[]): void {
    this.frames.get(frameTs)?.setDirty(changed);
  }

  forgetFailures(): void {
    for (const frame of this.frames.values()) frame.forgetFailures();
  }

  /** The bounds of a frame's picture, if it has one. */
  getBounds(frameTs: number | undefined): TileBounds | undefined {
    const committed = frameTs === undefined ? undefined : this.frames.get(frameTs)?.committed;
    return committed?.isBlank ? undefined : committed?.bounds;
  }

  /** Whether a frame has turned out to hold nothing, at least for now. */
  readonly isEmpty = (frameTs: number): boolean => this.frames.get(frameTs)?.committed?.isBlank === true;

  /** The time of the picture nearest to a time; of two the earlier. */
  findNearest(ts: number): number | undefined {
    const times = [...this.frames.keys()].filter((frameTs) => this.getBounds(frameTs));
    return times.sort((a, b) => Math.abs(a - ts) - Math.abs(b - ts) || a - b)[0];
  }

  /** Holds until two others have been asked for. Draws, so it belongs inside the map's own drawing. */
  getComposite(frameTs: number | undefined): Composite | undefined {
    return this.getBounds(frameTs) && this.render(frameTs!);
  }

  /** The same for an empty frame: it shows that there is nothing, which isn't known while tiles may still come. */
  getGap(frameTs: number): Composite | undefined {
    const isKnown = this.isEmpty(frameTs) && !this.frames.get(frameTs)!.progress.late;
    return isKnown ? this.render(frameTs) : undefined;
  }

  destroy(): void {
    this.updateTimestampArray([]);
    for (const { texture } of this.slots) texture.destroy();
    this.slots = [];
  }

  private render(frameTimestamp: number): Composite {
    const frame = this.frames.get(frameTimestamp)!;
    const { bounds, version } = frame.committed!;
    const index = this.slots.findIndex((slot) => slot.frameTimestamp === frameTimestamp);
    let slot = index >= 0 ? this.slots.splice(index, 1)[0] : undefined;
    if (slot?.version !== version) {
      slot ??= this.slots.length < slotCount ? undefined : this.slots.shift();
      const texture = slot?.texture ?? new Texture(this.context.gpu.gl);
      const unknownTiles = frame.renderComposite(texture);
      const area = getAreaOfTiles(bounds);
      slot = { frameTimestamp, texture, area, tileZoom: bounds.z, version, unknownTiles };
    }
    this.slots.push(slot);
    return slot;
  }

  /** What is on the screen stays until another picture takes its place. */
  private releaseUnwanted(): void {
    let excess = this.frames.size - keptFrames;
    for (const frame of this.frames.values()) {
      if (this.wanted.includes(frame)) continue;
      frame.stopLoading();
      if (this.slots.some(({ frameTimestamp }) => frameTimestamp === frame.frameTimestamp)) continue;
      if (excess-- > 0) this.drop(frame);
      else frame.release(this.bounds);
    }
  }

  private drop(frame: CompositeFrame): void {
    frame.release();
    this.frames.delete(frame.frameTimestamp);
  }
}
