/*
 * Pointers are kept by id from `down` through `move` to `up`, and a move or lift with an unknown
 * id changes nothing. In between, two flags decide whether the motion turns the globe or may still
 * become a tap. A single click or tap is held back by a timer before it reaches `onPrimaryAction`,
 * since a second one zooms instead. Double taps are recognised here, while a mouse's double click
 * has to be reported through `doubleClick`.
 */
import { clamp } from '@kovraPageFree';
import type { GlobeControl, ScreenPoint } from './GlobeControl';

/** What happened to a mouse or a finger, in layout pixels of the canvas. */
export interface PointerInput {
  id: number;
  isMouse: boolean;
  x: number;
  y: number;
  ts: number;
  shiftKey?: boolean;
}

interface HeldPointer {
  start: PointerInput;
  last: PointerInput;
  /** All of its way, there and back. */
  travel: number;
}

const clickReach = 5;
const clickDelayMs = 350;
const tapTravel = 20;
const longestTapMs = 500;
const tapDelayMs = 400;
const doubleTapReachSquared = 2000;
const leastPinchDistance = 10;

const getDistance = (a: PointerInput, b: PointerInput) => Math.hypot(a.x - b.x, a.y - b.y);

/** Turns drags, pinches, the wheel, clicks and taps into moves of the globe. */
export class GlobeGestures {
  private readonly held = new Map<number, HeldPointer>();
  /** One finger, which has not gone far. */
  private mayBeTap = false;
  private isPanning = false;
  /** A click or tap waits to see whether a second one follows. */
  private waiting: { timer: ReturnType<typeof setTimeout>; input: PointerInput } | null = null;

  constructor(
    private readonly control: GlobeControl,
    private readonly onPrimaryAction: (point: ScreenPoint) => void,
  ) {}

  get isDragging(): boolean {
    // `isPanning` stays set after the last pointer is lifted, so the held ones must be counted
    // too.
    return this.isPanning && this.held.size > 0;
  }

  down(input: PointerInput): void {
    this.control.stopMoving();
    this.held.set(input.id, { start: input, last: input, travel: 0 });
    this.mayBeTap = !input.isMouse && this.held.size === 1;
    this.isPanning = this.held.size === 2;
  }

  move(input: PointerInput): void {
    const pointer = this.held.get(input.id);
    if (!pointer) return;
    const { last, start } = pointer;
    pointer.travel += Math.abs(input.x - last.x) + Math.abs(input.y - last.y);
    pointer.last = input;
    if (input.isMouse) {
      this.isPanning = true;
      this.pan(last, input);
    } else if (this.mayBeTap) {
      if (pointer.travel <= tapTravel) return;
      this.mayBeTap = false;
      this.isPanning = true;
      // Panning from the start makes up for the motion held back so far: after steps of 12 and 12
      // pixels to the right, the globe turns by all 24.
      this.pan(start, input);
    } else if (this.isPanning) {
      this.pan(last, input);
      this.pinch(last, input);
    }
  }

  up(input: PointerInput): void {
    const start = this.held.get(input.id)?.start;
    this.held.delete(input.id);
    if (!start || this.held.size) return;
    if (this.isPanning) this.control.activeMoveEnd(input.ts);
    if (input.isMouse) {
      const isClick = Math.abs(input.x - start.x) < clickReach && Math.abs(input.y - start.y) < clickReach;
      // `activeMoveEnd` may just have started a spin from a tiny motion, which a click must not
      // leave behind.
      if (isClick) this.control.stopMoving();
      // The second click of a pair starts no new wait; `doubleClick` then ends the first one's.
      if (isClick && !this.waiting) this.waitForSecond(input, clickDelayMs);
    } else if (this.mayBeTap && input.ts - start.ts < longestTapMs) {
      this.tap(input);
    }
  }

  /** Lets go of everything that is held. */
  cancel(): void {
    this.held.clear();
  }

  doubleClick({ x, y, shiftKey }: Pick<PointerInput, 'x' | 'y' | 'shiftKey'>): void {
    this.stopWaiting();
    this.control.updateScale(shiftKey ? 0.5 : 2, [x, y]);
  }

  wheel(point: ScreenPoint, deltaY: number): void {
    // A `deltaY` of 100 gives the factor 0.92 and −100 gives 1.08; the clamp keeps each step
    // between 1.2 and 16 percent, and 0 changes nothing.
    this.control.updateScale(1 - 0.0008 * Math.sign(deltaY) * clamp(Math.abs(deltaY), 15, 200), point);
  }

  release(): void {
    this.cancel();
    this.stopWaiting();
  }

  /** Each of two fingers does half of the way. */
  private pan(from: PointerInput, to: PointerInput): void {
    const { control, held } = this;
    const delta = control.getDeltaLonLat(
      (to.x - from.x) / held.size,
      (to.y - from.y) / held.size,
      to.isMouse,
    );
    // At least 1 ms, because `activeMoveEnd` divides by this time and two events may bear the same
    // one.
    control.updateRotAndTilt(...delta, to.ts, clamp(to.ts - from.ts, 1, 500));
  }

  private pinch(from: PointerInput, to: PointerInput): void {
    const other = [...this.held.values()].find(({ last }) => last.id !== to.id)?.last;
    // Fingers almost touching would make the quotient below jump, or divide by zero.
    if (!other || getDistance(from, other) <= leastPinchDistance) return;
    const middle = [(to.x + other.x) / 2, (to.y + other.y) / 2] as const;
    this.control.updateScale(getDistance(to, other) / getDistance(from, other), middle);
  }

  private tap(input: PointerInput): void {
    const first = this.waiting?.input;
    this.stopWaiting();
    if (!first) this.waitForSecond(input, tapDelayMs);
    else if (getDistance(first, input) ** 2 < doubleTapReachSquared) this.doubleClick(input);
  }

  private waitForSecond(input: PointerInput, delayMs: number): void {
    const point = [input.x, input.y] as const;
    // Kept as a direction on the globe, so that the action hits the spot that was clicked; beside
    // the globe it is null and the screen point serves.
    const direction = this.control.screenCoordsToGlobe(point);
    const timer = setTimeout(() => {
      this.waiting = null;
      // The globe may have been turned or zoomed since.
      const [x, y] = direction ? this.control.globeCoordsToScreen(direction) : point;
      this.onPrimaryAction([x, y]);
    }, delayMs);
    this.waiting = { timer, input };
  }

  private stopWaiting(): void {
    clearTimeout(this.waiting?.timer);
    this.waiting = null;
  }
}
