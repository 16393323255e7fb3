import { constrainCamera } from '../engine';
import { toEngineBounds, toEngineCoordinate } from '../geometry/engineCoordinates';
import { latLng, type LatLngForm } from '../geometry/LatLng';
import { makeEasing } from './makeEasing';
import { MapView } from './MapView';
import { isPointLike, toPoint, type PointForm } from '../geometry/PointTSR';
import { zoomToEngine, type EngineZoom, type FacadeZoom } from '../geometry/zoomUnits';
import type { EaseToOptions, PaddingOptions } from 'maplibre-gl';
import type { LatLngBoundsForm } from '../geometry/LatLngBounds';

export interface MoveOptions {
  animate?: boolean;
  /** Milliseconds. */
  duration?: number;
  /** From 0.2 (slows down most) to 1 (even speed). */
  easeLinearity?: number;
}

export interface FitOptions extends MoveOptions {
  padding?: number | PaddingOptions;
  paddingTopLeft?: PointForm;
  paddingBottomRight?: PointForm;
}

/** Moves the view. Without the option `animate`, it jumps. */
export class MapCamera extends MapView {
  setView(center: LatLngForm, zoom?: FacadeZoom | null, options?: MoveOptions): this {
    const camera: EaseToOptions = { ...toEaseOptions(options), center: toEngineCoordinate(center) };
    if (zoom != null) camera.zoom = zoomToEngine(zoom);
    this.engineMap.easeTo(camera);
    return this;
  }

  setZoom(zoom: FacadeZoom, options?: MoveOptions): this {
    return this.setView(this.getCenter(), zoom, options);
  }

  zoomIn(delta?: number | null, options?: MoveOptions): this {
    return this.setZoom(this.getZoom() + (delta || this.options.zoomDelta), options);
  }

  zoomOut(delta?: number | null, options?: MoveOptions): this {
    return this.setZoom(this.getZoom() - (delta || this.options.zoomDelta), options);
  }

  /** Zooms so that the given container point or place stays where it is on screen. */
  setZoomAround(fixed: PointForm | LatLngForm, zoom: FacadeZoom, options?: MoveOptions): this {
    const middle = this.getSize().divideBy(2);
    const point = isPointLike(fixed) ? toPoint(fixed) : this.latLngToContainerPoint(fixed);
    const offset = point.subtract(middle).multiplyBy(1 - 1 / this.getZoomScale(zoom));
    return this.setView(this.containerPointToLatLng(middle.add(offset)), zoom, options);
  }

  panTo(center: LatLngForm, options?: MoveOptions): this {
    return this.setView(center, undefined, options);
  }

  panBy(offset: PointForm, options?: MoveOptions): this {
    const { x, y } = toPoint(offset);
    this.engineMap.easeTo({
      ...toEaseOptions(options),
      center: this.engineMap.getCenter(),
      offset: [-x, -y],
    });
    return this;
  }

  flyTo(center: LatLngForm, zoom?: EngineZoom, options?: MoveOptions): this {
    this.engineMap.flyTo({ ...toEaseOptions(options), center: toEngineCoordinate(center), zoom });
    return this;
  }

  flyToBounds(bounds: LatLngBoundsForm, options?: FitOptions): this {
    const camera = this.engineMap.cameraForBounds(toEngineBounds(bounds), { padding: toPadding(options) });
    if (camera?.center)
      this.engineMap.flyTo({ ...toEaseOptions(options), center: camera.center, zoom: camera.zoom });
    return this;
  }

  fitBounds(bounds: LatLngBoundsForm, options?: FitOptions): this {
    this.engineMap.fitBounds(toEngineBounds(bounds), {
      ...toEaseOptions(options),
      linear: true,
      padding: toPadding(options),
    });
    return this;
  }

  fitWorld(options?: FitOptions): this {
    return this.fitBounds([latLng(-90, -180), latLng(90, 180)], options);
  }

  panInsideBounds(bounds: LatLngBoundsForm, options?: MoveOptions): this {
    const { center, zoom } = constrainCamera(this.engineMap, toEngineBounds(bounds));
    this.engineMap.easeTo({ ...toEaseOptions(options), center, zoom });
    return this;
  }

  setMaxBounds(bounds?: LatLngBoundsForm | null): this {
    this.engineMap.setMaxBounds(bounds ? toEngineBounds(bounds) : null);
    return this;
  }

  setMinZoom(zoom: EngineZoom | null): this {
    this.engineMap.setMinZoom(zoom);
    return this;
  }

  setMaxZoom(zoom: EngineZoom | null): this {
    this.engineMap.setMaxZoom(zoom);
    return this;
  }

  stop(): this {
    this.engineMap.stop();
    return this;
  }
}

function toEaseOptions({ animate = false, duration = 250, easeLinearity }: MoveOptions = {}) {
  return { animate, duration: animate ? duration : 0, easing: makeEasing(easeLinearity) };
}

function toPadding(options: FitOptions = {}): number | PaddingOptions | undefined {
  const { padding, paddingTopLeft, paddingBottomRight } = options;
  if (padding !== undefined || (!paddingTopLeft && !paddingBottomRight)) return padding;
  const topLeft = toPoint(paddingTopLeft ?? [0, 0]);
  const bottomRight = toPoint(paddingBottomRight ?? [0, 0]);
  return { left: topLeft.x, top: topLeft.y, right: bottomRight.x, bottom: bottomRight.y };
}
