import { NewestRun } from './NewestRun';

/** The state of something that is loaded again and again: of overlapping loads only the newest counts. */
export class LatestLoad<Value> {
  status = $state<'loading' | 'loaded' | 'failed'>('loading');
  value = $state.raw<Value>();
  readonly #runs = new NewestRun();

  /**
   * Never rejects; yields whether this load was still the newest when it ended. Its signal aborts as soon as it is not.
   * `keep` shows the old value meanwhile.
   */
  async run(load: (signal: AbortSignal) => Promise<Value>, { keep = false } = {}): Promise<boolean> {
    const signal = this.#runs.start();
    if (!keep) this.#settle('loading');
    try {
      const value = await load(signal);
      if (!signal.aborted) this.#settle('loaded', value);
    } catch {
      if (!signal.aborted) this.#settle('failed');
    }
    return !signal.aborted;
  }

  /** Drops what is under way. */
  readonly cancel = this.#runs.cancel;

  #settle(status: this['status'], value?: Value) {
    this.status = status;
    this.value = value;
  }
}
