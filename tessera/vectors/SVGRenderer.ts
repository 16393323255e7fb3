/*
 * Gives each vector path an SVG element of its own inside one root that the base renderer sizes
 * and moves. When the view settles, `_update` makes the root's user units equal to layer points
 * and fires `update`, on which the base class calls `_update` on the registered paths. Shape data
 * can therefore be written in layer points, without conversion. A path has to go through
 * `_initPath` before `_addPath`, since the latter inserts what the former created. On coarse
 * pointers an interactive line also gets a wider double, which shares its data and its click.
 */
import { DomEvent } from '../dom/DomEvent';
import { DomUtil } from '../dom/DomUtil';
import { toBack, toFront } from '../dom/elements';
import { stamp } from '../base/stamp';
import { attachLayerClick } from './attachLayerClick';
import { getDrawnRadii, VectorRenderer } from './VectorRenderer';
import type { CircleMarker } from './CircleMarker';
import type { Path } from './Path';
import type { Polyline } from './Polyline';
import type { PointTSR } from '../geometry/PointTSR';

/**
 * A lone move has no segment, so nothing is painted, yet it replaces the data of a shape that has
 * nothing left to show.
 */
const emptyPath = 'M0 0';

/** A line is hard to hit with a finger when it is thinner than this. */
const fingerWidth = 20;

function createSVG<K extends keyof SVGElementTagNameMap>(tag: K): SVGElementTagNameMap[K] {
  // Without the SVG namespace the browser would create unknown HTML elements, which draw nothing.
  return document.createElementNS('http://www.w3.org/2000/svg', tag);
}

/**
 * Empty, null and 0 all remove the attribute, so a dash that was set earlier does not linger. An
 * array becomes a comma list: [5, 10] is written as "5,10".
 */
function setOrRemove(element: Element, name: string, value: unknown): void {
  if (value) element.setAttribute(name, String(value));
  else element.removeAttribute(name);
}

/** Draws every path as an element of its own, so that the page's events and styles reach it. */
export class SVGRenderer extends VectorRenderer {
  declare _container?: SVGSVGElement;
  _rootGroup?: SVGGElement;
  /** Wide unseen doubles of the lines, for fingers; below everything that is drawn. */
  private fingerGroup?: SVGGElement;
  _svgSize?: PointTSR;
  /**
   * The query object is live, but it is read in `_initPath`, so a path keeps what was decided when
   * it was initialised.
   */
  private readonly coarsePointer = matchMedia('(pointer: coarse)');

  _initContainer(): SVGSVGElement {
    const container = createSVG('svg');
    // The root covers the whole view and would swallow the events meant for what lies below. The
    // value is inherited, so an element that is to be hit must override it.
    container.setAttribute('pointer-events', 'none');
    this._rootGroup = createSVG('g');
    this.fingerGroup = createSVG('g');
    // Later siblings lie on top and are hit first, so a drawn path wins over any finger double at
    // the same spot.
    container.append(this.fingerGroup, this._rootGroup);
    return container;
  }

  override _destroyContainer(): void {
    super._destroyContainer();
    this._rootGroup = undefined;
    this.fingerGroup = undefined;
    // A new container has no size attributes. If the old size were kept, an equal one would make
    // `_resizeContainer` skip writing them.
    this._svgSize = undefined;
  }

  override _resizeContainer(): PointTSR {
    if (!this._container) throw new Error('SVG container not initialized.');
    const size = super._resizeContainer();
    // There is no size before the first call, so the comparison yields undefined and the
    // attributes are written.
    if (!this._svgSize?.equals(size)) {
      this._svgSize = size;
      this._container.setAttribute('width', String(size.x));
      this._container.setAttribute('height', String(size.y));
    }
    return size;
  }

  _update(): void {
    if (!this._container || !this._bounds) throw new Error('SVG container not initialized.');
    const { min } = this._bounds;
    const size = this._bounds.getSize();
    // With a 400 by 300 view, padding 0.1 and the layer origin at its corner this is "-40 -30 480
    // 360" on an element 480 pixels wide, so one unit is one pixel.
    this._container.setAttribute('viewBox', `${min.x} ${min.y} ${size.x} ${size.y}`);
    // While the renderer is being added, `_updatePaths` is not subscribed yet, so this first event
    // does not reach the paths through it.
    this.fire('update');
  }

