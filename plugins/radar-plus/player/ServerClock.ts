import { dayMs } from './timelineScale';

/** A message takes its time, so a clock that seems ahead by no more than this may be right. */
const toleranceMs = 10_000;

/** The time as the servers have it: that of a phone may be minutes off. */
export class ServerClock {
  /** Until a server has told its very time, a slow device may be behind by minutes. */
  isSet = false;
  private offsetMs = 0;

  constructor(private readonly readDevice = Date.now) {}

  now(): number {
    return this.readDevice() - this.offsetMs;
  }

  correctClockSkew(serverTs: number): void {
    this.isSet = true;
    const aheadMs = this.now() - serverTs;
    if (aheadMs < 0 || aheadMs > toleranceMs) this.offsetMs += aheadMs;
  }

  /** Takes the time of something that a server already has; no clock is slow by days. */
  hasPassed(ts: number): void {
    const behindMs = ts - this.now();
    if (behindMs > 0 && behindMs < dayMs) this.offsetMs -= behindMs;
  }
}

export const serverClock = new ServerClock();
