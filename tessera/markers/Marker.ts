/*
 * Shows an icon, and a shadow if the icon makes one, at a geographic position and keeps both in
 * place as the map changes. Going onto a map builds the elements first and then places them; a new
 * position or z-index offset only repeats the placing, while a new icon repeats both. The elements
 * exist only while the marker is on a map, and what setters store before that is used by the next
 * build. The icon's y pixel decides which marker lies in front, and a drag handler is tied to the
 * icon's element.
 */
import { DomEvent } from '../dom/DomEvent';
import { DomUtil } from '../dom/DomUtil';
import { FacadeLayer, type LayerOptions } from '../base/FacadeLayer';
import { latLng, type LatLng, type LatLngForm } from '../geometry/LatLng';
import { requireMap } from '../base/requireMap';
import { addTooltipFocusListeners, setAriaDescribedBy } from '../overlays/tooltipAccess';
import { attachLayerClick } from '../vectors/attachLayerClick';
import { describePoint, type Precision } from '../files/writeGeoJSON';
import { Icon } from './Icon';
import { MarkerDragHandler } from './MarkerDragHandler';
import type { FacadeListenerMap } from '../base/FacadeEvented';
import type { PointForm } from '../geometry/PointTSR';
import type { IconBase } from './IconBase';
import type { Feature } from 'geojson';

export interface MarkerOptions extends LayerOptions {
  icon: IconBase;
  /** Whether the icon answers the pointer; without it the marker can't be dragged either. */
  interactive: boolean;
  /** Whether an interactive icon can take the keyboard focus and is announced as a button. */
  keyboard: boolean;
  title: string;
  alt: string;
  /**
   * Added to the icon's y pixel, so 1000 lifts a marker over those less than 1000 pixels further
   * down.
   */
  zIndexOffset: number;
  opacity: number;
  riseOnHover: boolean;
  riseOffset: number;
  shadowPane: string;
  bubblingMouseEvents: boolean;
  autoPanOnFocus: boolean;
  draggable: boolean;
  /** Pans the map while the dragged icon is near the edge of the view. */
  autoPan: boolean;
  /** Width of that edge zone in pixels. */
  autoPanPadding: PointForm;
  /** Pixels per frame at the edge of the view. */
  autoPanSpeed: number;
}

/** An icon at a position. */
export class Marker extends FacadeLayer {
  static override defaultOptions: MarkerOptions = {
    ...FacadeLayer.defaultOptions,
    icon: new Icon.Default(),
    interactive: true,
    keyboard: true,
    title: '',
    alt: 'Marker',
    zIndexOffset: 0,
    opacity: 1,
    riseOnHover: false,
    riseOffset: 250,
    pane: 'markerPane',
    shadowPane: 'shadowPane',
    bubblingMouseEvents: false,
    autoPanOnFocus: false,
    draggable: false,
    autoPan: false,
    autoPanPadding: [50, 50],
    autoPanSpeed: 10,
  };

  declare options: MarkerOptions;
  _latlng: LatLng;
  _icon: HTMLElement | null = null;
  _shadow: HTMLElement | null = null;
  /**
   * Z-index at rest; the rise on hover is added on top and never stored here.
   */
  _zIndex = 0;
  /** Present once an interactive marker has been on a map. */
  dragging?: MarkerDragHandler;

  constructor(latlng: LatLngForm, options?: Partial<MarkerOptions> | null) {
    super({ ...Marker.defaultOptions, ...options });
    this._latlng = latLng(latlng);
  }

  override getEvents(): FacadeListenerMap {
    const { _update } = this;
    return { zoom: _update, zoomend: _update, viewreset: _update, worldchange: _update };
  }

  override onAdd(): void {
    this._initIcon();
    this._update();
  }

  override onRemove(): void {
    // Ends a drag under way; the handler stays enabled for the next time on a map.
    this.dragging?.removeHooks();
    this._removeIcon();
    this._removeShadow();
  }

  getLatLng(): LatLng {
    return this._latlng;
  }

  setLatLng(latlng: LatLngForm): this {
    const oldLatLng = this._latlng;
    this._latlng = latLng(latlng);
    this._update();
    // Fired after the icon has been placed again, so listeners find it at its new position.
    return this.fire('move', { oldLatLng, latlng: this._latlng });
  }

  setZIndexOffset(offset: number): this {
    this.options.zIndexOffset = offset;
    this._update();
    return this;
  }

  getIcon(): IconBase {
    return this.options.icon;
  }

  setIcon(icon: IconBase): this {
    this.options.icon = icon;
    if (this._map) {
      this._initIcon();
      this._update();
    }
    if (this._popup) this.bindPopup(this._popup, this._popup.options);
    return this;
  }

  /** The icon's element while the marker is on a map. */
  getElement(): HTMLElement | null {
    return this._icon;
  }

  setOpacity(opacity: number): this {
    this.options.opacity = opacity;
    if (this._icon) this._icon.style.opacity = String(opacity);
    return this;
  }

