import { MercatorCoordinate } from 'maplibre-gl';
import { Bounds } from '../geometry/Bounds';
import { mercator } from '../geometry/CRS';
import { createEngineMap } from './createEngineMap';
import { DomUtil } from '../dom/DomUtil';
import { getViewSize, type EngineMap } from '../engine';
import { toEngineCoordinate } from '../geometry/engineCoordinates';
import { FacadeEvented } from '../base/FacadeEvented';
import { LatLng, latLng, type LatLngForm } from '../geometry/LatLng';
import { LatLngBounds, toLatLngBounds, type LatLngBoundsForm } from '../geometry/LatLngBounds';
import { defaultMapOptions, type MapOptions } from './mapOptions';
import { PointTSR, toPoint, type PointForm } from '../geometry/PointTSR';
import { zoomToFacade, type EngineZoom, type FacadeZoom } from '../geometry/zoomUnits';

/** Zoom steps smaller than this don't make layers project their elements again. */
const originZoomStep = 0.1;
/** Degrees that a view of the whole world moves before its copies are looked at again. */
const leastCopyReach = 10;

/**
 * What a map shows: its engine map, the place of the panes over it, and the conversions between degrees, the
 * pixel plane of a zoom, layer points (pixels from the pixel origin) and container points (pixels on screen).
 */
export class MapView extends FacadeEvented {
  options: MapOptions;
  displayDuringZoom: boolean;
  _mapPane!: HTMLElement;
  _pixelOrigin = new PointTSR(0, 0);
  _lastZoomPixelOrigin = new PointTSR(0, 0);
  _lastZoomHandleUpdateZoom: FacadeZoom;
  _zoomInProgress = false;
  _moveInProgress = false;
  /** The middle of the view for which the copies of the world were chosen. */
  private _copyCenterLng = NaN;
  private readonly _engineMap: EngineMap;

  constructor(container: HTMLElement | string, options: Partial<MapOptions>) {
    super();
    this.options = { ...defaultMapOptions, ...options };
    this.displayDuringZoom = this.options.displayDuringZoom;
    this._engineMap = createEngineMap(container, this.options);
    this._lastZoomHandleUpdateZoom = this.getZoom();
  }

  get engineMap(): EngineMap {
    return this._engineMap;
  }

  /** True between the engine's `movestart` and `moveend`. */
  get draggingMoving(): boolean {
    return this._moveInProgress;
  }

  get _animatingZoom(): boolean {
    return this._zoomInProgress;
  }

  /** Overlays show and hide at once. */
  get fadeAnimated(): boolean {
    return false;
  }

  /** Device pixels of the GPU picture for one page pixel. */
  get webGLPixelRatio(): number {
    return this._engineMap.getCanvas().width / getViewSize(this._engineMap).width;
  }

  /** The same for 2-D canvases, capped by the option `maxCanvasRatio`. */
  get canvasPixelRatio(): number {
    return Math.min(this.webGLPixelRatio, this.options.maxCanvasRatio ?? Infinity);
  }

  getContainer(): HTMLElement {
    return this._engineMap.getContainer();
  }

  getCenter(): LatLng {
    const { lat, lng } = this._engineMap.getCenter();
    return new LatLng(lat, lng);
  }

  getZoom(): FacadeZoom {
    return zoomToFacade(this._engineMap.getZoom());
  }

  getMinZoom(): EngineZoom {
    return this._engineMap.getMinZoom();
  }

  getMaxZoom(): EngineZoom {
    return this._engineMap.getMaxZoom();
  }

  getSize(): PointTSR {
    const { width, height } = getViewSize(this._engineMap);
    return new PointTSR(width, height);
  }

  getBounds(): LatLngBounds {
    const bounds = this._engineMap.getBounds();
    return new LatLngBounds(
      new LatLng(bounds.getSouth(), bounds.getWest()),
      new LatLng(bounds.getNorth(), bounds.getEast()),
    );
  }

  /** The view in units of the world's width, from the north-west corner of the world. */
  getMercatorBounds(): Bounds {
    const { x, y } = this.getSize();
    const [topLeft, bottomRight] = (
      [
        [0, 0],
        [x, y],
      ] as const
    ).map((corner) => MercatorCoordinate.fromLngLat(this._engineMap.unproject([...corner])));
    return new Bounds(topLeft, bottomRight);
  }

