import { broadcast } from '../../foundation/events/broadcast';
import { Drag, type DragEvent } from './Drag';
import type { PluginName } from '../plugins';
import { markCoveredMap } from './markCoveredMap';
import { Swipe } from './Swipe';

export interface BottomSlideOptions {
  /** The handle by which the sheet is dragged. */
  el: HTMLElement;
  pluginEl: HTMLElement;
  pluginName: PluginName;
  /** A pull down closes the sheet at once, without the stop half-way. */
  closeOnSwipeDown?: boolean;
  /** The content that scrolls. */
  scrollEl?: HTMLElement | null;
}

const shortestDragPx = 30;
const shortestSwipePx = 80;
const scrollWithHeaderPx = 20;

/** Makes a plugin's window on phones a sheet that follows the finger, stops half-way and closes. */
export class BottomSlide extends Drag {
  startY = 0;
  transformedY = 0;
  throttledY = 0;
  /** The last step of the finger; downwards is positive. */
  difference = 0;
  swipeHandler: Swipe | undefined;
  private readonly sheet: BottomSlideOptions;
  private readonly cleanUps: (() => void)[] = [];

  constructor(sheet: BottomSlideOptions) {
    super({ el: sheet.el, preventDefault: false, passiveListener: false });
    this.sheet = sheet;
    const scrollEl = sheet.scrollEl ?? sheet.pluginEl.querySelector<HTMLElement>('.plugin__content');
    if (!scrollEl) return;
    this.showHeaderWhileScrolled(scrollEl);
    if (sheet.closeOnSwipeDown) this.closeOnSwipe(scrollEl);
    broadcast.on('rqstHalfOpen', this.onHalfOpenRequest);
    this.cleanUps.push(() => broadcast.off('rqstHalfOpen', this.onHalfOpenRequest));
  }

  release(): void {
    this.destroy();
    for (const cleanUp of this.cleanUps.splice(0)) cleanUp();
  }

  /** Without a state it changes to the other one. */
  setHalfOpen(state?: boolean, emit = true): void {
    const isHalfOpen = this.sheet.pluginEl.classList.toggle('open-half', state);
    markCoveredMap();
    if (emit) broadcast.emit('pluginHalfOpened', this.sheet.pluginName, isHalfOpen);
  }

  updatePosition(y: number): void {
    this.sheet.pluginEl.style.transform = `translateY(${Math.floor(y)}px)`;
  }

  protected override startDrag(event: DragEvent): void {
    super.startDrag(event);
    const { pluginEl } = this.sheet;
    const { transform } = getComputedStyle(pluginEl);
    this.startY = transform === 'none' ? 0 : new DOMMatrix(transform).m42;
    this.transformedY = this.throttledY = this.startY;
    this.difference = 0;
    pluginEl.style.transition = 'none';
  }

  protected override moveDrag(_x: number, y: number, event: DragEvent): void {
    // The handle lies in the sheet, so its own offset is no part of the way.
    this.transformedY = this.startY + y - this.offsetY;
    this.updatePosition(Math.max(0, this.transformedY));
    if (Math.abs(this.throttledY - this.transformedY) > shortestDragPx) {
      this.difference = this.transformedY - this.throttledY;
      this.throttledY = this.transformedY;
    }
    if (event.cancelable) event.preventDefault();
  }

  protected override endDrag(event: DragEvent): void {
    super.endDrag(event);
    const { closeOnSwipeDown, pluginEl, pluginName } = this.sheet;
    // The style sheet places the sheet again, with its motion.
    pluginEl.style.transition = '';
    pluginEl.style.transform = '';
    // The system took the finger away: nobody let go.
    if (event.type === 'touchcancel') return;
    if (Math.abs(this.transformedY - this.startY) <= shortestDragPx) return;
    if (this.difference <= 0) this.setHalfOpen(false);
    else if (closeOnSwipeDown || pluginEl.classList.contains('open-half'))
      broadcast.emit('rqstClose', pluginName);
    else this.setHalfOpen(true);
  }

  private readonly onHalfOpenRequest = (plugin: PluginName, state?: boolean, emit?: boolean) => {
    if (plugin === this.sheet.pluginName) this.setHalfOpen(state, emit);
  };

  private showHeaderWhileScrolled(scrollEl: HTMLElement): void {
    const onScroll = () =>
      this.sheet.pluginEl.classList.toggle('show-header', scrollEl.scrollTop > scrollWithHeaderPx);
    scrollEl.addEventListener('scroll', onScroll, { passive: true });
    this.cleanUps.push(() => scrollEl.removeEventListener('scroll', onScroll));
  }

  private closeOnSwipe(scrollEl: HTMLElement): void {
    let startedAtTop = false;
    this.swipeHandler = new Swipe({
      el: this.sheet.pluginEl,
      threshold: shortestSwipePx,
      onswipestart: () => (startedAtTop = scrollEl.scrollTop <= 0),
      onswipe: (direction) => {
        if (direction === 'down' && startedAtTop) broadcast.emit('rqstClose', this.sheet.pluginName);
      },
    });
  }
}
