import { Drag, utils } from '@kovraCore';

const deletingShiftPx = -120;

/** A card that follows the finger to the left, and is thrown away there. */
export class SwipeToDelete extends Drag {
  private isDeleted = false;

  constructor(
    el: HTMLElement,
    private readonly ondelete: () => void,
  ) {
    // A tap must still make a click.
    super({ el, preventDefault: false });
  }

  protected override moveDrag(x: number): void {
    if (this.isDeleted) return;
    this.el.style.transition = 'none';
    this.el.style.translate = `${Math.floor(utils.clamp(x, deletingShiftPx, 0))}px`;
    if (x >= deletingShiftPx) return;
    this.isDeleted = true;
    utils
      .getNativePlugin('Haptics')
      ?.impact?.({ style: 'LIGHT' })
      .catch(() => {});
    this.ondelete();
  }

  protected override endDrag(): void {
    if (this.isDeleted) return;
    this.el.style.transition = '';
    this.el.style.translate = '';
  }
}
