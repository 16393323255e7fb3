/*
 * Turns the facade's commands for moving the view into camera moves of the engine map, converting
 * places, zooms and easing options on the way. Plain moves and zooms end in setView, while the
 * methods that fit bounds first let findCameraFor work out a centre and zoom. The class holds no
 * state of its own: each command starts from the engine's present view, and the public methods
 * return the map for chaining.
 */
import { constrainCamera } from '../engine';
import { toEngineBounds, toEngineCoordinate } from '../geometry/engineCoordinates';
import { latLng, type LatLngForm } from '../geometry/LatLng';
import { makeEasing } from './makeEasing';
import { MapView } from './MapView';
import { toLatLngBounds, type LatLngBoundsForm } from '../geometry/LatLngBounds';
import { isPointLike, toPoint, type PointForm } from '../geometry/PointTSR';
import { zoomToEngine, zoomToFacade, type EngineZoom, type FacadeZoom } from '../geometry/zoomUnits';
import type { EaseToOptions, PaddingOptions } from 'maplibre-gl';

export interface MoveOptions {
  animate?: boolean;
  /** Milliseconds. */
  duration?: number;
  /** From 0.2 (slows down most) to 1 (even speed). */
  easeLinearity?: number;
}

/**
 * A given `padding` wins over the two corner paddings, even when it is 0.
 */
export interface FitOptions extends MoveOptions {
  padding?: number | PaddingOptions;
  paddingTopLeft?: PointForm;
  paddingBottomRight?: PointForm;
  /** Small bounds are shown no closer. */
  maxZoom?: FacadeZoom;
}

/** Moves the view. Without the option `animate`, it jumps. */
export class MapCamera extends MapView {
  setView(center: LatLngForm, zoom?: FacadeZoom | null, options?: MoveOptions): this {
    const camera: EaseToOptions = { ...toEaseOptions(options), center: toEngineCoordinate(center) };
    // Without a zoom the engine keeps its present one; 0 is a real zoom and must pass.
    if (zoom != null) camera.zoom = zoomToEngine(zoom);
    this.engineMap.easeTo(camera);
    return this;
  }

  setZoom(zoom: FacadeZoom, options?: MoveOptions): this {
    return this.setView(this.getCenter(), zoom, options);
  }

  zoomIn(delta?: number | null, options?: MoveOptions): this {
    // A delta of 0 counts as not given and falls back to the option.
    return this.setZoom(this.getZoom() + (delta || this.options.zoomDelta), options);
  }

  zoomOut(delta?: number | null, options?: MoveOptions): this {
    return this.setZoom(this.getZoom() - (delta || this.options.zoomDelta), options);
  }

  /** Zooms so that the given container point or place stays where it is on screen. */
  setZoomAround(fixed: PointForm | LatLngForm, zoom: FacadeZoom, options?: MoveOptions): this {
    const middle = this.getSize().divideBy(2);
    const point = isPointLike(fixed) ? toPoint(fixed) : this.latLngToContainerPoint(fixed);
    // In a view 800 wide, zoom one step in around x = 600: the scale is 2, the offset 200 * (1 -
    // 1/2) = 100, so the new centre is the place now at 500. Doubling its distance of 100 to the
    // fixed place puts that back at 600.
    const offset = point.subtract(middle).multiplyBy(1 - 1 / this.getZoomScale(zoom));
    return this.setView(this.containerPointToLatLng(middle.add(offset)), zoom, options);
  }

  panTo(center: LatLngForm, options?: MoveOptions): this {
    return this.setView(center, undefined, options);
  }

  /**
   * The present centre is kept as the target but shown away from the middle: with x = 100 it ends
   * 100 pixels further left, so the view moves right.
   */
  panBy(offset: PointForm, options?: MoveOptions): this {
    const { x, y } = toPoint(offset);
    this.engineMap.easeTo({
      ...toEaseOptions(options),
      center: this.engineMap.getCenter(),
      offset: [-x, -y],
    });
    return this;
  }

  /**
   * The zoom is on the engine's scale and passes unconverted, unlike in setView.
   */
  flyTo(center: LatLngForm, zoom?: EngineZoom, options?: MoveOptions): this {
    this.engineMap.flyTo({ ...toEaseOptions(options), center: toEngineCoordinate(center), zoom });
    return this;
  }

  flyToBounds(bounds: LatLngBoundsForm, options?: FitOptions): this {
    const camera = this.findCameraFor(bounds, options);
    // If no camera fits, the view stays as it is.
    if (camera) this.engineMap.flyTo({ ...toEaseOptions(options), ...camera });
    return this;
  }

  fitBounds(bounds: LatLngBoundsForm, options?: FitOptions): this {
    const camera = this.findCameraFor(bounds, options);
    if (camera) this.engineMap.easeTo({ ...toEaseOptions(options), ...camera });
    return this;
  }

  /** Nothing where the paddings leave no room. What is too large for the lowest zoom has its middle there, too. */
  private findCameraFor(bounds: LatLngBoundsForm, options?: FitOptions) {
    const padding = toPadding(options);
    // Only the zoom is taken from the engine's answer; the centre is worked out below for the zoom
    // that remains after clamping.
    const fitting = this.engineMap.cameraForBounds(toEngineBounds(bounds), { padding });
    if (!fitting) return undefined;
    const highest = Math.min(options?.maxZoom ?? Infinity, zoomToFacade(this.getMaxZoom()));
    // The map's lowest zoom is applied last and so wins: with a `maxZoom` of 2 and a lowest zoom
    // of 3, the result is 3.
    const zoom = Math.max(zoomToFacade(this.getMinZoom()), Math.min(highest, zoomToFacade(fitting.zoom!)));
    const box = toLatLngBounds(bounds);
    // The middle is taken in projected pixels, because Mercator stretches latitudes and the mean
    // of the degrees would sit off centre.
    const corners = this.project(box.getNorthWest(), zoom).add(this.project(box.getSouthEast(), zoom));
    const { left = 0, right = 0, top = 0, bottom = 0 } = padding;
    // With 100 pixels of padding on the left only, the centre moves 50 to the left, which puts the
    // bounds in the middle of the free area.
    const middle = corners.subtract([left - right, top - bottom]).divideBy(2);
    return { center: toEngineCoordinate(this.unproject(middle, zoom)), zoom: zoomToEngine(zoom) };
  }

  fitWorld(options?: FitOptions): this {
    return this.fitBounds([latLng(-90, -180), latLng(90, 180)], options);
  }

  panInsideBounds(bounds: LatLngBoundsForm, options?: MoveOptions): this {
    // The zoom is taken over along with the centre, so this can change the zoom as well.
    const { center, zoom } = constrainCamera(this.engineMap, toEngineBounds(bounds));
    this.engineMap.easeTo({ ...toEaseOptions(options), center, zoom });
    return this;
  }

  /**
   * No bounds lift the limit.
   */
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
  // A duration given without `animate` has no effect.
  return { animate, duration: animate ? duration : 0, easing: makeEasing(easeLinearity) };
}

function toPadding(options: FitOptions = {}): PaddingOptions {
  const { padding, paddingTopLeft = [0, 0], paddingBottomRight = [0, 0] } = options;
  if (typeof padding === 'number') return { left: padding, top: padding, right: padding, bottom: padding };
  if (padding) return padding;
  const [topLeft, bottomRight] = [toPoint(paddingTopLeft), toPoint(paddingBottomRight)];
  return { left: topLeft.x, top: topLeft.y, right: bottomRight.x, bottom: bottomRight.y };
}
