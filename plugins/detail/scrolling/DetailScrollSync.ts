import { overlays, store } from '@kovraCore';
import { get } from 'svelte/store';
import {
  detailTimestamp,
  displayLegendMetrics,
  selectedColumn,
} from '../../shared/forecast/detail-state/index';
import { DetailScroller } from './DetailScroller';

/** Width in px of the legend before the columns. */
const legendPx = 125;
/** Scrolled further, the legend shows its narrow form. */
const wideLegendPx = 75;

/** On phones the column in the middle of the screen is the selected one, and the map can follow its time. */
export class DetailScrollSync extends DetailScroller {
  /** Where the app itself has scrolled to. */
  private ownScrollLeft: number | undefined;
  private isLegendHidden = false;
  private halfScreen = 0;
  private times: readonly number[] = [];
  private canSyncWithMap = false;
  private columnPx = 0;
  private scrollAtSelection = 0;

  /** Takes the columns of a new forecast and, where given, the one to select. */
  init(times: readonly number[], columnPx: number, column?: number): void {
    this.scrollTicking = false;
    this.columnPx = columnPx;
    this.canSyncWithMap = !overlays[store.get('overlay')]?.disableSyncWithDetail;
    this.times = times;
    this.halfScreen = window.innerWidth / 2;
    if (column !== undefined) this.select(column);
  }

  clickColumn(column: number): void {
    if (this.scrollTicking || !this.times.length) return;
    this.select(column);
    this.tellTime();
  }

  /** Keeps the selection through the next end of scrolling, unless a finger has gone on from here. */
  skipNextSyncMiddle(): void {
    this.ownScrollLeft = this.scrollAtSelection = this.scrollEl.scrollLeft;
  }

  /** Selects where a scroll that has not ended yet stands: its columns are about to be replaced. */
  selectUnderway(): void {
    if (!this.times.length || !this.hasMoved()) return;
    this.selectMiddle();
    this.tellTime();
  }

  syncLegendVisibility(scrollLeft: number): void {
    if (scrollLeft === wideLegendPx) return;
    const isHidden = scrollLeft > wideLegendPx;
    if (isHidden === this.isLegendHidden) return;
    this.isLegendHidden = isHidden;
    displayLegendMetrics.set(isHidden);
  }

  protected override onscroll(event: Event): void {
    super.onscroll(event);
    this.syncLegendVisibility(this.scrollEl.scrollLeft);
  }

  protected override onscrollend(): void {
    this.scrollTicking = false;
    if (this.scrollEl.scrollLeft !== this.ownScrollLeft && this.times.length) {
      if (this.hasMoved()) this.selectMiddle();
      this.tellTime();
    }
    this.ownScrollLeft = undefined;
  }

  private hasMoved(): boolean {
    return Math.abs(this.scrollAtSelection - this.scrollEl.scrollLeft) >= this.columnPx / 4;
  }

  private selectMiddle(): void {
    const column = Math.floor((this.scrollEl.scrollLeft + this.halfScreen - legendPx) / this.columnPx);
    this.select(Math.max(0, Math.min(this.times.length - 1, column)));
  }

  private select(column: number): void {
    selectedColumn.set(column);
    this.scrollAtSelection = this.scrollEl.scrollLeft;
  }

  private tellTime(): void {
    const time = this.times[get(selectedColumn)];
    if (time === undefined) return;
    detailTimestamp.set(time);
    if (this.canSyncWithMap && store.get('detailSyncTimeWithMap2')) store.set('timestamp', time);
  }
}
