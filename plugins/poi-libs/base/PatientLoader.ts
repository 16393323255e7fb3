import { askPatiently, map, renderUtils, topMessage, trans, type TextKey } from '@kovraCore';

/** Loads what a layer lacks on the map, which shows that it is awaited, and says so once some of it stays away. */
export class PatientLoader {
  private awaitedCount = 0;
  /** Once for a trouble, also where the user has closed it or goes on to other tiles. */
  private message: ReturnType<typeof topMessage.displayTopMessage> | undefined;

  constructor(private readonly title: TextKey) {}

  /** See `askPatiently`. */
  async load<Answer>(ask: () => Promise<Answer>, signal: AbortSignal): Promise<Answer> {
    // Mostly the answer after a failure is a better one, and nobody needs to hear of this.
    const patientUntil = performance.now() + renderUtils.longestStandInMs;
    const askOnce = async () => {
      try {
        return await ask();
      } catch (error) {
        if (!signal.aborted && performance.now() >= patientUntil) this.tell();
        throw error;
      }
    };
    this.countAwaited(1);
    try {
      return await askPatiently(askOnce, signal);
    } finally {
      this.countAwaited(-1);
    }
  }

  private countAwaited(change: 1 | -1): void {
    this.awaitedCount += change;
    map.setTileLayerLoader(`pois ${this.title}`, this.awaitedCount > 0);
    if (this.awaitedCount) return;
    void this.message?.then((banner) => banner.close());
    this.message = undefined;
  }

  private tell(): void {
    const html = trans.writeLabel(trans.t[this.title]) + trans.t.LOAD_FAILED;
    this.message ??= topMessage.displayTopMessage({ type: 'warning', html });
  }
}