  /** Columns and rows of the 256-pixel tiles under the view; columns go on beyond the antimeridian. */
  getTileBounds(zoom: FacadeZoom = Math.ceil(this.getZoom())): Bounds {
    const tileCount = 2 ** zoom;
    const { min, max } = this.getMercatorBounds();
    const toRow = (y: number) => Math.max(0, Math.min(tileCount - 1, Math.floor(y * tileCount)));
    return new Bounds(
      [Math.floor(min.x * tileCount), toRow(min.y)],
      [Math.floor(max.x * tileCount), toRow(max.y)],
    );
  }

  getPixelOrigin(): PointTSR {
    return this._pixelOrigin;
  }

  getPixelBounds(center?: LatLngForm, zoom?: FacadeZoom): Bounds {
    const topLeft = this._getTopLeftPoint(center, zoom);
    return new Bounds(topLeft, topLeft.add(this.getSize()));
  }

  getPixelWorldBounds(zoom: FacadeZoom = this.getZoom()): Bounds {
    return mercator.getProjectedBounds(zoom);
  }

  getZoomScale(toZoom: FacadeZoom, fromZoom: FacadeZoom = this.getZoom()): number {
    return 2 ** (toZoom - fromZoom);
  }

  getScaleZoom(scale: number, fromZoom: FacadeZoom = this.getZoom()): FacadeZoom {
    return scale > 0 ? Math.log2(scale) + fromZoom : Infinity;
  }

  /** The zoom at which the bounds fit the view, or fill it with `inside`. */
  getBoundsZoom(bounds: LatLngBoundsForm, inside = false, padding: PointForm = [0, 0]): FacadeZoom {
    const box = toLatLngBounds(bounds);
    const zoomNow = this.getZoom() || 0;
    const { x: width, y: height } = new Bounds(
      this.project(box.getNorthWest(), zoomNow),
      this.project(box.getSouthEast(), zoomNow),
    ).getSize();
    const view = this.getSize().subtract(padding);
    const ratios = [view.x / width, view.y / height] as const;
    let zoom: number = this.getScaleZoom(inside ? Math.max(...ratios) : Math.min(...ratios), zoomNow);
    const snap = this.options.zoomSnap;
    if (snap) {
      // A zoom that misses its step by a rounding error must not fall to the next one.
      zoom = Math.round(zoom / (snap / 100)) * (snap / 100);
      zoom = (inside ? Math.ceil(zoom / snap) : Math.floor(zoom / snap)) * snap;
    }
    return Math.max(zoomToFacade(this.getMinZoom()), Math.min(zoomToFacade(this.getMaxZoom()), zoom));
  }

  project(latlng: LatLngForm, zoom: FacadeZoom = this.getZoom()): PointTSR {
    return mercator.latLngToPoint(latlng, zoom);
  }

  unproject(point: PointForm, zoom: FacadeZoom = this.getZoom()): LatLng {
    return mercator.pointToLatLng(point, zoom);
  }

  latLngToLayerPoint(latlng: LatLngForm): PointTSR {
    return this.project(latlng).subtract(this._pixelOrigin);
  }

  /** Degrees that bring a longitude onto the copy of the world that is nearest to the view. */
  _getCopyShift(lng: number): number {
    return 360 * Math.round((this._copyCenterLng - lng) / 360);
  }

  /** The same place on that copy. */
  _toNearestCopy(latlng: LatLngForm): LatLng {
    const { lat, lng } = latLng(latlng);
    return new LatLng(lat, lng + this._getCopyShift(lng));
  }

  layerPointToLatLng(point: PointForm): LatLng {
    return this.unproject(this._pixelOrigin.add(point));
  }

  containerPointToLayerPoint(point: PointForm): PointTSR {
    return toPoint(point).subtract(this._getMapPanePos());
  }

  layerPointToContainerPoint(point: PointForm): PointTSR {
    return toPoint(point).add(this._getMapPanePos());
  }

  latLngToContainerPoint(latlng: LatLngForm): PointTSR {
    return PointTSR.fromEnginePoint(this._engineMap.project(toEngineCoordinate(latlng)));
  }

  containerPointToLatLng(point: PointForm): LatLng {
    const { lat, lng } = this._engineMap.unproject(toPoint(point));
    return new LatLng(lat, lng);
  }

  mouseEventToContainerPoint(event: { clientX: number; clientY: number }): PointTSR {
    const { left, top } = this._engineMap.getCanvas().getBoundingClientRect();
    return new PointTSR(event.clientX - left, event.clientY - top);
  }

  mouseEventToLayerPoint(event: { clientX: number; clientY: number }): PointTSR {
    return this.containerPointToLayerPoint(this.mouseEventToContainerPoint(event));
  }

  mouseEventToLatLng(event: { clientX: number; clientY: number }): LatLng {
    return this.layerPointToLatLng(this.mouseEventToLayerPoint(event));
  }

