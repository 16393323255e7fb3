import { broadcast } from '../../foundation/events/broadcast';
import { logError } from '../../foundation/network/errors';
import { seoString } from '../../foundation/texts/format';
import { logPage } from '../../foundation/reports/log';
import { isMobile, isMobileOrTablet } from '../../foundation/page/rootScope';
import * as singleclick from '../../foundation/events/singleclick';
import { store } from '../../foundation/settings/store';
import { nameElement, t } from '../../foundation/texts/trans';
import { getUserId } from '../../foundation/user/userState';
import { getRefs, normalizeLatLon } from '../../foundation/utils';
import { BottomSlide } from '../windows/BottomSlide';
import { followSwipeRight } from '../windows/followSwipeRight';
import * as location from '../address/location';
import { applyOptions, Plugin, type OpenOptions, type PluginOptions } from './Plugin';
import type { OpenParams } from '../pluginModules';
import { Swipe } from '../windows/Swipe';
import { Window, type CloseOptions } from '../windows/Window';
import { isMapDue } from '../leftScreens';
import { followClosing } from '../wayBack';

export type RouteGroups = Record<string, string | undefined>;
export type RouteQuery = Record<string, string>;

export interface WindowPluginOptions extends PluginOptions {
  attachPoint?: string;
  className?: string;
  noHeader?: boolean;
  /** Key of a text, or the text itself. */
  title?: string;
  /** A sheet that the finger drags, on phones. */
  addMobileSlider?: boolean;
  closeOnSwipeDown?: boolean;
  closesOnSwipeRight?: boolean;
  /** `/name/:required/:optional?`, or a regular expression with named groups. */
  router?: string | RegExp;
  /** The pattern that is written into the page's address; the route unless that is an expression. */
  path?: string;
  useSEOurl?: boolean;
  /** Android's back button leaves it open. */
  noCloseOnBackButton?: boolean;
  /** Key presses inside it stay there. */
  keyboard?: boolean;
  /** Does so by default with `keyboard`. */
  closesOnEscape?: boolean;
  /** It covers what opened it, so back and Escape close it before all else; what lies in the middle of the screen does. */
  isPopup?: boolean;
  closeOnClick?: boolean | 'outside';
  /** Takes the map's clicks while it is open. */
  singleclickPriority?: singleclick.SingleclickPriority;
  logUsage?: boolean;
  /** What the user makes in it is kept nowhere else: of those that lead to a screen, only the way home forgets it. */
  holdsWork?: boolean;
  /** Each place, or other subject, that it is opened for is a step of its own on the way back. */
  hasSubjects?: boolean;
  onRouteMatch?: WindowPlugin['onRouteMatch'];
  displayURLAndTitle?: WindowPlugin['displayURLAndTitle'];
  getPluginUrl?: WindowPlugin['getPluginUrl'];
  onopen?: WindowPlugin['onopen'];
  beforeLoad?: WindowPlugin['beforeLoad'];
}

const openedDelayMs = 50;
const swipeToClosePx = 100;

