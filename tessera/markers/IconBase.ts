import { PointTSR, toPoint, type PointForm } from '../geometry/PointTSR';

/** A pair, or one number for both. */
export type IconSize = PointForm | number;

export interface IconBaseOptions {
  className: string;
  iconSize: IconSize | null;
  /** The point of the icon that sits on the position; null means its centre. */
  iconAnchor: PointForm | null;
  /** From the position to the tip of a popup. */
  popupAnchor: PointForm;
  tooltipAnchor: PointForm;
}

export type IconPart = 'icon' | 'shadow';

/** Makes the elements that a marker shows. */
export abstract class IconBase {
  options: IconBaseOptions;

  constructor(options: IconBaseOptions) {
    this.options = options;
  }

  /** May hand back the element that the marker shows so far, changed to this icon's look. */
  abstract createIcon(oldElement?: HTMLElement | null): HTMLElement;
  abstract createShadow(oldElement?: HTMLElement | null): HTMLElement | null;

  _setIconStyles(
    element: HTMLElement,
    name: IconPart,
    size: IconSize | null | undefined,
    anchor: PointForm | null | undefined,
  ): void {
    const box = typeof size === 'number' ? new PointTSR(size, size) : size && toPoint(size);
    const point = anchor ? toPoint(anchor) : box && box.divideBy(2);
    element.className = `tessera-marker-${name} ${this.options.className || ''}`;
    if (point) {
      element.style.marginLeft = `${-point.x}px`;
      element.style.marginTop = `${-point.y}px`;
    }
    if (box) {
      element.style.width = `${box.x}px`;
      element.style.height = `${box.y}px`;
    }
  }
}
