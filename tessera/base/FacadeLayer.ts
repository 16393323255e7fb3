/*
 * Gives layers their life on a map and binds a popup and a tooltip to them. The map calls
 * `_layerAdd`, which stores the map, connects the handlers, runs the subclass's `onAdd` and then
 * fires `add`. Popups and tooltips are opened, moved and closed by events that the layer listens
 * to on itself, so a group can serve its children through the events they pass on. `_map` may be
 * another layer that holds this one; code that needs the real map goes through `tesseraMap`.
 */
import { DomEvent } from '../dom/DomEvent';
import {
  FacadeEvented,
  type FacadeEvent,
  type FacadeListenerMap,
  type FacadePointerEvent,
} from './FacadeEvented';
import { NoMapError } from './NoMapError';
import { setOptions } from './options';
import { stamp } from './stamp';
import type { FeatureCollection, GeoJSON } from 'geojson';
import type { LatLngForm } from '../geometry/LatLng';
import type { Overlay, OverlayClass, OverlayContent } from '../overlays/overlayContract';
import type { TesseraMap } from '../map/TesseraMap';

export interface LayerOptions {
  /** Name of the map pane that holds the layer's elements. */
  pane: string | null;
  attribution: string | null;
  /** False keeps mouse events of the layer from the layers and the map behind it. */
  bubblingMouseEvents?: boolean;
}

/**
 * Base of everything that a map shows. Subclasses merge their own defaults over these before `super`, and
 * implement the hooks that they need; their fields are initialised only after this constructor has run.
 */
export class FacadeLayer extends FacadeEvented {
  /** Set when the package loads, as these classes are layers themselves. */
  static Popup: OverlayClass;
  static Tooltip: OverlayClass;

  static defaultOptions: LayerOptions = { pane: 'overlayPane', attribution: null };

  options: LayerOptions;
  /** Usually the map; a layer inside a group may be held by the group. */
  _map: TesseraMap | FacadeLayer | null = null;
  _popup: Overlay | null = null;
  _tooltip: Overlay | null = null;
  /**
   * True while the tooltip's handlers are on this layer, so that they are neither added nor
   * removed twice.
   */
  _tooltipHandlersAdded = false;
  /**
   * True while an opening waits for the end of a map movement, so that only one waits.
   */
  _moveEndOpensTooltip = false;

  beforeAdd?(map: TesseraMap): void;
  onAdd?(map: TesseraMap): unknown;
  onRemove?(map: TesseraMap): unknown;
  /** Map events that the layer handles while it is on a map. */
  getEvents?(): FacadeListenerMap;

  /**
   * The cast hides that `_map` may be a holding layer; `tesseraMap` climbs to the map.
   */
  get map(): TesseraMap | null {
    return this._map as TesseraMap | null;
  }

  set map(map: TesseraMap | FacadeLayer | null | undefined) {
    this._map = map ?? null;
  }

  /**
   * Each holding layer asks its own holder in turn; null when the chain ends without a map.
   */
  get tesseraMap(): TesseraMap | null {
    return this._map?.tesseraMap ?? null;
  }

  constructor(options?: object | null) {
    super();
    this.options = { ...FacadeLayer.defaultOptions, ...options };
  }

  addTo(target: { addLayer(layer: FacadeLayer): unknown }): this {
    target.addLayer(this);
    return this;
  }

  /**
   * Throws off a map, whereas `removeFrom` without a target does nothing.
   */
  remove(): this {
    if (!this._map) throw new NoMapError('remove');
    return this.removeFrom(this._map as TesseraMap);
  }

  removeFrom(target?: { removeLayer(layer: FacadeLayer): unknown } | null): this {
    target?.removeLayer(this);
    return this;
  }

  /** The pane named by an option (`shadowPane`), by its own name, or by the option `pane`. */
  getPane(name?: string): HTMLElement | undefined {
    if (!this._map || this.options.pane === null) return undefined;
    // With the option `shadowPane: 'low'`, `getPane('shadowPane')` gives the pane `low`; without
    // that option, the pane called `shadowPane`.
    const named = name && (this.options as unknown as Record<string, string | undefined>)[name];
    return this.tesseraMap?.getPane(named || name || this.options.pane);
  }

  /** Page events whose target is the element go to this layer. */
  addInteractiveTarget(element: Element): this {
    if (!this._map) throw new NoMapError('addInteractiveTarget');
    // A held layer passes the element up, so the map records the outermost holder, and that one
    // gets the events.
    if (this._map instanceof FacadeLayer) this._map.addInteractiveTarget(element);
    else this._map.interactiveTargets[stamp(element)] = this;
    return this;
  }

  removeInteractiveTarget(element: Element): this {
    if (!this._map) throw new NoMapError('removeInteractiveTarget');
    if (this._map instanceof FacadeLayer) this._map.removeInteractiveTarget(element);
    else delete this._map.interactiveTargets[stamp(element)];
    return this;
  }

  getAttribution(): string | null {
    return this.options.attribution;
  }

