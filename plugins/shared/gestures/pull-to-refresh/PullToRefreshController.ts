import { Drag } from '@kovraCore';

export type PullStatus = 'hidden' | 'pulling' | 'dragging' | 'loading';

interface PullOptions {
  /** The scrolled list that is pulled. */
  el: HTMLElement;
  onRefresh: () => void;
  /** Gets each change of the indicator. */
  onChange: (status: PullStatus, heightPx: number) => void;
}

const refreshFromPx = 80;
const longestDragMs = 2000;
const refreshDelayMs = 1000;

/** Follows a pull at the top of a list and asks for a refresh once it was pulled far enough. */
export class PullToRefreshController extends Drag {
  private active = true;
  private status: PullStatus = 'hidden';
  private isPulled = false;
  private dragTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly timers = new Set<ReturnType<typeof setTimeout>>();

  constructor(private readonly pullOptions: PullOptions) {
    super({
      el: pullOptions.el,
      preventDefault: false,
      ondragstart: () => this.startPull(),
      // Where the list lies in its pane is no part of the way.
      ondrag: (_x, y) => this.pull(y - this.offsetY),
      ondragend: () => this.endPull(),
    });
  }

  activate(): void {
    this.active = true;
  }

  deactivate(): void {
    this.active = false;
  }

  override destroy(): void {
    super.destroy();
    clearTimeout(this.dragTimer);
    this.timers.forEach(clearTimeout);
  }

  private readonly startPull = () => {
    this.isPulled = this.active && this.pullOptions.el.scrollTop <= 0;
    clearTimeout(this.dragTimer);
    if (this.isPulled) this.dragTimer = setTimeout(this.endPull, longestDragMs);
  };

  private pull(y: number) {
    if (!this.isPulled || !this.active || y < 10) return;
    if (this.status === 'hidden') this.status = 'pulling';
    const heightPx = Math.min(1, y / 200) * Math.min(120, y);
    if (this.status === 'pulling' && heightPx > refreshFromPx) {
      this.status = 'dragging';
      this.later(this.pullOptions.onRefresh);
    }
    this.pullOptions.onChange(this.status, heightPx);
  }

  private readonly endPull = () => {
    clearTimeout(this.dragTimer);
    if (!this.isPulled) return;
    this.isPulled = false;
    if (this.status === 'dragging') {
      this.change('loading', 38);
      this.later(() => this.change('hidden', 0));
    } else {
      this.change('hidden', 0);
    }
  };

  private change(status: PullStatus, heightPx: number) {
    this.status = status;
    this.pullOptions.onChange(status, heightPx);
  }

  private later(run: () => void) {
    const timer = setTimeout(() => {
      this.timers.delete(timer);
      run();
    }, refreshDelayMs);
    this.timers.add(timer);
  }
}
