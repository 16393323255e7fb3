import { getOwnTime, onReturn, outlastPause, utils } from '@kovraCore';
import { tick } from 'svelte';
import { DraggableDiv } from '../../shared/gestures/draggable-div/index';
import { scrollByWheel } from '../../shared/gestures/scroll-by-wheel/index';
import { Scrollable } from '../../shared/gestures/scrollable/index';
import { nearestTimestampIndex } from '../../shared/forecast/forecast-table/index';
import type { DetailState, ShownForecast } from '../DetailState.svelte';

/** Scrolls the forecast by wheel, finger or mouse and tells where it stands. */
export class DetailScroller extends Scrollable {
  private readonly draggable: DraggableDiv;
  private readonly leaveWheel: () => void;
  private readonly stopRenewing = onReturn((cause, awayMs) => {
    if (cause === 'user') this.renewTime(awayMs);
  });
  /** The time there, and how far into its column; none for a table at its start, which stays there. */
  private leftEdge: { time: number; restPx: number } | undefined;

  constructor(
    scrollEl: HTMLElement,
    protected readonly detail: DetailState,
  ) {
    super({ scrollEl });
    this.draggable = new DraggableDiv({ scrollEl });
    this.leaveWheel = scrollByWheel(scrollEl);
  }

  /** Like the map's, the table's time moves on, unless another one is still chosen in it. */
  private renewTime(awayMs: number): void {
    const { detail } = this;
    const former = detail.detailTimestamp;
    const time = outlastPause(detail.hasChosenTime ? former : getOwnTime(), awayMs);
    detail.hasChosenTime &&= time !== null;
    detail.detailTimestamp = time ?? Date.now();
    if (detail.shown && detail.detailTimestamp !== former) void this.replaceColumns(detail.shown);
  }

  /** Shows another forecast, with the same time at the left edge as before. */
  async replaceColumns(next: ShownForecast): Promise<void> {
    const { detail, scrollEl } = this;
    this.rememberPlace();
    const { ts } = next.data.data;
    const { tdWidth } = next.data.options;
    detail.shown = next;
    await tick();
    if (this.leftEdge) {
      const { time, restPx } = this.leftEdge;
      scrollEl.scrollLeft = nearestTimestampIndex(ts, time) * tdWidth + restPx;
    }
  }

  /** Leaves the table empty; the next forecast shows the time at which this one has stood. */
  removeColumns(): void {
    this.rememberPlace();
    this.detail.shown = null;
  }

  private rememberPlace(): void {
    const shown = this.detail.weatherTableRenderingData;
    if (!shown) return;
    const { scrollLeft } = this.scrollEl;
    const { tdWidth } = shown.options;
    const { ts } = shown.data;
    const column = utils.clamp0X(Math.floor(scrollLeft / tdWidth + 0.5), ts.length);
    this.leftEdge = scrollLeft ? { time: ts[column]!, restPx: scrollLeft - column * tdWidth } : undefined;
  }

  protected override onscroll(event: Event): void {
    super.onscroll(event);
    this.detail.detailScrollerScrollPosition = this.scrollEl.scrollLeft;
  }

  override destroy(): void {
    super.destroy();
    this.draggable.destroy();
    this.leaveWheel();
    this.stopRenewing();
  }
}
