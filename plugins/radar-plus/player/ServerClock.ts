import { dayMs } from './timelineScale';

/** A message takes its time, so a clock that seems ahead by no more than this may be right. */
const toleranceMs = 10_000;
const leastLeapMs = 1000;

/** The time as the servers have it: that of a phone may be minutes off. */
export class ServerClock {
  /** Until a server has told its very time, a slow device may be behind by minutes. */
  isSet = false;
  private offsetMs = 0;
  private readonly listeners = new Set<() => void>();

  constructor(private readonly readDevice = () => Date.now()) {}

  now(): number {
    return this.readDevice() - this.offsetMs;
  }

  /** Calls back when it turns out that the present is another. Yields what ends it. */
  onLeap(callback: () => void): () => void {
    this.listeners.add(callback);
    return () => void this.listeners.delete(callback);
  }

  correctClockSkew(serverTs: number): void {
    this.isSet = true;
    const aheadMs = this.now() - serverTs;
    if (aheadMs < 0 || aheadMs > toleranceMs) this.shift(aheadMs);
  }

  /** Takes the time of something that a server already has; no clock is slow by days. */
  hasPassed(ts: number): void {
    const behindMs = ts - this.now();
    if (behindMs > 0 && behindMs < dayMs) this.shift(-behindMs);
  }

  private shift(aheadMs: number): void {
    this.offsetMs += aheadMs;
    if (Math.abs(aheadMs) >= leastLeapMs) for (const callback of this.listeners) callback();
  }
}

export const serverClock = new ServerClock();
