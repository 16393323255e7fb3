import { StandIn } from '@kovraCore';
import { get } from 'svelte/store';
import { getFrameStepMs, type FrameCalendar } from '../calendars/FrameCalendar';
import type { Gpu } from '../gpu/Gpu';
import { createDataStatePattern, createUnknownStatePattern } from '../gpu/patterns';
import type { ProgramSource } from '../gpu/Program';
import type { Texture } from '../gpu/Texture';
import { addProgress, picturesLoading, type LoadProgress } from '../player/loadProgress';
import { timeLagFactor } from '../player/playback';
import { serverClock } from '../player/ServerClock';
import { minuteMs, rangeFrameStepMinutes, type LayerType } from '../player/timelineScale';
import { blitProgram, type CompositeParams } from './CompositeFrame';
import { CompositeManager, type Composite } from './CompositeManager';
import { CompositeSyncGroup } from './CompositeSyncGroup';
import {
  findFlowTime,
  findNeighbours,
  findSources,
  getObservedTs,
  hasCalendar,
  isNowcast,
  listTimes,
  type FilledScene,
  type Scene,
} from './frameChoice';
import { PictureMaker, type Picture } from './PictureMaker';
import { getUvTransform, isInTile } from './tileGeometry';

export type { Scene };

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

interface WantedTimes {
  data: number[];
  flow: number[];
  nowcast: number[];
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
  private readonly pictureMaker: PictureMaker;
  /** For how long a map without a picture may pass for one that is about to get it: it looks like dry weather. */
  private readonly blank = new StandIn(() => this.hooks.repaint());
  /** The `askedAt` of the last picture. */
  private pictureAskedAt: number | undefined;
  private wantedTimes = '';
  /** Until the first picture is there, nothing is loaded that lies beside the view. */
  private hasMargin = false;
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
    this.blank.want('blank');
    this.blank.show('blank');
    const { data, flow, nowcast } = this;
    const getQuantization = (frameTs: number) => this.getQuantization(this.scene.calendar!, frameTs);
    const pictureSources = { data, flow, nowcast, getQuantization };
    this.pictureMaker = new PictureMaker(gpu, type, pictureSources, () => hooks.repaint());
  }

  /** Motion that is missing is no failure to speak of, but for the nowcast: the frames fade into each other. */
  get progress(): LoadProgress {
    const isAhead = hasCalendar(this.scene) && isNowcast(this.scene);
    const needed = isAhead ? [...this.needed, this.nowcast] : this.needed;
    const hasFailed = needed.some(({ progress }) => progress.hasFailed);
    return { ...addProgress(this.managers.map(({ progress }) => progress)), hasFailed };
  }

  /** Loads what a scene needs. */
  onUpdate(scene: Scene<Calendar>): void {
    const former = (this.scene as Scene<Calendar> | undefined)?.calendar;
    this.scene = scene;
    if (!hasCalendar(scene)) return;
    if (scene.calendar !== former) this.adoptCalendar(scene.calendar, former);
    this.loadFrames(scene);
  }

  /** The next update asks again for what has failed. */
  forgetFailures(): void {
    for (const manager of this.managers) manager.forgetFailures();
  }

  /** Draws all that is not drawn onto the map itself. */
  prerender(): void {
    if (!this.picture) for (const program of this.listFirstPrograms()) this.gpu.prepare(program);
    this.picture = hasCalendar(this.scene) ? this.pictureMaker.make(this.scene) : undefined;
    const { askedAt } = this.scene;
    if (this.picture) {
      this.blank.want('blank');
      this.pictureAskedAt = askedAt;
    } else {
      // Where the picture of another time or day has stood in, the time for that is over.
      const isNewDay = askedAt !== this.pictureAskedAt;
      this.blank.want('picture', this.pictureMaker.outdatedAt ?? (isNewDay ? askedAt : undefined));
    }
  }

  abstract render(): void;

  /** Takes over colours that the user has changed. */
  abstract onPluginPropertiesReload(): void;

  destroy(): void {
    this.life.abort();
    for (const manager of this.managers) manager.destroy();
    this.pictureMaker.destroy();
    this.blank.release();
  }

  protected createManager(params: CompositeParams<Calendar>, syncGroup = this.syncGroup) {
    const onSettled = () => {
      this.takeOver();
      this.hooks.onProgress();
    };
    return new CompositeManager(params, () => this.scene.calendar!, { gpu: this.gpu, syncGroup, onSettled });
  }

  /** What the first picture needs; they are built while its tiles are on their way. */
  protected listFirstPrograms(): ProgramSource[] {
    return [blitProgram, ...this.managers.map(({ params }) => params.preprocessor)];
  }

  /** Whatever the picture would be wrong without. */
  protected get needed(): CompositeManager<Calendar>[] {
    return this.framed;
  }

  /** Tiles are on their way, and not yet for so long that what is missing must be marked. */
  protected get isWaiting(): boolean {
    return get(picturesLoading) && !this.progress.hasFailed && this.blank.mayShow('blank');
  }

  /** It has words for missing data only while nothing more may come of any frame, else they blink in a range that plays. */
  protected getStatePattern(): Texture {
    const { picture, gpu } = this;
    const { late, hasFailed } = this.progress;
    const isUnknown = picture
      ? picture.nearest.unknownTiles.length > 0
      : !hasCalendar(this.scene) || get(picturesLoading);
    const mayCome = isUnknown || hasFailed || late > 0;
    return gpu.getTexture(mayCome ? createUnknownStatePattern : createDataStatePattern);
  }

  /** Marks the tiles that a new calendar tells to have changed. */
  protected abstract markDirtyTiles(calendar: Calendar): void;

  protected getQuantization(calendar: Calendar, _frameTs: number): number {
    return calendar.flowQuantizationFactor;
  }

  /** How far the picture's frame lies from the time, as far as there should be a nearer one. */
  protected getTimeLagFactor(): number {
    const { scene, picture } = this;
    if (!hasCalendar(scene) || !picture || picture.pair) return 0;
    const { calendar, ts, playedRange } = scene;
    const playedMinutes = playedRange ? rangeFrameStepMinutes[this.type][playedRange] : 0;
    const usualMs = calendar.isArchive ? 0 : getFrameStepMs(ts, serverClock.now());
    const stepMs = Math.max(usualMs, playedMinutes * minuteMs, calendar.baseFrameStepMinutes * minuteMs);
    return timeLagFactor(getObservedTs(scene) - picture.nearest.frameTimestamp, stepMs);
  }

  /** From near by the streets show through. */
  protected getOpacity(): number {
    return Math.min(Math.max(10 - this.scene.view.zoomEngine, 0.5), 1);
  }

  /** What a point without data gets: null where there are none, undefined while some may still come. */
  protected getNoValue({ unknownTiles }: Composite, x: number, y: number): null | undefined {
    return unknownTiles.some((tile) => isInTile(tile, x, y)) ? undefined : null;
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

  /** Where a frame has turned out to be empty, others are needed in its place. */
  private takeOver(): void {
    this.syncGroup.flushPendingCommits();
    this.flowGroup.flushPendingCommits();
    const { scene } = this;
    if (!hasCalendar(scene)) return;
    const times = this.findWantedTimes(scene);
    const isMarginDue = !this.hasMargin && this.framed.every((manager) => manager.hasSettled(times.data));
    this.hasMargin ||= isMarginDue;
    if (isMarginDue || JSON.stringify(times) !== this.wantedTimes) this.loadFrames(scene);
  }

  private loadFrames(scene: FilledScene<Calendar>): void {
    const { ts, view } = scene;
    const times = this.findWantedTimes(scene);
    this.wantedTimes = JSON.stringify(times);
    const wanted = [
      ...this.framed.flatMap((manager) => manager.want(times.data, view, this.hasMargin)),
      ...this.nowcast.want(times.nowcast, view),
      ...this.flow.want(times.flow, view),
    ];
    // All that the picture of the very time is made of comes before any other.
    const getDistance = ({ frame }: (typeof wanted)[number]) => Math.abs(frame.frameTimestamp - ts);
    wanted.sort((a, b) => getDistance(a) - getDistance(b));
    for (const { frame, bounds } of wanted) frame.load(bounds);
    this.takeOver();
  }

  /** Those of the frames around the time, and of those that stand in for them. */
  private findWantedTimes(scene: FilledScene<Calendar>): WantedTimes {
    const { calendar, ts, preloads, hasFlow } = scene;
    const { isArchive, refTimeTs, flowTsArray } = calendar;
    const times = listTimes(scene);
    const sources = findSources(times, getObservedTs(scene), this.data.isEmpty);
    const around = [findNeighbours(times, ts), sources].flatMap((found) =>
      hasFlow ? found : found.toSorted((a, b) => Math.abs(a - ts) - Math.abs(b - ts)).slice(0, 1),
    );
    const flowStarts = hasFlow ? (preloads ? times : sources).slice(0, -1) : [];
    const data = preloads ? times : [...new Set(around)];
    // Whoever looks at the present may go on from there, but wants to see that first.
    const mayLookAhead = ts === refTimeTs && this.framed.every((manager) => manager.hasSettled(data));
    const looksAhead = !isArchive && (preloads || ts > refTimeTs || mayLookAhead);
    const newestFlow = looksAhead ? flowTsArray.slice(-1) : [];
    const newestMotion = newestFlow.flatMap((flowTs) =>
      findSources(flowTsArray, flowTs, this.nowcast.isEmpty),
    );
    return {
      data,
      flow: [...new Set(flowStarts.flatMap((start) => findFlowTime(calendar, start) ?? []))],
      nowcast: [...new Set([...newestFlow, ...newestMotion])],
    };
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
}
