/**
 * Holds a text for five seconds and then empties it.
 */
const shownMs = 5000;

/** A message that goes by itself. */
export class PassingMessage {
  text = $state('');
  #timer: ReturnType<typeof setTimeout> | undefined;

  show(text: string): void {
    // Stops the timer of an earlier message, which would otherwise cut this one short.
    this.clear();
    this.text = text;
    this.#timer = setTimeout(this.clear, shownMs);
  }

  /**
   * An arrow function, because the timer calls it without a receiver.
   */
  readonly clear = (): void => {
    clearTimeout(this.#timer);
    this.text = '';
  };
}
