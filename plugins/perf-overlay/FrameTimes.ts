export interface FrameTimeMetrics {
  avgMs: number;
  smoothedNowMs: number;
  nowMs: number;
  maxMs: number;
  sumMs: number;
  sampleCount: number;
}

/** Red, green and blue, from 0 to 1. */
export type Colour = readonly [number, number, number];

export const mostSamples = 500;
const averagedSamples = 60;
const smoothingMs = 200;

/** Each limit lies a little below a usual rate of screens, so that their jitter keeps its colour. */
const bands: [belowFps: number, Colour][] = [
  [7.4, [1, 0, 1]],
  [14.5, [1, 0, 0]],
  [29, [1, 0.5, 0]],
  [58, [1, 1, 0]],
  [118, [0, 1, 0]],
  [238, [0, 1, 1]],
];
const fastest: Colour = [0, 0, 1];

export const frameTimeColor = (ms: number): Colour =>
  bands.find(([belowFps]) => 1000 / ms < belowFps)?.[1] ?? fastest;

/** The times between the latest renders. */
export class FrameTimes {
  /** In ms, oldest first. */
  readonly samples: number[] = [];
  private smoothedNowMs = 0;
  private smoothedAt = 0;

  constructor(private lastNow: number) {}

  /** Notes a render at this time. */
  add(now: number): FrameTimeMetrics {
    const nowMs = now - this.lastNow;
    this.lastNow = now;
    if (this.samples.push(nowMs) > mostSamples) this.samples.shift();
    if (now - this.smoothedAt > smoothingMs) {
      this.smoothedNowMs = this.smooth();
      this.smoothedAt = now;
    }
    const newest = this.samples.slice(-averagedSamples);
    const sumMs = newest.reduce((sum, ms) => sum + ms);
    const { smoothedNowMs } = this;
    const sampleCount = newest.length;
    return {
      avgMs: sumMs / sampleCount,
      smoothedNowMs,
      nowMs,
      maxMs: Math.max(...newest),
      sumMs,
      sampleCount,
    };
  }

  private smooth(): number {
    let sumMs = 0;
    let count = 0;
    while (count < this.samples.length && sumMs <= smoothingMs) sumMs += this.samples.at(-++count)!;
    return sumMs / count;
  }
}
