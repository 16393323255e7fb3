import { askPatiently, map, renderUtils, topMessage, trans, type TextKey } from '@kovraCore';

/** Loads what a layer lacks on the map, which shows that it is awaited, and says so once some of it stays away. */
export class PatientLoader {
  private awaitedCount = 0;
  /** Once for a trouble, also where the user has closed it or goes on to other tiles. */
  private message: ReturnType<typeof topMessage.displayTopMessage> | undefined;

  constructor(private readonly title: TextKey) {}

  /** See `askPatiently`. Whatever has a former answer on the map is not awaited. */
  async load<Answer>(ask: () => Promise<Answer>, signal: AbortSignal, hasFormer = false): Promise<Answer> {
    if (hasFormer) return askPatiently(ask, signal);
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
      // A zoom gives all tiles up, and asks for others at its end.
      if (signal.aborted) setTimeout(() => this.endTrouble(), renderUtils.longestStandInMs);
      else this.endTrouble();
    }
  }

  private countAwaited(change: 1 | -1): void {
    this.awaitedCount += change;
    map.setTileLayerLoader(`pois ${this.title}`, this.awaitedCount > 0);
  }

  private endTrouble(): void {
    if (this.awaitedCount) return;
    void this.message?.then((banner) => banner.close());
    this.message = undefined;
  }

  private tell(): void {
    const html = trans.writeLabel(trans.t[this.title]) + trans.t.LOAD_FAILED;
    this.message ??= topMessage.displayTopMessage({ type: 'warning', html });
  }
}
