/*
 * Puts the globe's canvas on the page, keeps its pixels in step with its size, and turns browser
 * events into calls on the gestures and the control. Pointer events pass through `GlobeGestures`,
 * while keys go straight to `GlobeControl`. Positions are page pixels from the canvas's upper left
 * corner; only the drawing buffer counts in device pixels. `init` starts the listening and
 * `release` ends it, including the listeners on the window.
 */
import { EventManager, trans } from '@kovraCore';
import { prefersStillness } from '../engine/switches';
import type { GlobeControl, ScreenPoint } from './GlobeControl';
import { GlobeGestures, type PointerInput } from './GlobeGestures';

export interface CanvasListener {
  onPrimaryAction(point: ScreenPoint): void;
  /** The canvas may have another size, and is empty then. */
  onResize(): void;
  onContextLost(): void;
}

const keyStep = 60;
/**
 * Offsets in page pixels, as if the globe were dragged: the left arrow pulls it to the right,
 * which brings what lies to the left into view.
 */
const arrows: Record<string, ScreenPoint | undefined> = {
  ArrowLeft: [keyStep, 0],
  ArrowRight: [-keyStep, 0],
  ArrowUp: [0, keyStep],
  ArrowDown: [0, -keyStep],
};

/**
 * Limits the pixels to draw. A screen with ratio 3 gets 2, so 390 by 844 becomes 780 by 1688; a
 * side above 4096 gets 1.5 at most.
 */
const getPixelRatio = (longerSide: number) => Math.min(devicePixelRatio || 1, longerSide > 4096 ? 1.5 : 2);

/** The globe's canvas: its size, and the input on it. */
export class CanvasWrapper {
  readonly canvas = document.createElement('canvas');
  private readonly events = new EventManager();
  private readonly gestures: GlobeGestures;
  private readonly sizeObserver = new ResizeObserver(() => this.resize());

  constructor(
    private readonly control: GlobeControl,
    private readonly listener: CanvasListener,
  ) {
    this.gestures = new GlobeGestures(control, (point) => listener.onPrimaryAction(point));
  }

  init(container: HTMLElement): void {
    const { canvas } = this;
    Object.assign(canvas, { id: 'globeCanvas', tabIndex: 0 });
    canvas.setAttribute('role', 'application');
    canvas.setAttribute('aria-label', trans.t.GLOBE);
    container.append(canvas);
    // The canvas has a size only once it is in the page, and the observer reports later. This call
    // gives the control and the buffer their size before `init` returns.
    this.resize();
    this.sizeObserver.observe(canvas);
    this.listen();
  }

  release(): void {
    this.events.removeListeners();
    // Comes before the canvas is removed, since the removal would count as a change of size to
    // zero.
    this.sizeObserver.disconnect();
    this.gestures.release();
    this.canvas.remove();
  }

  private resize(): void {
    const { canvas } = this;
    const { clientWidth, clientHeight } = canvas;
    const ratio = getPixelRatio(Math.max(clientWidth, clientHeight));
    const [width, height] = [Math.round(clientWidth * ratio), Math.round(clientHeight * ratio)];
    this.control.onCanvasChanged(clientWidth, clientHeight, ratio);
    // A hidden canvas has no size. The control has been told, but the buffer keeps its last pixels
    // and no frame is asked for.
    if (!width || !height) return;
    // A page that is zoomed has fewer layout pixels, but as many of the device.
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    // Called also when the buffer kept its size, because the control may have got other page
    // pixels or another ratio.
    this.listener.onResize();
  }

  private listen(): void {
    const { canvas, events, gestures } = this;
    // Remembers the last pointer for `dblclick`, whose event needn't tell it. Fingers have their
    // double tap in the gestures, and would otherwise zoom twice.
    let isMouse = true;
    const onPointer = (
      type: `pointer${'down' | 'move' | 'up' | 'cancel'}`,
      act: (input: PointerInput) => void,
    ) =>
      events.addDOMListener(canvas, type, (event) => {
        const { pointerId: id, pointerType, timeStamp: ts, shiftKey } = event;
        const [x, y] = this.getPoint(event);
        isMouse = pointerType === 'mouse';
        act({ id, isMouse, x, y, ts, shiftKey });
        // Comes after `act`, which may begin or end the drag.
        canvas.classList.toggle('grabbing', gestures.isDragging);
      });

    onPointer('pointerdown', (input) => {
      // A drag goes on over the controls.
      canvas.setPointerCapture(input.id);
      gestures.down(input);
    });
    onPointer('pointermove', (input) => gestures.move(input));
    onPointer('pointerup', (input) => {
      gestures.up(input);
      // Letting go can set the globe spinning, so the stop has to follow `up`. The preference is
      // asked for at each release.
      if (prefersStillness()) this.control.stopMoving();
    });
    onPointer('pointercancel', () => gestures.cancel());
    events.addDOMListener(canvas, 'dblclick', (event) => {
      const [x, y] = this.getPoint(event);
      if (isMouse) gestures.doubleClick({ x, y, shiftKey: event.shiftKey });
    });
    events.addDOMListener(canvas, 'wheel', (event) => {
      // Otherwise the browser would scroll or zoom the page as well.
      event.preventDefault();
      gestures.wheel(this.getPoint(event), event.deltaY);
    });
    events.addDOMListener(canvas, 'contextmenu', (event) => event.preventDefault());
    events.addDOMListener(canvas, 'keydown', (event) => this.onKey(event));
    events.addDOMListener(canvas, 'webglcontextlost', () => this.listener.onContextLost());
    // The release may happen in another window and never arrive here, which would leave the drag
    // hanging.
    events.addDOMListener(window, 'blur', () => gestures.cancel());
    // Another screen may have another pixel ratio for the same size.
    events.addDOMListener(window, 'resize', () => this.resize());
  }

  private onKey(event: KeyboardEvent): void {
    const { control } = this;
    const { key } = event;
    const arrow = arrows[key];
    // Combinations such as Ctrl and plus belong to the browser, which zooms the page with them.
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    if (arrow) control.updateRotAndTilt(...control.getDeltaLonLat(...arrow, true));
    else if (key === '+' || key === '=') control.updateScale(2);
    else if (key === '-') control.updateScale(0.5);
    else if (key === 'Enter') this.listener.onPrimaryAction([control.width / 2, control.height / 2]);
    else return;
    event.preventDefault();
  }

  private getPoint({ clientX, clientY }: MouseEvent): ScreenPoint {
    // Measured for each event, as the canvas may have moved on the page. With its left edge at
    // 100, a `clientX` of 250 gives 150.
    const { left, top } = this.canvas.getBoundingClientRect();
    return [clientX - left, clientY - top];
  }
}
