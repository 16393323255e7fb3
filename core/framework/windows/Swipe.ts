/**
 * Turns the touches on an element into swipes left, right, up or down, reported when the finger
 * lifts. A touch start resets the state, moves are measured in steps of at least the threshold,
 * and the end reports only if the measured directions agreed and one finger was down.
 */
export type SwipeDirection = 'left' | 'right' | 'up' | 'down';

export interface SwipeOptions {
  el: HTMLElement;
  /** Pixels from one measurement of the direction to the next. */
  threshold?: number;
  /**
   * The distance is the straight line from start to last position, not the way travelled.
   */
  onswipe: (direction: SwipeDirection, distance: number, event: TouchEvent) => void;
  onswipestart?: (event: TouchEvent) => void;
}

/** Greatest slope of a step that still counts as level, or as upright. */
const greatestSlope = 0.2;

/**
 * A step of 10 across and 90 down gives 0.11 and is `down`; 30 across and 90 down gives 0.33 and
 * is null.
 */
function directionOf(dx: number, dy: number): SwipeDirection | null {
  if (Math.abs(dy / dx) < greatestSlope) return dx > 0 ? 'right' : 'left';
  if (Math.abs(dx / dy) < greatestSlope) return dy > 0 ? 'down' : 'up';
  return null;
}

/** Recognises one finger that went one way. What lies inside `data-ignore-swipe` keeps its swipes to itself. */
export class Swipe {
  direction: SwipeDirection | null = null;
  isSwipeValid = false;
  x = 0;
  y = 0;
  xStart = 0;
  yStart = 0;
  xThrottled = 0;
  yThrottled = 0;

  constructor(private readonly options: SwipeOptions) {
    const { el } = options;
    el.addEventListener('touchstart', (event) => this.start(event), { passive: true });
    el.addEventListener('touchmove', (event) => this.move(event), { passive: true });
    el.addEventListener('touchend', (event) => this.end(event));
  }

  private start(event: TouchEvent): void {
    const { clientX, clientY } = event.touches[0]!;
    // A second finger on the element runs this again and spoils the swipe until the next touch
    // start.
    this.isSwipeValid = event.touches.length === 1;
    this.direction = null;
    this.x = this.xStart = this.xThrottled = clientX;
    this.y = this.yStart = this.yThrottled = clientY;
    this.options.onswipestart?.(event);
  }

  private move(event: TouchEvent): void {
    const { clientX, clientY } = event.touches[0]!;
    this.x = clientX;
    this.y = clientY;
    const [dx, dy] = [this.x - this.xThrottled, this.y - this.yThrottled];
    // The measuring point stays put here, so that small moves add up to a step.
    if (Math.hypot(dx, dy) < (this.options.threshold ?? 50)) return;
    this.xThrottled = this.x;
    this.yThrottled = this.y;
    const direction = directionOf(dx, dy);
    // A slanting step decides nothing, but the next one is measured from its end.
    if (!direction) return;
    if (this.direction && this.direction !== direction) this.isSwipeValid = false;
    this.direction ??= direction;
  }

  private end(event: TouchEvent): void {
    if (!this.direction || !this.isSwipeValid) return;
    const ignoring = (event.target as Element | null)?.closest?.('[data-ignore-swipe]');
    if (ignoring && this.options.el.contains(ignoring)) return;
    const distance = Math.hypot(this.x - this.xStart, this.y - this.yStart);
    this.options.onswipe(this.direction, distance, event);
  }
}
