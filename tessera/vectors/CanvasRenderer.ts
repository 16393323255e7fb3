/*
 * Draws vector paths on a shared canvas and turns the canvas's mouse events into events of single
 * paths. A change to a path widens the area to repaint and asks for one animation frame, in which
 * that area is cleared and the paths touching it are drawn again. A linked list holds the paint
 * order; painting walks it forwards and the search for the path under the pointer walks it
 * backwards. The shape methods paint only while _draw is running, since they rely on the clip and
 * transform in force then.
 */
import { cancelFrame, requestFrame } from '../dom/animationFrame';
import { Bounds } from '../geometry/Bounds';
import { DomEvent, type ListeningElement } from '../dom/DomEvent';
import { DomUtil } from '../dom/DomUtil';
import { requireMap } from '../base/requireMap';
import { stamp } from '../base/stamp';
import { getDrawnRadii, VectorRenderer } from './VectorRenderer';
import type { CircleMarker } from './CircleMarker';
import type { Path } from './Path';
import type { Polyline } from './Polyline';
import type { PointTSR } from '../geometry/PointTSR';
import type { TesseraMap } from '../map/TesseraMap';

/**
 * After a handled mouse move, further moves are ignored for this many milliseconds, because each
 * handled one may test every path.
 */
const hoverPauseMs = 32;

interface PathInfo {
  drawOrder: DrawNode;
  dashArray?: number[] | null;
}

/**
 * The links belong to the renderer's list; a node at either end lacks the link on that side.
 */
interface DrawNode {
  layer: Path;
  prev?: DrawNode;
  next?: DrawNode;
}

/** Paints all its paths into one canvas and finds out itself which one is under the pointer. */
export class CanvasRenderer extends VectorRenderer {
  declare _container?: HTMLCanvasElement;
  _ctx?: CanvasRenderingContext2D;
  /**
   * Canvas pixels per layer point; _resizeContainer sets it and _update uses it for the transform.
   */
  _ctxScale = 1;
  _layerInfos = new Map<number, PathInfo>();
  /** Paths are painted from the first to the last. */
  _drawFirst?: DrawNode;
  _drawLast?: DrawNode;
  /** What waits to be repainted, in layer points; nothing means the whole canvas. */
  _redrawBounds?: Bounds;
  _redrawRequest?: number;
  /**
   * True only inside _draw; without it _updatePoly and _updateCircle return without painting.
   */
  _drawing = false;
  _hoveredLayer?: Path;
  _mouseHoverThrottled = false;
  private hoverTimer?: ReturnType<typeof setTimeout>;

  _initContainer(): HTMLCanvasElement {
    const container = DomUtil.create('canvas');
    DomEvent.on(container, 'mousemove', this._onMouseMove, this);
    DomEvent.on(container, 'click dblclick mousedown mouseup contextmenu', this._onClick, this);
    DomEvent.on(container, 'mouseout', this._handleMouseOut, this);
    (container as ListeningElement)._tessera_disable_events = true;
    const context = container.getContext('2d');
    if (!context) throw new Error('Failed to create Canvas2D context.');
    this._ctx = context;
    return container;
  }

  override onAdd(map: TesseraMap): void {
    super.onAdd(map);
    this._draw();
  }

  /**
   * The frame and the timer are cancelled first so that neither fires for a canvas that is gone.
   * The throttle flag must be reset by hand, as the timer that would have done so no longer runs.
   */
  override _destroyContainer(): void {
    cancelFrame(this._redrawRequest);
    clearTimeout(this.hoverTimer);
    this._redrawRequest = undefined;
    this._mouseHoverThrottled = false;
    this._hoveredLayer = undefined;
    this._ctx = undefined;
    super._destroyContainer();
  }

  override _resizeContainer(): PointTSR {
    const size = super._resizeContainer();
    this._ctxScale = window.devicePixelRatio;
    if (this._container) {
      // With a ratio of 2, a width of 300 becomes 600 canvas pixels. Assigning a size also wipes
      // the canvas and resets its transform, so _update has to set the transform again.
      this._container.width = this._ctxScale * size.x;
      this._container.height = this._ctxScale * size.y;
    }
    return size;
  }

  _update(): void {
    const map = requireMap(this, '_update');
    if ((map._animatingZoom && this._bounds) || !this._ctx || !this._bounds) return;
    const scale = this._ctxScale;
    const { min } = this._bounds;
    // Lets the drawing methods use layer points directly: with scale 2 and min.x 100, a point at x
    // 110 lands on canvas pixel 2 × 110 − 200 = 20.
    this._ctx.setTransform(scale, 0, 0, scale, -min.x * scale, -min.y * scale);
    this.fire('update');
  }

  override _updatePaths(): void {
    // Dropping the partial area makes the _redraw below cover the whole canvas.
    this._redrawBounds = undefined;
    super._updatePaths();
    this._redraw();
  }

