/**
 * Counts the last 60 pixels as the bottom: with a height of 1000 and 400 visible, `scrollTop` 540
 * is enough.
 */
const bottomPx = 60;

export function isNearBottom({ target }: Event): boolean {
  const { scrollHeight, scrollTop, clientHeight } = target as HTMLElement;
  return scrollHeight - scrollTop - clientHeight <= bottomPx;
}
