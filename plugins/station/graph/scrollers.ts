import { utils } from '@kovraCore';
import { DraggableDiv } from '../../shared/gestures/draggable-div/index';
import { scrollByWheel } from '../../shared/gestures/scroll-by-wheel/index';
import { Scrollable } from '../../shared/gestures/scrollable/index';
import { pane } from '../pane.svelte';
import { lastTimestamp } from '../record/series';
import type { StationViewModel } from '../record/viewModel';

export const legendPx = 130;

/** Turns the scrolling of a graph into the selected time; nothing is drawn again for it. */
export abstract class TimelineScroller extends Scrollable {
  protected x!: utils.Scale;
  protected minTs = 0;
  /** Of the last report. */
  protected maxTs = 0;
  /** The last scroll position of the graph as it was drawn. */
  private lastPx = Infinity;

  /** The user reads what follows the graph. */
  get hasLeftGraph(): boolean {
    return this.scrollEl.scrollLeft > this.lastPx + 1;
  }

  /** After every drawing; only a first one goes to the last report. */
  initSlider(model: StationViewModel, firstDraw: boolean): void {
    const formerTs = this.maxTs;
    const wasAtLatest = pane.selectedTs >= formerTs && !pane.isScrolling;
    this.x = model.x;
    this.minTs = model.start;
    this.maxTs = lastTimestamp(model.obsData);
    this.lastPx = this.findLastPx(model);
    if (firstDraw) this.showLatest(model);
    // Whoever looks at the latest report goes on to the next one.
    else if (wasAtLatest && this.maxTs > formerTs) this.followLatest(model);
  }

  /** Selects a time and brings it to the middle. */
  abstract slideTo(ts: number): void;

  protected abstract showLatest(model: StationViewModel): void;

  /** Selects the last report, and leaves the graph where it is if it can. */
  protected abstract followLatest(model: StationViewModel): void;

  protected abstract findLastPx(model: StationViewModel): number;
}

/** The slider follows the mouse, and hides while the graph moves. */
export class DesktopTimelineScroller extends TimelineScroller {
  private readonly draggableDiv: DraggableDiv;
  private readonly leaveWheel: () => void;
  private restTimer: ReturnType<typeof setTimeout> | undefined;
  /** Where the slider is wanted, in px from the scroller's left edge, and at which scroll position it was put there. */
  private pointerPx = 0;
  private scrolled = 0;

  constructor(
    scrollEl: HTMLElement,
    private readonly graphEl: HTMLElement,
  ) {
    super({ scrollEl });
    this.draggableDiv = new DraggableDiv({ scrollEl });
    this.leaveWheel = scrollByWheel(scrollEl);
    graphEl.addEventListener('mousemove', this.onmousemove);
  }

  slideTo(ts: number): void {
    this.scrollEl.scrollLeft = this.x.get(ts) - this.scrollEl.clientWidth / 2;
    this.selectTime(ts);
  }

  override destroy(): void {
    super.destroy();
    this.draggableDiv.destroy();
    this.leaveWheel();
    this.graphEl.removeEventListener('mousemove', this.onmousemove);
    clearTimeout(this.restTimer);
    this.show(false);
    pane.isScrolling = false;
  }

  protected showLatest(model: StationViewModel): void {
    this.scrollEl.scrollLeft = this.findLastPx(model);
    this.selectTime(this.maxTs);
  }

  protected followLatest(model: StationViewModel): void {
    const { scrollLeft, clientWidth } = this.scrollEl;
    if (this.x.get(this.maxTs) < scrollLeft + clientWidth) this.select(this.maxTs);
    else this.showLatest(model);
  }

  protected findLastPx({ width, view }: StationViewModel): number {
    const { clientWidth } = this.scrollEl;
    // What follows the graph peeps in: the station's details, or the models' scores.
    const followingPx = view === 'compare' ? Math.max(0.5 * clientWidth, 200) : 200;
    return Math.min(width - clientWidth + followingPx, this.x.get(this.maxTs) - 100);
  }

