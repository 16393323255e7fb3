/*
 * Holds an element at a position on the map and gives its subclasses one way to open, close, fill
 * and place it. Opening adds the overlay as a layer; `onAdd` has the elements made the first time,
 * puts the container into its pane and calls `_update`, which fills, lays out, places and finally
 * pans. `_initLayout` must set `_container`, and `_contentNode` where content is to be shown.
 * `toggle` first takes the position from the source layer through `_prepareOpen`, while `openOn`
 * uses the position already set.
 */
import { toBack, toFront } from '../dom/elements';
import { FacadeLayer, type LayerOptions } from '../base/FacadeLayer';
import { LatLng, latLng, type LatLngForm } from '../geometry/LatLng';
import { NoMapError } from '../base/NoMapError';
import { FeatureGroup } from './FeatureGroup';
import type { FacadeListenerMap } from '../base/FacadeEvented';
import type { LatLngBounds } from '../geometry/LatLngBounds';
import type { PointForm } from '../geometry/PointTSR';
import type { Overlay, OverlayContent } from './overlayContract';
import type { TesseraMap } from '../map/TesseraMap';

export interface DivOverlayOptions extends LayerOptions {
  /** Whether the overlay itself answers the pointer. */
  interactive: boolean;
  offset: PointForm;
  className: string;
  /** Markup of the caller's own, or a function of the source layer; escape foreign text. */
  content: OverlayContent;
}

/**
 * The ways in which a source may tell its place; `findSourcePlace` tries them in this order.
 */
interface PlacedLayer {
  getCenter?(): LatLng;
  getLatLng?(): LatLng;
  getBounds?(): LatLngBounds;
}

/** An element at a position, usually that of a source layer. */
export abstract class DivOverlay extends FacadeLayer implements Overlay {
  static override defaultOptions: DivOverlayOptions = {
    ...FacadeLayer.defaultOptions,
    interactive: false,
    offset: [0, 0],
    className: '',
    content: '',
  };

  declare options: DivOverlayOptions;
  _latlng?: LatLng;
  _content: OverlayContent;
  _source: FacadeLayer | null | undefined;
  _container?: HTMLElement;
  _contentNode?: HTMLElement;
  _containerWidth = 0;
  _containerLeft = 0;
  _containerBottom = 0;

  /** Takes a position and options, or options and the source layer. */
  constructor(first?: LatLng | readonly number[] | object | null, second?: FacadeLayer | object | null) {
    // Only a `LatLng` or an array counts as a position; a plain object, even one with `lat` and
    // `lng`, is taken for options.
    const isPlaced = first instanceof LatLng || Array.isArray(first);
    // `new.target` is the class being constructed, so a subclass brings in its own defaults
    // without a constructor of its own.
    super({ ...new.target.defaultOptions, ...(isPlaced ? second : first) });
    if (isPlaced) this._latlng = latLng(first as LatLngForm);
    else this._source = second as FacadeLayer | null | undefined;
    this._content = this.options.content;
  }

  /** Makes the elements; runs once. */
  abstract _initLayout(): void;
  abstract _updateLayout(): void;
  abstract _updatePosition(): void;
  /** Brings the overlay into view, where its kind does that. */
  abstract _adjustPan(): void;

  get containerId(): string | undefined {
    return this._container?.id;
  }

  override getEvents(): FacadeListenerMap {
    return {
      zoom: this._updatePosition,
      zoomend: this._updatePosition,
      viewreset: this._updatePosition,
      worldchange: this._updatePosition,
    };
  }

  override onAdd(_map: TesseraMap): void {
    // The elements outlive a removal and are used again at the next opening.
    if (!this._container) this._initLayout();
    const container = this._container;
    if (!container) return;
    this.getPane()?.appendChild(container);
    // Comes after the container is in its pane, because sizes can only be measured in the
    // document. It does nothing unless `_map` is set by now.
    this._update();
    this.bringToFront();
    if (this.options.interactive) {
      container.classList.add('tessera-interactive');
      this.addInteractiveTarget(container);
    }
  }

