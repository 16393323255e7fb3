import { CanvasCustomLayer, type CanvasPicture, type Rectangle } from './CanvasCustomLayer';
import { FacadeLayer, type LayerOptions } from '../base/FacadeLayer';
import { NoMapError } from '../base/NoMapError';
import { stamp } from '../base/stamp';
import type { Bounds } from '../geometry/Bounds';
import type { TesseraMap } from '../map/TesseraMap';
import type { FacadeZoom } from '../geometry/zoomUnits';

export interface CanvasLayerOptions extends LayerOptions {
  /** Null puts the layer above every numbered bucket. */
  bucketId: number | null;
  /** False draws with no more pixels than the map's `canvasPixelRatio`. */
  forceNativePixelRatio: boolean;
  minZoom: FacadeZoom;
  /** The layer is drawn below the next whole zoom. */
  maxZoom: FacadeZoom;
  opacity: number;
}

const wholePicture: Rectangle = [0, 0, 1, 1];

/**
 * A 2-D canvas of the size of the view that stands among the engine's layers. Subclasses draw it in `_draw`; while
 * the map moves, the picture moves and scales with it until the next drawing.
 */
export class CanvasLayer extends FacadeLayer implements CanvasPicture {
  static override defaultOptions: CanvasLayerOptions = {
    ...FacadeLayer.defaultOptions,
    pane: null,
    bucketId: null,
    forceNativePixelRatio: true,
    minZoom: 0,
    maxZoom: 18,
    opacity: 1,
  };

  declare options: CanvasLayerOptions;
  _canvas: HTMLCanvasElement;
  /** Outside of these boxes, in pixels of the canvas, the picture is clear. They may touch, but not overlap. */
  _painted: readonly Bounds[] | null = null;
  _framePending = false;
  _textureRefreshAbort: AbortController | null = null;
  _layerObject: CanvasCustomLayer | null = null;
  /** The view for which the canvas was drawn, in world widths. */
  private _lastRenderedArea: Bounds | null = null;
  private _lastRenderedZoom: FacadeZoom | null = null;
  private _hasNewPicture = false;
  private _paintedParts: Rectangle[] = [wholePicture];

  constructor(options?: Partial<CanvasLayerOptions> | null) {
    super({ ...CanvasLayer.defaultOptions, ...options });
    if (this.options.pane) {
      console.error(
        "Tessera canvas layers do not support the 'pane' option, since they are drawn using WebGL.",
      );
      this.options.pane = null;
    }
    this._canvas = document.createElement('canvas');
    this._init();
  }

  get texture(): WebGLTexture | null {
    return this._layerObject?.texture ?? null;
  }

  get lastRenderedArea(): Bounds | null {
    return this._lastRenderedArea;
  }

  get lastRenderedZoom(): FacadeZoom | null {
    return this._lastRenderedZoom;
  }

  /** Runs inside this constructor, before the fields of a subclass get their first values. */
  _init(): void {}

  /**
   * Draws the whole present view into `_canvas`, and stops soon after the signal aborts. A layer that leaves much of it
   * clear sets `_painted`, since every pixel costs time in every frame.
   */
  _draw(_zoom: number, _signal: AbortSignal): Promise<void> | void {}

  /** Asks for a new drawing after the next frame. */
  _redraw(): void {
    this._framePending = true;
    this.tesseraMap?.engineMap.triggerRepaint();
  }

  /** Canvas pixels for one page pixel. */
  getPixelRatio(): number {
    const map = this._getMap('getPixelRatio');
    return this.options.forceNativePixelRatio ? map.webGLPixelRatio : map.canvasPixelRatio;
  }

  override onAdd(map: TesseraMap): this {
    const { engineMap } = map;
    engineMap.on('resize', this._onResize);
    engineMap.on('moveend', this._onMoveEnd);
    engineMap.on('render', this._onRender);
    const layerObject = new CanvasCustomLayer(`_tessera_canvas_layer_${stamp(this)}`, this);
    this._layerObject = layerObject;
    map.whenReady(() => {
      if (this._layerObject === layerObject) {
        map.addEngineOrderedLayerToBucket(layerObject, this.options.bucketId);
      }
    });
    this._onResize();
    return this;
  }

