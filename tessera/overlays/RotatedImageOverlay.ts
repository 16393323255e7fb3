/*
 * Shows an image overlay turned by a fixed angle. The base class places the picture, and each
 * reset then adds the rotation to its CSS transform.
 */
import { ImageOverlay, type ImageOverlayOptions } from './ImageOverlay';
import type { LatLngBoundsForm } from '../geometry/LatLngBounds';

export interface RotatedImageOverlayOptions extends ImageOverlayOptions {
  /** Degrees, clockwise, about the picture's middle. */
  angle: number;
}

export class RotatedImageOverlay extends ImageOverlay {
  static override defaultOptions: RotatedImageOverlayOptions = { ...ImageOverlay.defaultOptions, angle: 0 };

  declare options: RotatedImageOverlayOptions;

  constructor(
    url: string | HTMLImageElement,
    bounds: LatLngBoundsForm,
    options?: Partial<RotatedImageOverlayOptions> | null,
  ) {
    // Spreading null or undefined options adds nothing, so the defaults remain.
    super(url, bounds, { ...RotatedImageOverlay.defaultOptions, ...options });
  }

  override _reset(): void {
    super._reset();
    // Added last, the rotation acts first in CSS, before the base's placement.
    if (this._image) this._image.style.transform += ` rotate(${this.options.angle}deg)`;
  }
}
