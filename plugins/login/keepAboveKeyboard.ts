/** Where a phone's keyboard covers the page in place of shortening it, the scroller gets that much more to scroll. */
export function keepAboveKeyboard(scroller: HTMLElement): () => void {
  const adjust = () => {
    const coveredPx = Math.max(0, innerHeight - (visualViewport?.height ?? innerHeight));
    scroller.style.setProperty('--keyboard-height', `${coveredPx}px`);
    // The sheet's own height follows the page's only after this event.
    requestAnimationFrame(() => scroller.querySelector('input:focus')?.scrollIntoView({ block: 'nearest' }));
  };
  visualViewport?.addEventListener('resize', adjust);
  return () => visualViewport?.removeEventListener('resize', adjust);
}
