import { get } from 'svelte/store';
import { getFrameStepMs, type FrameCalendar } from '../calendars/FrameCalendar';
import type { Gpu } from '../gpu/Gpu';
import type { ProgramSource } from '../gpu/Program';
import { addProgress, loading, type LoadProgress } from '../player/loadProgress';
import { filterAnimationTimestamps, timeLagFactor } from '../player/playback';
import { serverClock } from '../player/ServerClock';
import {
  minuteMs,
  rangeFrameStepMinutes,
  type AnimationRange,
  type LayerType,
} from '../player/timelineScale';
import { blitProgram, type CompositeParams } from './CompositeFrame';
import { CompositeManager, type Composite } from './CompositeManager';
import { CompositeSyncGroup } from './CompositeSyncGroup';
import { FlowInterpolator, type Flow } from './FlowInterpolator';
import { getUvTransform, sameTileBounds, type View } from './tileGeometry';

/** What is to be shown. */
export interface Scene<Calendar> {
  calendar: Calendar | null;
  view: View;
  ts: number;
  /** The range that plays, if any. */
  playedRange: AnimationRange | null;
  /** All frames of that range are wanted, not only those around the time. */
  preloads: boolean;
  /** The weather glides from frame to frame. */
  hasFlow: boolean;
}

export interface Picture {
  /** A frame, or what was made of frames for the very time. */
  shown: Composite;
  nearest: Composite;
  /** The times of the two frames that it lies between, and how far along. */
  pair?: { previousTs: number; followingTs: number; factor: number };
}

export interface RendererHooks {
  repaint(): void;
  /** A tile has arrived or failed. */
  onProgress(): void;
}

export interface RendererSources<Calendar> {
  data: CompositeParams<Calendar>;
  flow: CompositeParams<Calendar>;
  nowcast: CompositeParams<Calendar>;
}

/** The frames on either side of a time, the earlier first; one if it is that frame's, or beyond the last. */
function findNeighbours(times: readonly number[], ts: number): number[] {
  const previous = times.findLast((frameTs) => frameTs <= ts);
  const following = previous === ts ? undefined : times.find((frameTs) => frameTs > ts);
  return [previous, following].filter((frameTs) => frameTs !== undefined);
}

/** What radar and satellite have in common: which frames to load for a scene, and which picture to make of them. */
export abstract class RadarPlusRenderer<Calendar extends FrameCalendar> {
  /** As of the last `prerender`. */
  picture: Picture | undefined;
  protected scene!: Scene<Calendar>;
  protected readonly data: CompositeManager<Calendar>;
  /** The data, and whatever else has a frame for each of theirs. */
  protected readonly framed: CompositeManager<Calendar>[] = [];
  private readonly flow: CompositeManager<Calendar>;
  private readonly nowcast: CompositeManager<Calendar>;
  private readonly syncGroup = new CompositeSyncGroup(() => this.hooks.repaint());
  /** Frames do not wait for their motion. */
  private readonly flowGroup = new CompositeSyncGroup(() => this.hooks.repaint());
  private readonly interpolator: FlowInterpolator;
  private readonly life = new AbortController();

  constructor(
    protected readonly gpu: Gpu,
    private readonly type: LayerType,
    sources: RendererSources<Calendar>,
    private readonly hooks: RendererHooks,
  ) {
    this.data = this.createManager(sources.data);
    this.framed.push(this.data);
    this.nowcast = this.createManager(sources.nowcast);
    this.flow = this.createManager(sources.flow, this.flowGroup);
    this.interpolator = new FlowInterpolator(gpu, type);
  }

  /** Motion that is missing is no failure to speak of: the frames fade into each other. */
  get progress(): LoadProgress {
    const { hasFailed } = this.data.progress;
    return { ...addProgress(this.managers.map(({ progress }) => progress)), hasFailed };
  }

