import { addClosable, callOffFor, closingMark } from '../../foundation/page/closables';
import { fillAfter, isAfterTap, onceWindowMoves, painted } from '../../foundation/utils/opening';
import { nameElement, translateDocument } from '../../foundation/texts/trans';
import { $ } from '../../foundation/utils';
import { keepTabInside } from './keepTabInside';
import { markCoveredMap } from './markCoveredMap';

const openingDelayMs = 50;
/** How long a window stays in the page after it was closed, for its motion. */
const closingDelayMs = 500;
const defaultAttachPoint = '[data-plugin="plugins"]';

/** A press on a banner is an answer to it, and closes nothing else. */
const isOnMessage = ({ target }: Event): boolean =>
  target instanceof Element && target.closest('.top-message') !== null;

export interface CloseOptions {
  disableClosingAnimation?: boolean;
  /** Another window moves in over it: until that one is there it stays where it is, out of reach. */
  isBeingCovered?: boolean;
  /** The press that closed it; it goes no further. */
  ev?: Event;
}

export interface WindowOptions {
  ident: string;
  /** Selector of the element that the window is appended to. */
  attachPoint?: string;
  /** That element itself. */
  domEl?: HTMLElement;
  /** Set on the page's body while the window is open. */
  bodyClass?: string;
  className?: string;
  /** Markup of the content; what comes from outside is escaped first. Without it there is no element. */
  html?: string;
  htmlID?: string;
  /** Key presses inside the window stay there. */
  keyboard?: boolean;
  /** Also from outside when it was opened last. What keeps its keys does unless told otherwise. */
  closesOnEscape?: boolean;
  /** It stands in front of all else: Escape closes it before other windows, wherever the focus is but for fields. */
  isPopup?: boolean;
  /** So does by default what stands in front of all else. */
  closesOnBack?: boolean;
  /** Escape closes it only from inside: a key that slipped on the map must not cost what was made there. */
  holdsWork?: boolean;
  /** A press anywhere, or anywhere outside the window, closes it. */
  closeOnClick?: boolean | 'outside';
  /** Closes itself after this many ms. */
  timeout?: number;
  hideClosingX?: boolean;
  onopen?: () => void;
  onclose?: (options: CloseOptions) => void;
  onclosed?: () => void;
  /** In place of taking the element out of the page. */
  unmount?: () => void;
}

const openWindows = new Set<Window>();

/** A container on the screen that opens and closes with a motion: every plugin's, and every message's. */
export class Window {
  static readonly iAm = 'window';

  readonly ident: string;
  isOpen = false;
  node: HTMLElement | null = null;
  private readonly options: WindowOptions;
  private closingTimer: ReturnType<typeof setTimeout> | undefined;
  private timeoutTimer: ReturnType<typeof setTimeout> | undefined;
  private endClosable: (() => void) | undefined;
  /** What led here by keys, the last first: a menu's entry goes with the menu. */
  private focusedBefore: HTMLElement[] = [];
  /** Null once the focus or a press was elsewhere. */
  private lastFocused: HTMLElement | null = null;

  constructor(options: WindowOptions) {
    this.options = options;
    this.ident = options.ident;
  }

  open({ disableOpeningAnimation = false } = {}): this {
    clearTimeout(this.closingTimer);
    clearTimeout(this.timeoutTimer);
    if (this.isOpen) {
      this.takeFocus();
      return this;
    }
    this.mount();
    if (this.node) this.node.inert = false;
    this.node?.removeAttribute(closingMark);
    document.body.classList.add(this.bodyClass);
    this.addHooks();
    this.takeFocus();
    this.isOpen = true;
    openWindows.add(this);
    const { closeOnClick, isPopup, closesOnBack = closeOnClick || isPopup, timeout, onopen } = this.options;
    if (closesOnBack) {
      const close = () => this.close();
      this.endClosable = addClosable({ node: this.node, close, ignoresKeys: !closeOnClick });
    }
    if (disableOpeningAnimation) {
      this.node?.classList.add('no-animation', 'open');
      markCoveredMap();
      this.allowAnimationSoon();
    } else {
      const moving = new Promise((begun) => {
        setTimeout(() => {
          if (this.isOpen) this.node?.classList.add('open');
          markCoveredMap();
          begun(painted());
        }, openingDelayMs);
      });
      if (isAfterTap()) fillAfter(moving);
    }
    if (timeout) this.timeoutTimer = setTimeout(() => this.close(), timeout);
    onopen?.();
    return this;
  }

