import { utils } from '@kovraCore';

export interface LongTapOptions {
  el: HTMLElement;
  useHaptics?: boolean;
  /** In ms. */
  longPressTime?: number;
  onClick?: (event: MouseEvent) => void;
  onLongTap?: (event: TouchEvent) => void;
  onLongTapEnd?: (event: TouchEvent) => void;
}

interface Haptics {
  impact: (options: { style: 'HEAVY' }) => Promise<void>;
}

/** Tells a tap from a long press; the click that ends a long press is swallowed. */
export class LongTap {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private isLongPressed = false;
  private readonly listeners: [keyof HTMLElementEventMap, (event: never) => void][];

  constructor(private readonly options: LongTapOptions) {
    this.listeners = [
      ['touchstart', this.onTouchStart],
      ['touchmove', this.clearTimer],
      ['touchcancel', this.clearTimer],
      ['touchend', this.onTouchEnd],
      ['click', this.onClick],
      ['contextmenu', (event: Event) => event.preventDefault()],
    ];
    for (const [name, listener] of this.listeners) {
      // Passive, so that lists of such elements scroll without waiting for them.
      options.el.addEventListener(name, listener as EventListener, { passive: name !== 'contextmenu' });
    }
  }

  destroy(): void {
    this.clearTimer();
    for (const [name, listener] of this.listeners)
      this.options.el.removeEventListener(name, listener as EventListener);
  }

  private readonly clearTimer = () => {
    clearTimeout(this.timer);
    this.timer = undefined;
  };

  private readonly onTouchStart = (event: TouchEvent) => {
    // A long press that the browser has cancelled had no end.
    this.isLongPressed = false;
    this.timer ??= setTimeout(() => {
      this.timer = undefined;
      this.isLongPressed = true;
      const haptics = this.options.useHaptics === false ? null : utils.getNativePlugin<Haptics>('Haptics');
      haptics?.impact({ style: 'HEAVY' }).catch(() => {});
      this.options.onLongTap?.(event);
    }, this.options.longPressTime ?? utils.longPressTime);
  };

  private readonly onTouchEnd = (event: TouchEvent) => {
    this.clearTimer();
    if (!this.isLongPressed) return;
    this.options.onLongTapEnd?.(event);
    setTimeout(() => (this.isLongPressed = false), 100);
  };

  private readonly onClick = (event: MouseEvent) => {
    if (!this.isLongPressed) this.options.onClick?.(event);
  };
}
