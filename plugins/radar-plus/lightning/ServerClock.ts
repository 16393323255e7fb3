/** A message takes its time, so a clock that seems ahead by no more than this may be right. */
const toleranceMs = 10_000;

/** The time as the server of the strikes has it. */
export class ServerClock {
  private offsetMs = 0;

  constructor(private readonly readDevice = Date.now) {}

  now(): number {
    return this.readDevice() - this.offsetMs;
  }

  correctClockSkew(serverTs: number): void {
    const aheadMs = this.now() - serverTs;
    if (aheadMs < 0 || aheadMs > toleranceMs) this.offsetMs += aheadMs;
  }
}