  protected override onscroll(): void {
    this.scrollTicking = false;
    if (this.scrollEl.scrollLeft === this.scrolled && !pane.isScrolling) return;
    clearTimeout(this.restTimer);
    this.show(false);
  }

  protected override onscrollend(): void {
    clearTimeout(this.restTimer);
    this.restTimer = setTimeout(() => pane.isScrolling && this.selectAtPointer(), 200);
  }

  private readonly onmousemove = ({ clientX, buttons }: MouseEvent) => {
    this.pointerPx = clientX - this.scrollEl.getBoundingClientRect().left;
    if (!pane.isScrolling || !buttons) this.selectAtPointer();
  };

  private selectTime(ts: number): void {
    this.pointerPx = this.x.get(ts) - this.scrollEl.scrollLeft;
    this.select(ts);
  }

  private selectAtPointer(): void {
    this.select(this.x.invert(this.pointerPx + this.scrollEl.scrollLeft));
  }

  private select(ts: number): void {
    this.scrolled = this.scrollEl.scrollLeft;
    pane.selectedTs = utils.clamp(ts, this.minTs, this.maxTs);
    pane.sliderPosition = this.x.get(pane.selectedTs);
    pane.timecodePosition = pane.sliderPosition - this.scrolled + this.scrollEl.getBoundingClientRect().left;
    this.show(true);
  }

  private show(isShown: boolean): void {
    pane.isScrolling = !isShown;
    pane.showTimecode = pane.showDesktopSlider = isShown;
  }
}

/** The graph moves under a slider in the middle of the screen, which stays behind at the last report. */
export class TouchTimelineScroller extends TimelineScroller {
  private ts = 0;
  /** Scrolling to a time hits it only to the pixel. */
  private exact: { ts: number; scrollLeft: number } | undefined;
  private isClosed = false;
  private readonly throttledRender = utils.throttle(() => this.render(), 500);

  constructor(scrollEl: HTMLElement) {
    super({ scrollEl });
  }

  override initSlider(model: StationViewModel, firstDraw: boolean): void {
    super.initSlider(model, firstDraw);
    pane.sliderPosition = this.x.get(this.maxTs);
    this.follow();
    this.render();
  }

  slideTo(ts: number): void {
    this.scrollEl.scrollLeft = this.x.get(ts) + legendPx - this.scrollEl.clientWidth / 2;
    this.exact = { ts, scrollLeft: this.scrollEl.scrollLeft };
    this.follow();
    this.render();
  }

  override destroy(): void {
    super.destroy();
    this.isClosed = true;
    pane.isScrolling = false;
  }

  protected showLatest(): void {
    this.slideTo(this.maxTs);
  }

  /** Beyond the graph's end the last report is selected in any case. */
  protected followLatest(): void {
    if (!this.hasLeftGraph) this.showLatest();
  }

  protected findLastPx({ width }: StationViewModel): number {
    return width + legendPx - this.scrollEl.clientWidth / 2;
  }

  protected override onscroll(): void {
    this.scrollTicking = false;
    if (this.isClosed) return;
    pane.isScrolling = true;
    this.follow();
    this.throttledRender();
  }

  protected override onscrollend(): void {
    pane.isScrolling = false;
    this.follow();
    this.render();
  }

  private follow(): void {
    const { scrollLeft, clientWidth } = this.scrollEl;
    const centre =
      scrollLeft === this.exact?.scrollLeft
        ? this.exact.ts
        : this.x.invert(scrollLeft + clientWidth / 2 - legendPx);
    this.ts = Math.min(centre, this.maxTs);
    pane.showMobileSlider = centre <= this.maxTs;
    pane.showDesktopSlider = centre > this.maxTs;
  }

  private render(): void {
    if (!this.isClosed) pane.selectedTs = this.ts;
  }
}