/** Leaves a value readable in the page's address, but for the characters that have a meaning there. */
const encodeSegment = (value: unknown) =>
  encodeURI(String(value)).replace(/[/?#]/g, (character) => encodeURIComponent(character));

/** The screens that cover the map of a phone. */
const coveringPhone = new Set<string>();

/** A plugin with a window of its own on the screen. */
export class WindowPlugin extends Plugin {
  window: Window | undefined;
  isMounted = false;
  cssInserted = false;
  readonly cssID: string;
  bottomSlide: BottomSlide | undefined;
  className = '';
  attachPoint: string | undefined;
  title: string | undefined;
  addMobileSlider = false;
  closeOnSwipeDown = false;
  closesOnSwipeRight = false;
  router: string | RegExp | undefined;
  path: string | undefined;
  useSEOurl = false;
  noCloseOnBackButton = false;
  keyboard = false;
  closesOnEscape: boolean | undefined;
  isPopup = false;
  closeOnClick: boolean | 'outside' = false;
  singleclickPriority: singleclick.SingleclickPriority | undefined;
  logUsage = true;
  holdsWork = false;
  hasSubjects = false;
  /** Of the latest open. */
  openParams: OpenParams | undefined;
  /** When it came up, in ms since the page was loaded. */
  openedAt = 0;
  /** Who was signed in at the latest open, if anybody. */
  openedBy = 0;
  /** The map has still to go to what the latest open asks for. */
  isMapDue = false;
  /** Closed before it was on the screen: an open that is under way ends there. */
  closingRequested = false;
  private opening: Promise<boolean> | undefined;
  /** Whoever taps one marker and then another, while the screen loads, wants the second. */
  private showLatest = () => false;
  private openedTimer: ReturnType<typeof setTimeout> | undefined;

  constructor({ noHeader, ...options }: WindowPluginOptions) {
    super(options);
    this.cssID = `plugin-css-${this.ident}`;
    if (typeof options.router === 'string') this.path = options.router;
    applyOptions(this, options);
    this.isPopup = options.isPopup ?? this.pane === 'center';
    if (noHeader) this.className += ' no-header';
  }

  get node(): HTMLElement | null {
    return this.window?.node ?? null;
  }

  /** Screens hide the map's controls, and what stands among them, while they lie over them. */
  private get isInSight(): boolean {
    return this.node !== null && getComputedStyle(this.node).visibility !== 'hidden';
  }

  /** Also while it still loads. */
  get closesOnBack(): boolean {
    const isChosen = Boolean(this.pane ?? (this.isPopup || this.closeOnClick));
    return isChosen && !this.neverClose && !this.noCloseOnBackButton;
  }

  override get isOpenOrOpening(): boolean {
    return this.isOpen || (this.opening !== undefined && !this.closingRequested);
  }

  /** Resolves with whether the window is shown. */
  override open(options: OpenOptions = {}): Promise<boolean> {
    const { params, makeRoom, qs } = options;
    this.openParams = params;
    this.openedBy = getUserId();
    this.isMapDue = isMapDue(this.ident);
    const openParams = this.beforeLoad(params);
    this.closingRequested = false;
    if (this.logUsage) logPage('plugin', this.ident);
    if (this.isOpen) {
      makeRoom?.();
      this.window?.open();
      this.onopen(openParams, qs);
      return Promise.resolve(true);
    }
    this.showLatest = () => this.show({ ...options, params: openParams });
    if (this.isLoaded) return Promise.resolve(this.showLatest());
    this.opening ??= this.load()
      .then(() => this.showLatest())
      .finally(() => (this.opening = undefined));
    return this.opening;
  }

  override close(options?: CloseOptions): void {
    if (this.isOpen) return this.window?.close(options);
    this.closingRequested = true;
    // The page may have kept its path for it while it loads.
    location.reset(this.ident);
    followClosing();
  }

  /**
   * What opens it again as the user leaves it, unsaved work included: for whoever comes back from the screen that takes its
   * place, and for the page, which a phone may load again at any moment. It is kept as JSON in the tab's own storage, so it
   * holds no functions or objects of a class, and never a password, code or token. Null when nobody should be led back to
   * it; a page that is loaded again then opens it as its address says.
   */
  getReturnParams(): OpenParams | null | undefined {
    return this.openParams;
  }

  /**
   * Comes right before the screen moves the map to what it was opened with, and yields whether it may: once for each open, and
   * not for a screen that is back after a reload, which leaves the map where its user had it. What the user chooses in the
   * screen moves the map without asking.
   */
  claimMap(): boolean {
    const { isMapDue } = this;
    this.isMapDue = false;
    return isMapDue;
  }

  beforeLoad(params?: OpenParams): OpenParams | undefined {
    return params;
  }

  onopen(params?: OpenParams, _qs?: unknown): void {
    if (isMobileOrTablet && this.disableMobilePicker) broadcast.emit('rqstClose', 'picker-mobile');
    this.displayURLAndTitle(params);
    this.callOnopen(this.plugin?.onopen, params);
  }

  ondestroy(): void {
    this.isOpen = false;
    clearTimeout(this.openedTimer);
    if (this.path) {
      location.reset(this.ident);
      // The sheet over it would go on with the address of what lies behind.
      broadcast.emit('rqstClose', 'share');
    }
    if (this.singleclickPriority) singleclick.release(this.clickReceiver, this.singleclickPriority);
    this.plugin?.ondestroy?.();
    followClosing();
  }

  /** Turns a route's groups and the address's query into the parameters of the open. */
  onRouteMatch(groups: RouteGroups, _query?: RouteQuery): OpenParams {
    return groups;
  }

  getPluginUrl(params: OpenParams = {}): string {
    if (!this.path) return '';
    return this.path.replace(/\/:(\w+)\??/g, (_, name: string) => {
      const value = params[name];
      if (value == null) return '';
      return `/${name === 'lat' || name === 'lon' ? normalizeLatLon(value as number) : encodeSegment(value)}`;
    });
  }

  displayURLAndTitle(params?: OpenParams): void {
    if (!this.path) return;
    const title = this.readTitle();
    location.setUrl(this.ident, params, this.useSEOurl && title ? seoString(title) : undefined);
    if (title) location.setTitle(title);
  }

  getCss(): string | undefined {
    return this.plugin?.__css;
  }

  createWindow(): Window {
    return new Window({
      ident: this.ident,
      bodyClass: `on${this.ident}`,
      htmlID: `plugin-${this.ident}`,
      className: this.className,
      attachPoint: this.attachPoint,
      keyboard: this.keyboard,
      closesOnEscape: this.closesOnEscape,
      isPopup: this.isPopup,
      closesOnBack: this.closesOnBack,
      holdsWork: this.holdsWork,
      closeOnClick: this.closeOnClick,
      html: '',
      onclose: () => this.ondestroy(),
      unmount: () => this.unmount(),
    });
  }

  mount(): void {
    if (!this.plugin) throw new Error(`Trying to mount, but plugin ${this.ident} not loaded`);
    this.mountCss();
    this.window!.mount();
    this.isMounted = true;
    this.onmounted();
  }

  mountCss(): void {
    const css = this.getCss();
    if (!css || this.cssInserted) return;
    const style = document.createElement('style');
    style.id = this.cssID;
    style.textContent = css;
    document.head.append(style);
    this.cssInserted = true;
  }

  onmounted(): void {
    const node = this.node!;
    if (this.title) {
      node.setAttribute('role', 'group');
      nameElement(node, this.title);
    }
    // A screen without content, one that is not built yet, must not cover the map.
    node.hidden = !this.hasContent;
    if (isMobile && this.addMobileSlider) {
      const handle = document.createElement('div');
      handle.className = 'sliding-x';
      node.append(handle);
      const { closeOnSwipeDown, ident: pluginName } = this;
      this.bottomSlide = new BottomSlide({ el: handle, pluginEl: node, pluginName, closeOnSwipeDown });
    }
    if (this.closesOnSwipeRight) {
      const onswipe = (direction: string) => direction === 'right' && this.close();
      new Swipe({ el: node, threshold: swipeToClosePx, onswipe });
      followSwipeRight(node);
    }
    if (isMobile && this.pane === 'fullscreen-mobile') coveringPhone.add(this.ident);
    store.set('suspendSoundAndHaptic', coveringPhone.size > 0);
    this.plugin?.onmount?.(node, getRefs(node).refs);
  }

  unmount(): void {
    this.window?.unmount();
    if (this.cssInserted) document.getElementById(this.cssID)?.remove();
    this.cssInserted = false;
    this.isMounted = false;
    this.bottomSlide?.release();
    this.bottomSlide = undefined;
    // Another one may have opened while this one was still moving out.
    coveringPhone.delete(this.ident);
    store.set('suspendSoundAndHaptic', coveringPhone.size > 0);
    broadcast.emit('pluginClosed', this.ident);
  }

  protected get hasContent(): boolean {
    return Boolean(this.plugin && Object.keys(this.plugin).length);
  }

  protected callOnopen(hook: ((params?: never) => void) | undefined, params?: OpenParams): void {
    try {
      hook?.(params as never);
    } catch (error) {
      console.error(`onopen method of plugin ${this.ident} failed:`, error);
    }
  }

  private readTitle(): string | undefined {
    return this.title && ((t as Record<string, string>)[this.title] ?? this.title);
  }

  private get clickReceiver(): singleclick.SingleclickReceiver {
    return this.ident as singleclick.SingleclickReceiver;
  }

  private show({ params, disableOpeningAnimation, makeRoom, qs }: OpenOptions): boolean {
    if (this.closingRequested) return false;
    makeRoom?.();
    this.window ??= this.createWindow();
    if (!this.isMounted && !this.tryToMount()) return false;
    this.window.open({ disableOpeningAnimation });
    this.isOpen = true;
    this.openedAt = performance.now();
    if (this.singleclickPriority)
      singleclick.register(this.clickReceiver, this.singleclickPriority, () => this.isInSight);
    this.openedTimer = setTimeout(() => broadcast.emit('pluginOpened', this.ident), openedDelayMs);
    this.onopen(params, qs);
    return true;
  }

  /** A screen that fails leaves nothing behind: no empty window, no styles. */
  private tryToMount(): boolean {
    try {
      this.mount();
      return true;
    } catch (error) {
      logError('WindowPlugin', `Failed to mount ${this.ident} plugin`, error);
      this.unmount();
      return false;
    }
  }
}
