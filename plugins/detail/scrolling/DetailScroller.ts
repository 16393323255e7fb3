import { DraggableDiv } from '../../shared/gestures/draggable-div/index';
import { Scrollable } from '../../shared/gestures/scrollable/index';
import { detailScrollerScrollPosition } from '../../shared/forecast/detail-state/index';

/** Scrolls the forecast by wheel, finger or mouse and tells where it stands. */
export class DetailScroller extends Scrollable {
  private readonly draggable: DraggableDiv;

  constructor(options: { scrollEl: HTMLElement }) {
    super(options);
    this.draggable = new DraggableDiv(options);
    options.scrollEl.addEventListener('wheel', this.onWheel, { passive: true });
  }

  protected override onscroll(event: Event): void {
    super.onscroll(event);
    detailScrollerScrollPosition.set(this.scrollEl.scrollLeft);
  }

  override destroy(): void {
    super.destroy();
    this.draggable.destroy();
    this.scrollEl.removeEventListener('wheel', this.onWheel);
  }

  /** Most mice turn only one way. Sideways the table scrolls by itself. */
  private readonly onWheel = ({ deltaX, deltaY, ctrlKey }: WheelEvent) => {
    const { parentElement: frame } = this.scrollEl;
    const isCutOff = frame !== null && frame.scrollHeight > frame.clientHeight;
    if (!isCutOff && !ctrlKey && Math.abs(deltaY) > Math.abs(deltaX)) this.scrollEl.scrollLeft += deltaY;
  };
}
