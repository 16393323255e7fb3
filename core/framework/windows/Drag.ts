export interface PagePosition {
  x: number;
  y: number;
}

export type DragEvent = MouseEvent | TouchEvent;

export interface DragOptions {
  /** The element on which a drag starts. */
  el: HTMLElement;
  supportTouch?: boolean;
  /** Cancels the default action of the event that starts the drag. */
  preventDefault?: boolean;
  /** False lets the drag keep the page from scrolling. */
  passiveListener?: boolean;
  /** Takes where the element's corner would be if it followed the finger. */
  ondrag?: (x: number, y: number, event: DragEvent) => void;
  ondragstart?: (start: PagePosition) => void;
  ondragend?: (event: DragEvent) => void;
  ondragcancel?: () => void;
}

function positionOf(event: DragEvent): PagePosition {
  const { pageX: x, pageY: y } = 'touches' in event ? event.targetTouches[0]! : event;
  return { x, y };
}

/** Follows a mouse or finger from where it went down on an element. */
export class Drag {
  readonly el: HTMLElement;
  startXY: PagePosition = { x: 0, y: 0 };
  offsetX = 0;
  offsetY = 0;
  dragging = false;
  protected readonly options: DragOptions;
  private readonly supportTouch: boolean;

  constructor(options: DragOptions) {
    this.options = options;
    this.el = options.el;
    this.supportTouch = options.supportTouch ?? true;
    this.el.addEventListener('mousedown', this.onStart);
    if (this.supportTouch) this.el.addEventListener('touchstart', this.onStart, { passive: false });
  }

  destroy(): void {
    this.el.removeEventListener('mousedown', this.onStart);
    this.el.removeEventListener('touchstart', this.onStart);
    if (!this.dragging) return;
    this.listenToWindow(false);
    this.dragging = false;
    this.options.ondragcancel?.();
  }

  protected startDrag(event: DragEvent): void {
    if (this.options.preventDefault ?? true) event.preventDefault();
    this.startXY = positionOf(event);
    this.offsetX = this.el.offsetLeft;
    this.offsetY = this.el.offsetTop;
    // A second finger goes on with the drag of the first.
    if (!this.dragging) this.listenToWindow(true);
    this.dragging = true;
    this.options.ondragstart?.(this.startXY);
  }

  protected moveDrag(x: number, y: number, event: DragEvent): void {
    this.options.ondrag?.(x, y, event);
  }

  protected endDrag(event: DragEvent): void {
    this.options.ondragend?.(event);
  }

  private readonly onStart = (event: DragEvent) => {
    // The menu that another button opens may keep its release to itself: the drag would never end.
    if ('touches' in event || event.button === 0) this.startDrag(event);
  };

  /** The thumb that holds a tablet rests on the map meanwhile. */
  private isOfOtherFinger(event: DragEvent): boolean {
    return 'touches' in event && !this.el.contains(event.target as Node);
  }

  private readonly onMove = (event: DragEvent) => {
    if (this.isOfOtherFinger(event)) return;
    const { x, y } = positionOf(event);
    this.moveDrag(x - this.startXY.x + this.offsetX, y - this.startXY.y + this.offsetY, event);
  };

  private readonly onEnd = (event: DragEvent) => {
    if (this.isOfOtherFinger(event)) return;
    this.listenToWindow(false);
    this.endDrag(event);
    this.dragging = false;
  };

  private listenToWindow(isOn: boolean): void {
    const change = isOn ? window.addEventListener : window.removeEventListener;
    change('mousemove', this.onMove as EventListener);
    change('mouseup', this.onEnd as EventListener);
    if (!this.supportTouch) return;
    change('touchmove', this.onMove as EventListener, { passive: this.options.passiveListener ?? true });
    change('touchend', this.onEnd as EventListener);
    change('touchcancel', this.onEnd as EventListener);
  }
}
