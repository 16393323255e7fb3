import { Calendar, getForecastTime, giveTimeBack, overlays, plugins, store, utils } from '@kovraCore';
import { tick } from 'svelte';
import { detailColumnWidth } from '../../shared/forecast/detail-utils/index';
import { nearestTimestampIndex } from '../../shared/forecast/forecast-table/index';
import type { DetailState, ShownForecast } from '../DetailState.svelte';
import { DetailScroller } from './DetailScroller';

/** Width in px of the legend before the columns. */
const legendPx = 125;
/** Scrolled further, the legend shows its narrow form. */
const wideLegendPx = 75;
/** How much of a forecast is to be seen from the selected column on when it opens. */
const leastColumnsInView = 3;

const opensScrolled = (column: number, columnPx: number) =>
  legendPx + (column + leastColumnsInView) * columnPx > utils.readWindowSize().width;

/** The time lies in a day that has gone. */
const isGone = (time: number) => time < Calendar.getMidnight().getTime();

/** On phones the column in the middle of the screen is the selected one, and the map can follow its time. */
export class DetailScrollSync extends DetailScroller {
  /** Where the app itself has scrolled to. */
  private ownScrollLeft: number | undefined;
  private scrollAtSelection = 0;
  /** Who switches it on wants the map to come to the table at once. */
  private readonly syncListener = store.on('detailSyncTimeWithMap2', () => this.tellTime());

  constructor(scrollEl: HTMLElement, detail: DetailState) {
    super(scrollEl, detail);
    scrollEl.addEventListener('pointerdown', ({ target }) => {
      // Units are switched in the legend, which must not go from under the finger.
      if ((target as Element).closest('.forecast-table')) this.releaseLegend();
    });
  }

  private get times(): readonly number[] {
    return this.detail.weatherTableRenderingData?.data.ts ?? [];
  }

  private get columnPx(): number {
    return this.detail.weatherTableRenderingData?.options.tdWidth ?? detailColumnWidth;
  }

  /** Shows another forecast, with the selected time, or the present once that has gone, at the same place as before. */
  override async replaceColumns(next: ShownForecast): Promise<void> {
    const { detail, scrollEl } = this;
    this.settle();
    const former = detail.weatherTableRenderingData;
    const columnPx = next.data.options.tdWidth;
    const { ts } = next.data.data;
    // The table of another time zone may begin before the device's midnight.
    const hasGone = isGone(detail.detailTimestamp) && detail.detailTimestamp < ts[0]!;
    if (hasGone) {
      detail.hasChosenTime = false;
      detail.detailTimestamp = Date.now();
    }
    const column = nearestTimestampIndex(ts, detail.detailTimestamp);
    let left = scrollEl.scrollLeft;
    if (former) {
      // A table that stands at its start stays there as long as the selected column shows.
      const isInView = legendPx + (column + 1) * columnPx <= utils.readWindowSize().width;
      if (left || !isInView) left += column * columnPx - detail.selectedColumn * former.options.tdWidth;
    } else if (opensScrolled(column, columnPx)) {
      // In the middle, where scrolling selects: the first touch must not turn the time back.
      left = legendPx + (column + 0.5) * columnPx - utils.readWindowSize().width / 2;
      detail.isLegendKept = true;
    }

    this.select(column);
    detail.shown = next;
    // The map leaves a day that has gone by itself, but maybe later.
    if (hasGone && isGone(getForecastTime())) giveTimeBack(null);
    await tick();
    const leftBefore = scrollEl.scrollLeft;
    scrollEl.scrollLeft = left;
    // The selection stays through the next end of scrolling, unless a finger has gone on from here.
    if (scrollEl.scrollLeft !== leftBefore) this.ownScrollLeft = this.scrollAtSelection = scrollEl.scrollLeft;
    this.syncLegendVisibility();
  }

  override removeColumns(): void {
    this.settle();
    this.detail.shown = null;
  }

  /** A scroll that has not ended yet still chooses among the columns that go. */
  private settle(): void {
    if (!this.times.length || !this.hasMoved()) return;
    this.selectMiddle();
    this.tellTime();
  }

  clickColumn(column: number): void {
    if (this.scrollTicking || !this.times.length) return;
    this.select(column);
    this.tellTime();
  }

  protected override onscroll(event: Event): void {
    super.onscroll(event);
    if (this.scrollEl.scrollLeft === this.ownScrollLeft) return;
    this.releaseLegend();
  }

  protected override onscrollend(): void {
    this.scrollTicking = false;
    if (this.scrollEl.scrollLeft !== this.ownScrollLeft && this.times.length) {
      if (this.hasMoved()) this.selectMiddle();
      this.tellTime();
    }
    this.ownScrollLeft = undefined;
  }

  private releaseLegend(): void {
    this.detail.isLegendKept = false;
    this.syncLegendVisibility();
  }

  private syncLegendVisibility(): void {
    const { detail, scrollEl } = this;
    if (scrollEl.scrollLeft === wideLegendPx) return;
    detail.displayLegendMetrics = !detail.isLegendKept && scrollEl.scrollLeft > wideLegendPx;
  }

  private hasMoved(): boolean {
    return Math.abs(this.scrollAtSelection - this.scrollEl.scrollLeft) >= this.columnPx / 4;
  }

  private selectMiddle(): void {
    const middle = this.scrollEl.scrollLeft + utils.readWindowSize().width / 2 - legendPx;
    this.select(utils.clamp0X(Math.floor(middle / this.columnPx), this.times.length));
  }

  private select(column: number): void {
    this.detail.selectedColumn = column;
    this.scrollAtSelection = this.scrollEl.scrollLeft;
  }

  private tellTime(): void {
    const time = this.times[this.detail.selectedColumn];
    if (time === undefined) return;
    this.detail.detailTimestamp = time;
    this.detail.hasChosenTime = true;
    // A pane that is moving out has given the map its time back.
    if (!plugins.detail.isOpen) return;
    const isFollowed = !overlays[store.get('overlay')]?.disableSyncWithDetail;
    if (isFollowed && store.get('detailSyncTimeWithMap2')) store.set('timestamp', time);
  }

  override destroy(): void {
    super.destroy();
    store.off(this.syncListener);
  }
}