  override onRemove(map: TesseraMap): this {
    const { engineMap } = map;
    engineMap.off('resize', this._onResize);
    engineMap.off('moveend', this._onMoveEnd);
    engineMap.off('render', this._onRender);
    this._textureRefreshAbort?.abort();
    this._textureRefreshAbort = null;
    const id = this._layerObject?.id;
    if (id && engineMap.getLayer(id)) map.removeEngineOrderedLayer(id);
    this._layerObject = null;
    this._lastRenderedArea = null;
    this._hasNewPicture = false;
    return this;
  }

  takeNewPicture(): HTMLCanvasElement | null {
    if (!this._hasNewPicture) return null;
    this._hasNewPicture = false;
    return this._canvas;
  }

  getOpacity(): number {
    return this.options.opacity ?? 1;
  }

  getClipRectangle(): Rectangle | null {
    const map = this._getMap('render');
    const area = this._lastRenderedArea;
    if (!area || !this._isInZoomRange(map.getZoom())) return null;
    const view = map.getMercatorBounds();
    const { width, height } = map.engineMap.getCanvas();
    const viewSize = view.getSize();
    // The engine moves its camera by whole worlds; the picture goes to the copy that is nearest to the view.
    const worldCopy = Math.round(view.getCenter().x - area.getCenter().x);
    let left = ((area.min.x + worldCopy - view.min.x) / viewSize.x) * width;
    let right = ((area.max.x + worldCopy - view.min.x) / viewSize.x) * width;
    let top = ((area.min.y - view.min.y) / viewSize.y) * height;
    let bottom = ((area.max.y - view.min.y) / viewSize.y) * height;
    if (Math.abs(right - left - width) < 0.5 && Math.abs(bottom - top - height) < 0.5) {
      // A picture that was only panned stays sharp on whole device pixels.
      [left, top] = [Math.round(left), Math.round(top)];
      [right, bottom] = [left + width, top + height];
    }
    return [
      (2 * left) / width - 1,
      1 - (2 * top) / height,
      (2 * right) / width - 1,
      1 - (2 * bottom) / height,
    ];
  }

  getPaintedParts(): readonly Rectangle[] {
    return this._paintedParts;
  }

  protected _getMap(caller: string): TesseraMap {
    const map = this.tesseraMap;
    if (!map) throw new NoMapError(caller);
    return map;
  }

  private _isInZoomRange(zoom: FacadeZoom): boolean {
    return zoom >= this.options.minZoom && zoom < this.options.maxZoom + 1;
  }

  private _findPaintedParts(): Rectangle[] {
    if (!this._painted) return [wholePicture];
    const { width, height } = this._canvas;
    const toShare = (pixels: number, length: number) => Math.min(Math.max(pixels / length, 0), 1);
    return this._painted.map(({ min, max }) => [
      toShare(Math.floor(min.x), width),
      toShare(Math.floor(min.y), height),
      toShare(Math.ceil(max.x), width),
      toShare(Math.ceil(max.y), height),
    ]);
  }

  private readonly _onMoveEnd = () => this._redraw();

  private readonly _onResize = () => {
    const { x, y } = this._getMap('resize').getSize();
    const ratio = this.getPixelRatio();
    this._canvas.width = Math.trunc(x * ratio);
    this._canvas.height = Math.trunc(y * ratio);
    // The new size has emptied the canvas; its former picture stays on the map until the next one.
    this._hasNewPicture = false;
    this._redraw();
  };

  private readonly _onRender = () => {
    if (!this._framePending) return;
    this._framePending = false;
    this._textureRefreshAbort?.abort();
    const controller = new AbortController();
    this._textureRefreshAbort = controller;
    void this._refreshPicture(controller);
  };

  private async _refreshPicture(controller: AbortController): Promise<void> {
    const map = this._getMap('draw');
    const zoom = map.getZoom();
    try {
      if (!this._isInZoomRange(zoom)) return;
      await this._draw(Math.round(zoom), controller.signal);
      if (controller.signal.aborted) return;
      this._lastRenderedArea = map.getMercatorBounds();
      this._lastRenderedZoom = zoom;
      this._hasNewPicture = true;
      this._paintedParts = this._findPaintedParts();
      map.engineMap.triggerRepaint();
    } catch (error) {
      if (!controller.signal.aborted) console.error(error);
    } finally {
      if (this._textureRefreshAbort === controller) this._textureRefreshAbort = null;
    }
  }
}