  /**
   * Creates and registers without inserting. From here on the path is in `_layers`, so zooming and
   * settling reach it.
   */
  _initPath(path: Path): void {
    const element = createSVG('path');
    path._path = element;
    const { className, interactive } = path.options;
    if (className) DomUtil.addClass(element, className);
    if (interactive) DomUtil.addClass(element, 'tessera-interactive');
    path._fingerPath = undefined;
    if (interactive && path.options.stroke && this.coarsePointer.matches) {
      path._fingerPath = createSVG('path');
      path._fingerPath.setAttribute('class', 'tessera-finger-path');
    }
    // Must come after the finger double is made, because its width is set there as well.
    this._updateStyle(path);
    this._layers.set(stamp(path), path);
  }

  _addPath(path: Path): void {
    if (path._path) this._rootGroup?.appendChild(path._path);
    if (path._fingerPath) this.fingerGroup?.appendChild(path._fingerPath);
    for (const element of listElements(path)) {
      path.addInteractiveTarget(element);
      attachLayerClick(element, path);
    }
  }

  _removePath(path: Path): void {
    for (const element of listElements(path)) {
      element.remove();
      path.removeInteractiveTarget(element);
      DomEvent.off(element, 'click');
    }
    this._layers.delete(stamp(path));
  }

  /**
   * Zooming alone projects and settling alone updates; a single path that changed needs both,
   * projection first.
   */
  _updatePath(path: Path): void {
    path._project();
    path._update();
  }

  _updateStyle(path: Path): void {
    const element = path._path;
    if (!element) return;
    const { options } = path;
    // A weight of 2 gives a double of 20 pixels, and a weight of 30 keeps its 30.
    path._fingerPath?.setAttribute('stroke-width', String(Math.max(options.weight, fingerWidth)));
    // While the stroke is off, its other attributes are left as they were; all of them are written
    // again from the options when it returns.
    if (options.stroke) {
      element.setAttribute('stroke', options.color);
      element.setAttribute('stroke-opacity', String(options.opacity));
      element.setAttribute('stroke-width', String(options.weight));
      element.setAttribute('stroke-linecap', options.lineCap);
      element.setAttribute('stroke-linejoin', options.lineJoin);
      setOrRemove(element, 'stroke-dasharray', options.dashArray);
      setOrRemove(element, 'stroke-dashoffset', options.dashOffset);
    } else {
      element.setAttribute('stroke', 'none');
    }
    if (options.fill) {
      element.setAttribute('fill', options.fillColor || options.color);
      element.setAttribute('fill-opacity', String(options.fillOpacity));
      // Under the even-odd rule a ring inside another one is a hole, whichever way its points run.
      element.setAttribute('fill-rule', options.fillRule || 'evenodd');
    } else {
      element.setAttribute('fill', 'none');
    }
  }

  /**
   * Two points, closed, become "M10 20L30 40z". An empty part adds nothing, not even the "z",
   * which would be invalid without a move before it.
   */
  _updatePoly(path: Polyline, closed?: boolean): void {
    let data = '';
    for (const part of path._parts) {
      for (let index = 0; index < part.length; index++) {
        const { x, y } = part[index]!;
        data += `${index ? 'L' : 'M'}${x} ${y}`;
      }
      if (closed && part.length) data += 'z';
    }
    for (const element of listElements(path)) element.setAttribute('d', data || emptyPath);
  }

  _updateCircle(circle: CircleMarker): void {
    const data = circle._empty ? emptyPath : describeCircle(circle);
    for (const element of listElements(circle)) element.setAttribute('d', data);
  }

  _bringToFront(path: Path): void {
    if (path._path) toFront(path._path);
  }

  _bringToBack(path: Path): void {
    if (path._path) toBack(path._path);
  }
}

function listElements(path: Path): SVGPathElement[] {
  return [path._path, path._fingerPath].filter((element) => element !== undefined);
}

/**
 * Two half turns, because an arc that ends where it starts is not drawn. Centre 100,50 with radius
 * 10 starts at 90,50, goes 20 to the right and 20 back.
 */
function describeCircle(circle: CircleMarker): string {
  const { x, y } = circle._point;
  const { radiusX, radiusY } = getDrawnRadii(circle);
  const arc = `a${radiusX},${radiusY} 0 1,0 `;
  return `M${x - radiusX},${y}${arc}${2 * radiusX},0 ${arc}${-2 * radiusX},0 `;
}
