/** Of a key that went to what composes letters, as in Japanese. */
const takenKeyCode = 229;

/**
 * While letters are composed, the keys choose among them: they close, send or open nothing. Only the code tells:
 * Safari sends the key that ends this after the end, and Android's keyboards compose every word, to whose end their
 * Enter does not belong.
 */
export function init(): void {
  const keepKey = (event: KeyboardEvent) => {
    if (event.keyCode === takenKeyCode) event.stopImmediatePropagation();
  };
  addEventListener('keydown', keepKey, { capture: true });
}
