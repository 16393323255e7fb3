/** The state of something that is loaded again and again: of overlapping loads only the newest counts. */
export class LatestLoad<Value> {
  status = $state<'loading' | 'loaded' | 'failed'>('loading');
  value = $state.raw<Value>();
  #count = 0;

  /** Never rejects; yields whether this load was still the newest when it ended. `keep` shows the old value meanwhile. */
  async run(load: () => Promise<Value>, { keep = false } = {}): Promise<boolean> {
    const count = ++this.#count;
    if (!keep) this.#settle('loading');
    try {
      const value = await load();
      if (count === this.#count) this.#settle('loaded', value);
    } catch {
      if (count === this.#count) this.#settle('failed');
    }
    return count === this.#count;
  }

  /** Drops what is under way. */
  readonly cancel = (): void => void this.#count++;

  #settle(status: this['status'], value?: Value) {
    this.status = status;
    this.value = value;
  }
}
