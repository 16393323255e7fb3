import { utils } from '@kovraCore';
import { findScrollStep, findShift, findTargetIndex } from './reorder';

/** One row of a list on its way to another place. Near the edges of the pane the list scrolls under it. */
export class RowDrag {
  private offset = $state(0);
  private readonly rowHeight: number;
  private readonly scroller: Element | null;
  private readonly startScroll: number;
  private travel = 0;
  private pointerY: number | undefined;
  /** Browsers scroll by whole pixels. */
  private unscrolled = 0;
  private frame = 0;

  constructor(
    row: HTMLElement,
    readonly startIndex: number,
    private readonly count: number,
    private readonly startPageY: number,
  ) {
    this.rowHeight = row.getBoundingClientRect().height || 1;
    this.scroller = row.closest('.plugin__content');
    this.startScroll = this.scroller?.scrollTop ?? 0;
    this.scrollNearEdges();
  }

  get targetIndex(): number {
    return findTargetIndex(this.startIndex, this.offset / this.rowHeight, this.count);
  }

  /** How far from its place a row is drawn, in px. The dragged one stays in the list: past its end, the pane would grow. */
  findDisplacement(index: number): number {
    const { startIndex, count, rowHeight } = this;
    return index === startIndex
      ? utils.clamp(this.offset, -startIndex * rowHeight, (count - 1 - startIndex) * rowHeight)
      : findShift(index, startIndex, this.targetIndex) * rowHeight;
  }

  move({ pageY, clientY }: { pageY: number; clientY: number }): void {
    this.travel = pageY - this.startPageY;
    this.pointerY = clientY;
    this.updateOffset();
  }

  stop(): void {
    cancelAnimationFrame(this.frame);
  }

  private updateOffset(): void {
    this.offset = this.travel + (this.scroller?.scrollTop ?? 0) - this.startScroll;
  }

  private scrollNearEdges(): void {
    this.frame = requestAnimationFrame(() => this.scrollNearEdges());
    const { scroller, pointerY } = this;
    if (!scroller || pointerY === undefined) return;
    const step = findScrollStep(pointerY, scroller.getBoundingClientRect());
    if (step) {
      const wanted = scroller.scrollTop + step + this.unscrolled;
      scroller.scrollTop = wanted;
      this.unscrolled = utils.clamp(wanted - scroller.scrollTop, -1, 1);
    }
    this.updateOffset();
  }
}