  wrapLatLng(latlng: LatLngForm): LatLng {
    return mercator.wrapLatLng(latlng);
  }

  wrapLatLngBounds(bounds: LatLngBoundsForm): LatLngBounds {
    return mercator.wrapLatLngBounds(bounds);
  }

  /** Metres. */
  distance(from: LatLngForm, to: LatLngForm): number {
    return mercator.distance(from, to);
  }

  /** The pixel of the view's top-left corner on the plane of the present zoom, or of another view. */
  _getTopLeftPoint(center?: LatLngForm, zoom?: FacadeZoom): PointTSR {
    const origin =
      center !== undefined && zoom !== undefined ? this._getNewPixelOrigin(center, zoom) : this._pixelOrigin;
    return origin.subtract(this._getMapPanePos());
  }

  /** The pixel origin that the map would have with this view and the panes where they are. */
  _getNewPixelOrigin(center: LatLngForm, zoom?: FacadeZoom): PointTSR {
    return this.project(center, zoom).subtract(this.getSize().divideBy(2)).add(this._getMapPanePos());
  }

  _latLngToNewLayerPoint(latlng: LatLngForm, zoom: FacadeZoom, center: LatLngForm): PointTSR {
    return this.project(latlng, zoom).subtract(this._getNewPixelOrigin(center, zoom));
  }

  _latLngBoundsToNewLayerBounds(bounds: LatLngBoundsForm, zoom: FacadeZoom, center: LatLngForm): Bounds {
    const box = toLatLngBounds(bounds);
    const corners = [box.getSouthWest(), box.getNorthWest(), box.getSouthEast(), box.getNorthEast()];
    return new Bounds(corners.map((corner) => this._latLngToNewLayerPoint(corner, zoom, center)));
  }

  _getCenterLayerPoint(): PointTSR {
    return this.containerPointToLayerPoint(this.getSize().divideBy(2));
  }

  _getCenterOffset(latlng: LatLngForm): PointTSR {
    return this.latLngToLayerPoint(latlng).subtract(this._getCenterLayerPoint());
  }

  /** How far the panes are moved from where their elements were placed. */
  _getMapPanePos(): PointTSR {
    return DomUtil.getPosition(this._mapPane);
  }

  /** Must run before the facade's own events are subscribed, whose listeners read this state. */
  protected _followEngine(): void {
    const engine = this._engineMap;
    engine.on('zoomstart', () => (this._zoomInProgress = true));
    engine.on('zoom', () => this._updateOrigin(false));
    engine.on('zoomend', () => {
      this._updateOrigin(!this.displayDuringZoom);
      this._zoomInProgress = false;
    });
    engine.on('movestart', () => this._setMoving(true));
    engine.on('moveend', () => this._setMoving(false));
    engine.on('move', () => {
      this._updatePaneTranslation();
      this._chooseWorldCopies();
    });
    // Under a finger that rests the map gets another height without a move.
    engine.on('resize', () => this._updatePaneTranslation());
  }

  /** At rest the pane does without the class, and so has its texts on whole pixels of the screen. */
  private _setMoving(isMoving: boolean): void {
    this._moveInProgress = isMoving;
    this._mapPane.classList.toggle('tessera-gliding', isMoving);
  }

  protected _updateOrigin(force: boolean): void {
    if (!force) {
      const zoom = this.getZoom();
      if (Math.abs(zoom - this._lastZoomHandleUpdateZoom) < originZoomStep) return;
      this._lastZoomHandleUpdateZoom = zoom;
    }
    DomUtil.setPosition(this._mapPane, new PointTSR(0, 0));
    this._pixelOrigin = this._getViewTopLeft();
    this._lastZoomPixelOrigin = this._pixelOrigin;
  }

  protected _updatePaneTranslation(): void {
    const position = this._lastZoomPixelOrigin.subtract(this._getViewTopLeft()).round();
    DomUtil.setPosition(this._mapPane, position);
  }

  /**
   * Markers and shapes stand on one copy of the world. Fires `worldchange` when the view has come so far that
   * another copy may be the nearest for some of them.
   */
  protected _chooseWorldCopies(): void {
    const { lng } = this.getCenter();
    const halfView = (180 * this.getSize().x) / mercator.scale(this.getZoom());
    if (Math.abs(lng - this._copyCenterLng) <= Math.max(leastCopyReach, 180 - halfView)) return;
    this._copyCenterLng = lng;
    this.fire('worldchange');
  }

  private _getViewTopLeft(): PointTSR {
    return this.project(this.getCenter()).subtract(this.getSize().divideBy(2));
  }
}
