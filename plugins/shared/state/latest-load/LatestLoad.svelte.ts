import { whenOld } from '@kovraCore';
import { NewestRun } from './NewestRun';

/** The state of something that is loaded again and again: of overlapping loads only the newest counts. */
export class LatestLoad<Value> {
  status = $state<'loading' | 'loaded' | 'failed'>('loading');
  value = $state.raw<Value>();
  readonly #runs = new NewestRun();
  #load?: (signal: AbortSignal) => Promise<Value>;
  #askedAt = 0;

  /**
   * Never rejects; yields whether this load was still the newest when it ended. Its signal aborts as soon as it is not.
   * `keep` shows the old value meanwhile.
   */
  async run(load: (signal: AbortSignal) => Promise<Value>, { keep = false } = {}): Promise<boolean> {
    const signal = this.#start();
    this.#load = load;
    if (!keep) this.#settle('loading');
    try {
      const value = await load(signal);
      if (!signal.aborted) this.#settle('loaded', value);
    } catch {
      if (!signal.aborted) this.#settle('failed');
    }
    return !signal.aborted;
  }

  /**
   * Loads a value that stays open again whenever it has grown old. The old one shows until there is a new one that is
   * whole, whatever fails. Yields what ends it.
   */
  keepFresh(isWhole: (value: Value) => boolean = () => true): () => void {
    return whenOld(
      () => this.#askedAt,
      () => void this.#renew(isWhole),
    );
  }

  /** Drops what is under way. */
  readonly cancel = this.#runs.cancel;

  async #renew(isWhole: (value: Value) => boolean) {
    if (this.status !== 'loaded') return;
    const signal = this.#start();
    try {
      const value = await this.#load!(signal);
      if (signal.aborted) return;
      if (isWhole(value)) return this.#settle('loaded', value);
    } catch {
      if (signal.aborted) return;
    }
    this.#askedAt = 0;
  }

  #start(): AbortSignal {
    this.#askedAt = Date.now();
    return this.#runs.start();
  }

  #settle(status: this['status'], value?: Value) {
    this.status = status;
    this.value = value;
  }
}
