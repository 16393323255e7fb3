import { Bounds } from '../geometry/Bounds';
import { DomEvent } from '../dom/DomEvent';
import { DomUtil, type PageElement } from '../dom/DomUtil';
import { FacadeLayer, type LayerOptions } from '../base/FacadeLayer';
import { requireMap } from '../base/requireMap';
import type { FacadeListenerMap } from '../base/FacadeEvented';
import type { LatLng } from '../geometry/LatLng';
import type { PointTSR } from '../geometry/PointTSR';
import type { TesseraMap } from '../map/TesseraMap';
import type { FacadeZoom } from '../geometry/zoomUnits';

export interface RendererOptions extends LayerOptions {
  /** Share of the view's width and height that is drawn beyond each side. */
  padding: number;
  /** Settles on every move of the map and not only at its end. */
  continuous: boolean;
}

/** A layer with one element that covers the view and follows the camera; it is drawn anew when the camera settles. */
export abstract class RendererBase extends FacadeLayer {
  static override defaultOptions: RendererOptions = {
    ...FacadeLayer.defaultOptions,
    padding: 0.1,
    continuous: false,
  };

  declare options: RendererOptions;
  _container?: PageElement;
  /** The view at which the renderer last settled; `_bounds` is in layer points and includes the padding. */
  _center?: LatLng;
  _zoom?: FacadeZoom;
  _bounds?: Bounds;

  constructor(options?: Partial<RendererOptions>) {
    super({ ...RendererBase.defaultOptions, ...options });
  }

  abstract _initContainer(): PageElement;
  /** Draws for the view that was just settled on. */
  abstract _onSettled(): void;
  /** Projects what the renderer holds to the layer points of the new zoom. */
  abstract _onZoomEnd(): void;

  override getEvents(): FacadeListenerMap {
    return {
      zoom: this._onZoom,
      moveend: this._onMoveEnd,
      zoomend: this._onZoomEnd,
      viewreset: this._reset,
      resize: this._resizeContainer,
      worldchange: this._onWorldChange,
      ...(this.options.continuous && { move: this._onMoveEnd }),
    };
  }

  override onAdd(_map: TesseraMap): void {
    if (!this._container) {
      this._container = this._initContainer();
      this._container.classList.add('tessera-zoom-animated');
    }
    this.getPane()?.appendChild(this._container);
    this._resizeContainer();
    this._onMoveEnd();
  }

  override onRemove(_map: TesseraMap): void {
    this._destroyContainer();
  }

  _destroyContainer(): void {
    if (!this._container) return;
    DomEvent.off(this._container);
    this._container.remove();
    this._container = undefined;
  }

  _resizeContainer(): PointTSR {
    const size = requireMap(this, '_resizeContainer')
      .getSize()
      .multiplyBy(1 + 2 * (this.options.padding || 0))
      .round();
    if (this._container) {
      this._container.style.width = `${size.x}px`;
      this._container.style.height = `${size.y}px`;
    }
    return size;
  }

  _onZoom(): void {
    const map = requireMap(this, '_onZoom');
    this._updateTransform(map.getCenter(), map.getZoom());
  }

  _onMoveEnd(): void {
    this.settleOnView();
    this._onSettled();
  }

  _reset(): void {
    this._onMoveEnd();
  }

  _onWorldChange(): void {
    this._onZoomEnd();
    this._onMoveEnd();
  }

  /** Takes the map's view as the one that the picture shows at scale 1. */
  private settleOnView(): void {
    const map = requireMap(this, '_onMoveEnd');
    const padding = this.options.padding || 0;
    const size = map.getSize();
    const min = map.containerPointToLayerPoint(size.multiplyBy(-padding)).round();
    this._bounds = new Bounds(min, min.add(size.multiplyBy(1 + 2 * padding)).round());
    this._center = map.getCenter();
    this._zoom = map.getZoom();
    // Whole pixels keep the picture sharp and in line with the markers.
    if (this._container) DomUtil.setTransform(this._container, min, 1);
  }

  /** Moves and scales the settled picture to where the camera shows it now. */
  _updateTransform(center: LatLng, zoom: FacadeZoom): void {
    if (!this._container || !this._center) return;
    const map = requireMap(this, '_updateTransform');
    const scale = map.getZoomScale(zoom, this._zoom);
    const reach = map.getSize().multiplyBy((0.5 + (this.options.padding || 0)) * scale);
    const offset = map
      .project(this._center, zoom)
      .subtract(reach)
      .subtract(map._getNewPixelOrigin(center, zoom));
    DomUtil.setTransform(this._container, offset, scale);
  }
}