  override onRemove(_map: TesseraMap): void {
    const container = this._container;
    if (!container) return;
    container.remove();
    if (this.options.interactive) {
      container.classList.remove('tessera-interactive');
      this.removeInteractiveTarget(container);
    }
  }

  openOn(map?: TesseraMap | null): this {
    // A map that is passed in wins over the source's.
    const target = map ?? this._source?.tesseraMap;
    if (!target) throw new NoMapError('openOn');
    target.addLayer(this);
    return this;
  }

  close(): this {
    this.tesseraMap?.removeLayer(this);
    return this;
  }

  /**
   * An open overlay just closes, and `layer` is then ignored. A closed one takes `layer` as its
   * source and stays closed when that is not on a map.
   */
  toggle(layer?: FacadeLayer): this {
    if (this.isOpen()) return this.close();
    if (layer) this._source = layer;
    if (this._prepareOpen()) this.openOn(this._source?.tesseraMap);
    return this;
  }

  isOpen(): boolean {
    return Boolean(this.tesseraMap?.hasLayer(this));
  }

  getLatLng(): LatLng | undefined {
    return this._latlng;
  }

  setLatLng(latlng: LatLngForm): this {
    this._latlng = latLng(latlng);
    // Off the map the position is only stored; the `_update` of the next opening applies it.
    if (this._map) {
      this._updatePosition();
      this._adjustPan();
    }
    return this;
  }

  getContent(): OverlayContent {
    return this._content;
  }

  setContent(content: OverlayContent): this {
    this._content = content;
    this._update();
    return this;
  }

  getElement(): HTMLElement | undefined {
    return this._container;
  }

  bringToFront(): this {
    if (this._map && this._container) toFront(this._container);
    return this;
  }

  bringToBack(): this {
    if (this._map && this._container) toBack(this._container);
    return this;
  }

  /**
   * Gets the overlay ready to open at `latlng`, or at the source's place without one. False means
   * that there is nothing on a map to open it for.
   */
  _prepareOpen(latlng?: LatLngForm | null): boolean {
    if (!this._source?.tesseraMap) return false;
    if (this._source instanceof FeatureGroup) {
      // A group gives way to its first member that is on a map, and that member stays the source
      // from here on.
      const member = this._source.getLayers().find((layer) => layer.tesseraMap);
      if (!member) return false;
      this._source = member;
    }
    this.setLatLng(latlng ?? this.findSourcePlace());
    // Does work only when the overlay is open already: content made by a function may differ for
    // the new source.
    this._update();
    return true;
  }

  _update(): void {
    if (!this._map || !this._container) return;
    // Hidden, so that no intermediate layout is seen.
    this._container.style.visibility = 'hidden';
    // The order matters: content decides the size, the layout measures it, the position is derived
    // from that width, and panning needs the final box. Hiding by `visibility` keeps the box, so
    // measuring still works.
    this._updateContent();
    this._updateLayout();
    this._updatePosition();
    this._container.style.visibility = '';
    this._adjustPan();
  }

  _updateContent(): void {
    const node = this._contentNode;
    // Empty content leaves the node as it is and fires no event.
    if (!node || !this._content) return;
    // A function is called anew at each update, with the overlay itself where there is no source.
    const content = typeof this._content === 'function' ? this._content(this._source ?? this) : this._content;
    if (typeof content === 'string') node.innerHTML = content;
    else node.replaceChildren(content);
    this.fire('contentupdate');
  }

  private findSourcePlace(): LatLng {
    const source = this._source as PlacedLayer | null | undefined;
    // A missing method and one that returns nothing both lead on to the next.
    const place = source?.getCenter?.() ?? source?.getLatLng?.() ?? source?.getBounds?.().getCenter();
    if (!place) throw new Error('Unable to get source layer LatLng.');
    return place;
  }
}
