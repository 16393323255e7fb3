import { renderUtils } from '@kovraCore';

/** The time for which an old picture may stand in for one that is on its way. */
export class StandInTime {
  isOver = false;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly onEnd: () => void) {}

  /** Goes on when it has begun already. */
  start(): void {
    this.timer ??= setTimeout(() => {
      this.end();
      this.onEnd();
    }, renderUtils.longestStandInMs);
  }

  /** Until the next reset. */
  end(): void {
    this.isOver = true;
  }

  reset(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.isOver = false;
  }
}
