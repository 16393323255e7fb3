/** For what is begun again and again, also outside of components: a new run ends the one before. */
export class NewestRun {
  #controller = new AbortController();

  /** The signal of the newest run, which aborts as soon as another one starts. */
  get signal(): AbortSignal {
    return this.#controller.signal;
  }

  start(): AbortSignal {
    this.cancel();
    this.#controller = new AbortController();
    return this.signal;
  }

  readonly cancel = (): void => this.#controller.abort();
}
