import type { utils } from '@kovraCore';
import { prefersReducedMotion } from 'svelte/motion';
import type { Writable } from 'svelte/store';
import { getMomentOfWheel } from '../timeline/index';

export type MomentStore = Pick<Writable<number>, 'subscribe' | 'set'>;

interface ScrolledMomentOptions {
  strip: HTMLElement;
  timestamp: MomentStore;
  onTouchScrollStart: () => void;
  onTouchScrollEnd: () => void;
}

/** Without a scroll event for so long, a strip has come to rest. */
const restMs = 150;
/** The strip has gone two thirds of its way to a moment from elsewhere after so long. */
const glideMs = 60;
/** Under a screen that hides it, a strip follows only so often: its steps would hold up that screen's frames. */
const hiddenMs = 200;

/**
 * Ties a moment to how far a strip is scrolled: each follows the other. While the user scrolls, what else sets
 * the moment, such as the playing forecast, waits and goes on from where the user leaves it.
 */
export class ScrolledMoment {
  private readonly options: ScrolledMomentOptions;
  private scale: utils.Scale | null = null;
  private moment = 0;
  /** What the store holds. It may refuse a moment that the strip can reach. */
  private accepted = 0;
  /** Where the strip was put last by this object; the scroll event of that is no user's. */
  private ownLeft = NaN;
  /** Where it is on its way to the moment, finer than the strip tells it; and the frame of the next step. */
  private left = 0;
  private frame = 0;
  private hiddenTimer: ReturnType<typeof setTimeout> | undefined;
  private isTouched = false;
  private isTouchScrolling = false;
  private isScrolling = false;
  private restTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly stopListening: () => void;

  constructor(options: ScrolledMomentOptions) {
    this.options = options;
    const { strip, timestamp } = options;
    const listeners = {
      scroll: this.onScroll,
      wheel: this.onWheel,
      touchstart: this.onTouchStart,
      touchend: this.onTouchEnd,
      touchcancel: this.onTouchEnd,
    };
    for (const [name, listener] of Object.entries(listeners)) {
      strip.addEventListener(name, listener as EventListener, { passive: name !== 'wheel' });
    }
    const unsubscribe = timestamp.subscribe((moment) => this.follow(moment));
    this.stopListening = () => {
      unsubscribe();
      for (const [name, listener] of Object.entries(listeners)) {
        strip.removeEventListener(name, listener as EventListener);
      }
    };
  }

  /** Takes the scale from pixels to moments, and keeps the moment where it was. */
  setScale(scale: utils.Scale): void {
    this.scale = scale;
    this.show();
  }

  destroy(): void {
    this.stopListening();
    clearTimeout(this.restTimer);
    this.stopGliding();
  }

  private get isHeld(): boolean {
    return this.isScrolling || this.isTouchScrolling;
  }

  private follow(moment: number): void {
    this.accepted = moment;
    if (moment === this.moment) return;
    if (this.isHeld) {
      const held = this.moment;
      // Other listeners still have to hear of the change that this takes back.
      queueMicrotask(() => this.options.timestamp.set(held));
      return;
    }
    this.moment = moment;
    this.move();
  }

  private move(): void {
    if (this.hiddenTimer) return;
    if (prefersReducedMotion.current) this.show();
    else this.glide();
  }

  /** Until the strip is left alone, the user's own moment stays, whatever the store makes of it. */
  private hold(moment: number): void {
    this.isScrolling = true;
    clearTimeout(this.restTimer);
    this.restTimer = setTimeout(() => {
      this.isScrolling = false;
      this.settle();
    }, restMs);
    this.moment = Math.round(moment);
    this.options.timestamp.set(this.moment);
  }

  /** Left alone, the strip shows what holds. */
  private settle(): void {
    if (!this.isHeld) this.follow(this.accepted);
  }

  private show(): void {
    this.stopGliding();
    if (this.scale) this.scrollTo(this.scale.invert(this.moment));
  }

  private scrollTo(left: number): void {
    const { strip } = this.options;
    this.left = left;
    if (Math.abs(strip.scrollLeft - left) < 0.1) return;
    strip.scrollLeft = left;
    this.ownLeft = strip.scrollLeft;
  }

  /** Moves softly to the moment; it may move on meanwhile, as it does while the forecast plays. */
  private glide(): void {
    if (!this.scale || this.frame) return;
    this.left = this.options.strip.scrollLeft;
    let drawnAt = performance.now();
    const step = () => {
      if (getComputedStyle(this.options.strip).visibility === 'hidden') {
        this.frame = 0;
        this.hiddenTimer = setTimeout(() => this.show(), hiddenMs);
        return;
      }
      const now = performance.now();
      const end = this.scale!.invert(this.moment);
      const rest = (end - this.left) * Math.exp((drawnAt - now) / glideMs);
      drawnAt = now;
      const isThere = Math.abs(rest) < 0.5;
      this.scrollTo(isThere ? end : end - rest);
      this.frame = isThere ? 0 : requestAnimationFrame(step);
    };
    this.frame = requestAnimationFrame(step);
  }

  private stopGliding(): void {
    cancelAnimationFrame(this.frame);
    clearTimeout(this.hiddenTimer);
    this.frame = 0;
    this.hiddenTimer = undefined;
  }

  private readonly onScroll = () => {
    const { strip, onTouchScrollStart } = this.options;
    const left = strip.scrollLeft;
    // A strip that is taken out of sight loses its position.
    if (!this.scale || !strip.clientWidth || Math.abs(left - this.ownLeft) < 1) return;
    this.stopGliding();
    this.ownLeft = NaN;
    this.hold(this.scale.get(left));
    if (!this.isTouched || this.isTouchScrolling) return;
    this.isTouchScrolling = true;
    onTouchScrollStart();
  };

  private readonly onWheel = (event: WheelEvent) => {
    // Sideways the strip scrolls by itself.
    if (!this.scale || Math.abs(event.deltaX) > Math.abs(event.deltaY) || event.ctrlKey) return;
    event.preventDefault();
    // The strip is put in whole pixels, and a slow wheel turns by less.
    const left = this.scale.invert(getMomentOfWheel(event, this.moment));
    this.hold(this.scale.get(left));
    this.move();
  };

  private readonly onTouchStart = () => {
    this.isTouched = true;
  };

  private readonly onTouchEnd = () => {
    this.isTouched = false;
    if (!this.isTouchScrolling) return;
    this.isTouchScrolling = false;
    this.options.onTouchScrollEnd();
    this.settle();
  };
}
