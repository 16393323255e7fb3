import { StandIn } from '@kovraCore';
import type { Gpu } from '../gpu/Gpu';
import { addProgress } from '../player/loadProgress';
import { minuteMs, type LayerType } from '../player/timelineScale';
import type { Composite, CompositeManager } from './CompositeManager';
import { FlowInterpolator, type Flow } from './FlowInterpolator';
import {
  findFlowTime,
  findNeighbours,
  findSources,
  getObservedTs,
  isNowcast,
  listTimes,
  mayStandFor,
  type FilledScene,
} from './frameChoice';
import { sameTileBounds, type Area } from './tileGeometry';

export interface Picture {
  /** A frame, or what was made of frames for the very time. */
  shown: Composite;
  nearest: Composite;
  /** The times of the two frames that it lies between, and how far along. */
  pair?: { previousTs: number; followingTs: number; factor: number };
}

type Frames = Pick<
  CompositeManager<never>,
  'progress' | 'isEmpty' | 'getBounds' | 'findNearest' | 'getComposite' | 'getGap'
>;

export interface PictureSources {
  data: Frames;
  /** The motion from frame to frame, and beyond the last one. */
  flow: Frames;
  nowcast: Frames;
  getQuantization(frameTs: number): number;
}

/** Makes the picture of a scene from whatever frames are there. */
export class PictureMaker {
  private readonly interpolator: FlowInterpolator;
  private readonly standIn: StandIn;

  constructor(
    gpu: Gpu,
    type: LayerType,
    private readonly sources: PictureSources,
    repaint: () => void,
  ) {
    this.interpolator = new FlowInterpolator(gpu, type);
    this.standIn = new StandIn(repaint);
  }

  /** Since when there has been only the picture of another time; undefined while there is one of the time. */
  get outdatedAt(): number | undefined {
    return this.standIn.outdatedAt;
  }

  make(scene: FilledScene): Picture | undefined {
    // A picture that plays is gone before the map can move.
    const seen = scene.preloads ? scene.view : undefined;
    const picture = this.makeBetweenFrames(scene, seen) ?? this.makeFromNearest(scene, seen);
    return picture ?? this.makeGap(scene);
  }

  destroy(): void {
    this.interpolator.destroy();
    this.standIn.release();
  }

  private makeBetweenFrames(scene: FilledScene, seen: Area | undefined): Picture | undefined {
    const { calendar, ts, hasFlow } = scene;
    const { data, flow } = this.sources;
    const [previousTs = 0, followingTs = 0] = findSources(
      listTimes(scene),
      getObservedTs(scene),
      data.isEmpty,
    );
    if (!hasFlow || !sameTileBounds(data.getBounds(previousTs), data.getBounds(followingTs)))
      return undefined;
    const [previous, following] = [data.getComposite(previousTs)!, data.getComposite(followingTs)!];
    const composite = flow.getComposite(findFlowTime(calendar, previousTs));
    const motion = this.createFlow(composite, calendar.flowStepMinutes, previousTs);
    const factor = (ts - previousTs) / (followingTs - previousTs);
    this.mayShow(true);
    return {
      shown: this.interpolator.interpolate(previous, following, ts, motion, seen),
      nearest: factor > 0.5 ? following : previous,
      pair: { previousTs, followingTs, factor },
    };
  }

  /** The nearest frame, moved on if the time lies ahead of all. */
  private makeFromNearest(scene: FilledScene, seen: Area | undefined): Picture | undefined {
    const { calendar, ts, hasFlow } = scene;
    const { data, nowcast } = this.sources;
    const frameTs = data.findNearest(ts);
    if (frameTs === undefined) return undefined;
    const stepMs = calendar.baseFrameStepMinutes * minuteMs;
    const isAhead = isNowcast(scene) && frameTs >= calendar.refTimeTs - stepMs;
    const composite = isAhead ? nowcast.getComposite(nowcast.findNearest(ts)) : undefined;
    const isForecast = !isNowcast(scene) || composite !== undefined || this.isWithoutMotion;
    const isOfTime = isForecast && mayStandFor(frameTs, listTimes(scene), getObservedTs(scene));
    if (!this.mayShow(isOfTime)) return undefined;
    const nearest = data.getComposite(frameTs)!;
    const motion = this.createFlow(composite, calendar.baseFrameStepMinutes, frameTs);
    if (!motion) return { shown: nearest, nearest };
    const aheadTs = hasFlow ? ts : frameTs + Math.round((ts - frameTs) / stepMs) * stepMs;
    return { shown: this.interpolator.interpolate(nearest, nearest, aheadTs, motion, seen), nearest };
  }

  /** Shows that there is nothing, if that is known. */
  private makeGap(scene: FilledScene): Picture | undefined {
    const gap = findNeighbours(listTimes(scene), getObservedTs(scene))
      .map((frameTs) => this.sources.data.getGap(frameTs))
      .find((composite) => composite);
    return gap && { shown: gap, nearest: gap };
  }

  /** The server has answered that there is no nowcast here. */
  private get isWithoutMotion(): boolean {
    const { total, settled, hasFailed } = this.sources.nowcast.progress;
    return settled === total && !hasFailed;
  }

  /** The picture of another time stays only for a while, and only while a better one is on its way. */
  private mayShow(isOfTime: boolean): boolean {
    const { standIn, sources } = this;
    standIn.want(isOfTime ? 'this picture' : 'another');
    standIn.show('this picture');
    const { total, settled } = addProgress([sources.data.progress, sources.nowcast.progress]);
    return isOfTime || (settled < total && standIn.mayShow());
  }

  private createFlow(composite: Composite | undefined, minutes: number, frameTs: number): Flow | undefined {
    const quantization = this.sources.getQuantization(frameTs);
    return composite && { composite, stepMs: minutes * minuteMs, quantization };
  }
}
