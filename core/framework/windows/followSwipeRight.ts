/** From here on a finger's way counts as one to the side. */
const shortestPx = 12;

/**
 * Lets a pane at the right edge follow a finger to the right. When the finger leaves, the style sheet moves the pane
 * on: back, or out if it was closed. Its listeners end with the pane's element.
 */
export function followSwipeRight(pane: HTMLElement): void {
  let start: Touch | undefined;
  let isFollowing = false;
  pane.classList.add('swiped-right');

  const onStart = ({ target, touches }: TouchEvent) => {
    const isIgnored = (target as Element).closest?.('[data-ignore-swipe]');
    start = touches.length === 1 && !isIgnored ? touches[0] : undefined;
  };
  const onMove = ({ touches }: TouchEvent) => {
    if (!start) return;
    const dx = touches[0]!.clientX - start.clientX;
    const dy = touches[0]!.clientY - start.clientY;
    if (!isFollowing) {
      if (Math.hypot(dx, dy) < shortestPx) return;
      if (dx < 2 * Math.abs(dy)) {
        start = undefined;
        return;
      }
      isFollowing = true;
      pane.style.transition = 'none';
    }
    pane.style.transform = `translateX(${Math.max(0, dx - shortestPx)}px)`;
  };
  const onEnd = () => {
    start = undefined;
    if (!isFollowing) return;
    isFollowing = false;
    pane.style.transition = '';
    pane.style.transform = '';
  };
  pane.addEventListener('touchstart', onStart, { passive: true });
  pane.addEventListener('touchmove', onMove, { passive: true });
  pane.addEventListener('touchend', onEnd);
  pane.addEventListener('touchcancel', onEnd);
}
