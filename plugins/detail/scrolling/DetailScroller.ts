import { DraggableDiv } from '../../shared/gestures/draggable-div/index';
import { scrollByWheel } from '../../shared/gestures/scroll-by-wheel/index';
import { Scrollable } from '../../shared/gestures/scrollable/index';
import { detailScrollerScrollPosition } from '../../shared/forecast/detail-state/index';

/** Scrolls the forecast by wheel, finger or mouse and tells where it stands. */
export class DetailScroller extends Scrollable {
  private readonly draggable: DraggableDiv;
  private readonly leaveWheel: () => void;

  constructor(options: { scrollEl: HTMLElement }) {
    super(options);
    this.draggable = new DraggableDiv(options);
    this.leaveWheel = scrollByWheel(options.scrollEl);
  }

  protected override onscroll(event: Event): void {
    super.onscroll(event);
    detailScrollerScrollPosition.set(this.scrollEl.scrollLeft);
  }

  override destroy(): void {
    super.destroy();
    this.draggable.destroy();
    this.leaveWheel();
  }
}
