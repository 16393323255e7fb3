/*
 * Turns the dragging of a marker's icon into positions and events of the marker. A `Draggable` on
 * the icon reports the pointer; `_onDrag` reads the icon's place and writes `_latlng`, while
 * `_adjustPan` repeats itself frame by frame near an edge. Besides the pointer, panning and a new
 * placing by the map also move the icon, and both must shift the Draggable's `_startPos` and
 * `_newPos` by the same amount. `release` ends a drag, be it through `dragend` or `removeHooks`.
 */
import { cancelFrame, requestFrame } from '../dom/animationFrame';
import { DomUtil } from '../dom/DomUtil';
import { FacadeHandler } from '../base/FacadeHandler';
import { LatLng } from '../geometry/LatLng';
import { PointTSR, toPoint } from '../geometry/PointTSR';
import { requireMap } from '../base/requireMap';
import { Draggable } from './Draggable';
import type { FacadeEvent } from '../base/FacadeEvented';
import type { Marker } from './Marker';

/** Map events at which markers are placed anew. */
const placingEvents = 'zoom zoomend worldchange';

/** Drags a marker by its icon, and pans the map while the icon is held near the edge of the view. */
export class MarkerDragHandler extends FacadeHandler {
  _marker: Marker;
  _draggable?: Draggable;
  _oldLatLng?: LatLng;
  _panRequest?: number;

  constructor(marker: Marker) {
    super(requireMap(marker, 'dragging'));
    this._marker = marker;
  }

  /**
   * One object for `on` and `off`, so that the very same functions are taken off again; they are
   * unbound and get `this` from the context argument.
   */
  private readonly listeners = {
    dragstart: this._onDragStart,
    predrag: this._onPreDrag,
    drag: this._onDrag,
    dragend: this._onDragEnd,
  };

  addHooks(): void {
    const icon = this._marker._icon;
    if (!icon) return;
    this._draggable ??= new Draggable(icon, icon, true);
    this._draggable.on(this.listeners, this).enable();
    icon.classList.add('tessera-marker-draggable');
  }

  removeHooks(): void {
    this._draggable?.off(this.listeners, this).disable();
    this._marker._icon?.classList.remove('tessera-marker-draggable');
    // Disabling may come in the middle of a drag, before any `dragend`.
    this.release();
  }

  /** Whether the current or last press moved the icon. */
  moved(): boolean {
    return this._draggable?._moved ?? false;
  }

  _onDragStart(): void {
    const marker = this._marker;
    this._oldLatLng = marker.getLatLng();
    this._map.on(placingEvents, this._followPlacing, this);
    marker.closePopup();
    marker.fire('movestart').fire('dragstart');
  }

  _onPreDrag(event: FacadeEvent): void {
    if (!this._marker.options.autoPan) return;
    // Leaves at most one pan pending, with the latest event.
    cancelFrame(this._panRequest);
    this._panRequest = requestFrame(() => this._adjustPan(event));
  }

  _onDrag(event: FacadeEvent): void {
    const marker = this._marker;
    const icon = marker._icon;
    if (!icon) return;
    const position = DomUtil.getPosition(icon);
    if (marker._shadow) DomUtil.setPosition(marker._shadow, position);
    const map = requireMap(marker, 'drag');
    // The copy shift is what is added to a longitude to show it: with a shift of 360, an icon over
    // 370 stores 10.
    const { lat, lng } = map.layerPointToLatLng(position);
    // On the marker's own copy of the world, whichever it is shown on.
    marker._latlng = new LatLng(lat, lng - map._getCopyShift(marker._latlng.lng));
    // `oldLatLng` is where the drag began, not the place before this move.
    Object.assign(event, { latlng: marker._latlng, oldLatLng: this._oldLatLng });
    marker.fire('move', event).fire('drag', event);
  }

  _onDragEnd(event: FacadeEvent): void {
    this.release();
    this._marker.fire('moveend').fire('dragend', event);
  }

  _adjustPan(event: FacadeEvent): void {
    const marker = this._marker;
    const icon = marker._icon;
    const draggable = this._draggable;
    if (!icon || !draggable) return;
    const map = requireMap(marker, 'autoPan');
    const { autoPanSpeed, autoPanPadding } = marker.options;
    const padding = toPoint(autoPanPadding);
    const position = DomUtil.getPosition(icon);
    const view = map.getPixelBounds();
    const min = view.min.subtract(map.getPixelOrigin());
    const max = view.max.subtract(map.getPixelOrigin());
    const step = new PointTSR(
      autoPanSpeed * getEdgeDepth(position.x, min.x, max.x, padding.x),
      autoPanSpeed * getEdgeDepth(position.y, min.y, max.y, padding.y),
    );
    // The chain of frames ends here; the next `predrag` starts it again.
    if (!step.x && !step.y) return;
    map.panBy(step, { animate: false });
    // The layer has moved by `step` under a pointer at rest, so the icon takes the same step to
    // stay beneath it.
    draggable._newPos = draggable._newPos.add(step);
    draggable._startPos = draggable._startPos.add(step);
    DomUtil.setPosition(icon, draggable._newPos);
    this._onDrag(event);
    this._panRequest = requestFrame(() => this._adjustPan(event));
  }

  /** The map has placed the icon anew; a drag under way goes on from there. */
  _followPlacing(): void {
    const icon = this._marker._icon;
    const draggable = this._draggable;
    if (!icon || !draggable) return;
    const position = DomUtil.getPosition(icon);
    // Needs the old `_newPos`, so it comes before the line below: if the icon went from 150 to
    // 290, the start moves by 140.
    draggable._startPos = draggable._startPos.add(position.subtract(draggable._newPos));
    draggable._newPos = position;
  }

  private release(): void {
    cancelFrame(this._panRequest);
    this._map.off(placingEvents, this._followPlacing, this);
    this._oldLatLng = undefined;
  }
}

/** 0 up to the inner border of the zone along an edge, 1 at the edge of the view, negative towards 0. */
function getEdgeDepth(position: number, min: number, max: number, zone: number): number {
  // With a view from 0 to 400 and a zone of 50, position 370 gives 20 / 50 = 0.4 and position 30
  // gives -0.4.
  const beyondFar = Math.max(0, position - (max - zone));
  const beyondNear = Math.max(0, min + zone - position);
  return (beyondFar - beyondNear) / (zone || 1);
}