  /** Loads what a scene needs. */
  onUpdate(scene: Scene<Calendar>): void {
    const former = (this.scene as Scene<Calendar> | undefined)?.calendar;
    this.scene = scene;
    const { calendar, view, ts, preloads, hasFlow } = scene;
    if (!calendar) return;
    if (calendar !== former) this.adoptCalendar(calendar, former);

    const times = this.listTimes(calendar.dataTsArray);
    const neighbours = findNeighbours(times, ts);
    const byDistance = (a: number, b: number) => Math.abs(a - ts) - Math.abs(b - ts);
    const dataTimes = preloads ? times : neighbours.toSorted(byDistance).slice(0, hasFlow ? 2 : 1);
    const flowStarts = preloads ? times.slice(0, -1) : neighbours.slice(0, -1);
    const flowTimes = new Set(hasFlow ? flowStarts.flatMap((start) => this.findFlowTime(start) ?? []) : []);
    const looksAhead = !calendar.isArchive && (preloads || ts >= calendar.refTimeTs);

    const wanted = [
      ...this.framed.flatMap((manager) => manager.want(dataTimes, view)),
      ...this.nowcast.want(looksAhead ? calendar.flowTsArray.slice(-1) : [], view),
      ...this.flow.want([...flowTimes], view),
    ];
    // All that the picture of the very time is made of comes before any other.
    wanted.sort((a, b) => byDistance(a.frame.frameTimestamp, b.frame.frameTimestamp));
    for (const { frame, bounds } of wanted) frame.load(bounds);
    this.flushPendingCommits();
  }

  /** The next update asks again for what has failed. */
  forgetFailures(): void {
    for (const manager of this.managers) manager.forgetFailures();
  }

  /** Draws all that is not drawn onto the map itself. */
  prerender(): void {
    if (!this.picture) for (const program of this.listFirstPrograms()) this.gpu.prepare(program);
    this.picture = this.makePicture();
  }

  abstract render(): void;

  /** Takes over colours that the user has changed. */
  abstract onPluginPropertiesReload(): void;

  destroy(): void {
    this.life.abort();
    for (const manager of this.managers) manager.destroy();
    this.interpolator.destroy();
  }

  protected createManager(params: CompositeParams<Calendar>, syncGroup = this.syncGroup) {
    const onSettled = () => {
      this.flushPendingCommits();
      this.hooks.onProgress();
    };
    return new CompositeManager(params, () => this.scene.calendar!, { gpu: this.gpu, syncGroup, onSettled });
  }

  /** What the first picture needs; they are built while its tiles are on their way. */
  protected listFirstPrograms(): ProgramSource[] {
    return [blitProgram, ...this.managers.map(({ params }) => params.preprocessor)];
  }

  /** While tiles are on their way the loader says so, and nothing needs to be marked as missing. */
  protected get isWaiting(): boolean {
    return get(loading) && !this.progress.hasFailed;
  }

  /** Marks the tiles that a new calendar tells to have changed. */
  protected abstract markDirtyTiles(calendar: Calendar): void;

  protected getQuantization(calendar: Calendar, _frameTs: number): number {
    return calendar.flowQuantizationFactor;
  }

  /** How far the picture's frame lies from the time, as far as there should be a nearer one. */
  protected getTimeLagFactor(): number {
    const { calendar, ts, playedRange } = this.scene;
    if (!calendar || !this.picture || this.picture.pair) return 0;
    const playedMinutes = playedRange ? rangeFrameStepMinutes[this.type][playedRange] : 0;
    const usualMs = calendar.isArchive ? 0 : getFrameStepMs(ts, serverClock.now());
    const stepMs = Math.max(usualMs, playedMinutes * minuteMs, calendar.baseFrameStepMinutes * minuteMs);
    return timeLagFactor(Math.min(ts, calendar.refTimeTs) - this.picture.nearest.frameTimestamp, stepMs);
  }