  _initPath(path: Path): void {
    const id = stamp(path);
    this._layers.set(id, path);
    const drawOrder: DrawNode = { layer: path };
    this._layerInfos.set(id, { drawOrder });
    this.appendToDrawOrder(drawOrder);
    this._updateDashArray(path);
  }

  _addPath(path: Path): void {
    this._requestRedraw(path);
  }

  _removePath(path: Path): void {
    const id = stamp(path);
    const info = this._layerInfos.get(id);
    if (info) this.takeFromDrawOrder(info.drawOrder);
    this._layerInfos.delete(id);
    this._layers.delete(id);
    if (this._hoveredLayer === path) {
      this._hoveredLayer = undefined;
      this._container?.classList.remove('tessera-interactive');
    }
    // The path is already out of the draw order, but its last pixel bounds still mark the place to
    // clear.
    this._requestRedraw(path);
  }

  _updatePath(path: Path): void {
    // The old place is added before projecting and the new one afterwards, so that the frame
    // clears the path where it was and paints it where it is.
    this._extendRedrawBounds(path);
    path._project();
    path._update();
    this._requestRedraw(path);
  }

  _updateStyle(path: Path): void {
    this._updateDashArray(path);
    this._requestRedraw(path);
  }

  _updateDashArray(path: Path): void {
    const info = this._layerInfos.get(stamp(path));
    if (!info) return;
    const { dashArray } = path.options;
    if (typeof dashArray !== 'string') {
      info.dashArray = dashArray;
      return;
    }
    // "5, 10" becomes [5, 10]. If a piece is not a number, the previous dash list stays in use.
    const lengths = dashArray.split(/[, ]+/).map(Number);
    if (!lengths.some(Number.isNaN)) info.dashArray = lengths;
  }

  _requestRedraw(path: Path): void {
    if (!this._map) return;
    this._extendRedrawBounds(path);
    // Further changes before the frame runs only widen the area; they share the request already
    // made.
    this._redrawRequest ??= requestFrame(this._redraw, this);
  }

  _extendRedrawBounds(path: Path): void {
    if (!path._pxBounds) return;
    // A stroke reaches half its weight beyond the line, so a weight of 3 needs 1.5 and gets a
    // margin of 4.
    const margin = (path.options.weight || 0) + 1;
    this._redrawBounds ??= new Bounds();
    this._redrawBounds.extend(path._pxBounds.min.subtract([margin, margin]));
    this._redrawBounds.extend(path._pxBounds.max.add([margin, margin]));
  }

  _redraw(): void {
    // _updatePaths calls this directly, so a frame still waiting is cancelled to avoid painting
    // twice.
    cancelFrame(this._redrawRequest);
    this._redrawRequest = undefined;
    if (this._redrawBounds) {
      // Rounds outwards, for example 10.4 to 20.2 becomes 10 to 21, so that clearing and clipping
      // use the same whole-numbered rectangle.
      this._redrawBounds = new Bounds(this._redrawBounds.min.floor(), this._redrawBounds.max.ceil());
    }
    this._clear();
    this._draw();
    // Reset only now, because both _clear and _draw read the area.
    this._redrawBounds = undefined;
  }

  _clear(): void {
    const context = this._ctx;
    if (!context || !this._container) return;
    if (this._redrawBounds) {
      const { min } = this._redrawBounds;
      const size = this._redrawBounds.getSize();
      context.clearRect(min.x, min.y, size.x, size.y);
    } else {
      context.save();
      // The canvas size is in its own pixels, whereas the current transform expects layer points;
      // restore brings the transform back.
      context.resetTransform();
      context.clearRect(0, 0, this._container.width, this._container.height);
      context.restore();
    }
  }

  _draw(): void {
    const context = this._ctx;
    if (!context) return;
    const bounds = this._redrawBounds;
    context.save();
    try {
      if (bounds) {
        const size = bounds.getSize();
        context.beginPath();
        context.rect(bounds.min.x, bounds.min.y, size.x, size.y);
        // Paths may reach beyond the cleared area. Without the clip they would be painted a second
        // time there, and translucent ones would grow darker.
        context.clip();
      }
      this._drawing = true;
      for (let node = this._drawFirst; node; node = node.next) {
        const { layer } = node;
        if (!bounds || (layer._pxBounds && bounds.intersects(layer._pxBounds))) layer._updatePath();
      }
    } finally {
      // Runs even if a path throws, so that neither the clip nor the drawing flag outlives this
      // pass.
      this._drawing = false;
      context.restore();
    }
  }

  _updatePoly(path: Polyline, closed?: boolean): void {
    const context = this._ctx;
    if (!this._drawing || !context || !path._parts.length) return;
    // All parts go into one canvas path, so that under the even-odd rule an inner ring cuts a hole
    // in the outer one.
    context.beginPath();
    for (const part of path._parts) {
      for (let index = 0; index < part.length; index++) {
        const { x, y } = part[index]!;
        if (index) context.lineTo(x, y);
        else context.moveTo(x, y);
      }
      if (closed) context.closePath();
    }
    this._fillStroke(context, path);
  }

