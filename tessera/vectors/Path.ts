import { FacadeLayer, type LayerOptions } from '../base/FacadeLayer';
import { addTooltipFocusListeners, setAriaDescribedBy } from '../overlays/tooltipAccess';
import type { Bounds } from '../geometry/Bounds';
import type { PointTSR } from '../geometry/PointTSR';
import type { TesseraMap } from '../map/TesseraMap';
import type { VectorRenderer } from './VectorRenderer';

export interface PathOptions extends LayerOptions {
  /** Whether the outline is drawn. */
  stroke: boolean;
  color: string;
  weight: number;
  opacity: number;
  lineCap: CanvasLineCap;
  lineJoin: CanvasLineJoin;
  /** Lengths of dashes and gaps, also as a text with commas or blanks. */
  dashArray: string | number[] | null;
  /** Only the SVG renderer uses it. */
  dashOffset: string | number | null;
  fill: boolean;
  /** Null means `color`. */
  fillColor: string | null;
  fillOpacity: number;
  fillRule: CanvasFillRule;
  /** Classes of the path's own element, where the renderer makes one. */
  className: string;
  /** Whether the path answers the pointer. */
  interactive: boolean;
  bubblingMouseEvents: boolean;
  /** Null leaves the choice to the map. */
  renderer: VectorRenderer | null;
}

/** Base of the shapes that a vector renderer draws. */
export abstract class Path extends FacadeLayer {
  static override defaultOptions: PathOptions = {
    ...FacadeLayer.defaultOptions,
    stroke: true,
    color: '#3388ff',
    weight: 3,
    opacity: 1,
    lineCap: 'round',
    lineJoin: 'round',
    dashArray: null,
    dashOffset: null,
    fill: false,
    fillColor: null,
    fillOpacity: 0.2,
    fillRule: 'evenodd',
    className: '',
    interactive: false,
    bubblingMouseEvents: true,
    renderer: null,
  };

  readonly type = 'Path';
  declare options: PathOptions;
  _renderer?: VectorRenderer;
  /** The path's element, where the renderer makes one. */
  _path?: SVGPathElement;
  /** A wide unseen double of it on touch screens. */
  _fingerPath?: SVGPathElement;
  /** What the path covers, its hit tolerance included, in layer points. */
  _pxBounds?: Bounds;

  constructor(options?: Partial<PathOptions> | null) {
    super({ ...Path.defaultOptions, ...options });
  }

  /** Turns the positions into layer points of the current zoom. */
  abstract _project(): void;
  /** Cuts the projected shape to the renderer's area and has it drawn. */
  abstract _update(): void;
  /** Has the renderer draw the shape as it was last cut. */
  abstract _updatePath(): void;
  abstract _updateBounds(): void;
  abstract _containsPoint(point: PointTSR): boolean;

  override beforeAdd(map: TesseraMap): void {
    this._renderer = map.getRenderer(this) as VectorRenderer;
  }

  override onAdd(_map: TesseraMap): void {
    this._renderer?._initPath(this);
    this._reset();
    this._renderer?._addPath(this);
  }

  override onRemove(_map: TesseraMap): void {
    this._renderer?._removePath(this);
  }

  redraw(): this {
    if (this._map) this._renderer?._updatePath(this);
    return this;
  }

  setStyle(style?: Partial<PathOptions> | null): this {
    this.options = { ...this.options, ...style };
    this._renderer?._updateStyle(this);
    if (this.options.stroke && style && Object.hasOwn(style, 'weight')) this._updateBounds();
    return this;
  }

  bringToFront(): this {
    this._renderer?._bringToFront(this);
    return this;
  }

  bringToBack(): this {
    this._renderer?._bringToBack(this);
    return this;
  }

  override _addTooltipFocusListeners(owner: FacadeLayer): void {
    if (this._path) addTooltipFocusListeners(this._path, this, owner);
  }

  override _setAriaDescribedByTooltipLayer(owner: FacadeLayer): void {
    if (this._path) setAriaDescribedBy(this._path, owner);
  }

  _reset(): void {
    this._project();
    this._update();
  }

  /** Pixels from the shape at which the pointer still hits it. */
  _clickTolerance(): number {
    const reach = this.options.stroke ? this.options.weight / 2 : 0;
    return reach + (this._renderer?.options.tolerance || 0);
  }
}
