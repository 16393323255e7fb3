interface Course {
  /** Positions of the scroller. */
  scrolled: [from: number, to: number];
  /** Where the element stands at the two; beyond them it rests. */
  px: [from: number, to: number];
}

/** Moves an element sideways as the scroller scrolls; where the browser can, without a script in each frame. */
export function moveWithScroll(element: HTMLElement, scrollEl: HTMLElement, { scrolled, px }: Course) {
  const [from, to] = scrolled;
  const [start, end] = px.map(Math.round) as Course['px'];
  const transform = [start, end].map((left) => `translateX(${left}px)`);
  // Holds while nothing can be scrolled.
  element.style.transform = transform[1]!;
  const options: KeyframeAnimationOptions = {
    // A station may have reported last before the first day shown.
    duration: Math.max(to - from, 0),
    fill: 'both',
    // Whole pixels need no smoothing, and many frames then move nothing at all.
    easing: `steps(${Math.abs(end - start) || 1})`,
  };
  if (window.ScrollTimeline) {
    const timeline = new ScrollTimeline({ source: scrollEl, axis: 'x' });
    const range = { rangeStart: `${from}px`, rangeEnd: `${to}px` };
    const animation = element.animate({ transform }, { ...options, ...range, timeline });
    return () => animation.cancel();
  }
  const animation = element.animate({ transform }, options);
  animation.pause();
  const follow = () => (animation.currentTime = scrollEl.scrollLeft - from);
  follow();
  scrollEl.addEventListener('scroll', follow, { passive: true });
  return () => {
    scrollEl.removeEventListener('scroll', follow);
    animation.cancel();
  };
}
