import { longestStandInMs } from './renderUtils';

/**
 * Decides whether something on the screen may still be drawn: a picture, lines, a label, a number. Each belongs to what
 * was asked for when it was loaded, which its key names: layer, model, level, time, place. Once something else is asked
 * for, it may stand in for that for `longestStandInMs`, however often the wish changes meanwhile.
 *
 * Whoever draws asks `mayShow` in each frame, so no timer that fails to run can make the map lie; `onEnd` asks for the
 * frame in which it goes.
 */
export class StandIn {
  private wanted: string | undefined;
  /** When each former wish ceased to be one, in the order of time. */
  private readonly endedAt = new Map<string, number>();
  private shown: string | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** Whether `onEnd` has been called for what shows. */
  private hasEnded = false;

  constructor(private readonly onEnd: () => void = () => {}) {}

  /** Whether what shows is what is asked for. */
  get isCurrent(): boolean {
    return this.shown === this.wanted;
  }

  /** Since when what shows is no longer asked for, by `performance.now()`; undefined while it is. */
  get outdatedAt(): number | undefined {
    return this.shown === undefined ? undefined : this.endedAt.get(this.shown);
  }

  /** From now on this is asked for, or since a moment that has passed. */
  want(key: string, since = performance.now()): void {
    if (key === this.wanted) return;
    const now = performance.now();
    if (this.wanted !== undefined) {
      this.endedAt.delete(this.wanted);
      this.endedAt.set(this.wanted, since);
    }
    this.wanted = key;
    this.endedAt.delete(key);
    for (const [former, end] of this.endedAt) {
      if (now - end >= longestStandInMs && former !== this.shown) this.endedAt.delete(former);
    }
    this.watch();
  }

  /** From now on this is on the screen. */
  show(key: string): void {
    if (key !== this.shown) this.hasEnded = false;
    this.shown = key;
    this.watch();
  }

  /** Whether something that belongs to this key may be drawn now. */
  mayShow(key = this.shown): boolean {
    return key !== undefined && this.getRemainingMs(key) > 0;
  }

  /** For how long that will be so; infinite for what is asked for. */
  getRemainingMs(key: string): number {
    if (key === this.wanted) return Infinity;
    const end = this.endedAt.get(key);
    return end === undefined ? 0 : Math.max(0, end + longestStandInMs - performance.now());
  }

  release(): void {
    clearTimeout(this.timer);
  }

  private watch(): void {
    clearTimeout(this.timer);
    if (this.shown === undefined) return;
    const remainingMs = this.getRemainingMs(this.shown);
    if (remainingMs === Infinity) this.hasEnded = false;
    // On a busy page another wish may come after the end, but before its timer has run.
    else if (!this.hasEnded) this.timer = setTimeout(this.end, remainingMs + 1);
  }

  private readonly end = (): void => {
    // By some clocks a timer runs a moment early.
    if (this.mayShow()) return this.watch();
    this.hasEnded = true;
    this.onEnd();
  };
}
