interface SyncedFrame {
  readonly frameTimestamp: number;
  /** Tiles are on their way, and not yet for so long that it is to show without them. */
  readonly isHeldBack: boolean;
  commit(): void;
}

/** Lets the frames of one time from several sources change together: no new echoes with an old type of rain. */
export class CompositeSyncGroup {
  private readonly frames = new Set<SyncedFrame>();

  constructor(private readonly onCommit: () => void) {}

  /** The frame has something new, or soon will, and holds back the others of its time for as long as itself. */
  add(frame: SyncedFrame): void {
    this.frames.add(frame);
  }

  delete(frame: SyncedFrame): void {
    this.frames.delete(frame);
  }

  /** Commits the frames of each time of which none is held back. */
  flushPendingCommits(): void {
    const frames = [...this.frames];
    const busyTimes = new Set(
      frames.filter((frame) => frame.isHeldBack).map((frame) => frame.frameTimestamp),
    );
    for (const frame of frames) {
      if (busyTimes.has(frame.frameTimestamp)) continue;
      this.frames.delete(frame);
      frame.commit();
      this.onCommit();
    }
  }
}
