import type { LatLng } from '@tessera';
import { wrapLongitude } from '../../foundation/utils';
import type { Size } from '../gl/Gl';
import { map } from '../map/mapInstance';

const fadeSeconds = 0.1;

/** Keeps a pattern of screen pixels fixed to the ground while the map pans, and hides it while the map zooms. */
export class PatternTranslator {
  private lastCenter: LatLng | null = null;
  private lastZoom = -1;
  private lastTranslation: Size = { x: 0, y: 0 };
  private _opacity = 1;
  private isZooming = false;
  private wasZooming = false;
  private lastUpdateTime = performance.now();

  /** In pattern cells. */
  get translation(): Size {
    return this.lastTranslation;
  }

  get opacity(): number {
    return this._opacity;
  }

  init(): void {
    this.lastZoom = map.getZoom();
    this.lastCenter = map.getCenter();
    map.on('zoomstart', this.startZooming);
    map.on('zoomend', this.endZooming);
  }

  /** Called at every frame; the size of a cell in pixels of the canvas. */
  update(cellSize: Size): void {
    const center = map.getCenter();
    const zoom = map.getZoom();
    if (zoom === this.lastZoom && this.lastCenter) {
      const from = map.project(this.lastCenter, zoom);
      // The map counts longitudes anew where it passes the 180th meridian; the ground lies on.
      const eastward = wrapLongitude(center.lng - this.lastCenter.lng);
      const to = map.project([center.lat, this.lastCenter.lng + eastward], zoom);
      const ratio = map.webGLPixelRatio;
      this.lastTranslation = {
        x: this.lastTranslation.x + ((to.x - from.x) / cellSize.x) * ratio,
        y: this.lastTranslation.y + ((to.y - from.y) / cellSize.y) * ratio,
      };
    }
    const now = performance.now();
    const opacity = this._opacity;
    const hasFlipped = this.isZooming !== this.wasZooming;
    if (!hasFlipped) {
      const change = (now - this.lastUpdateTime) / 1000 / fadeSeconds;
      this._opacity = Math.max(0, Math.min(1, opacity + (this.isZooming ? -change : change)));
    }
    if (hasFlipped || opacity !== this._opacity) map.engineMap.triggerRepaint();

    this.lastCenter = center;
    this.lastZoom = zoom;
    this.lastUpdateTime = now;
    this.wasZooming = this.isZooming;
  }

  destroy(): void {
    map.off('zoomstart', this.startZooming);
    map.off('zoomend', this.endZooming);
  }

  private readonly startZooming = () => {
    this.isZooming = true;
  };

  private readonly endZooming = () => {
    this.isZooming = false;
    map.engineMap.triggerRepaint();
  };
}
