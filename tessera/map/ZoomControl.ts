/*
 * Shows two buttons that change the engine's zoom by steps and greys them out at the limits. A
 * click passes through _zoomBy, which starts an eased zoom; its zoomend then brings the buttons up
 * to date. Both steps need the map, so the control must be on one before its buttons or disable
 * and enable are used.
 */
import { DomEvent } from '../dom/DomEvent';
import { DomUtil } from '../dom/DomUtil';
import { FacadeControl, type ControlOptions } from '../base/FacadeControl';
import { NoMapError } from '../base/NoMapError';
import type { TesseraMap } from './TesseraMap';

export interface ZoomControlOptions extends ControlOptions {
  /** Markup. */
  zoomInText: string;
  /**
   * Serves as the tooltip and as the name that screen readers say.
   */
  zoomInTitle: string;
  zoomOutText: string;
  zoomOutTitle: string;
}

const zoomDurationMs = 200;

/** The + and − buttons. They work in engine zooms. */
export class ZoomControl extends FacadeControl {
  static override defaultOptions: ZoomControlOptions = {
    position: 'topleft',
    zoomInText: '<span aria-hidden="true">+</span>',
    zoomInTitle: 'Zoom in',
    zoomOutText: '<span aria-hidden="true">&#x2212;</span>',
    zoomOutTitle: 'Zoom out',
  };

  /**
   * Declared without a field of its own, so that the options set by the base constructor are not
   * overwritten.
   */
  declare options: ZoomControlOptions;
  /**
   * The app's own switch, apart from the limits: while it is set, both buttons are off at every
   * zoom.
   */
  _disabled = false;
  _zoomInButton!: HTMLAnchorElement;
  _zoomOutButton!: HTMLAnchorElement;

  constructor(options?: Partial<ZoomControlOptions> | null) {
    super({ ...ZoomControl.defaultOptions, ...options });
  }

  onAdd(map: TesseraMap): HTMLElement {
    const container = DomUtil.create('div', 'tessera-control-zoom tessera-bar');
    const { zoomInText, zoomInTitle, zoomOutText, zoomOutTitle } = this.options;
    this._zoomInButton = this._createButton(zoomInText, zoomInTitle, 'in', container, this._zoomIn);
    this._zoomOutButton = this._createButton(zoomOutText, zoomOutTitle, 'out', container, this._zoomOut);
    // Sets the right state from the start, as no zoomend may come for a long time.
    this._updateDisabled();
    map.on('zoomend', this._updateDisabled, this);
    return container;
  }

  override onRemove(map: TesseraMap): void {
    // Needs the same function and context as in onAdd, or the listener would stay.
    map.off('zoomend', this._updateDisabled, this);
  }

  disable(): this {
    this._disabled = true;
    this._updateDisabled();
    return this;
  }

  enable(): this {
    this._disabled = false;
    this._updateDisabled();
    return this;
  }

  _zoomIn(event: MouseEvent): void {
    this._zoomBy(event, 1);
  }

  _zoomOut(event: MouseEvent): void {
    this._zoomBy(event, -1);
  }

  private _zoomBy(event: MouseEvent, direction: 1 | -1): void {
    if (!this._map) throw new NoMapError('ZoomControl');
    const { engineMap, options } = this._map;
    const zoom = engineMap.getZoom();
    // A step may overshoot: from 7 with a limit of 8, shift asks for 10 and the engine stops at 8.
    const isAtLimit = direction > 0 ? zoom >= engineMap.getMaxZoom() : zoom <= engineMap.getMinZoom();
    // A link has no disabled state in the browser, so clicks still arrive and are turned away
    // here.
    if (this._disabled || isAtLimit) return;
    const step = options.zoomDelta * (event.shiftKey ? 3 : 1);
    engineMap.zoomTo(zoom + direction * step, { duration: zoomDurationMs });
  }

  _createButton(
    markup: string,
    title: string,
    direction: 'in' | 'out',
    container: HTMLElement,
    action: (event: MouseEvent) => void,
  ): HTMLAnchorElement {
    const button = DomUtil.create('a', `tessera-control-zoom-${direction}`, container);
    button.innerHTML = markup;
    // Makes the link reachable by keyboard; the stop listener below keeps the click from changing
    // the page's address.
    button.href = '#';
    button.title = title;
    button.setAttribute('role', 'button');
    button.setAttribute('aria-label', title);
    DomEvent.disableClickPropagation(button);
    DomEvent.on(button, 'click', DomEvent.stop);
    DomEvent.on(button, 'click', action, this);
    // Registered last, so the focus moves to the map after the zoom has been started.
    DomEvent.on(button, 'click', this._refocusOnMap, this);
    return button;
  }

  _updateDisabled(): void {
    if (!this._map) throw new NoMapError('ZoomControl');
    const { engineMap } = this._map;
    const zoom = engineMap.getZoom();
    // Equality is enough, since the engine keeps its zoom within the limits.
    setDisabled(this._zoomInButton, this._disabled || zoom === engineMap.getMaxZoom());
    setDisabled(this._zoomOutButton, this._disabled || zoom === engineMap.getMinZoom());
  }
}

function setDisabled(button: HTMLElement, disabled: boolean): void {
  button.classList.toggle('tessera-disabled', disabled);
  // Written as true or false rather than removed, so the state can be read in both cases.
  button.setAttribute('aria-disabled', String(disabled));
}
