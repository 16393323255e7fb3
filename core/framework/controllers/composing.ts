/**
 * While letters are composed, as in Japanese, the keys choose among them: they close, send or open nothing.
 * In Safari the key that ends this comes after the end, and only its code tells.
 */
export function init(): void {
  const keepKey = (event: KeyboardEvent) => {
    if (event.isComposing || event.keyCode === 229) event.stopImmediatePropagation();
  };
  addEventListener('keydown', keepKey, { capture: true });
}
