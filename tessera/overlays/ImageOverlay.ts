/*
 * Shows a picture stretched over a box of latitudes and longitudes. The element is made at the
 * first adding, or is the caller's own, and is kept after removal for the next one. `_reset` turns
 * the corners of `_bounds` into a place and a size in pixels, on adding and whenever the map
 * places its layers anew. The setters store their value and touch the element only if it exists,
 * so they also work before the picture is on a map.
 */
import { Bounds } from '../geometry/Bounds';
import { DomUtil } from '../dom/DomUtil';
import { toBack, toFront } from '../dom/elements';
import { FacadeLayer, type LayerOptions } from '../base/FacadeLayer';
import { toLatLngBounds, type LatLngBounds, type LatLngBoundsForm } from '../geometry/LatLngBounds';
import { requireMap } from '../base/requireMap';
import type { FacadeListenerMap } from '../base/FacadeEvented';
import type { LatLng } from '../geometry/LatLng';

export interface ImageOverlayOptions extends LayerOptions {
  opacity: number;
  interactive: boolean;
  className: string;
  crossOrigin: boolean | string;
  /** What the picture's server learns of the page; the page's own rule where it is empty. */
  referrerPolicy: ReferrerPolicy;
  decoding: 'auto' | 'sync' | 'async';
  zIndex: number | null;
  alt: string;
  /** Shown once in place of a picture that can't be loaded. */
  errorOverlayUrl: string;
}

/** A picture stretched over a box of positions. */
export class ImageOverlay extends FacadeLayer {
  static override defaultOptions: ImageOverlayOptions = {
    ...FacadeLayer.defaultOptions,
    opacity: 1,
    interactive: false,
    className: '',
    crossOrigin: false,
    referrerPolicy: '',
    decoding: 'auto',
    zIndex: null,
    alt: '',
    errorOverlayUrl: '',
  };

  declare options: ImageOverlayOptions;
  _url: string | HTMLImageElement;
  _bounds: LatLngBounds;
  _image?: HTMLImageElement;

  constructor(
    url: string | HTMLImageElement,
    bounds: LatLngBoundsForm,
    options?: Partial<ImageOverlayOptions> | null,
  ) {
    super({ ...ImageOverlay.defaultOptions, ...options });
    this._url = url;
    this._bounds = toLatLngBounds(bounds);
  }

  override getEvents(): FacadeListenerMap {
    const { _reset } = this;
    return { zoom: _reset, zoomend: _reset, viewreset: _reset, worldchange: _reset };
  }

  override onAdd(): void {
    const image = (this._image ??= this._initImage());
    // A new element is opaque by itself, so only a lower value has to be written.
    if (this.options.opacity < 1) this._updateOpacity();
    if (this.options.interactive) {
      image.classList.add('tessera-interactive');
      this.addInteractiveTarget(image);
    }
    this.getPane()?.appendChild(image);
    // Needs both the element and the map, hence the last step.
    this._reset();
  }

  override onRemove(): void {
    if (!this._image) return;
    this._image.remove();
    if (this.options.interactive) this.removeInteractiveTarget(this._image);
  }

  setOpacity(opacity: number): this {
    this.options.opacity = opacity;
    this._updateOpacity();
    return this;
  }

  /** Of a path's style, a picture knows the opacity. */
  setStyle(style: { opacity?: number }): this {
    return style.opacity ? this.setOpacity(style.opacity) : this;
  }

  bringToFront(): this {
    if (this._map && this._image) toFront(this._image);
    return this;
  }

  bringToBack(): this {
    if (this._map && this._image) toBack(this._image);
    return this;
  }

  setUrl(url: string): this {
    this._url = url;
    // Starts a new request, whose end is reported through the same `load` and `error` handlers.
    if (this._image) this._image.src = url;
    return this;
  }

  setBounds(bounds: LatLngBoundsForm): this {
    this._bounds = toLatLngBounds(bounds);
    if (this._map) this._reset();
    return this;
  }

  setZIndex(zIndex: number): this {
    this.options.zIndex = zIndex;
    this._updateZIndex();
    return this;
  }

  getBounds(): LatLngBounds {
    return this._bounds;
  }

  getElement(): HTMLImageElement | undefined {
    return this._image;
  }

  /**
   * Also serves overlays bound to the picture: they ask a source for its centre first.
   */
  getCenter(): LatLng {
    return this._bounds.getCenter();
  }

  _reset(): void {
    if (!this._image) return;
    const map = requireMap(this, '_reset');
    // One shift, chosen by the centre, for both corners, so that the box stays whole: with a shift
    // of 360, longitudes 0 to 20 become 360 to 380.
    const shift = map._getCopyShift(this._bounds.getCenter().lng);
    const corners = [this._bounds.getNorthWest(), this._bounds.getSouthEast()];
    const box = new Bounds(corners.map(({ lat, lng }) => map.latLngToLayerPoint([lat, lng + shift])));
    const size = box.getSize();
    // The smaller corner is the top left one, since y grows downwards.
    DomUtil.setPosition(this._image, box.min);
    this._image.style.width = `${size.x}px`;
    this._image.style.height = `${size.y}px`;
  }

  private _initImage(): HTMLImageElement {
    const { options } = this;
    // Whether the element is made here; a caller's element keeps its own `alt` and `src`.
    const isOwn = typeof this._url === 'string';
    const image = typeof this._url === 'string' ? DomUtil.create('img') : this._url;
    DomUtil.addClass(image, `tessera-image-layer ${options.className}`);
    // Returning false cancels the browser's default action, here the start of a selection.
    image.onselectstart = () => false;
    image.onmousemove = () => false;
    // The handlers and the settings of the request come before `src`, because setting that starts
    // the loading.
    image.onload = () => this.fire('load');
    image.onerror = () => this._overlayOnError();
    image.referrerPolicy = options.referrerPolicy;
    // With `false` the attribute is left alone; a given string is passed on as it is.
    if (options.crossOrigin || options.crossOrigin === '') {
      image.crossOrigin = options.crossOrigin === true ? '' : options.crossOrigin;
    }
    image.decoding = options.decoding;
    // Set here and not only by the caller, because `_updateZIndex` just below writes to `_image`.
    this._image = image;
    if (options.zIndex) this._updateZIndex();
    if (isOwn) {
      image.alt = options.alt;
      image.src = this._url as string;
    } else {
      // From now on `_url` is a string, which `_overlayOnError` can compare.
      this._url = image.src;
    }
    return image;
  }

  private _overlayOnError(): void {
    this.fire('error');
    const { errorOverlayUrl } = this.options;
    // `setUrl` makes `_url` the replacement, so if that fails too, the comparison ends the matter
    // instead of loading it again and again.
    if (errorOverlayUrl && errorOverlayUrl !== this._url) this.setUrl(errorOverlayUrl);
  }

  private _updateOpacity(): void {
    if (this._image) this._image.style.opacity = String(this.options.opacity);
  }

  private _updateZIndex(): void {
    // The loose comparison leaves out null and undefined but lets 0 through.
    if (this._image && this.options.zIndex != null) this._image.style.zIndex = String(this.options.zIndex);
  }
}
