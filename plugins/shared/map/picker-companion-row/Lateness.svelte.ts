import { StandIn } from '@kovraCore';

/** What belongs to another place or time fades when that of this one takes longer. */
const lateMs = 250;

/** Tells whether the value that is awaited keeps its reader waiting, and whether the last one may still show until then. */
export class Lateness {
  isLate = $state(false);
  /** The last value has stood in for the awaited one for too long. */
  isOver = $state(false);
  private timer: ReturnType<typeof setTimeout> | undefined;
  private standIn = this.createStandIn();

  /** The value of this place and time is awaited, maybe for some time already. */
  begin(key: string): void {
    this.standIn.want(key);
    this.timer ??= setTimeout(() => (this.isLate = true), lateMs);
  }

  /** From now on the value of this place and time shows. */
  end(key: string): void {
    this.standIn.show(key);
    this.isOver = !this.standIn.mayShow();
    this.endWait();
  }

  /** Nothing shows, and nothing is awaited. */
  reset(): void {
    this.standIn.release();
    this.standIn = this.createStandIn();
    this.isOver = false;
    this.endWait();
  }

  private endWait(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.isLate = false;
  }

  private createStandIn(): StandIn {
    return new StandIn(() => (this.isOver = true));
  }
}
