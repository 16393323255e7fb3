/*
 * Makes a marker's icon from a div that holds the caller's text or element, and gives it no
 * shadow. A div that the marker already shows is filled and styled anew instead of being replaced.
 */
import { DomUtil } from '../dom/DomUtil';
import { toPoint, type PointForm } from '../geometry/PointTSR';
import { IconBase, type IconBaseOptions } from './IconBase';

export interface DivIconOptions extends IconBaseOptions {
  /** The caller's own markup; never put foreign text into it unescaped. */
  html: string | HTMLElement | false;
  /** Offset of a background picture. */
  bgPos: PointForm | null;
}

/** An icon made of the caller's markup. */
export class DivIcon extends IconBase {
  static defaultOptions: DivIconOptions = {
    className: 'tessera-div-icon',
    html: false,
    iconSize: [12, 12],
    iconAnchor: null,
    bgPos: null,
    popupAnchor: [0, 0],
    tooltipAnchor: [0, 0],
  };

  declare options: DivIconOptions;

  constructor(options?: Partial<DivIconOptions> | null) {
    super({ ...DivIcon.defaultOptions, ...options });
  }

  createIcon(oldElement?: HTMLElement | null): HTMLElement {
    const { html, bgPos, iconSize, iconAnchor } = this.options;
    const element = oldElement?.tagName === 'DIV' ? oldElement : DomUtil.create('div');
    // An element is moved, not copied, so one given to two icons ends up in the div made last.
    if (html instanceof Element) element.replaceChildren(html);
    else element.innerHTML = html || '';
    const offset = bgPos && toPoint(bgPos);
    // A bgPos of [10, 20] becomes -10px -20px, which shifts the picture left and up.
    element.style.backgroundPosition = offset ? `${-offset.x}px ${-offset.y}px` : '';
    this._setIconStyles(element, 'icon', iconSize, iconAnchor);
    return element;
  }

  createShadow(): null {
    return null;
  }
}
