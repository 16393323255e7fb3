import { SVGRenderer, type Path, type Polyline } from '@tessera';

const outlinePx = 1;

const createSVG = (tag: string) => document.createElementNS('http://www.w3.org/2000/svg', tag);

/** Draws what the user has drawn or opened: with a dark edge, so that it is seen on the pale map of the near zooms too. */
export class OutlinedRenderer extends SVGRenderer {
  private readonly group = createSVG('g');
  private readonly outlines = new Map<Path, SVGElement>();

  override _initContainer(): SVGSVGElement {
    const container = super._initContainer();
    this.group.style.cssText =
      'fill: none; stroke: rgb(20 25 35 / 0.5); stroke-linecap: round; stroke-linejoin: round';
    container.prepend(this.group);
    // Over the coloured areas of warnings and dangers, whichever came first.
    container.style.zIndex = '1';
    return container;
  }

  override _updatePoly(path: Polyline, closed?: boolean): void {
    super._updatePoly(path, closed);
    const { stroke, weight, opacity } = path.options;
    if (!stroke || !weight || !opacity) return;
    if (!this.outlines.has(path)) this.outlines.set(path, this.group.appendChild(createSVG('path')));
    const outline = this.outlines.get(path)!;
    outline.setAttribute('stroke-width', String(weight + 2 * outlinePx));
    outline.setAttribute('d', path._path?.getAttribute('d') ?? '');
  }

  override _removePath(path: Path): void {
    super._removePath(path);
    this.outlines.get(path)?.remove();
    this.outlines.delete(path);
  }
}
