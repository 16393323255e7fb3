/** What belongs to another place or time fades when that of this one takes longer. */
const lateMs = 250;

/** Tells whether the value that is awaited keeps its reader waiting. */
export class Lateness {
  isLate = $state(false);
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** Something is awaited, maybe for some time already. */
  begin(): void {
    this.timer ??= setTimeout(() => (this.isLate = true), lateMs);
  }

  end(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.isLate = false;
  }
}
