import { type DataKind, errors, isFinalStatus, lifetimes, utils, whenOld } from '@kovraCore';
import { untrack } from 'svelte';
import { NewestRun } from './NewestRun';
import type { Retryable } from './Retryable';

/**
 * What is known of something that a server tells: `none` only where one has said so, with an empty answer. `unknown`
 * where nobody could say.
 */
export type Answer<Value> = { is: 'awaited' | 'none' | 'unknown' } | { is: 'known'; value: Value };

const isNone = (value: unknown) =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length);

/** For this long, something old may wait for what takes its place: who returns to the app sees no flicker. */
const patienceMs = 3000;

/** The state of something that is loaded again and again: of overlapping loads only the newest counts. */
export class LatestLoad<Value> implements Retryable {
  /** `failed`: there is nothing to show. */
  status = $state<'loading' | 'loaded' | 'failed'>('loading');
  value = $state.raw<Value>();
  /** A newer value was asked for and could not be had: the one that shows must not pass for new. */
  isOutdated = $state(false);
  /** A load is under way, if only behind what shows. */
  isAsking = $state(false);
  /** When the value that shows was asked for; 0 while there is none. */
  valueAt = $state(0);
  readonly #kind: DataKind;
  readonly #isWhole: (value: Value) => boolean;
  readonly #runs = new NewestRun();
  #load?: (signal: AbortSignal) => Promise<Value>;
  #askedAt = 0;
  #failedAt = 0;

  /** A value that is not whole shows, and is soon asked for again. */
  constructor(kind: DataKind = 'answer', isWhole: (value: Value) => boolean = () => true) {
    this.#kind = kind;
    this.#isWhole = isWhole;
  }

  get answer(): Answer<NonNullable<Value>> {
    if (this.status === 'loading') return { is: 'awaited' };
    if (this.status === 'failed') return { is: 'unknown' };
    return isNone(this.value) ? { is: 'none' } : { is: 'known', value: this.value! };
  }

  /** What shows is older than its kind may get, as after an absence. */
  get isOld(): boolean {
    return this.valueAt > 0 && Date.now() - this.valueAt > 2 * lifetimes[this.#kind];
  }

  /** The same while a newer one is still on its way. */
  get isOverdue(): boolean {
    return this.isAsking && this.isOld;
  }

  /** What shows is old, and there has been time for a newer one. */
  get hasStayedOld(): boolean {
    return this.isOld && (this.isOutdated || Date.now() - this.#askedAt > patienceMs);
  }

  /**
   * Never rejects; yields whether this load was still the newest when it ended. Its signal aborts as soon as it is not.
   * `keep` is for the same thing asked for again: what shows stays until something newer has come, also when that
   * fails.
   */
  async run(load: (signal: AbortSignal) => Promise<Value>, { keep = false } = {}): Promise<boolean> {
    this.#load = load;
    if (!keep) this.#forget();
    return this.#start();
  }

  /**
   * Loads once more what was loaded last, and changes nothing until there is an answer. Yields whether this load was
   * still the newest when it ended.
   */
  readonly retry = async (): Promise<boolean> =>
    // An effect that retries would else run again at the end of each load.
    this.#load !== undefined && !untrack(() => this.isAsking) && this.#start();

  /**
   * Loads what stays open again whenever it has grown old, or has failed. An old value shows until there is a new one,
   * whatever fails. Yields what ends it.
   */
  keepFresh(): () => void {
    return whenOld(
      this.#kind,
      () => this.#askedAt,
      () => {
        // A finger may be on its way to the button of a new failure.
        const hasSettled = this.status === 'loaded' || Date.now() - this.#failedAt >= utils.tsMinute;
        if (this.status !== 'loading' && hasSettled && !this.isAsking) void this.#start();
      },
    );
  }

  /** Drops what is under way. */
  readonly cancel = (): void => {
    this.#runs.cancel();
    this.isAsking = false;
  };

  /** As before the first load. */
  readonly reset = (): void => {
    this.cancel();
    this.#load = undefined;
    this.#forget();
  };

  async #start(): Promise<boolean> {
    const signal = this.#runs.start();
    this.#askedAt = Date.now();
    this.isAsking = true;
    let answer: { value: Value } | undefined;
    let isFinal = false;
    try {
      answer = { value: await this.#load!(signal) };
    } catch (error) {
      isFinal = isFinalStatus(errors.getHttpErrStatus(error) ?? 0);
    }
    if (signal.aborted) return false;
    this.isAsking = false;
    if (answer) {
      this.value = answer.value;
      this.valueAt = this.#askedAt;
      this.isOutdated = false;
      this.status = 'loaded';
    } else if (this.status === 'loaded') {
      this.isOutdated = true;
    } else {
      this.status = 'failed';
    }
    if (!answer) this.#failedAt = Date.now();
    // A server that does not have it is left in peace for as long as one that has answered.
    if (answer ? !this.#isWhole(answer.value) : !isFinal) this.#askedAt = 0;
    return true;
  }

  #forget() {
    this.status = 'loading';
    this.value = undefined;
    this.valueAt = 0;
    this.isOutdated = false;
  }
}
