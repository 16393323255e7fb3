import { browserFlags } from '../dom/browserFlags';
import { DomUtil } from '../dom/DomUtil';
import { IconBase, type IconBaseOptions, type IconPart, type IconSize } from './IconBase';
import type { PointForm } from '../geometry/PointTSR';

export interface IconOptions extends IconBaseOptions {
  iconUrl: string | null;
  /** For screens with more than one device pixel to a page pixel. */
  iconRetinaUrl: string | null;
  shadowUrl: string | null;
  shadowRetinaUrl: string | null;
  shadowSize: IconSize | null;
  /** Null means the icon's anchor. */
  shadowAnchor: PointForm | null;
  crossOrigin: boolean | string;
  /** What the picture's server learns of the page; the page's own rule where it is empty. */
  referrerPolicy: ReferrerPolicy;
  /** Folder of the standard marker's pictures, with a slash at its end. */
  imagePath: string | null;
}

const pictureName = 'marker-icon.png';
const stylesheetName = 'tessera.css';

/** An icon made of a picture, with or without a shadow. */
export class Icon extends IconBase {
  static defaultOptions: IconOptions = {
    iconUrl: pictureName,
    iconRetinaUrl: null,
    iconSize: [12, 12],
    iconAnchor: null,
    popupAnchor: [0, 0],
    tooltipAnchor: [0, 0],
    shadowUrl: null,
    shadowRetinaUrl: null,
    shadowSize: null,
    shadowAnchor: null,
    crossOrigin: false,
    referrerPolicy: '',
    className: '',
    imagePath: null,
  };

  /** The standard marker. It takes the default options over when it is made. */
  static Default: typeof DefaultIcon;

  static getIconDefaultDefaultOptions(): Partial<IconOptions> {
    return {
      iconUrl: pictureName,
      iconRetinaUrl: 'marker-icon-2x.png',
      shadowUrl: 'marker-shadow.png',
      iconSize: [25, 41],
      iconAnchor: [12, 41],
      popupAnchor: [1, -34],
      tooltipAnchor: [16, -28],
      shadowSize: [41, 41],
    };
  }

  declare options: IconOptions;

  constructor(options?: Partial<IconOptions> | null) {
    super({ ...Icon.defaultOptions, ...options });
  }

  createIcon(oldElement?: HTMLElement | null): HTMLElement {
    const icon = this._createIcon('icon', oldElement);
    if (!icon) throw new Error('iconUrl not set in Icon options (see the docs).');
    return icon;
  }

  createShadow(oldElement?: HTMLElement | null): HTMLElement | null {
    return this._createIcon('shadow', oldElement);
  }

  _getIconUrl(name: IconPart): string | null {
    const { options } = this;
    const [url, retinaUrl] =
      name === 'icon'
        ? [options.iconUrl, options.iconRetinaUrl]
        : [options.shadowUrl, options.shadowRetinaUrl];
    return (browserFlags.retina && retinaUrl) || url;
  }

  _createIcon(name: IconPart, oldElement?: HTMLElement | null): HTMLImageElement | null {
    const { options } = this;
    const url = this._getIconUrl(name);
    if (!url) return null;
    if (name === 'shadow' && !options.shadowSize) {
      throw new Error("If icon's shadow image is specified, its shadow size must also be specified.");
    }
    const image = oldElement instanceof HTMLImageElement ? oldElement : DomUtil.create('img');
    // Before the address, as a picture is asked for in the mode that holds when its address is set.
    image.referrerPolicy = options.referrerPolicy;
    if (options.crossOrigin || options.crossOrigin === '') {
      image.crossOrigin = options.crossOrigin === true ? '' : options.crossOrigin;
    }
    image.src = url;
    if (name === 'icon') {
      this._setIconStyles(image, name, options.iconSize, options.iconAnchor);
    } else {
      this._setIconStyles(image, name, options.shadowSize, options.shadowAnchor || options.iconAnchor);
    }
    return image;
  }
}

class DefaultIcon extends Icon {
  /** Found out from the page's styles when the options name no folder. */
  static imagePath?: string;

  constructor() {
    super(Icon.getIconDefaultDefaultOptions());
  }

  override _getIconUrl(name: IconPart): string | null {
    const url = super._getIconUrl(name);
    DefaultIcon.imagePath ??= detectImagePath();
    return url && (this.options.imagePath || DefaultIcon.imagePath) + url;
  }
}

Icon.Default = DefaultIcon;

function detectImagePath(): string {
  const probe = DomUtil.create('div', 'tessera-default-icon-path', document.body);
  const background = getComputedStyle(probe).backgroundImage;
  probe.remove();
  const address = /^url\((['"]?)(.*)\1\)$/.exec(background)?.[2];
  if (address?.endsWith(pictureName)) return address.slice(0, -pictureName.length);

  const stylesheet = document.querySelector<HTMLLinkElement>(`link[href$="${stylesheetName}"]`);
  return stylesheet ? stylesheet.href.slice(0, -stylesheetName.length) : '';
}