  /** From near by the streets show through. */
  protected getOpacity(): number {
    return Math.min(Math.max(10 - this.scene.view.zoomEngine, 0.5), 1);
  }

  /** The bytes of a composite at a point of the world map. */
  protected async readCompositeAtMercator(composite: Composite | undefined, x: number, y: number) {
    if (!composite) return null;
    const [, , u, v] = getUvTransform({ left: x, right: x, top: y, bottom: y }, composite.area);
    const isInside = u >= 0 && u < 1 && v >= 0 && v < 1;
    return isInside ? this.gpu.readPixel(composite.texture, u, v, this.life.signal) : null;
  }

  private get managers(): CompositeManager<Calendar>[] {
    return [...this.framed, this.nowcast, this.flow];
  }

  private flushPendingCommits(): void {
    this.syncGroup.flushPendingCommits();
    this.flowGroup.flushPendingCommits();
  }

  private adoptCalendar(calendar: Calendar, former: Calendar | null | undefined): void {
    // The archive has other tiles for the same times.
    const isSameKind = calendar.isArchive === former?.isArchive;
    for (const manager of this.managers) {
      const times = this.framed.includes(manager) ? calendar.dataTsArray : calendar.flowTsArray;
      manager.updateTimestampArray(isSameKind ? times : []);
    }
    this.markDirtyTiles(calendar);
  }

  private listTimes(times: number[]): number[] {
    const { calendar, playedRange } = this.scene;
    const isThinned = playedRange && calendar && !calendar.isArchive;
    return isThinned ? filterAnimationTimestamps(times, playedRange, calendar.refTimeTs) : times;
  }

  private findFlowTime(frameTs: number): number | undefined {
    return this.scene.calendar!.flowTsArray.findLast((flowTs) => flowTs <= frameTs);
  }

  private makePicture(): Picture | undefined {
    const { calendar, ts, hasFlow, view, preloads } = this.scene;
    if (!calendar) return undefined;
    // A picture that plays is gone before the map can move.
    const seen = preloads ? view : undefined;
    const { data, interpolator } = this;
    const getFlow = (composite: Composite | undefined, minutes: number, frameTs: number): Flow | undefined =>
      composite && {
        composite,
        stepMs: minutes * minuteMs,
        quantization: this.getQuantization(calendar, frameTs),
      };

    const [previousTs = 0, followingTs = 0] = findNeighbours(this.listTimes(calendar.dataTsArray), ts);
    if (hasFlow && sameTileBounds(data.getBounds(previousTs), data.getBounds(followingTs))) {
      const [previous, following] = [data.getComposite(previousTs)!, data.getComposite(followingTs)!];
      const composite = this.flow.getComposite(this.findFlowTime(previousTs));
      const flow = getFlow(composite, calendar.flowStepMinutes, previousTs);
      const factor = (ts - previousTs) / (followingTs - previousTs);
      return {
        shown: interpolator.interpolate(previous, following, ts, flow, seen),
        nearest: factor > 0.5 ? following : previous,
        pair: { previousTs, followingTs, factor },
      };
    }

    const nearest = data.getComposite(data.findNearest(ts));
    if (!nearest) return undefined;
    const { frameTimestamp } = nearest;
    const stepMs = calendar.baseFrameStepMinutes * minuteMs;
    const isAhead =
      !calendar.isArchive && ts > calendar.refTimeTs && frameTimestamp >= calendar.refTimeTs - stepMs;
    const composite = isAhead ? this.nowcast.getComposite(this.nowcast.findNearest(ts)) : undefined;
    const flow = getFlow(composite, calendar.baseFrameStepMinutes, frameTimestamp);
    if (!flow) return { shown: nearest, nearest };
    const aheadTs = hasFlow ? ts : frameTimestamp + Math.round((ts - frameTimestamp) / stepMs) * stepMs;
    return { shown: interpolator.interpolate(nearest, nearest, aheadTs, flow, seen), nearest };
  }
}