  close(options: CloseOptions = {}): void {
    // Also the second press of two: a busy page hears both when the first has closed it, but not yet moved it.
    if (!this.options.closeOnClick) options.ev?.stopPropagation();
    if (!this.isOpen) return;
    this.isOpen = false;
    openWindows.delete(this);
    this.endClosable?.();
    if (this.node) callOffFor(this.node);
    this.node?.setAttribute(closingMark, '');
    document.body.classList.remove(this.bodyClass);
    clearTimeout(this.timeoutTimer);
    if (options.disableClosingAnimation) this.node?.classList.add('no-animation');
    if (options.isBeingCovered && this.node) this.node.inert = true;
    else this.node?.classList.remove('open');
    markCoveredMap();
    this.giveFocusBack();
    this.options.onclose?.(options);
    if (options.disableClosingAnimation) {
      this.leave();
      this.allowAnimationSoon();
    } else {
      const leaveLater = () => {
        clearTimeout(this.closingTimer);
        if (!this.isOpen) this.closingTimer = setTimeout(() => this.leave(), closingDelayMs);
      };
      if (options.isBeingCovered) onceWindowMoves(leaveLater);
      else leaveLater();
    }
    this.removeHooks();
  }

  mount(): void {
    if (this.node || this.options.html === undefined) return;
    translateDocument(this.createNode());
  }

  unmount(): void {
    this.node?.remove();
    this.node = null;
  }

  createNode(content = this.options.html ?? ''): HTMLElement {
    const { attachPoint = defaultAttachPoint, className, domEl, hideClosingX, htmlID } = this.options;
    const parent = domEl ?? document.querySelector(attachPoint);
    if (!parent) {
      throw new Error(`Cannot create node for Window ${this.ident}, target element does not exist.`);
    }
    const node = document.createElement('div');
    node.id = htmlID ?? `window-${this.ident}`;
    if (className) node.className = className;
    node.innerHTML = content;
    if (!hideClosingX) node.append(this.createClosingCross());
    parent.append(node);
    this.node = node;
    return node;
  }

  private get bodyClass(): string {
    return this.options.bodyClass ?? `onwindow-${this.ident}`;
  }

  private createClosingCross(): HTMLElement {
    const cross = document.createElement('button');
    cross.type = 'button';
    cross.className = 'closing-x';
    nameElement(cross, 'CLOSE');
    cross.addEventListener('click', (ev) => this.close({ ev }));
    return cross;
  }

  private leave(): void {
    this.options.onclosed?.();
    if (this.options.unmount) this.options.unmount();
    else this.unmount();
    markCoveredMap();
  }

  private allowAnimationSoon(): void {
    setTimeout(() => this.node?.classList.remove('no-animation'), openingDelayMs);
  }

  private readonly onPress = (ev: Event) => {
    if (isOnMessage(ev)) return;
    const isInside = this.node?.contains(ev.target as Node | null) ?? false;
    if (this.options.closeOnClick !== 'outside' || !isInside) this.close({ ev });
  };

  /** A question that wants an answer shows no cross. */
  private get hasCross(): boolean {
    return Boolean(this.node?.querySelector<HTMLElement>(':scope > .closing-x')?.offsetParent);
  }

  private get closesOnEscape(): boolean {
    return this.options.closesOnEscape ?? Boolean(this.options.keyboard);
  }

  private readonly onKey = (event: KeyboardEvent) => {
    const isEscape = event.key === 'Escape' && this.closesOnEscape;
    if (this.options.keyboard || isEscape) event.stopPropagation();
    if (isEscape && !event.defaultPrevented && this.hasCross) this.close();
    keepTabInside(event, this.node!);
  };

  private readonly noteFocus = ({ type, target }: Event) => {
    const isInside = type === 'focusin' && this.node?.contains(target as Node);
    this.lastFocused = isInside ? (target as HTMLElement) : null;
  };

