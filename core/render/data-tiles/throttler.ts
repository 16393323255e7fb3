interface WorkItem {
  priority: number;
  weight: number;
  resume: () => void;
  signal: AbortSignal | null;
}

const refreshTimeMs = 100;

/**
 * Spreads work over frames: each frame brings a budget of energy, each item costs its weight. A heavy item
 * may start on a full budget and leave a debt that the next frames pay off.
 */
export class Throttler {
  energyPerFrame = 1;
  maxAccumulatedEnergy = 1;
  private energyAvailable = 1;
  private workItems: WorkItem[] = [];
  private lastFrameTime = performance.now();
  /** Keeps the work going while nothing on the map moves. */
  private timer = setInterval(() => {
    if (performance.now() - this.lastFrameTime >= refreshTimeMs) this.onNewFrame();
  }, refreshTimeMs + 1);

  /** Resolves when the work may run, or has been aborted: the caller looks at its signal afterwards. */
  awaitThrottled(signal: AbortSignal | null = null, priority = 0, weight = 1): Promise<void> {
    return new Promise((resume) => this.workItems.push({ priority, weight, resume, signal }));
  }

  onNewFrame(): void {
    this.lastFrameTime = performance.now();
    this.workItems = this.workItems.filter(({ signal, resume }) => {
      if (signal?.aborted) resume();
      return !signal?.aborted;
    });
    while (this.workItems.length) {
      const next = this.workItems.reduce((best, item) => (item.priority > best.priority ? item : best));
      if (Math.min(this.maxAccumulatedEnergy, next.weight) > this.energyAvailable + 1e-9) break;
      this.workItems.splice(this.workItems.indexOf(next), 1);
      this.energyAvailable -= next.weight;
      next.resume();
    }
    if (this.energyAvailable < this.maxAccumulatedEnergy) this.energyAvailable += this.energyPerFrame;
  }

  dispose(): void {
    clearInterval(this.timer);
    const items = this.workItems;
    this.workItems = [];
    this.energyAvailable = 0;
    for (const { resume } of items) resume();
  }
}
