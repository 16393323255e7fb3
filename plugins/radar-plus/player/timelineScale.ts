export const minuteMs = 60_000;
export const hourMs = 60 * minuteMs;
export const dayMs = 24 * hourMs;

export type AnimationRange = 'short' | 'medium' | 'long';
export type LayerType = 'radar' | 'satellite';

export const rangeHours: Record<AnimationRange, number> = { short: 1, medium: 6, long: 24 };

export const rangeFrameStepMinutes: Record<LayerType, Record<AnimationRange, number>> = {
  radar: { short: 5, medium: 15, long: 60 },
  satellite: { short: 10, medium: 15, long: 60 },
};

export interface TimelineSegment {
  /** Hours from the present, or from the start of an archive day. */
  relativeStart: number;
  relativeEnd: number;
  range?: AnimationRange;
}

export const liveTimelineSegments: readonly TimelineSegment[] = [
  { relativeStart: -24, relativeEnd: -6, range: 'long' },
  { relativeStart: -6, relativeEnd: -1, range: 'medium' },
  { relativeStart: -1, relativeEnd: 0, range: 'short' },
  { relativeStart: 0, relativeEnd: 1 },
];

export const archiveTimelineSegments: readonly TimelineSegment[] = [{ relativeStart: 0, relativeEnd: 24 }];

/** Times against positions from 0 to 1. Each segment takes an equal share, so the last hours are spread widest. */
export class TimelineScale {
  constructor(
    readonly segments: readonly TimelineSegment[],
    private readonly anchorTs: number,
  ) {}

  get(ts: number): number {
    const index = this.findIndex(ts);
    const { relativeStart, relativeEnd } = this.segments[index]!;
    const share = ((ts - this.anchorTs) / hourMs - relativeStart) / (relativeEnd - relativeStart);
    return (index + Math.min(Math.max(share, 0), 1)) / this.segments.length;
  }

  invert(position: number): number {
    const { length } = this.segments;
    const place = Math.min(Math.max(position, 0), 1) * length;
    const index = Math.min(Math.floor(place), length - 1);
    const { relativeStart, relativeEnd } = this.segments[index]!;
    return Math.round(
      this.anchorTs + (relativeStart + (place - index) * (relativeEnd - relativeStart)) * hourMs,
    );
  }

  /** The range that plays the segment of a time. */
  getRange(ts: number): AnimationRange {
    return this.segments[this.findIndex(ts)]!.range ?? 'short';
  }

  /** A time on a boundary belongs to the earlier segment, one beyond the ends to the outermost. */
  private findIndex(ts: number): number {
    const index = this.segments.findIndex(({ relativeEnd }) => ts <= this.anchorTs + relativeEnd * hourMs);
    return index < 0 ? this.segments.length - 1 : index;
  }
}