  /** What has the focus can be removed, hidden or disabled by its own work. The next keys are still the window's. */
  private hasLostFocus({ target }: KeyboardEvent): boolean {
    const { lastFocused } = this;
    if (!lastFocused || target !== document.body) return false;
    return !lastFocused.getClientRects().length || lastFocused.matches(':disabled');
  }

  /** Of the open windows one gets a key that was pressed outside them. */
  private isForThis(event: KeyboardEvent): boolean {
    const target = event.target as Element;
    const windows = [...openWindows].filter(({ closesOnEscape }) => closesOnEscape);
    const lost = windows.find((window) => window.options.keyboard && window.hasLostFocus(event));
    if (event.key !== 'Escape') return lost === this;
    if (target.matches('input, textarea, select')) return false;
    const closable = windows.filter(({ hasCross }) => hasCross);
    const popup = closable.findLast(({ options }) => options.isPopup);
    if (popup ?? lost) return (popup ?? lost) === this && !this.node?.contains(target);
    if (windows.some(({ node }) => node?.contains(target))) return false;
    // The mouse leaves the focus where it was: the key is meant for what it has opened last.
    return closable.findLast(({ options }) => !options.holdsWork) === this;
  }

  private readonly onStrayKey = (event: KeyboardEvent) => {
    const { node } = this;
    if (!node || !this.isForThis(event)) return;
    event.stopImmediatePropagation();
    // Tab finds its way on from where the focus was.
    if (event.key !== 'Escape') return;
    if (this.hasLostFocus(event)) {
      node.tabIndex = -1;
      node.focus({ preventScroll: true });
    }
    node.dispatchEvent(new KeyboardEvent('keydown', event));
  };

  /** Whoever moves by keys goes on in the window; who types or taps is left alone. */
  private takeFocus(): void {
    const focused = document.activeElement as HTMLElement | null;
    const isByKeys = focused?.matches(':focus-visible:not(input, textarea, select)');
    if (!this.node || !isByKeys || this.node.contains(focused)) return;
    const opener = [...openWindows].find(({ node }) => node?.contains(focused));
    this.focusedBefore = [focused!, ...(opener?.focusedBefore ?? [])];
    if (!this.options.keyboard) return;
    this.takeNameOfHeading(this.node);
    this.node.tabIndex = -1;
    this.node.focus({ preventScroll: true });
  }

  /** So that screen readers say where the focus has gone. A screen's own name gives way to its main heading only. */
  private takeNameOfHeading(node: HTMLElement): void {
    const heading = node.querySelector(node.hasAttribute('aria-label') ? 'h1' : 'h1, h2');
    if (!heading) return;
    heading.id ||= `${node.id}-heading`;
    node.setAttribute('role', 'group');
    node.setAttribute('aria-labelledby', heading.id);
  }

  /** Only when body and window have lost their classes: what led here may have been hidden by them. */
  private giveFocusBack(): void {
    const focused = document.activeElement;
    if (this.node?.contains(focused)) {
      const opener = this.focusedBefore.find(({ isConnected }) => isConnected);
      // Behind a screen that the page's address opened there is only the map.
      const next = opener ?? (focused!.matches(':focus-visible') ? $('#tessera-map canvas') : null);
      next?.focus({ preventScroll: true });
    }
    this.focusedBefore = [];
  }

  private addHooks(): void {
    if (this.options.closeOnClick) {
      document.addEventListener('mousedown', this.onPress, true);
      document.addEventListener('touchstart', this.onPress, true);
    }
    if (!this.options.keyboard && !this.closesOnEscape) return;
    this.node?.addEventListener('keydown', this.onKey);
    document.addEventListener('focusin', this.noteFocus, true);
    document.addEventListener('pointerdown', this.noteFocus, true);
    document.addEventListener('keydown', this.onStrayKey, true);
  }

  private removeHooks(): void {
    this.lastFocused = null;
    document.removeEventListener('mousedown', this.onPress, true);
    document.removeEventListener('touchstart', this.onPress, true);
    this.node?.removeEventListener('keydown', this.onKey);
    document.removeEventListener('focusin', this.noteFocus, true);
    document.removeEventListener('pointerdown', this.noteFocus, true);
    document.removeEventListener('keydown', this.onStrayKey, true);
  }
}
