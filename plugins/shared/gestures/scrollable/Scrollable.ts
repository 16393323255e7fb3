import { utils } from '@kovraCore';

const scrollEndMs = 100;

/**
 * Hands scroll events to `onscroll` at most once an animation frame. A subclass clears `scrollTicking` when it is
 * ready for the next one.
 */
export class Scrollable {
  protected readonly scrollEl: HTMLElement;
  protected scrollTicking = false;
  private endTimer: ReturnType<typeof setTimeout> | undefined;
  private frame = 0;

  constructor({ scrollEl }: { scrollEl: HTMLElement }) {
    this.scrollEl = scrollEl;
    scrollEl.addEventListener('scroll', this.onScrollEvent, { passive: true });
  }

  protected onscroll(_event: Event): void {
    this.scrollTicking = false;
  }

  protected onscrollend(): void {}

  /** Scrolls smoothly to a horizontal position. */
  scrollTo(left: number): void {
    cancelAnimationFrame(this.frame);
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) {
      this.scrollEl.scrollLeft = left;
      return;
    }
    const from = this.scrollEl.scrollLeft;
    const distance = left - from;
    const durationMs = Math.max(500, 1.2 * Math.abs(distance));
    const startedAt = performance.now();
    const step = () => {
      const elapsedMs = performance.now() - startedAt;
      this.scrollEl.scrollLeft = from + distance * utils.smoothstep(0, 1, elapsedMs / durationMs);
      if (elapsedMs < durationMs) this.frame = requestAnimationFrame(step);
    };
    this.frame = requestAnimationFrame(step);
  }

  destroy(): void {
    this.scrollEl.removeEventListener('scroll', this.onScrollEvent);
    clearTimeout(this.endTimer);
    cancelAnimationFrame(this.frame);
  }

  private readonly onScrollEvent = (event: Event) => {
    if (this.scrollTicking) return;
    this.scrollTicking = true;
    requestAnimationFrame(() => this.onscroll(event));
    clearTimeout(this.endTimer);
    this.endTimer = setTimeout(() => this.onscrollend(), scrollEndMs);
  };
}
