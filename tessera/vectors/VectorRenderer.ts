import { stamp } from '../base/stamp';
import { RendererBase, type RendererOptions } from './RendererBase';
import type { CircleMarker } from './CircleMarker';
import type { Path } from './Path';
import type { Polyline } from './Polyline';
import type { LayerOptions } from '../base/FacadeLayer';
import type { TesseraMap } from '../map/TesseraMap';

export interface VectorRendererOptions extends RendererOptions {
  /** Pixels added to the hit tolerance of every path. */
  tolerance: number;
}

/** Whole pixels, and never less than a visible dot. */
export function getDrawnRadii(circle: CircleMarker): { radiusX: number; radiusY: number } {
  const radiusX = Math.max(Math.round(circle._radius), 1);
  return { radiusX, radiusY: Math.max(Math.round(circle._radiusPixels), 1) || radiusX };
}

/** A renderer that holds paths; the subclasses say how they are drawn. */
export abstract class VectorRenderer extends RendererBase {
  static override defaultOptions: VectorRendererOptions = { ...RendererBase.defaultOptions, tolerance: 0 };

  declare options: VectorRendererOptions;
  _layers = new Map<number, Path>();

  constructor(options?: Partial<VectorRendererOptions>) {
    super({ ...VectorRenderer.defaultOptions, ...options } as LayerOptions);
    stamp(this);
  }

  /** Prepares for the renderer's new area and fires `update`, on which the paths are cut to it. */
  abstract _update(): void;
  abstract _initPath(path: Path): void;
  abstract _addPath(path: Path): void;
  abstract _removePath(path: Path): void;
  abstract _updatePath(path: Path): void;
  abstract _updateStyle(path: Path): void;
  abstract _updatePoly(path: Polyline, closed?: boolean): void;
  abstract _updateCircle(circle: CircleMarker): void;
  abstract _bringToFront(path: Path): void;
  abstract _bringToBack(path: Path): void;

  override onAdd(map: TesseraMap): void {
    super.onAdd(map);
    this.on('update', this._updatePaths, this);
  }

  override onRemove(map: TesseraMap): void {
    this.off('update', this._updatePaths, this);
    super.onRemove(map);
  }

  _onSettled(): void {
    this._update();
  }

  _onZoomEnd(): void {
    for (const path of this._layers.values()) path._project();
  }

  _updatePaths(): void {
    for (const path of this._layers.values()) path._update();
  }
}