  override toGeoJSON(precision?: Precision): Feature {
    return describePoint(this, precision);
  }

  /**
   * Asks the icon for its elements and hands in the ones on show, which it may change and return.
   * Comparing identity then tells whether listeners, pane and click need setting up or are still
   * in place from before.
   */
  _initIcon(): void {
    const map = requireMap(this, '_initIcon');
    const { options } = this;
    const icon = options.icon.createIcon(this._icon);
    const isNewIcon = icon !== this._icon;
    if (isNewIcon) {
      // Has to come before the field is overwritten, as it cleans up whatever element the field
      // holds.
      this._removeIcon();
      if (options.title) icon.title = options.title;
      if (icon instanceof HTMLImageElement) icon.alt = options.alt || '';
      // These sit on the marker, not on the element, so _removeIcon has to take them off before a
      // second icon adds them again.
      if (options.riseOnHover) this.on({ mouseover: this._bringToFront, mouseout: this._resetZIndex });
      if (options.autoPanOnFocus) DomEvent.on(icon, 'focus', this._panOnFocus, this);
    }
    if (options.keyboard && options.interactive) {
      icon.tabIndex = 0;
      icon.setAttribute('role', 'button');
    }
    this._icon = icon;

    const shadow = options.icon.createShadow(this._shadow);
    const isNewShadow = shadow !== this._shadow;
    if (isNewShadow) this._removeShadow();
    if (shadow instanceof HTMLImageElement) shadow.alt = '';
    this._shadow = shadow;

    if (options.opacity < 1) icon.style.opacity = String(options.opacity);
    if (isNewIcon) this.getPane()?.appendChild(icon);
    // Runs for a reused element too, because _setIconStyles writes its class names anew.
    this._initInteraction(isNewIcon);
    if (shadow && isNewShadow) map.getPane(options.shadowPane)?.appendChild(shadow);
    if (isNewIcon) attachLayerClick(icon, this);
  }

  _removeIcon(): void {
    const icon = this._icon;
    if (!icon) return;
    this.off({ mouseover: this._bringToFront, mouseout: this._resetZIndex });
    DomEvent.off(icon);
    icon.remove();
    this.removeInteractiveTarget(icon);
    // With no element to hand in, the next _initIcon makes a new one.
    this._icon = null;
  }

  _removeShadow(): void {
    this._shadow?.remove();
    this._shadow = null;
  }

  /** Places the icon where its position is at the map's present zoom. */
  _update(): void {
    const map = this.tesseraMap;
    if (!this._icon || !map) return;
    // A position at 179° east is drawn at −181 when the view is centred on −178, so the marker
    // stays in sight.
    const point = map.latLngToLayerPoint(map._toNearestCopy(this._latlng)).round();
    DomUtil.setPosition(this._icon, point);
    if (this._shadow) DomUtil.setPosition(this._shadow, point);
    // Markers further down the screen lie in front: with no offset y 300 gives 300, and hovering
    // with a riseOffset of 250 makes it 550.
    this._zIndex = point.y + this.options.zIndexOffset;
    // Writes the new value to the element, which also ends a rise on hover until the next
    // mouseover.
    this._resetZIndex();
  }

  _setZIndex(offset: number): void {
    if (this._icon) this._icon.style.zIndex = String(this._zIndex + offset);
  }

  _bringToFront(): void {
    this._setZIndex(this.options.riseOffset);
  }

  _resetZIndex(): void {
    this._setZIndex(0);
  }

  _initInteraction(isNewIcon: boolean): void {
    const icon = this._icon;
    if (!this.options.interactive || !icon) return;
    icon.classList.add('tessera-interactive');
    this.addInteractiveTarget(icon);
    // Once a handler exists its own state counts, not the option, so dragging switched on or off
    // by hand outlives a new icon or a return to the map.
    const isDraggable = this.dragging ? this.dragging.enabled() : this.options.draggable;
    if (isNewIcon || !this.dragging) {
      // The old handler was made for the earlier element; its state was read above, before this
      // switches it off.
      this.dragging?.disable();
      this.dragging = new MarkerDragHandler(this);
      if (isDraggable) this.dragging.enable();
    } else if (isDraggable) {
      // The same element: a drag under way goes on, but its classes were set anew.
      icon.classList.add('tessera-marker-draggable');
    }
  }

  _panOnFocus(): void {
    const { lat, lng } = this._latlng;
    // The engine takes longitude first.
    requireMap(this, '_panOnFocus').engineMap.panTo([lng, lat]);
  }

  _getPopupAnchor(): PointForm {
    return this.options.icon.options.popupAnchor;
  }

  _getTooltipAnchor(): PointForm {
    return this.options.icon.options.tooltipAnchor;
  }

  override _addTooltipFocusListeners(owner: FacadeLayer): void {
    if (this._icon) addTooltipFocusListeners(this._icon, this, owner);
  }

  override _setAriaDescribedByTooltipLayer(owner: FacadeLayer): void {
    if (this._icon) setAriaDescribedBy(this._icon, owner);
  }
}