  /** The last step of the map's `addLayer`. */
  _layerAdd(event: { target: TesseraMap }): void {
    const map = event.target;
    // The layer may have been taken off again before this step.
    if (!map.hasLayer(this)) return;
    this._map = map;
    // Must come before `add` is fired below, as a tooltip may open on that event. A tooltip bound
    // before the layer had a map gets its handlers only here.
    if (this._tooltip) this._initTooltipInteractions();
    if (this.getEvents) {
      // The same record serves `on` and `off`; a second call of `getEvents` could return new
      // functions, which `off` would not find.
      const events = this.getEvents();
      map.on(events, this);
      this.once('remove', () => map.off(events, this));
    }
    this.onAdd?.(map);
    this.fire('add');
    map.fire('layeradd', { layer: this });
  }

  /**
   * A ready overlay is taken as it is, with the options merged in and this layer as its source.
   * Plain content goes into the current overlay if no options are given; otherwise a new overlay
   * is made.
   */
  _initOverlay(
    Class: OverlayClass,
    current: Overlay | null,
    content: OverlayContent | Overlay,
    options?: object | null,
  ): Overlay {
    if (content instanceof Class) {
      setOptions(content, options);
      content._source = this;
      return content;
    }
    const overlay = current && !options ? current : new Class(options, this);
    return overlay.setContent(content as OverlayContent);
  }

  /**
   * Each reading makes a new record, but the methods in it are the same, so `off` finds what `on`
   * added.
   */
  private get _popupHandlers(): FacadeListenerMap {
    return {
      click: this._openPopup,
      keypress: this._onKeyPress,
      remove: this.closePopup,
      move: this._movePopup,
    };
  }

  bindPopup(content: OverlayContent | Overlay, options?: object | null): this {
    const former = this._popup;
    this._popup = this._initOverlay(FacadeLayer.Popup, former, content, options);
    // Handlers look up `_popup` when they run, so replacing a popup needs no new ones. A former
    // popup that was reused for new content stays open.
    if (!former) this.on(this._popupHandlers, this);
    else if (former !== this._popup) former.close();
    return this;
  }

  unbindPopup(): this {
    if (this._popup) {
      this.off(this._popupHandlers, this);
      this._popup = null;
    }
    return this;
  }

  openPopup(latlng?: LatLngForm | null): this {
    const popup = this._popup;
    if (popup) {
      popup._source = this;
      // Without a place, the layer's own `_latlng` is used if it has one.
      if (popup._prepareOpen(latlng ?? (this as { _latlng?: LatLngForm })._latlng)) {
        popup.openOn(this.tesseraMap);
      }
    }
    return this;
  }

  closePopup(): this {
    this._popup?.close();
    return this;
  }

  togglePopup(): this {
    this._popup?.toggle(this);
    return this;
  }

  isPopupOpen(): boolean {
    return this._popup?.isOpen() ?? false;
  }

  setPopupContent(content: OverlayContent): this {
    this._popup?.setContent(content);
    return this;
  }

  getPopup(): Overlay | null {
    return this._popup;
  }

  _openPopup(event: FacadePointerEvent): void {
    const popup = this._popup;
    if (!popup || !this._map) return;
    DomEvent.stop(event);
    // In a group, `layer` is the child that was pressed and `target` the group that owns the
    // popup.
    const target = (event.layer ?? event.target) as FacadeLayer & { type?: string };
    // A new source, or any path, opens the popup at the pressed place. For other layers, a second
    // press on the same source closes it.
    if (popup._source !== target || target.type === 'Path') {
      popup._source = target;
      this.openPopupAt(event.latlng);
    } else if (this.tesseraMap?.hasLayer(popup)) {
      this.closePopup();
    } else {
      this.openPopupAt(event.latlng);
    }
  }

  /** Opens at the place without making this layer the popup's source. */
  private openPopupAt(latlng: LatLngForm): void {
    if (this._popup?._prepareOpen(latlng)) this._popup.openOn(this.tesseraMap);
  }

  _movePopup(event: FacadePointerEvent): void {
    this._popup?.setLatLng(event.latlng);
  }

  _onKeyPress(event: FacadePointerEvent): void {
    if ((event.originalEvent as unknown as KeyboardEvent).code === 'Enter') this._openPopup(event);
  }

  bindTooltip(content: OverlayContent | Overlay, options?: object | null): this {
    // The old handlers must go while `_tooltip` still holds the old tooltip, because its options
    // tell which ones were added. `unbindTooltip` does that too, and closes it.
    if (this.isTooltipOpen()) this.unbindTooltip();
    // The new tooltip may open on other events.
    else this._initTooltipInteractions(true);
    this._tooltip = this._initOverlay(FacadeLayer.Tooltip, this._tooltip, content, options);
    this._initTooltipInteractions();
    // A layer already on the map gets no `add` event now, so the work of the `add` handler is done
    // here.
    if (this.tesseraMap?.hasLayer(this)) {
      if (isPermanent(this._tooltip)) this.openTooltip();
      else this._addOwnTooltipFocusListeners();
    }
    return this;
  }

  unbindTooltip(): this {
    if (this._tooltip) {
      this._initTooltipInteractions(true);
      this.closeTooltip();
      this._tooltip = null;
    }
    return this;
  }

