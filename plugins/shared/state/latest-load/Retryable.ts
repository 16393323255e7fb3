/** Something that loads, and can do so again by itself without changing anything but what has failed. */
export interface Retryable {
  /** There is an older value, which shows meanwhile. */
  readonly isOutdated?: boolean;
  readonly isAsking?: boolean;
  /** Loads what has failed: nothing opens, closes, moves or is selected, and what shows stays until an answer has come. */
  readonly retry: () => unknown;
}
