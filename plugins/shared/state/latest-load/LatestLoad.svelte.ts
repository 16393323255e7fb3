/** The state of something that is loaded again and again: of overlapping loads only the newest counts. */
export class LatestLoad<Value> {
  status = $state<'loading' | 'loaded' | 'failed'>('loading');
  value = $state.raw<Value>();
  #newest = new AbortController();

  /**
   * Never rejects; yields whether this load was still the newest when it ended. Its signal aborts as soon as it is not.
   * `keep` shows the old value meanwhile.
   */
  async run(load: (signal: AbortSignal) => Promise<Value>, { keep = false } = {}): Promise<boolean> {
    this.cancel();
    const { signal } = (this.#newest = new AbortController());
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
  readonly cancel = (): void => this.#newest.abort();

  #settle(status: this['status'], value?: Value) {
    this.status = status;
    this.value = value;
  }
}
