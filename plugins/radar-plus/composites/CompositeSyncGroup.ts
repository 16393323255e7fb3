interface SyncedFrame {
  readonly frameTimestamp: number;
  readonly isLoading: boolean;
  commit(): void;
}

/** Lets the frames of one time from several sources change together: no new echoes with an old type of rain. */
export class CompositeSyncGroup {
  private readonly frames = new Set<SyncedFrame>();

  constructor(private readonly onCommit: () => void) {}

  /** From now on the frame holds back the others of its time while it loads. */
  add(frame: SyncedFrame): void {
    this.frames.add(frame);
  }

  delete(frame: SyncedFrame): void {
    this.frames.delete(frame);
  }

  /** Commits the frames of each time of which none is loading. */
  flushPendingCommits(): void {
    const frames = [...this.frames];
    const busyTimes = new Set(frames.filter((frame) => frame.isLoading).map((frame) => frame.frameTimestamp));
    for (const frame of frames) {
      if (busyTimes.has(frame.frameTimestamp)) continue;
      this.frames.delete(frame);
      frame.commit();
      this.onCommit();
    }
  }
}
