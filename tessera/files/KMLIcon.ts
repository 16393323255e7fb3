import { DomEvent } from '../dom/DomEvent';
import { Icon, type IconOptions } from '../markers/Icon';
import { toPoint, type PointForm } from '../geometry/PointTSR';

export interface KMLIconOptions extends IconOptions {
  /** The hot spot: the point of the picture that sits on the position, counted from the lower left. */
  anchorRef: { x?: number; y?: number };
  /** "fraction" for a share of the picture's size, else pixels. */
  anchorType: { x?: string | null; y?: string | null };
}

/** An icon of a KML file, placed by its hot spot; without one the anchor counts, as in any icon. */
export class KMLIcon extends Icon {
  static override defaultOptions: KMLIconOptions = {
    ...Icon.defaultOptions,
    referrerPolicy: 'no-referrer',
    iconSize: [32, 32],
    iconAnchor: [16, 16],
    anchorRef: {},
    anchorType: {},
  };

  declare options: KMLIconOptions;

  constructor(options?: Partial<KMLIconOptions> | null) {
    super({ ...KMLIcon.defaultOptions, ...options });
    const { x: width, y: height } = toPoint(this.options.iconSize as PointForm);
    const { anchorRef, anchorType } = this.options;
    if (anchorRef.x === undefined && anchorRef.y === undefined) return;
    const { x = 0, y = 0 } = anchorRef;
    this.options.iconAnchor = [
      anchorType.x === 'fraction' ? x * width : x,
      height - 1 - (anchorType.y === 'fraction' ? y * height : y),
    ];
    this.options.popupAnchor = [0, -0.83 * height];
  }

  /** Files outlive the servers of their pictures; the standard marker takes the place of a missing one. */
  override createIcon(oldElement?: HTMLElement | null): HTMLElement {
    const image = super.createIcon(oldElement);
    const showDefault = () => {
      DomEvent.off(image, 'error');
      const { className } = image;
      createDefaultKMLIcon().createIcon(image);
      image.className = className;
    };
    DomEvent.on(image, 'error', showDefault);
    return image;
  }
}

/** The standard marker, with its pictures from the folder of the KML icons where that is set. */
export function createDefaultKMLIcon(): Icon {
  const icon = new Icon.Default();
  icon.options.imagePath = KMLIcon.defaultOptions.imagePath ?? icon.options.imagePath;
  return icon;
}
