import { renderUtils } from '@kovraCore';
import { listFrameTimes, type FrameStrikes, type StrikeFile, type StrikeFiles } from './StrikeFiles';

/** Makes what waits between two attempts, each time longer, until the signal aborts. */
export type PauseMaker = (signal: AbortSignal) => () => Promise<void>;

/** Asks for a file of strikes until all of it is there, the server has none, or nobody wants it any more. */
export class StrikeRequest {
  /** Strikes may be missing for want of it. */
  hasFailed = false;
  private readonly controller = new AbortController();

  constructor(
    readonly file: StrikeFile,
    private readonly files: StrikeFiles,
    createPause: PauseMaker,
    private readonly hooks: { onFrames(frames: FrameStrikes): void; onFailure(): void },
  ) {
    void this.run(createPause(this.controller.signal));
  }

  cancel(): void {
    this.controller.abort();
  }

  private async run(pause: () => Promise<void>): Promise<void> {
    const { file, files, hooks } = this;
    const { signal } = this.controller;
    // Mostly the answer after a failure is a better one, and nobody needs to hear of this.
    const patientUntil = performance.now() + renderUtils.longestStandInMs;
    const frameCount = listFrameTimes(file).length;
    while (!signal.aborted) {
      const frames = await files.load(file, signal).catch(() => new Map<number, Float32Array>());
      if (signal.aborted) return;
      if (frames?.size) hooks.onFrames(frames);
      if (frames?.size === frameCount) return;
      // A frame may still be on its way; an hour that has long been finished is not.
      const isFinal = !frames && file.kind === '60mins';
      if (!this.hasFailed && (isFinal || performance.now() >= patientUntil)) {
        this.hasFailed = true;
        hooks.onFailure();
      }
      if (isFinal) return;
      await pause();
    }
  }
}
