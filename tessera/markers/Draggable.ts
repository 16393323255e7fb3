import { DomEvent } from '../dom/DomEvent';
import { DomUtil } from '../dom/DomUtil';
import { hasClass, preventOutline, setUserSelect } from '../dom/elements';
import { FacadeEvented } from '../base/FacadeEvented';
import { PointTSR } from '../geometry/PointTSR';

export interface DraggableOptions {
  /** Pixels of pointer travel, |dx| + |dy|, below which a press is no drag. */
  clickTolerance: number;
}

type PressEvent = MouseEvent | TouchEvent;

function getTouches(event: PressEvent): TouchList | undefined {
  return 'touches' in event ? event.touches : undefined;
}

function getPointerPosition(event: PressEvent): PointTSR {
  const { clientX, clientY } = getTouches(event)?.[0] ?? (event as MouseEvent);
  return new PointTSR(clientX, clientY);
}

function findSizedAncestor(element: HTMLElement): HTMLElement | null {
  let ancestor = element.parentElement;
  while (ancestor && ancestor !== document.body && !(ancestor.offsetWidth && ancestor.offsetHeight)) {
    ancestor = ancestor.parentElement;
  }
  return ancestor;
}

function stopClick(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** The release of a mouse is followed at once by a click on whatever lies under both ends of the drag, if anything does. */
function dropNextClick(): void {
  const letGo = () => window.removeEventListener('click', stopClick, true);
  window.addEventListener('click', stopClick, true);
  // A busy page may be late with the timer.
  window.addEventListener('mousedown', letGo, { capture: true, once: true });
  setTimeout(letGo);
}

/**
 * Lets an element be dragged by mouse or finger. The end of a drag clicks nothing. Fires `down`, `dragstart`, then `predrag` and `drag` with
 * each move, and `dragend`.
 */
export class Draggable extends FacadeEvented {
  /** The one whose press is under way; no other in the page starts meanwhile. */
  static _dragging: Draggable | false = false;

  options: DraggableOptions;
  _element: HTMLElement;
  _dragStartTarget: HTMLElement;
  _preventOutline: boolean;
  _enabled = false;
  /** Whether the current or last press went past the tolerance. */
  _moved = false;
  /** Whether the press that is under way did. */
  _moving = false;
  _startPoint = new PointTSR(0, 0);
  _startPos = new PointTSR(0, 0);
  _newPos = new PointTSR(0, 0);
  _parentScale = { x: 1, y: 1 };
  _lastEvent?: PressEvent;
  _lastTarget?: Element | null;
  private userSelectBefore = '';

  constructor(
    element: HTMLElement,
    dragStartTarget?: HTMLElement | null,
    preventOutline = false,
    options?: Partial<DraggableOptions> | null,
  ) {
    super();
    this._element = element;
    this._dragStartTarget = dragStartTarget ?? element;
    this._preventOutline = preventOutline;
    this.options = { clickTolerance: 3, ...options };
  }

  enable(): this {
    if (!this._enabled) {
      DomEvent.on(this._dragStartTarget, 'touchstart mousedown', this._onDown, this);
      this._enabled = true;
    }
    return this;
  }

  disable(): this {
    if (this._enabled) {
      if (Draggable._dragging === this) this.finishDrag(true);
      DomEvent.off(this._dragStartTarget, 'touchstart mousedown', this._onDown, this);
      this._enabled = false;
      this._moved = false;
    }
    return this;
  }

  /** `noInertia` tells the listeners that the user did not end the drag. */
  finishDrag(noInertia = false): void {
    document.body.classList.remove('tessera-dragging');
    this._lastTarget?.classList.remove('tessera-drag-target');
    this._lastTarget = null;
    DomEvent.off(document, 'mousemove touchmove', this._onMove, this);
    DomEvent.off(document, 'mouseup touchend touchcancel', this._onUp, this);
    DomEvent.off(window, 'dragstart', DomEvent.preventDefault);
    setUserSelect(this.userSelectBefore);

    const hasDragged = this._moving;
    this._moving = false;
    Draggable._dragging = false;
    if (hasDragged) {
      this.fire('dragend', { noInertia, distance: this._newPos.distanceTo(this._startPos) });
    }
  }

  _onDown(event: PressEvent): void {
    if (!this._enabled) return;
    this._moved = false;
    if (hasClass(this._element, 'tessera-zoom-anim')) return;
    const touches = getTouches(event);
    if (touches && touches.length !== 1) {
      if (Draggable._dragging === this) this.finishDrag();
      return;
    }
    if (Draggable._dragging || event.shiftKey || (!touches && (event as MouseEvent).button !== 0)) return;
    const ancestor = findSizedAncestor(this._element);
    if (!ancestor) return;

    Draggable._dragging = this;
    if (this._preventOutline) preventOutline(this._element);
    DomEvent.on(window, 'dragstart', DomEvent.preventDefault);
    this.userSelectBefore = setUserSelect('none');
    // The map would pan along otherwise.
    DomEvent.stopPropagation(event);
    if (this._moving) return;

    this.fire('down');
    const box = ancestor.getBoundingClientRect();
    this._startPoint = getPointerPosition(event);
    this._startPos = DomUtil.getPosition(this._element);
    this._parentScale = {
      x: box.width / ancestor.offsetWidth || 1,
      y: box.height / ancestor.offsetHeight || 1,
    };
    DomEvent.on(document, touches ? 'touchmove' : 'mousemove', this._onMove, this);
    DomEvent.on(document, touches ? 'touchend touchcancel' : 'mouseup', this._onUp, this);
  }

  _onMove(event: PressEvent): void {
    if (!this._enabled) return;
    const touches = getTouches(event);
    if (touches && touches.length > 1) return;
    const offset = getPointerPosition(event).subtract(this._startPoint);
    const travel = Math.abs(offset.x) + Math.abs(offset.y);
    // Once it moves, the element also follows the pointer back to where the press began.
    if (!this._moving && (!travel || travel < this.options.clickTolerance)) return;
    DomEvent.preventDefault(event);

    if (!this._moving) {
      this.fire('dragstart');
      if (!this._enabled) return;
      this._moved = this._moving = true;
      document.body.classList.add('tessera-dragging');
      this._lastTarget = event.target as Element;
      this._lastTarget.classList.add('tessera-drag-target');
    }
    this._newPos = this._startPos.add([offset.x / this._parentScale.x, offset.y / this._parentScale.y]);
    this._lastEvent = event;
    this._updatePosition(event);
  }

  _onUp(event: PressEvent): void {
    if (!this._enabled) return;
    if (this._moving && getTouches(event)) DomEvent.preventDefault(event);
    else if (this._moving) dropNextClick();
    this.finishDrag();
  }

  private _updatePosition(originalEvent: PressEvent): void {
    this.fire('predrag', { originalEvent });
    DomUtil.setPosition(this._element, this._newPos);
    this.fire('drag', { originalEvent });
  }
}
