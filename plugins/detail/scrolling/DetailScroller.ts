import {
  getChosenTime,
  getForecastTime,
  getOwnTime,
  onReturn,
  outlastPause,
  rootScope,
  store,
  utils,
} from '@kovraCore';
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
    if (cause === 'user') this.leaveGoneTime(awayMs);
  });
  private readonly timeListener = store.on('timestamp', () => this.followPresent());
  private forecastTime = getForecastTime();
  /** The time there, and how far into its column; none for a table at its start, which stays there. */
  private leftEdge: { time: number; restPx: number } | undefined;

  constructor(
    scrollEl: HTMLElement,
    protected readonly detail: DetailState,
  ) {
    super({ scrollEl });
    // The first table shows the map's hour, too. A finger's table stands at it anyway.
    if (rootScope.isDesktop) this.leftEdge = { time: getOwnTime(), restPx: -0.8 * scrollEl.clientWidth };
    this.draggable = new DraggableDiv({ scrollEl });
    this.leaveWheel = scrollByWheel(scrollEl);
  }

  /** An hour that was chosen in the table, and has passed while the user was away, gives way to that of the map. */
  private leaveGoneTime(awayMs: number): void {
    const { detail } = this;
    if (!detail.hasChosenTime || outlastPause(detail.detailTimestamp, awayMs) !== null) return;
    detail.hasChosenTime = false;
    this.takeMapTime();
  }

  /** Where nobody has chosen an hour, the table moves on with the map. */
  private followPresent(): void {
    const former = this.forecastTime;
    this.forecastTime = getForecastTime();
    if (this.forecastTime === former || this.detail.hasChosenTime || getChosenTime() !== null) return;
    this.takeMapTime();
  }

  private takeMapTime(): void {
    const { detail } = this;
    detail.detailTimestamp = getOwnTime();
    if (detail.shown) void this.replaceColumns(detail.shown);
  }

  /** Shows another forecast, with the same time at the left edge as before. */
  async replaceColumns(next: ShownForecast): Promise<void> {
    const { detail, scrollEl } = this;
    this.rememberPlace();
    const { ts } = next.data.data;
    const { tdWidth } = next.data.options;
    const isFirst = !detail.shown;
    detail.shown = next;
    await tick();
    if (this.leftEdge) {
      const { time, restPx } = this.leftEdge;
      const shownTime = (isFirst && next.params.timestamps?.[0]) || time;
      scrollEl.scrollLeft = nearestTimestampIndex(ts, shownTime) * tdWidth + restPx;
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
    store.off(this.timeListener);
  }
}