  _updateCircle(circle: CircleMarker): void {
    const context = this._ctx;
    if (!this._drawing || !context || circle._empty) return;
    const { x, y } = circle._point;
    const { radiusX, radiusY } = getDrawnRadii(circle);
    context.beginPath();
    context.ellipse(x, y, radiusX, radiusY, 0, 0, Math.PI * 2);
    this._fillStroke(context, circle);
  }

  _fillStroke(context: CanvasRenderingContext2D, path: Path): void {
    const { options } = path;
    // The fill comes first, so the inner half of the stroke lies on top of it.
    if (options.fill) {
      context.globalAlpha = options.fillOpacity ?? 1;
      context.fillStyle = options.fillColor || options.color;
      context.fill(options.fillRule || 'evenodd');
    }
    // Canvas ignores a line width of 0 and would keep the previous path's width, so such a stroke
    // is skipped.
    if (options.stroke && options.weight !== 0) {
      // The context remembers the last dash pattern; the empty list returns to a solid line.
      context.setLineDash(this._layerInfos.get(stamp(path))?.dashArray ?? []);
      context.globalAlpha = options.opacity;
      context.lineWidth = options.weight;
      context.strokeStyle = options.color;
      context.lineCap = options.lineCap;
      context.lineJoin = options.lineJoin;
      context.stroke();
    }
  }

  _bringToFront(path: Path): void {
    const node = this._layerInfos.get(stamp(path))?.drawOrder;
    if (!node?.next) return;
    this.takeFromDrawOrder(node);
    this.appendToDrawOrder(node);
    this._requestRedraw(path);
  }

  _bringToBack(path: Path): void {
    const node = this._layerInfos.get(stamp(path))?.drawOrder;
    // A node without a predecessor is already at the back. Past this check the list holds at least
    // one other node, so _drawLast stays valid.
    if (!node?.prev) return;
    this.takeFromDrawOrder(node);
    node.next = this._drawFirst;
    if (this._drawFirst) this._drawFirst.prev = node;
    this._drawFirst = node;
    this._requestRedraw(path);
  }

  _onClick(event: MouseEvent): void {
    const map = requireMap(this, '_onClick');
    this._fireEvent(this.findPathAt(map.mouseEventToLayerPoint(event)), event);
  }

  _onMouseMove(event: MouseEvent): void {
    const map = this.tesseraMap;
    // Paths are not searched while the map is being dragged or is animating a zoom.
    if (!map || map.draggingMoving || map._animatingZoom) return;
    this._handleMouseHover(event, map.mouseEventToLayerPoint(event));
  }

  _handleMouseHover(event: MouseEvent, point: PointTSR): void {
    if (this._mouseHoverThrottled) return;
    const hit = this.findPathAt(point);
    if (hit !== this._hoveredLayer) {
      // The old path gets its mouseout before the new one gets its mouseover; the mousemove itself
      // follows for whichever path is now hovered.
      this._handleMouseOut(event);
      if (hit) {
        this._container?.classList.add('tessera-interactive');
        this._fireEvent(hit, event, 'mouseover');
        this._hoveredLayer = hit;
      }
    }
    this._fireEvent(this._hoveredLayer, event);
    this._mouseHoverThrottled = true;
    this.hoverTimer = setTimeout(() => {
      this._mouseHoverThrottled = false;
    }, hoverPauseMs);
  }

  _handleMouseOut(event: MouseEvent): void {
    const path = this._hoveredLayer;
    if (!path) return;
    this._container?.classList.remove('tessera-interactive');
    this._fireEvent(path, event, 'mouseout');
    this._hoveredLayer = undefined;
    // Lifts the pause so that the next move, perhaps back onto a path, is handled at once.
    this._mouseHoverThrottled = false;
  }

  _fireEvent(path: Path | undefined, event: MouseEvent, type = event.type): void {
    // Without a path the map receives undefined in place of a list. The type may differ from the
    // event's own, as mouseover is derived here from a mousemove.
    requireMap(this, '_fireEvent')._fireDOMEvent(event, type, path && [path]);
  }

  /** The topmost interactive path; others do not shield what lies below them. */
  private findPathAt(point: PointTSR): Path | undefined {
    for (let node = this._drawLast; node; node = node.prev) {
      const { layer } = node;
      if (layer.options.interactive && layer._containsPoint(point)) return layer;
    }
    return undefined;
  }

  private appendToDrawOrder(node: DrawNode): void {
    node.prev = this._drawLast;
    node.next = undefined;
    if (this._drawLast) this._drawLast.next = node;
    this._drawLast = node;
    // Takes effect only when the list was empty.
    this._drawFirst ??= node;
  }

  /**
   * The node must be in the list: one without neighbours is taken for the sole entry, and both
   * ends are cleared.
   */
  private takeFromDrawOrder(node: DrawNode): void {
    const { prev, next } = node;
    if (prev) prev.next = next;
    else this._drawFirst = next;
    if (next) next.prev = prev;
    else this._drawLast = prev;
    node.prev = undefined;
    node.next = undefined;
  }
}
