import { utils } from '@kovraCore';
import { tick } from 'svelte';
import { DraggableDiv } from '../../shared/gestures/draggable-div/index';
import { scrollByWheel } from '../../shared/gestures/scroll-by-wheel/index';
import { Scrollable } from '../../shared/gestures/scrollable/index';
import type { WeatherRenderingData } from '../../shared/forecast/create-weather-rendering-data/index';
import { nearestTimestampIndex } from '../../shared/forecast/forecast-table/index';
import type { DetailState } from '../DetailState.svelte';

/** Scrolls the forecast by wheel, finger or mouse and tells where it stands. */
export class DetailScroller extends Scrollable {
  private readonly draggable: DraggableDiv;
  private readonly leaveWheel: () => void;

  constructor(
    scrollEl: HTMLElement,
    protected readonly detail: DetailState,
  ) {
    super({ scrollEl });
    this.draggable = new DraggableDiv({ scrollEl });
    this.leaveWheel = scrollByWheel(scrollEl);
  }

  /** Shows other columns, with the same time at the left edge as before. */
  async replaceColumns(next: WeatherRenderingData): Promise<void> {
    const { detail, scrollEl } = this;
    const former = detail.weatherTableRenderingData;
    let left = scrollEl.scrollLeft;
    // A table that stands at its start stays there.
    if (former && left) {
      const { ts } = former.data;
      const column = utils.clamp0X(Math.floor(left / former.options.tdWidth + 0.5), ts.length);
      left += getShift(former, column, next, nearestTimestampIndex(next.data.ts, ts[column]!));
    }
    detail.weatherTableRenderingData = next;
    await tick();
    scrollEl.scrollLeft = left;
  }

  protected override onscroll(event: Event): void {
    super.onscroll(event);
    this.detail.detailScrollerScrollPosition = this.scrollEl.scrollLeft;
  }

  override destroy(): void {
    super.destroy();
    this.draggable.destroy();
    this.leaveWheel();
  }
}

/** How far in px a column lies from one of another forecast. */
export const getShift = (
  former: WeatherRenderingData,
  formerColumn: number,
  next: WeatherRenderingData,
  column: number,
): number => column * next.options.tdWidth - formerColumn * former.options.tdWidth;