  _initTooltipInteractions(remove = false): void {
    const tooltip = this._tooltip;
    // Adding needs the flag false, removing needs it true. Adding also waits for a map;
    // `_layerAdd` tries again then. The handlers stay on when the layer leaves the map, so a later
    // adding stops here.
    if (!tooltip || this._tooltipHandlersAdded !== remove || (!remove && !this._map)) return;
    const handlers: FacadeListenerMap = { remove: this.closeTooltip, move: this._moveTooltip };
    // A permanent tooltip opens with the layer; others open on hover, click or focus.
    if (isPermanent(tooltip)) {
      handlers.add = this._openTooltip;
    } else {
      handlers.mouseover = this._openTooltip;
      handlers.mouseout = this.closeTooltip;
      handlers.click = this._openTooltip;
      // Layers make new elements each time they are added.
      handlers.add = this._addOwnTooltipFocusListeners;
    }
    if ((tooltip.options as { sticky?: boolean }).sticky) handlers.mousemove = this._moveTooltip;
    // The record is rebuilt from the tooltip's options, so `permanent` and `sticky` must be the
    // same at removal as at adding, or `off` misses some handlers.
    if (remove) this.off(handlers, this);
    else this.on(handlers, this);
    this._tooltipHandlersAdded = !remove;
  }

  _addOwnTooltipFocusListeners(): void {
    this._addTooltipFocusListeners(this);
  }

  openTooltip(latlng?: LatLngForm | null): this {
    if (this._tooltip?._prepareOpen(latlng)) {
      this._tooltip.openOn(this.tesseraMap);
      this._setAriaDescribedByTooltipLayer(this);
    }
    return this;
  }

  closeTooltip(): this {
    this._tooltip?.close();
    return this;
  }

  toggleTooltip(): this {
    this._tooltip?.toggle(this);
    return this;
  }

  isTooltipOpen(): boolean {
    return this._tooltip?.isOpen() ?? false;
  }

  setTooltipContent(content: OverlayContent): this {
    this._tooltip?.setContent(content);
    return this;
  }

  getTooltip(): Overlay | null {
    return this._tooltip;
  }

  /** Layers that have elements to focus open the owner's tooltip from them. */
  _addTooltipFocusListeners(_owner: FacadeLayer): void {
    // Reached when a tooltip that is not permanent is bound to a layer on the map, so layer types
    // with tooltips must override this.
    throw new Error('This layer type does not support tooltips.');
  }

  /**
   * Swaps the roles: the given layer is told that this one owns the tooltip.
   */
  _setAriaDescribedByOnLayer(layer: FacadeLayer): void {
    layer._setAriaDescribedByTooltipLayer(this);
  }

  _setAriaDescribedByTooltipLayer(_owner: FacadeLayer): void {
    // `openTooltip` calls this after the opening, for permanent tooltips too, so an override is
    // needed here as well.
    throw new Error('This layer type does not support tooltips.');
  }

  _openTooltip(event: FacadeEvent): void {
    const map = this.tesseraMap;
    if (!map) throw new NoMapError('_openTooltip');
    const tooltip = this._tooltip;
    if (!tooltip) return;
    // While the map is being dragged, hovers and clicks open nothing. An `add` would not come
    // again, so its opening is put off until `moveend`.
    if (map.draggingMoving) {
      if (event.type === 'add' && !this._moveEndOpensTooltip) {
        this._moveEndOpensTooltip = true;
        map.once('moveend', () => {
          this._moveEndOpensTooltip = false;
          // The layer may have left the map during the movement.
          if (this._map) this._openTooltip(event);
        });
      }
      return;
    }
    const target = event.layer ?? event.target;
    // For a group's tooltip, the child that passed the event on becomes the source.
    if (target instanceof FacadeLayer) tooltip._source = target;
    const isSticky = (tooltip.options as { sticky?: boolean }).sticky;
    // A sticky tooltip opens at the event's place; for others `_prepareOpen` gets none.
    this.openTooltip(isSticky ? (event as FacadePointerEvent).latlng : undefined);
  }

  _moveTooltip(event: FacadePointerEvent): void {
    const map = this.tesseraMap;
    if (!map) throw new NoMapError('_moveTooltip');
    const tooltip = this._tooltip;
    if (!tooltip) return;
    let latlng: LatLngForm | undefined = event.latlng;
    // A sticky tooltip follows the pointer, so its place comes from the page event, not from the
    // event's `latlng`. Without any place it stays where it is.
    if ((tooltip.options as { sticky?: boolean }).sticky && event.originalEvent) {
      latlng = map.mouseEventToLatLng(event.originalEvent);
    }
    if (latlng) tooltip.setLatLng(latlng);
  }

  /** Layers with geometry give their features. */
  toGeoJSON(_precision?: number | false): GeoJSON {
    return { type: 'FeatureCollection', features: [] } satisfies FeatureCollection;
  }
}

function isPermanent(tooltip: Overlay): boolean {
  return Boolean((tooltip.options as { permanent?: boolean }).permanent);
}
